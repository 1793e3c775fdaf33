import type { ConsultIntent, ConsultQuestion, ConsultSlot } from "../consultTypes";

export interface ConsultMechanism {
  title: string;
  detail: string;
  confidence: "likely" | "possible";
}

export interface ConsultCareAdvice {
  department: string;
  when: string;
}

export interface ConsultAnalysis {
  summary: string;
  limitations?: string;
  mechanisms: ConsultMechanism[];
}

export interface ConsultPlan {
  tonight: string[];
  thisWeek: string[];
  whenToSeekCare?: ConsultCareAdvice;
}

export interface ConsultSafetyCard {
  title: string;
  bullets: string[];
  hotlineHint?: string;
}

/** One reply of the consultation, as the server, the model's own text or the rules give it. */
export interface ConsultTurnPayload {
  /** "triage", "clarify", "formulate", "plan" or "safety"; models have named others. */
  phase: string;
  intent?: ConsultIntent;
  progressStep?: 1 | 2 | 3 | 4;
  topicLabel?: string;
  caseSummary?: string;
  empathy?: string;
  heard?: string;
  ack?: string;
  collectedSlots?: ConsultSlot[];
  question?: ConsultQuestion;
  analysis?: ConsultAnalysis;
  plan?: ConsultPlan;
  safety?: ConsultSafetyCard;
  showDisclaimer?: boolean;
  followUpChips?: string[];
  /** Always the phone's own. */
  sessionId?: string;
  /** Always the phone's own. */
  dataEvidence?: ConsultHealthEvidence;
}

export interface ConsultEvidenceMetric {
  label: string;
  value: string;
  trend?: "up" | "down" | "flat";
  source: string;
  startDate: string;
  endDate: string;
  validNights: number;
  latestDate: string;
}

/** What the phone measured in the last nights, beside the reply. */
export interface ConsultHealthEvidence {
  metrics: ConsultEvidenceMetric[];
  note: string;
}

export interface ConsultSummaryPreview {
  sessionId: string;
  topicLabel: string;
  closedAt: string;
}
