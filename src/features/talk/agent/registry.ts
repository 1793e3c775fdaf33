import { isVisibleNightSchoolTool } from "@/core/nightSchoolEntry";
import { createPlacedList } from "@/core/placedRecords";
import type { AgentTool, AgentToolArgs, GoesOn } from "./agentTypes";
import { deviceFactTool } from "./devices/deviceFacts";
import { deviceMeasureTool } from "./devices/deviceMeasure";
import { connectAndMeasureTool, deviceConnectTool, deviceStatusTool } from "./devices/devices";
import { joinedAgentTools } from "./joinedTools";
import { medicineTakenTool } from "./memory/medicineTaken";
import { memoryRecallTool } from "./memory/memoryRecall";
import { personaAnalyzeTool } from "./nights/persona";
import { sleepCorrelationTool } from "./nights/sleepCorrelation";
import { sleepEntryTool } from "./nights/sleepEntry";
import { sleepMonitorTool } from "./nights/sleepMonitor";
import { sleepReportTool } from "./nights/sleepReport";
import { sleepDiaryProgressTool, sleepLastNightTool, sleepSummaryTool } from "./nights/sleepTools";
import type { HeardRequest } from "./requests/learnt/requestLabels";
import { isOnlyAsked } from "./requests/onlyAsked";
import { isExplicitAgentToolRequest } from "./requests/plainRequest";
import { explicitRequestClauses } from "./requests/requestClauses";
import { soundPlayTool } from "./sound/sound";

/** The tools in their order: the first that takes a request has it. */
const tools = createPlacedList<AgentTool>(() => [
  deviceFactTool,
  medicineTakenTool,
  sleepEntryTool,
  sleepMonitorTool,
  connectAndMeasureTool,
  memoryRecallTool,
  sleepDiaryProgressTool,
  sleepReportTool,
  personaAnalyzeTool,
  deviceConnectTool,
  deviceMeasureTool,
  deviceStatusTool,
  sleepCorrelationTool,
  sleepLastNightTool,
  sleepSummaryTool,
  soundPlayTool,
]);

let taken = 0;
function allTools(): readonly AgentTool[] {
  const joined = joinedAgentTools();
  if (joined.length > taken) tools.add(joined.slice(taken));
  taken = joined.length;
  return tools.read();
}

/** How a tool reads the message after its answer. */
export const agentToolGoesOn = (id: string): GoesOn | undefined => allTools().find((tool) => tool.id === id)?.goesOn;

export interface ResolveOptions {
  /** Only a plain request counts, not a sentence that speaks of the matter. */
  requireExplicitIntent?: boolean;
}

export interface AgentToolMatch {
  tool: AgentTool;
  args: AgentToolArgs;
  isInPassing: boolean;
}

export function resolveAgentTool(
  message: string,
  { requireExplicitIntent = false }: ResolveOptions = {},
): AgentToolMatch | null {
  const clauses = requireExplicitIntent ? explicitRequestClauses(message) : [message.trim()];
  let passing: AgentToolMatch | null = null;
  for (const text of clauses.filter(Boolean)) {
    const tool = allTools().find(
      ({ id, request }) =>
        isVisibleNightSchoolTool(id) &&
        request.finds(text, message) &&
        !isOnlyAsked(request.labels ?? [], text) &&
        (!requireExplicitIntent || isExplicitAgentToolRequest(request, text)),
    );
    if (!tool) continue;
    const { read, mayBeLong, inPassing } = tool.request;
    const args = { ...read?.(text, message), text: mayBeLong ? message.trim() : text };
    const match = { tool, args, isInPassing: inPassing?.test(text) === true };
    if (!match.isInPassing) return match;
    passing ??= match;
  }
  return passing;
}

/** The tool for what the ear for requests has heard; it reads the rest out of the whole message. */
export function toolForHeard({ label }: HeardRequest, message: string): AgentToolMatch | null {
  const tool = allTools().find(({ request }) => request.labels?.includes(label));
  const text = message.trim();
  return tool ? { tool, args: { ...tool.request.read?.(text, text), text, heardAs: label }, isInPassing: false } : null;
}
