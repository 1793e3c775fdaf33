import { NIGHT_POST_CARDS, RESIDUE_CARDS } from "@/features/mind/seeds/cards";
import { getNightEventById } from "@/features/mind/seeds/events";
import type { NightEvent, ResidueCard } from "@/features/mind/seeds/types";
import { getNightRitualAct } from "./acts";
import type { NightRitualAct } from "./types";

/** All that tells one act from another. How it is played is the same for all thirty. */
export interface ActScript extends Pick<NightRitualAct, (typeof SPOKEN)[number]> {
  eventId: string;
  seedId: string;
  seedName: string;
  seedStageReady: string;
  name: string;
  blurb: string;
  /** What stands after "今夜一事 · ". */
  kicker: string;
  cards: readonly ResidueCard[];
  accent: string;
  /** What the card is laid on: an object with a picture of its own, or a plate with the act's seed. */
  vessel: "bottle" | "desk" | { name: string };
  otherLabel: string;
  otherExample: string;
  /** What the act is called before the percentage of the hold, and on the card. */
  doing: string;
}

const SPOKEN = [
  ...(["pickGuide", "pickOtherGuide", "pickCta", "dropGuide", "dropCta"] as const),
  ...(["chipHint", "holdGuide", "holdIdle", "holdBusy"] as const),
] as const;

const SEAL_BOTTLE = {
  kicker: "E01",
  cards: RESIDUE_CARDS,
  accent: "#C45A3A",
  vessel: "bottle",
  otherLabel: "写下要封存的内容",
  otherExample: "例如：怕说出口就真的碎了",
  doing: "封存",
  pickGuide: "先点一张你今晚最沉的残留。也可选「其它」自己写。",
  pickOtherGuide: "写下今晚想封住的一句，最多十六字。",
  pickCta: "选好了 · 去封存",
  dropGuide: "按住卡片拖进瓶子；松手落在瓶上即可。也可点「放入瓶中」。",
  dropCta: "放入瓶中",
  chipHint: "按住拖向瓶子",
  holdGuide: "按住下方蜡印，直到封存完成。",
  holdIdle: "按住蜡印封存",
  holdBusy: "封存中…",
} as const;

const NIGHT_POST = {
  kicker: "E02",
  cards: NIGHT_POST_CARDS,
  accent: "#C9A45A",
  vessel: "desk",
  otherLabel: "写下要寄出的那句",
  otherExample: "例如：今晚其实很想你回一句",
  doing: "寄出",
  pickGuide: "先点一张你今晚没发出的那句。也可选「其它」自己写。",
  pickOtherGuide: "写下想寄出却没寄的一句，最多十六字。",
  pickCta: "选好了 · 去寄出",
  dropGuide: "按住夜邮拖上信台；松手落在台面即可。也可点「放到信台上」。",
  dropCta: "放到信台上",
  chipHint: "按住拖向信台",
  holdGuide: "按住下方月印，直到寄出。",
  holdIdle: "按住月印寄出",
  holdBusy: "寄出中…",
} as const;

const ofEvent = ({ id, seedId, seedName, seedStageReady, name, blurb }: NightEvent) => ({
  eventId: id,
  ...{ seedId, seedName, seedStageReady, name, blurb },
});

const ofRitual = ({ verb, vessel, ...act }: NightRitualAct): ActScript => ({
  ...act,
  kicker: verb,
  doing: verb,
  vessel: { name: vessel },
  otherLabel: "写下要放上去的那句",
  otherExample: "例如：今晚先把这件事放下",
});

/** How the drawn event is played. */
export function actScriptOf(eventId: string): ActScript | undefined {
  const event = getNightEventById(eventId);
  if (event?.playable === "seal_bottle") return { ...ofEvent(event), ...SEAL_BOTTLE };
  if (event?.playable === "night_post") return { ...ofEvent(event), ...NIGHT_POST };
  const act = getNightRitualAct(eventId);
  return act && ofRitual(act);
}
