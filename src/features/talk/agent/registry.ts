import { isWorkingChip } from "@/features/talk/creativeTools/quickChips";
import type { AgentTool, AgentToolArgs } from "./agentTypes";
import type { AgentIntent } from "./intents/agentIntent";
import {
  matchDeviceIntent,
  matchMemoryIntent,
  matchNightSchoolIntent,
  matchPersonaIntent,
  matchReportIntent,
  matchShopIntent,
  matchSleepIntent,
  matchTaskIntent,
} from "./intents/matchers";
import { memoryRecallTool } from "./tools/memoryRecall";
import { personaAnalyzeTool } from "./tools/persona";
import { sleepReportTool } from "./tools/sleepReport";
import { sleepCorrelationTool, sleepDiaryProgressTool, sleepLastNightTool, sleepSummaryTool } from "./tools/sleepTools";
import { meditationTool, soundPlayTool } from "./tools/sound";

export interface AgentToolMatch {
  tool: AgentTool;
  args: AgentToolArgs;
  chainId?: string;
}

// TODO(dreams): record a dream. TODO(shop): find goods. TODO(devices): status, connection, measurement, and both in
// one go. TODO(tasks): tonight's tasks. TODO(nightSchool): its lessons, and the night lab's advice
const TOOLS = new Map(
  [
    sleepLastNightTool,
    sleepSummaryTool,
    sleepCorrelationTool,
    sleepReportTool,
    sleepDiaryProgressTool,
    soundPlayTool,
    meditationTool,
    personaAnalyzeTool,
    memoryRecallTool,
  ].map((tool) => [tool.id, tool]),
);

export const getAgentTool = (id: string): AgentTool | undefined => TOOLS.get(id);

const INTENTS = [
  matchDeviceIntent,
  matchSleepIntent,
  matchReportIntent,
  matchShopIntent,
  matchTaskIntent,
  matchNightSchoolIntent,
];

/** Whether a request that Velmo suggests would be answered; one for a tool that is still to come would not. */
export function leadsSomewhere(request: string): boolean {
  const intents = INTENTS.flatMap((match) => match(request) ?? []);
  return isWorkingChip(request) && intents.every(({ id }) => TOOLS.has(id));
}

const byIntent = (match: (text: string) => AgentIntent | null) => (text: string) => {
  const intent = match(text);
  const tool = intent && TOOLS.get(intent.id);
  if (!tool) return null;
  const { id: _, ...args } = intent;
  return { tool, args };
};
const matchSleepTool = byIntent(matchSleepIntent);

const WAKEFUL_LATELY = /最近.*(?:老醒|醒多|睡不|深睡低)/;
function matchChain(text: string): AgentToolMatch | null {
  const match = WAKEFUL_LATELY.test(text.toLowerCase()) ? matchSleepTool("最近7天睡眠怎么样") : null;
  return match && { ...match, chainId: "wake_insights" };
}

/** The first that takes a request has it. */
export const MATCHERS: ((text: string) => AgentToolMatch | null)[] = [
  matchChain,
  (text) => (matchMemoryIntent(text) ? { tool: memoryRecallTool, args: {} } : null),
  byIntent(matchReportIntent),
  (text) => (matchPersonaIntent(text) ? { tool: personaAnalyzeTool, args: {} } : null),
  matchSleepTool,
  byIntent(matchTaskIntent),
];
