import type { Feature } from "@/core/feature";
import "./follow";
import { refreshAutoChecks } from "./taskEvidence";
import { resetTaskEngineMemory } from "./taskRuntime";
import { taskStartTool, taskTonightTool } from "./tonightTool";

/** What the user does for his sleep is seen, and paid with energy. */
export const tasks: Feature = {
  afterSession: refreshAutoChecks,
  onReturn: refreshAutoChecks,
  home: { onVisit: refreshAutoChecks },
  tools: [taskStartTool, taskTonightTool],
  reset: { stop: resetTaskEngineMemory },
};
