import { callAI } from "@/features/mind/ai/callAI";
import { rememberedManners } from "@/features/mind/memory/replyMemories";
import type { PersonalitySnapshot } from "@/features/mind/velmo/persona/personalitySnapshot";
import { buildFullPersonalityPrompt } from "@/features/mind/velmo/persona/personaPrompt";
import {
  buildSleepSafetyContextFromRecords,
  buildSleepSafetyPrompt,
  enforceSleepSafetyText,
} from "@/features/nights/sleepSafety/sleepSafety";
import { buildSleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import type { AgentContext } from "../agentContext";
import type { AgentResult, ReportSection } from "../agentTypes";
import { serializePayloadForLlm } from "./factsText";

const OPENINGS: Record<string, string> = {
  forced_wake: "……行吧，你要看数据是吧。",
  grumpy: "嗯，给你看了。",
  half_asleep: "半梦半醒……数据在这：",
  night_watch: "守夜中，帮你看过了：",
  silent_guard: "轻点声……结果在这：",
};
const CLOSINGS: Record<string, string> = {
  forced_wake: "下次别大半夜摇我……",
  night_watch: "我不走，你安心睡。",
};
const CHIPS: Record<string, string[]> = {
  guarding: ["放雨声", "讲个睡前故事"],
  standing_watch: ["放雨声", "讲个睡前故事"],
  dreaming: ["昨晚怎么样", "记个梦"],
  rising: ["昨晚怎么样", "记个梦"],
};

const SUMMARY_TASK = [
  "## 当前任务",
  "用户通过聊天触发了一个内置工具。下面给出工具的**事实数据**和**模板摘要**，请用Velmo的口吻写一条自然的聊天回复。要求：",
  "- 所有数字、日期、指标必须与事实一致，不得编造",
  "- 不要逐条复述表格、商品或任务列表（界面会单独展示卡片）",
  "- 80～150 字，不用 emoji，不要 markdown",
  "- 温柔、像朋友在说话，可保留天气隐喻风格",
].join("\n");
const REPORT_TASK = [
  "## 当前任务",
  "用户触发了一个详细分析工具。请根据下面的**事实数据**，用Velmo的口吻写一段有深度的分析。要求：",
  "- 200～380 字，可分 2～3 个自然段",
  "- 所有数字、日期、类型名称必须与事实一致，不得编造",
  "- 不用 emoji，不用 markdown 标题或列表符号",
  "- 温柔、有洞察力，像朋友在深夜认真帮你看懂数据",
  "- 不要重复罗列表格里已有的逐晚数字",
].join("\n");

/** Answers that looked nothing up, and so get no words about looking. */
const ACTIONS = ["action", "sounds"];

/** A tool's own words in the mood of the hour. */
export function polishAgentSummary(result: AgentResult, personality?: PersonalitySnapshot): string {
  const { toolId, summary, payload } = result;
  if (ACTIONS.includes(payload.kind)) return summary;
  const opening = OPENINGS[personality?.mode ?? ""];
  const closing = CLOSINGS[personality?.mode ?? ""];
  const isNight = toolId.startsWith("sleep.") && personality?.phase === "guarding";
  return [opening && !summary.startsWith(opening) ? opening : undefined, summary, isNight ? closing : undefined]
    .filter(Boolean)
    .join("\n\n");
}

export const phaseAwareFollowUpChips = ({ followUpChips = [] }: AgentResult, phase?: string): string[] =>
  [...new Set([...(CHIPS[phase ?? ""] ?? []), ...followUpChips])].slice(0, 4);

const WEEK = 7;

interface Order {
  message: string;
  task: string;
  /** The template: it stands where the AI can't write, or writes what must not be said. */
  fallback: string;
  temperature: number;
  maxTokens: number;
  /** How many nights the facts are about. */
  days: number;
  /** When the user has waited long enough. */
  until: number;
}

/** Has the AI write from the facts. What may be said of the nights is read from their records, not from the facts' words. */
async function writeFromFacts(
  { message, task, days, until, ...options }: Order,
  { personality, sleepPersona, pendingNotes = [] }: AgentContext,
): Promise<string> {
  const { fallback } = options;
  const timeoutMs = until - Date.now();
  if (timeoutMs <= 0) return fallback;
  const safety = buildSleepSafetyContextFromRecords(buildSleepPeriodStats(days).records);
  const persona = personality
    ? buildFullPersonalityPrompt(personality, "companion_chat", sleepPersona ?? null, pendingNotes, rememberedManners())
    : "";
  const systemPrompt = [persona, task, buildSleepSafetyPrompt(safety)].filter(Boolean).join("\n");
  const reply = await callAI(message, { ...options, isMaterial: true, timeoutMs }, systemPrompt);
  const text = reply.text.trim();
  return reply.isFallback || !text ? fallback : enforceSleepSafetyText(text, fallback, safety).text;
}

export function polishAgentSummaryWithLlm(
  userText: string,
  result: AgentResult,
  context: AgentContext,
  fallback: string,
  until: number,
  days = WEEK,
): Promise<string> {
  const { toolId, summary, payload } = result;
  const facts = serializePayloadForLlm(payload);
  const message = [`用户说：${userText}`, `工具：${toolId}`, "--- 事实 ---", facts, "--- 模板摘要 ---", summary].join(
    "\n",
  );
  const maxTokens = payload.kind === "report" ? 280 : 220;
  return writeFromFacts({ message, task: SUMMARY_TASK, fallback, temperature: 0.85, maxTokens, days, until }, context);
}

/** Rewrites the first paragraph under a heading. */
export async function enhanceReportAnalysisParagraph(
  sections: ReportSection[],
  headingText: string,
  facts: string,
  context: AgentContext,
  until: number,
  days = WEEK,
): Promise<ReportSection[]> {
  const heading = sections.findIndex((section) => section.type === "heading" && section.text === headingText);
  const index = sections.findIndex((section, at) => at > heading && section.type === "paragraph");
  const paragraph = sections[index];
  if (heading < 0 || paragraph?.type !== "paragraph") return sections;
  const order = {
    message: facts,
    task: REPORT_TASK,
    fallback: paragraph.text,
    temperature: 0.88,
    maxTokens: 650,
    days,
    until,
  };
  const text = await writeFromFacts(order, context);
  return sections.with(index, { type: "paragraph", text });
}
