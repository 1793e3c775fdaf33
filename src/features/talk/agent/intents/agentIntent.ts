export type MeasureMetric = "spo2" | "heart" | "health";

/** The agent tool that a request points to, with what its words tell the tool. */
export interface AgentIntent {
  id: string;
  /** Nights to look at. */
  days?: number;
  metric?: MeasureMetric;
  thenMeasure?: true;
  query?: string;
}
