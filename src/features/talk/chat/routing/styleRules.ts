import type { ChatStyle, ChatStyleMode, CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { asksForConsultation, classifyCompanionIntent } from "./intentClassifier";

export interface StyleRuleInput {
  message: string;
  mode?: ChatStyleMode;
  /** The style of the previous reply. */
  previousStyle?: ChatStyle | null;
  /** The latest consultation case is closed. */
  closedConsultSession?: boolean;
  /** The message belongs to a running consultation. */
  consultAnswer?: boolean;
}

/** The mode that the user chose: a wish, not a command. It never overrules an alarm or a running consultation. */
export function applyStyleMode(
  decision: CompanionRouteDecision,
  { message, mode, consultAnswer }: StyleRuleInput,
): CompanionRouteDecision {
  if (decision.redFlag || consultAnswer) return decision;
  if (mode === "chat" && decision.style === "consult" && !asksForConsultation(message)) {
    return { ...decision, style: "chat", reason: "陪伴设置下先回应健康求助" };
  }
  if (mode === "explain" && decision.intent === "unknown" && !decision.continuation) {
    return { ...decision, style: "explain", reason: "沿用解惑设置" };
  }
  return decision;
}

/** The style of one turn, as far as words alone can tell. Outside a case nothing goes on as a consultation. */
export function classifyCompanionTurnByRules(input: StyleRuleInput): CompanionRouteDecision {
  const { message, previousStyle, ...standing } = input;
  const prior = previousStyle === "consult" ? null : previousStyle;
  return applyStyleMode(classifyCompanionIntent(message, prior, standing), input);
}
