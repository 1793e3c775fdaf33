import { isInMainland } from "@/core/emergencyCall";
import type { ConsultSafetyCard } from "./payload/payloadTypes";

const CALL_120 = /(?:拨打|呼叫|打)(?:急救)?(?:电话)?\s*120(?!\d)\s*/g;

/** Whoever wrote the card, rules, server or model: where 120 reaches nobody, it must not send anybody there. */
export function withLocalEmergencyNumber(card: ConsultSafetyCard, isMainland = isInMainland()): ConsultSafetyCard {
  if (isMainland) return card;
  const localize = (text: string) => text.replace(CALL_120, "拨打当地急救电话");
  return {
    title: localize(card.title),
    bullets: card.bullets.map(localize),
    hotlineHint: card.hotlineHint && localize(card.hotlineHint),
  };
}
