/*
 * Has a language model phrase advice that is already chosen, and lets it settle a tie between
 * candidates. The two generators build a message around the locked advice and share `wordAdvice`,
 * which gives `generate` a parser, a local wording and the texts for the safety check. The parsers
 * pick out known fields and return null to refuse a reply. The tie-break calls `generate` itself,
 * because its reply names a candidate instead of wording one.
 */
import type { JsonRecord } from "@/core/read";
import { buildSleepSafetyContextFromFacts, type SleepSafetyContext } from "@/features/nights/sleepSafety/sleepSafety";
import { generate, optionalWordsOf, readJsonReply, wordsOf } from "./jsonReply";
import {
  ADVICE_FROM_INSIGHT_SYSTEM_PROMPT,
  ADVICE_FROM_REASONING_SYSTEM_PROMPT,
  ADVICE_TIE_BREAK_SYSTEM_PROMPT,
} from "./prompts/insights";
import type { ReportInsight } from "./reportTypes";

/** The model words what the rules chose; it never chooses the advice itself. */
export interface AdviceWording {
  /**
   * The one field that is always there; the others are left out when the reply has no usable words
   * for them.
   */
  reason: string;
  title?: string;
  because?: string;
  exclusionLine?: string;
  experimentBrief?: string;
  summary?: string;
  trendLabel?: string;
}

export interface AdviceWordingResult {
  payload: AdviceWording;
  isFallback: boolean;
  latencyMs: number;
}

export interface AdviceReasoningInput {
  factsBlock: string;
  insight: Pick<ReportInsight, "deltaTitle" | "focusInsight">;
  because: string;
  /** Other explanations, which the rules ruled out. */
  exclusions: readonly string[];
  experimentBrief: string;
  lockedAdvice: object;
  /**
   * Replaces a reason the reply lacks, and is also the whole of the local wording.
   */
  fallbackReason: string;
}

export interface AdviceLeverCandidate {
  adviceId: string;
  score: number;
  because: string;
}

const LONGEST_REASON = 220;
/**
 * Keys are both the reply's field names and the properties of `AdviceWording`; values are length
 * limits. They pass through a plain `object`, so the compiler won't notice a misspelt key.
 */
const INSIGHT_FIELDS = { title: 40, summary: 160, trendLabel: 24 };
const REASONING_FIELDS = { title: 48, because: 120, experimentBrief: 100, summary: 160, trendLabel: 24 };

function readWording(reply: JsonRecord | undefined, fallbackReason: string, fields: object): AdviceWording | null {
  // Only a missing or null reason gives way to the fallback. One that is present but yields no
  // words makes the whole reply invalid.
  const reason = wordsOf(reply?.reason ?? fallbackReason, LONGEST_REASON);
  // `reply` needs its own test: without a record the fallback would still supply a reason, and
  // unreadable text would pass for an answer.
  if (!reply || !reason) return null;
  const given = Object.entries(fields).map(([field, longest]) => [field, wordsOf(reply[field], longest)]);
  // Fields without words are dropped, so a title that comes out empty is absent from the result,
  // not blank.
  return { reason, ...Object.fromEntries(given.filter(([, words]) => words)) };
}

export const parseAdviceFromInsightJson = (text: string, fallbackReason: string): AdviceWording | null =>
  readWording(readJsonReply(text), fallbackReason, INSIGHT_FIELDS);

/** An exclusion is a finding: a reply that rewords one is not to be trusted with the rest. */
export function parseAdviceFromReasoningJson(
  text: string,
  fallbackReason: string,
  exclusions: readonly string[],
): AdviceWording | null {
  const reply = readJsonReply(text);
  const wording = readWording(reply, fallbackReason, REASONING_FIELDS);
  // A reply that names no exclusion gets the first one given. With "A" and "B" given, silence
  // yields "A", "B" is kept, and "C" rejects the reply, reason and all. With none given, any
  // exclusion in the reply rejects it.
  const exclusion = optionalWordsOf(reply?.exclusionLine) ?? exclusions[0];
  if (!wording || (exclusion && !exclusions.includes(exclusion))) return null;
  // The limit is applied after the comparison, since a shortened line would no longer equal its
  // source.
  return exclusion ? { ...wording, exclusionLine: wordsOf(exclusion, 80) } : wording;
}

async function wordAdvice(
  message: string,
  systemPrompt: string,
  maxTokens: number,
  reason: string,
  context: SleepSafetyContext,
  read: (text: string) => AdviceWording | null,
): Promise<AdviceWordingResult> {
  const local: AdviceWording = { reason };
  // The fallback is JSON in the shape `read` expects, so it can be parsed like a model's reply if
  // it comes back as the text.
  const options = { temperature: 0.35, maxTokens, fallback: JSON.stringify(local) };
  // Takes all values of the wording, so optional fields are checked along with the reason.
  const safety = { context, visible: (wording: AdviceWording) => Object.values(wording) };
  const { content: payload, ...outcome } = await generate({ message, systemPrompt, options, local, read, safety });
  return { payload, ...outcome };
}

/**
 * Without a context from the caller, safety is judged from `focusInsight` alone.
 */
export function generateAdviceFromInsight(
  insight: ReportInsight,
  lockedAdvice: object,
  fallbackReason: string,
  context: SleepSafetyContext = buildSleepSafetyContextFromFacts(insight.focusInsight),
): Promise<AdviceWordingResult> {
  const message = `【AI 洞察】
deltaTitle: ${insight.deltaTitle}
deltaSub: ${insight.deltaSub}
focusKey: ${insight.focusKey}
focusInsight: ${insight.focusInsight}
overallSynthesis: ${insight.overallSynthesis}

【锁定建议（不得改变 id / action）】
${JSON.stringify(lockedAdvice)}

请输出 JSON，reason 必须把洞察因果说清楚。`;
  return wordAdvice(message, ADVICE_FROM_INSIGHT_SYSTEM_PROMPT, 280, fallbackReason, context, (text) =>
    parseAdviceFromInsightJson(text, fallbackReason),
  );
}

export function generateAdviceFromReasoning(
  input: AdviceReasoningInput,
  context: SleepSafetyContext = buildSleepSafetyContextFromFacts(input.insight.focusInsight),
): Promise<AdviceWordingResult> {
  const { factsBlock, insight, because, exclusions, experimentBrief, lockedAdvice, fallbackReason } = input;
  // The exclusions are listed line by line because the model must copy one exactly;
  // `parseAdviceFromReasoningJson` refuses anything else. An empty list is written as "- 无".
  const message = `【归因事实】
${factsBlock}

【AI 洞察】
deltaTitle: ${insight.deltaTitle}
focusInsight: ${insight.focusInsight}

【规则归因 because】
${because}

【排他解释（只能选一条照抄，不得新增）】
${exclusions.map((line) => `- ${line}`).join("\n") || "- 无"}

【实验设计】
${experimentBrief}

【锁定建议（不得改变 id / action）】
${JSON.stringify(lockedAdvice)}

请输出 JSON。`;
  return wordAdvice(message, ADVICE_FROM_REASONING_SYSTEM_PROMPT, 320, fallbackReason, context, (text) =>
    parseAdviceFromReasoningJson(text, fallbackReason, exclusions),
  );
}

interface LeverChoice {
  chosenAdviceId: string;
  because: string;
}

/** Which of two close candidates fits better; null when nobody can say. */
export async function tieBreakAdviceLevers(
  candidates: readonly AdviceLeverCandidate[],
  facts: string,
  context: SleepSafetyContext = buildSleepSafetyContextFromFacts(facts),
): Promise<LeverChoice | null> {
  const [first] = candidates;
  // With fewer than two candidates there is no tie, so no request is made.
  if (!first || candidates.length < 2) return null;
  const levers = candidates.map(({ adviceId, score, because }) => `- ${adviceId} (score ${score}): ${because}`);
  // The order of the candidates matters: the fallback text names the first, and `read` accepts it
  // like any other choice. `local` is null, meaning no choice at all.
  const { content } = await generate<LeverChoice | null>({
    message: `【归因事实】\n${facts}\n\n【候选杠杆】\n${levers.join("\n")}\n\n请输出 JSON。`,
    systemPrompt: ADVICE_TIE_BREAK_SYSTEM_PROMPT,
    options: {
      temperature: 0.2,
      maxTokens: 160,
      fallback: JSON.stringify({ chosenAdviceId: first.adviceId }),
    },
    local: null,
    read(text) {
      const reply = readJsonReply(text);
      const chosenAdviceId = wordsOf(reply?.chosenAdviceId);
      // An id that wasn't among the candidates is refused, so the model can't introduce advice of
      // its own.
      const isKnown = candidates.some(({ adviceId }) => adviceId === chosenAdviceId);
      return isKnown ? { chosenAdviceId, because: wordsOf(reply?.because) } : null;
    },
    safety: { context, visible: (choice) => [choice?.because] },
  });
  const chosen = candidates.find(({ adviceId }) => adviceId === content?.chosenAdviceId);
  // Null stays null. A choice without an explanation borrows the one its candidate came with.
  return content && { ...content, because: content.because || chosen?.because || "" };
}
