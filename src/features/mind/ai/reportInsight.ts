/*
 * Asks a model to word a sleep report's insight and lays its JSON over a local insight that is
 * already complete. The facts, a safety prompt and the request go out as one message; the reply is
 * read field by field, and what it lacks is taken from the local insight. An analysis of the older
 * form is first turned into such a local insight and then takes the same path. The small parsers
 * accept unknown input and drop or fill what doesn't fit, so a half-good reply is still of use.
 */
import { asArray, asNumber, asOneOf, asRecord } from "@/core/read";
import {
  buildSleepSafetyContextFromFacts,
  buildSleepSafetyPrompt,
  type SleepSafetyContext,
} from "@/features/nights/sleepSafety/sleepSafety";
import { generate, optionalWordsOf, readJsonReply, wordListOf, wordsOf } from "./jsonReply";
import { REPORT_INSIGHT_SYSTEM_PROMPT } from "./prompts/insights";
import { REPORT_INSIGHT_REQUEST } from "./prompts/reportForm";
import {
  FOCUS_KEYS,
  type LegacyReportAnalysis,
  type PopulationCompare,
  type ReportInsight,
  STAGE_KEYS,
  type StageAssessment,
  type StageGlance,
} from "./reportTypes";

export interface ReportInsightResult {
  analysis: ReportInsight;
  isFallback: boolean;
  latencyMs: number;
}

/**
 * Items without assessment words are dropped before the cut to six, so they take no place: eight
 * items, two of them empty, still give six. A missing label is replaced by the stage's key.
 */
export const parseStageAssessments = (value: unknown): StageAssessment[] =>
  (asArray(value) ?? [])
    .flatMap((item) => {
      const { key, label, assessment } = asRecord(item) ?? {};
      const stage = asOneOf(key, STAGE_KEYS) ?? "deep";
      const words = wordsOf(assessment);
      return words ? [{ key: stage, label: wordsOf(label) || stage, assessment: words }] : [];
    })
    .slice(0, 6);

/**
 * A glance needs both a label and a value to be shown. The filter runs before the cut to five, so
 * incomplete ones don't push out good ones; a missing trend becomes a level arrow.
 */
export const parseStageGlances = (value: unknown): StageGlance[] =>
  (asArray(value) ?? [])
    .map((item) => {
      const { key, label, value: figure, trend, note } = asRecord(item) ?? {};
      return {
        key: wordsOf(key) || "stage",
        label: wordsOf(label),
        value: wordsOf(figure),
        trend: optionalWordsOf(trend) ?? "→",
        note: wordsOf(note),
      };
    })
    .filter(({ label, value: figure }) => label && figure)
    .slice(0, 5);

function readCompare(value: unknown, local: PopulationCompare): PopulationCompare {
  const given = asRecord(value);
  if (!given) return local;
  return {
    youLabel: optionalWordsOf(given.youLabel) ?? local.youLabel,
    normLabel: optionalWordsOf(given.normLabel) ?? local.normLabel,
    normRange: optionalWordsOf(given.normRange) ?? local.normRange,
    caption: optionalWordsOf(given.caption) ?? local.caption,
    fillPct: asNumber(given.fillPct) || local.fillPct,
  };
}

/** The model's insight laid over the one made by rules, field by field. */
export function parseReportInsightJson(text: string, local: ReportInsight): ReportInsight | null {
  const reply = readJsonReply(text);
  if (!reply) return null;
  // The two main texts stand in for each other in one direction: with nothing but `overallSummary`
  // "A" in the reply, focus, synthesis and summary all become "A". Without any focus text the
  // whole reply is refused, even if it has a synthesis.
  const focusInsight = optionalWordsOf(reply.focusInsight) ?? wordsOf(reply.overallSummary);
  const overallSynthesis = optionalWordsOf(reply.overallSynthesis) ?? focusInsight;
  if (!focusInsight || !overallSynthesis) return null;
  const evidenceIds = wordListOf(reply.evidenceIds, 2);
  const stageGlances = parseStageGlances(reply.stageGlances);
  const stageAssessments = parseStageAssessments(reply.stageAssessments);
  const vitalsGlance = optionalWordsOf(reply.vitalsGlance) ?? local.vitalsGlance;
  // An empty list from the model counts as no list and leaves the local one in place.
  // `vitalsGlance` is left out as a key when neither side has words for it, and `overallSummary`
  // repeats the synthesis so that both fields agree.
  return {
    summaryLabel: wordsOf(reply.summaryLabel) || local.summaryLabel,
    deltaTitle: wordsOf(reply.deltaTitle) || local.deltaTitle,
    deltaSub: wordsOf(reply.deltaSub) || local.deltaSub,
    focusKey: asOneOf(reply.focusKey, FOCUS_KEYS) ?? local.focusKey,
    focusLabel: wordsOf(reply.focusLabel) || local.focusLabel,
    focusInsight,
    populationCompare: readCompare(reply.populationCompare, local.populationCompare),
    evidenceIds: evidenceIds.length ? evidenceIds : local.evidenceIds,
    stageGlances: stageGlances.length ? stageGlances : local.stageGlances,
    ...(vitalsGlance && { vitalsGlance }),
    overallSynthesis,
    companionPrompt: wordsOf(reply.companionPrompt) || local.companionPrompt,
    stageAssessments: stageAssessments.length ? stageAssessments : local.stageAssessments,
    overallSummary: overallSynthesis,
    suggestions: [],
  };
}

/** The report's insight in the model's words. */
export async function generateReportInsightBrief(
  facts: string,
  local: ReportInsight,
  context: SleepSafetyContext = buildSleepSafetyContextFromFacts(facts),
): Promise<ReportInsightResult> {
  // The fallback is the local insight as JSON, the same form that `parseReportInsightJson` reads,
  // so a server that answers with it needs no reader of its own.
  const { content: analysis, ...outcome } = await generate({
    message: [REPORT_INSIGHT_REQUEST, buildSleepSafetyPrompt(context), facts].join("\n\n"),
    systemPrompt: REPORT_INSIGHT_SYSTEM_PROMPT,
    options: { temperature: 0.55, maxTokens: 1600, fallback: JSON.stringify(local) },
    local,
    read: (text) => parseReportInsightJson(text, local),
    safety: {
      context,
      visible: (insight) => [
        insight.summaryLabel,
        insight.deltaTitle,
        insight.focusInsight,
        insight.overallSynthesis,
        ...insight.stageAssessments.map(({ assessment }) => assessment),
        ...insight.stageGlances.map(({ note }) => note),
      ],
    },
  });
  return { analysis, ...outcome };
}

/** The report's insight for an analysis of the older form. */
export function generateReportAiAnalysis(
  facts: string,
  { summaryLabel, stageAssessments, overallSummary, suggestions }: LegacyReportAnalysis,
  context?: SleepSafetyContext,
): Promise<ReportInsightResult> {
  // Fills the newer form from the four older fields. The title is the first suggestion's text, or
  // the summary label if there is none; the subtitle is cut to the first 48 UTF-16 units of the
  // summary. `stageGlances` starts empty, so glances appear only if the model gives some.
  const local: ReportInsight = {
    summaryLabel,
    deltaTitle: suggestions[0]?.text || summaryLabel,
    deltaSub: overallSummary.slice(0, 48),
    focusKey: "duration",
    focusLabel: "焦点阶段 · 总时长",
    focusInsight: overallSummary,
    populationCompare: {
      youLabel: "—",
      normLabel: "成人常见",
      normRange: "≥7h",
      caption: "数据不足 · 非诊断",
      fillPct: 0.3,
    },
    evidenceIds: ["aasm-duration-consensus-2015"],
    stageGlances: [],
    overallSynthesis: overallSummary,
    companionPrompt: "根据我昨夜的睡眠报告，帮我解释关键变化，先不要给行动清单。",
    stageAssessments,
    overallSummary,
    suggestions: [],
  };
  // An undefined context triggers the default parameter there, which builds one from the facts.
  return generateReportInsightBrief(facts, local, context);
}
