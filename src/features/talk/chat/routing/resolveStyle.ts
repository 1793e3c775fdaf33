import type { AiHistoryMessage } from "@/features/mind/ai/types";
import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { mergeCompanionRouteDecision, shouldShortCircuitRoute } from "./intentClassifier";
import { askStyleRoute } from "./secondEar";
import { applyStyleMode, classifyCompanionTurnByRules, type StyleRuleInput } from "./styleRules";

export interface ChatStyleRouteInput extends StyleRuleInput {
  history?: AiHistoryMessage[];
}

/** Only a sure word of the model may open a consultation; danger counts in any case. */
const isAccepted = ({ style, intent, risk, confidence, redFlag }: CompanionRouteDecision) =>
  redFlag || style !== "consult" || (intent === "assessment" && risk === "personal_health" && confidence >= 0.8);

/** The rules decide alone where they are sure; elsewhere the model is asked, and never for long. */
export async function resolveCompanionChatStyle(input: ChatStyleRouteInput): Promise<CompanionRouteDecision> {
  const decision = classifyCompanionTurnByRules(input);
  if (shouldShortCircuitRoute(decision) || decision.continuation || input.mode === "chat") return decision;
  const { closedConsultSession, previousStyle, history, message } = input;
  const prior = closedConsultSession || previousStyle === "consult" ? undefined : (previousStyle ?? undefined);
  const { verdict, hasFailed } = await askStyleRoute({
    message,
    ...(prior && { previousStyle: prior, history: history?.slice(-4) }),
  });
  const accepted = verdict && isAccepted(verdict) ? verdict : null;
  return applyStyleMode(mergeCompanionRouteDecision(decision, accepted, hasFailed), input);
}
