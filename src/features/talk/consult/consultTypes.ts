export type ConsultStatus = "active" | "paused" | "closed";
export type ConsultPhase = "triage" | "clarify" | "formulate" | "plan" | "closed" | "safety";

/** What a reply does with the message. */
export type ConsultIntent = "ask" | "analyze" | "answer_then_resume" | "new_case" | "boundary" | "safety";

/** One collected fact. */
export interface ConsultSlot {
  key: string;
  label: string;
  value: string;
}

export interface ConsultQuestion {
  id: string;
  /** The fact that its answer fills. */
  slotKey: string;
  label: string;
  prompt: string;
  type: "single" | "text";
  options?: { id: string; label: string }[];
}

/** A tapped option. */
export interface ConsultAnswer {
  slotKey: string;
  optionId: string;
  rawText: string;
  questionId: string;
  sessionId: string;
}

export interface ConsultSessionTurn {
  role: "user" | "assistant";
  text: string;
  at: string;
}

/** One consultation case. Times are ISO texts. */
export interface ConsultSession {
  sessionId: string;
  status: ConsultStatus;
  phase: ConsultPhase;
  chiefComplaint: string;
  caseSummary: string;
  topicLabel: string;
  /** At most one fact per key. */
  facts: ConsultSlot[];
  pendingQuestion: ConsultQuestion | null;
  /** Questions asked after the first one. */
  clarifyRound: number;
  turns: ConsultSessionTurn[];
  openedAt: string;
  lastTurnAt: string;
  disclaimerShown: boolean;
  skipSummary?: boolean;
}
