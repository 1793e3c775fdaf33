/**
 * Gives the shapes of a sleep report's insight, with two key lists from which the key types are
 * derived, so a key added to a list widens the type and the parser's check together. A focus can
 * also be regularity or latency, which no stage assessment can have as its key. The older analysis
 * holds four of the newer insight's fields.
 */
export const FOCUS_KEYS = ["duration", "deep", "light", "rem", "wake", "score", "regularity", "latency"] as const;
export const STAGE_KEYS = ["score", "duration", "deep", "light", "rem", "wake"] as const;

export interface StageAssessment {
  key: (typeof STAGE_KEYS)[number];
  label: string;
  assessment: string;
}

export interface StageGlance {
  /**
   * Free text, not bound to STAGE_KEYS.
   */
  key: string;
  label: string;
  value: string;
  /** An arrow. */
  trend: string;
  note: string;
}

export interface PopulationCompare {
  youLabel: string;
  normLabel: string;
  normRange: string;
  caption: string;
  /** Share of the bar that is filled. */
  fillPct: number;
}

/** What the report says of a night beyond its figures. */
export interface ReportInsight {
  summaryLabel: string;
  deltaTitle: string;
  deltaSub: string;
  focusKey: (typeof FOCUS_KEYS)[number];
  focusLabel: string;
  focusInsight: string;
  populationCompare: PopulationCompare;
  evidenceIds: string[];
  stageGlances: StageGlance[];
  vitalsGlance?: string;
  overallSynthesis: string;
  companionPrompt: string;
  stageAssessments: StageAssessment[];
  overallSummary: string;
  suggestions: LegacySuggestion[];
}

export interface LegacySuggestion {
  text: string;
  difficulty: string;
  action: string;
}

export interface LegacyReportAnalysis {
  summaryLabel: string;
  stageAssessments: StageAssessment[];
  overallSummary: string;
  suggestions: LegacySuggestion[];
}
