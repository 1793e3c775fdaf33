import { withTimeLimit } from "@/core/async";
import type { AiHistoryMessage } from "@/features/mind/ai/types";
import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { mergeCompanionRouteDecision, shouldShortCircuitRoute } from "./intentClassifier";
import { isMereAcknowledgement } from "./mereWords";
import { askStyleRoute, VERDICT_MS } from "./secondEar";
import { applyStyleMode, classifyCompanionTurnByRules, type StyleRuleInput } from "./styleRules";

export interface ChatStyleRouteInput extends StyleRuleInput {
  history?: AiHistoryMessage[];
}

/** Only a sure word of the model may open a consultation; danger counts in any case. */
const isAccepted = ({ style, intent, risk, confidence, redFlag }: CompanionRouteDecision) =>
  redFlag || style !== "consult" || (intent === "assessment" && risk === "personal_health" && confidence >= 0.8);

const NO_VERDICT = { verdict: null, hasFailed: true };

/**
 * The rules decide alone where they are sure; elsewhere the model does, and is never waited for long. `ask` puts the words
 * to it in any case, and listens for danger beside whatever comes of them.
 */
export async function resolveCompanionChatStyle(
  input: ChatStyleRouteInput,
  ask = askStyleRoute,
): Promise<CompanionRouteDecision> {
  const decision = classifyCompanionTurnByRules(input);
  if (isMereAcknowledgement(input.message)) return decision;
  const { closedConsultSession, previousStyle, history, message } = input;
  const prior = closedConsultSession || previousStyle === "consult" ? undefined : (previousStyle ?? undefined);
  const asked = ask({ message, ...(prior && { previousStyle: prior, history: history?.slice(-4) }) });
  if (shouldShortCircuitRoute(decision) || decision.continuation || input.mode === "chat") return decision;
  const { verdict, hasFailed } = await withTimeLimit(asked, VERDICT_MS).catch(() => NO_VERDICT);
  const accepted = verdict && isAccepted(verdict) ? verdict : null;
  return applyStyleMode(mergeCompanionRouteDecision(decision, accepted, hasFailed), input);
}
