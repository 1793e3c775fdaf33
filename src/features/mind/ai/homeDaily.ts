/*
 * Asks the model for two pieces of home page content, a single line and a fuller daily brief, from
 * a text of sleep facts. Both take the same path: the safety context is read from the facts unless
 * the caller gives one, its rules go into the message, and generate calls the model, parses the
 * reply and tests the visible words. A reply that can't be parsed or breaks the safety rules gives
 * way to the caller's local content, with isFallback set to true.
 */
import { asRecord } from "@/core/read";
import {
  buildSleepSafetyContextFromFacts,
  buildSleepSafetyPrompt,
  type SleepSafetyContext,
} from "@/features/nights/sleepSafety/sleepSafety";
import { generate, optionalWordsOf, readJsonReply, wordsOf } from "./jsonReply";
import { HOME_DAILY_BUNDLE_SYSTEM_PROMPT, HOME_DAILY_INSIGHT_SYSTEM_PROMPT } from "./prompts/insights";

export interface HomeDailyInsight {
  line: string;
  ctaLabel: string;
  action: string;
}

export interface HomeDailyAdvice {
  id: string;
  evidence: string;
  title: string;
  reason: string;
  action: string;
  ctaLabel: string;
  illustrationTheme: string;
}

export interface HomeDailyBundlePayload {
  summary: string;
  trendLabel: string;
  advice: HomeDailyAdvice;
}

/**
 * Only the line is required. A reply of {"line": "睡了7小时"} gives the button text "去看看" and the
 * action "companion"; a reply without a line gives null, which makes generate use the local
 * content.
 */
export function parseHomeInsightJson(text: string): HomeDailyInsight | null {
  const reply = readJsonReply(text);
  const line = wordsOf(reply?.line);
  if (!line) return null;
  const action = optionalWordsOf(reply?.action) ?? "companion";
  return { line, ctaLabel: wordsOf(reply?.ctaLabel) || "去看看", action };
}

/**
 * Takes the brief whole or not at all, so the page never mixes the model's words with local ones.
 * If reply.advice isn't a record, each of its fields becomes an empty string and the result is
 * null.
 */
export function parseHomeDailyBundleJson(text: string): HomeDailyBundlePayload | null {
  const reply = readJsonReply(text);
  const given = asRecord(reply?.advice);
  const summary = wordsOf(reply?.summary);
  const trendLabel = wordsOf(reply?.trendLabel);
  const advice = {
    id: wordsOf(given?.id),
    evidence: wordsOf(given?.evidence),
    title: wordsOf(given?.title),
    reason: wordsOf(given?.reason),
    action: wordsOf(given?.action),
    ctaLabel: wordsOf(given?.ctaLabel),
  };
  // The theme is left out of this test, so a brief without one still passes and carries an empty
  // string. A number 0 passes too, because wordsOf has already made it the text "0".
  const isWhole = [summary, trendLabel, ...Object.values(advice)].every(Boolean);
  const illustrationTheme = wordsOf(given?.illustrationTheme);
  return isWhole ? { summary, trendLabel, advice: { ...advice, illustrationTheme } } : null;
}

/** The day's line on the home page, in the model's words. */
export async function generateHomeDailyInsight(
  facts: string,
  local: HomeDailyInsight,
  context: SleepSafetyContext = buildSleepSafetyContextFromFacts(facts),
): Promise<{ insight: HomeDailyInsight; isFallback: boolean; latencyMs: number }> {
  // The fallback is the local insight as JSON, so that text can go through the same parser as a
  // model's answer.
  const { content: insight, ...outcome } = await generate({
    message: `根据以下用户情境，写今日首页一句（JSON）：\n\n${buildSleepSafetyPrompt(context)}\n\n${facts}`,
    systemPrompt: HOME_DAILY_INSIGHT_SYSTEM_PROMPT,
    options: { temperature: 0.75, maxTokens: 180, fallback: JSON.stringify(local) },
    local,
    read: parseHomeInsightJson,
    safety: { context, visible: ({ line, ctaLabel }) => [line, ctaLabel] },
  });
  return { insight, ...outcome };
}

/** The day's brief, with one of the vetted candidates. */
export async function generateHomeDailyBundle(
  facts: string,
  local: HomeDailyBundlePayload,
  context: SleepSafetyContext = buildSleepSafetyContextFromFacts(facts),
  candidates: readonly HomeDailyAdvice[] = [local.advice],
): Promise<{ bundle: HomeDailyBundlePayload; isFallback: boolean; latencyMs: number }> {
  // The candidates go in as JSON with their ids and actions, which the system prompt wants back
  // unchanged. When the caller gives none, the list holds just the local advice, and the model has
  // only its wording to work on.
  const message = `根据睡眠事实和审核建议候选，生成首页日简报。

${buildSleepSafetyPrompt(context)}

【睡眠事实】
${facts}

【审核建议候选】
从下列候选中按数据相关性选择一条，再保持其含义改写；不得组合或新增建议：
${JSON.stringify(candidates)}`;
  const { content: bundle, ...outcome } = await generate({
    message,
    systemPrompt: HOME_DAILY_BUNDLE_SYSTEM_PROMPT,
    options: { temperature: 0.42, maxTokens: 420, fallback: JSON.stringify(local) },
    local,
    read: parseHomeDailyBundleJson,
    safety: {
      context,
      visible: ({ summary, trendLabel, advice }) => [summary, trendLabel, advice.evidence, advice.title, advice.reason],
    },
  });
  return { bundle, ...outcome };
}
