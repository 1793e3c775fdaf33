import { addPlaced } from "@/core/placedRecords";
import { isVisibleNightSchoolTool } from "@/features/mind/velmo/nightSchoolEntry";
import type { AgentTool, AgentToolArgs } from "./agentTypes";
import { isExplicitAgentToolRequest } from "./requests/plainRequest";
import { explicitRequestClauses } from "./requests/requestClauses";
import { COMING_TOOLS, type ComingTool } from "./tools/comingTools";
import { deviceMeasureTool } from "./tools/deviceMeasure";
import { connectAndMeasureTool, deviceConnectTool, deviceStatusTool } from "./tools/devices";
import { memoryRecallTool } from "./tools/memoryRecall";
import { personaAnalyzeTool } from "./tools/persona";
import { sleepCorrelationTool } from "./tools/sleepCorrelation";
import { sleepEntryTool } from "./tools/sleepEntry";
import { sleepReportTool } from "./tools/sleepReport";
import { sleepDiaryProgressTool, sleepLastNightTool, sleepSummaryTool } from "./tools/sleepTools";
import { soundPlayTool } from "./tools/sound";

type KnownTool = AgentTool | ComingTool;

/** The first that takes a request has it. */
const tools: KnownTool[] = [
  sleepEntryTool,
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
];

const add = (tool: KnownTool) => addPlaced(tools, tool);
COMING_TOOLS.forEach(add);

/** For the features above this one, at the start of the app. */
export const registerAgentTools = (more: readonly AgentTool[]): void => more.forEach(add);

declare module "@/core/feature" {
  interface Feature {
    /** What the user can ask Velmo for. */
    tools?: readonly AgentTool[];
  }
}

const isHere = (tool: KnownTool): tool is AgentTool => "run" in tool;

export interface ResolveOptions {
  /** Only a plain request counts, not a sentence that speaks of the matter. */
  requireExplicitIntent?: boolean;
}

interface Match<T extends KnownTool> {
  tool: T;
  args: AgentToolArgs;
}
export type AgentToolMatch = Match<AgentTool>;

function resolve<T extends KnownTool>(
  among: readonly T[],
  message: string,
  { requireExplicitIntent = false }: ResolveOptions,
): Match<T> | null {
  const clauses = requireExplicitIntent ? explicitRequestClauses(message) : [message.trim()];
  for (const text of clauses.filter(Boolean)) {
    const tool = among.find(
      ({ id, request }) =>
        isVisibleNightSchoolTool(id) &&
        request.finds(text) &&
        (!requireExplicitIntent || isExplicitAgentToolRequest(request, text)),
    );
    if (!tool) continue;
    const { read, mayBeLong } = tool.request;
    return { tool, args: { ...read?.(text), text: mayBeLong ? message.trim() : text } };
  }
  return null;
}

export const resolveAgentTool = (message: string, options: ResolveOptions = {}): AgentToolMatch | null =>
  resolve(tools.filter(isHere), message, options);

/** Finds also what is still to come. */
export const resolveKnownTool = (message: string, options: ResolveOptions = {}): Match<KnownTool> | null =>
  resolve(tools, message, options);

/** Whether a request that Velmo suggests would be answered; one for a tool that is still to come would not. */
export function leadsSomewhere(request: string): boolean {
  const match = resolveKnownTool(request, { requireExplicitIntent: true });
  return !match || isHere(match.tool);
}
