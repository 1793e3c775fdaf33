export const CHAT_STYLES = ["chat", "explain", "consult"] as const;
/** How Velmo answers: as company, with an explanation, or as a structured consultation. */
export type ChatStyle = (typeof CHAT_STYLES)[number];
export type ChatStyleMode = "auto" | ChatStyle;

/** The verdict on one chat turn. */
export interface CompanionRouteDecision {
  style: ChatStyle;
  intent: "companionship" | "education" | "assessment" | "unknown";
  risk: "none" | "personal_health" | "urgent";
  /** From 0 to 1. */
  confidence: number;
  /** The message carries on the previous turn, so the reply must not start a full analysis again. */
  continuation: boolean;
  reason: string;
  /** Danger was heard: by the rules, or by the AI, whose word only leads to a question. */
  redFlag: boolean;
  /** The AI's verdict was wanted but unusable, so the rules' verdict stands in. */
  isFallback: boolean;
  source: "rules" | "llm" | "fallback";
}

export interface IntentOptions {
  closedConsultSession?: boolean;
  /** The message answers a question of the running consultation. */
  consultAnswer?: boolean;
}
