/*
 * Turns radar sleep figures into advice, both as text and split into sections. Advice made by
 * rules, or given by the caller, is prepared first and printed in the format asked of the model,
 * so it can serve as the fallback of the call. The reply is tested against the safety context as a
 * whole and only then parsed; if it fails, the prepared advice is returned in both forms.
 */
import { liesAwakeLately } from "@/features/nights/sleep/lyingAwake";
import {
  buildSleepSafetyContext,
  buildSleepSafetyContextFromFacts,
  buildSleepSafetyPrompt,
  ENOUGH_MINUTES,
  type SleepSafetyContext,
  violatesSleepSafety,
} from "@/features/nights/sleepSafety/sleepSafety";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { callAI } from "./callAI";
import { joinLines } from "./joinLines";
import { radarPrompt } from "./prompts/radar";
import { buildRadarRuleAdvice } from "./radarRuleAdvice";
import type {
  RadarPeriod,
  RadarSleepAdvice,
  RadarSleepAdviceRequest,
  RadarSleepAdviceResult,
  RadarStageKey,
} from "./radarTypes";

/**
 * The order is that of the headers in the prompt. The parser relies on it: a stage may end only at
 * a stage listed after it, or at the closing headers.
 */
const RADAR_STAGE_MARKERS: readonly (readonly [marker: string, key: RadarStageKey])[] = [
  ["深睡", "deep"],
  ["浅睡", "light"],
  ["REM", "rem"],
  ["清醒", "wake"],
];
const STAGES = RADAR_STAGE_MARKERS.map(([marker]) => marker);
const CLOSING = ["收束", "建议"];

/** What stands under a header, up to the first of the headers that may follow. */
export function extractSection(text: string, header: string, following: readonly string[]): string {
  const start = text.indexOf(`【${header}】`);
  if (start < 0) return "";
  // The 2 stands for the brackets around the header, so 【深睡】 skips 4 characters.
  const body = text.slice(start + header.length + 2);
  const ends = following.map((next) => body.indexOf(`【${next}】`)).filter((end) => end >= 0);
  // A header that is missing has been filtered out, and the body's own length is the limit when
  // none is found. In "【深睡】90分钟【REM】20分钟" the light stage is absent, so deep sleep ends at REM and
  // gives "90分钟".
  return body.slice(0, Math.min(body.length, ...ends)).trim();
}

/**
 * The recommendations stay out of the summary. Empty parts leave no blank paragraphs.
 */
const joinSections = ({ overview, stageInsights, conclusion }: Omit<RadarSleepAdvice, "summary">) =>
  joinLines([overview, ...stageInsights.map(({ text }) => text), conclusion], "\n\n");

/** A bullet or a list number goes, a time or an amount stays. */
const withoutBullet = (line: string) => line.trim().replace(/^[·•-]\s*|^\d+[.)、](?!\d)\s*/, "");

/**
 * A stage without words is left out of the list, so stageInsights can be shorter than four.
 */
export function parseRadarSleepAdvice(text: string): RadarSleepAdvice {
  const sections = {
    overview: extractSection(text, "总览", [...STAGES, ...CLOSING]),
    stageInsights: RADAR_STAGE_MARKERS.flatMap(([marker, key], i) => {
      const words = extractSection(text, marker, [...STAGES.slice(i + 1), ...CLOSING]);
      return words ? [{ key, text: words }] : [];
    }),
    conclusion: extractSection(text, "收束", ["建议"]),
    recommendations: extractSection(text, "建议", []).split("\n").map(withoutBullet).filter(Boolean),
  };
  const summary = joinSections(sections);
  if (summary) return { ...sections, summary };
  // Reached when the overview, the stages and the conclusion are all empty. The text under 总结, or
  // else the whole reply, then stands as both overview and summary, so an answer without headers
  // is still shown.
  const overview = extractSection(text, "总结", ["建议"]) || text.trim();
  return { ...sections, overview, summary: overview };
}

/**
 * Uses the headers and bullets that parseRadarSleepAdvice reads, so a fallback text can be parsed
 * like a reply.
 */
function printAdvice({ overview, stageInsights, conclusion, recommendations }: RadarSleepAdvice): string {
  const markerOf = (key: RadarStageKey) => RADAR_STAGE_MARKERS.find(([, known]) => known === key)?.[0] ?? "清醒";
  return [
    `【总览】${overview}`,
    ...stageInsights.map(({ key, text }) => `【${markerOf(key)}】${text}`),
    `【收束】${conclusion}`,
    "【建议】",
    ...recommendations.map((text) => `· ${text}`),
  ].join("\n");
}

/** The programme keeps the nights short on purpose. */
function adviseByRules(period: RadarPeriod, { averageDurationMinutes: minutes }: SleepSafetyContext): RadarSleepAdvice {
  const isPlanned = planBlocksNow("earlyBedAdvice");
  // A mean of 0 counts as no figure, not as a very short night. During the planned programme the
  // shortage isn't passed on either.
  const shortMinutes = !isPlanned && minutes > 0 && minutes < ENOUGH_MINUTES ? minutes : undefined;
  return buildRadarRuleAdvice(period, isPlanned, liesAwakeLately(), shortMinutes);
}

/** What a night, a week or a month of the radar's figures says, stage by stage. */
export async function generateRadarSleepAdvice(
  request: RadarSleepAdviceRequest,
  given?: RadarSleepAdvice,
): Promise<RadarSleepAdviceResult> {
  const { summary, nights } = request;
  // The nights themselves are preferred; the summary text is read for the context only when they
  // aren't given.
  const context = nights ? buildSleepSafetyContext(nights) : buildSleepSafetyContextFromFacts(summary);
  const ruleAdvice = given ?? adviseByRules(request.period, context);
  // Advice given without a summary gets one joined from its sections, as a parsed reply would.
  const local = { ...ruleAdvice, summary: ruleAdvice.summary || joinSections(ruleAdvice) };
  const fallback = printAdvice(local);
  const systemPrompt = radarPrompt(request, buildSleepSafetyPrompt(context));
  const reply = await callAI(summary, { temperature: 0.82, maxTokens: 900, fallback, isMaterial: true }, systemPrompt);
  // Text and sections are replaced together, so the two forms of the result don't contradict each
  // other.
  if (violatesSleepSafety(reply.text, context)) return { ...reply, text: fallback, isFallback: true, parsed: local };
  return { ...reply, parsed: parseRadarSleepAdvice(reply.text) };
}
