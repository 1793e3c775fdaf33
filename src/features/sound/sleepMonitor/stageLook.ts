/*
 * Looks up a stage's colour and label in one table; a stage added to MonitorStage fails to compile
 * until it has a row.
 */
import type { MonitorStage } from "./types";

const STAGES: Record<MonitorStage, { color: string; label: string }> = {
  deep: { color: "#34d399", label: "深睡" },
  light: { color: "#60a5fa", label: "浅睡" },
  rem: { color: "#a78bfa", label: "REM" },
  awake: { color: "#f87173", label: "清醒" },
};

export const getStageColor = (stage: MonitorStage): string => STAGES[stage].color;
export const getStageLabel = (stage: MonitorStage): string => STAGES[stage].label;
