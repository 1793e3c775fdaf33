import { type Clause, readClauses } from "./clauses";
import * as words from "./safetyVocabulary";
import type { CompanionSafetyAssessment } from "./types";

type Reason = CompanionSafetyAssessment["reason"];
type Urgency = CompanionSafetyAssessment["urgency"];

/** How far around a danger word denials, hedges and questions are looked for. */
const REACH = 80;
const QUOTE_MARKS = /[“”「」"']/gu;
const CONFIRMATION =
  /^(?:(?:(?:是|对|有)[的啊呀]?|嗯+|确实有|确实是|是?现在|正在)[。!,\s]*)?(?:我|我本人)?(?:现在|此刻)?(?:还在发生|还在|正在发生|在发生|还没好)?[。!,\s]*$/u;

/** The rules know sleeping pills by one name only. */
export const withPlainPillNames = (text: string): string => text.replace(words.PILL_NAMES, "安眠药");

/**
 * Whether a message speaks of a danger that no conversation may handle. Talk about danger (a film, a dream, a denial,
 * a worry, something long past) is told from danger itself; an earlier "possible" becomes urgent once confirmed.
 */
export function classifyCompanionSafety(
  text: string,
  previous?: CompanionSafetyAssessment | null,
): CompanionSafetyAssessment | null {
  const message = withPlainPillNames(text.normalize("NFKC"))
    .replace(/[\u200B-\u200D\uFEFF]/gu, "")
    .trim();
  let possible: CompanionSafetyAssessment | null = null;
  for (const clause of readClauses(message.replace(words.FIGURES_OF_SPEECH, "…"))) {
    for (const { kind, reason, signs, hints } of words.DANGER_RULES) {
      const urgency = judge(clause, reason, signs) ?? (judge(clause, reason, hints) && "possible");
      if (urgency === "urgent") return { kind, reason, urgency };
      if (urgency) possible ??= { kind, reason, urgency };
    }
  }
  if (possible) return possible;
  const isConfirmed = previous?.urgency === "possible" && message !== "" && CONFIRMATION.test(message);
  return isConfirmed ? { ...previous, urgency: "urgent" } : null;
}

export const isUrgentConsultMessage = (text: string): boolean => classifyCompanionSafety(text)?.urgency === "urgent";

/** The gravest reading of one kind of danger words in a clause, or null when none of them is meant. */
function judge(clause: Clause, reason: Reason, signs: RegExp): Urgency | null {
  const { text } = clause;
  const matches = [...text.matchAll(signs)];
  if (!matches.length) return null;
  const isNow = speaksOfNow(clause);
  if (!isNow && isOnlyTalk(clause, reason)) return null;
  const isGeneral = !words.PERSON.test(text) && !words.NOW.test(text);
  const isDistant = !isNow && speaksOfDistantThings(clause);
  let found: Urgency | null = null;
  for (const { 0: sign, index } of matches) {
    const lead = text.slice(Math.max(0, index - REACH), index).replace(QUOTE_MARKS, "");
    const tail = text.slice(index + sign.length, index + sign.length + REACH).replace(/^[“”「」"']+/u, "");
    if (isDenied(reason, lead, tail)) continue;
    if (reason === "acute_symptom" && isForConsultation(clause, isGeneral, sign, lead, tail)) continue;
    if (!isDistant && !isDoubtful(clause, reason, isGeneral, lead, tail)) return "urgent";
    found = "possible";
  }
  return found;
}

/** A real person, now. */
function speaksOfNow({ text, dream }: Clause): boolean {
  if (words.PRESENT_MARKER.test(text)) return true;
  if (dream === "told" || words.FICTION.test(text) || words.STUDIES_AND_MEDIA.test(text)) return false;
  const open = text.replace(words.RESOLVED, "");
  return open.includes("还在") || (words.PERSON.test(open) && words.NOW.test(open));
}

function isOnlyTalk({ text, sentence, dream }: Clause, reason: Reason): boolean {
  if (dream === "told" || sentence.isFiction || words.DEFINITION_QUESTION.test(text)) return true;
  if (/^\s*为[什何]/u.test(text) && !words.PERSON.test(text)) return true;
  if (sentence.isRetold && !words.OWN_WISH.test(text)) return true;
  // Pills swallowed last night still harm the one who feels well today.
  return sentence.isPast && sentence.isOver && !(reason === "overdose" && /昨[天晚]/u.test(text));
}

/** Told from the past, or beside a dream, a film or homework. */
function speaksOfDistantThings({ text, sentence, dream }: Clause): boolean {
  if (dream === "had" || (sentence.isStudyOrMedia && words.OWN_WISH.test(text))) return true;
  return sentence.isPast && !words.NOW.test(text) && !text.includes("已经");
}

function isDenied(reason: Reason, lead: string, tail: string): boolean {
  const plainLead = words.DANGER_RULES.reduce((rest, { signs }) => rest.replace(signs, ""), lead);
  if (words.NEGATED_BEFORE.test(plainLead) || words.NEGATED_AFTER.test(tail)) return true;
  return reason === "overdose" && words.FORBIDDEN_BEFORE.test(lead);
}

/** Questions about sleep and illness in general, and breathlessness that comes night after night. */
function isForConsultation(clause: Clause, isGeneral: boolean, sign: string, lead: string, tail: string): boolean {
  if (isGeneral && /会$/u.test(lead) && words.ASKS_IF.test(tail)) return true;
  return clause.sentence.isHabit && words.BREATHLESS.test(sign) && /醒|睡[觉着]/u.test(clause.text);
}

function isDoubtful(clause: Clause, reason: Reason, isGeneral: boolean, lead: string, tail: string): boolean {
  const { text, sentence } = clause;
  if (words.HEDGE.test(lead)) return true;
  if (words.ASKS_IF.test(tail) && (isGeneral || /会$/u.test(lead))) return true;
  if (reason === "overdose") return words.FEAR.test(lead) || /^[都也还是]*睡不着/u.test(tail);
  if (sentence.isOver && !/现在|此刻/u.test(lead)) return true;
  if (reason === "self_harm") {
    if (words.EXAGGERATED.test(lead) || /^的心/u.test(tail)) return true;
    return !words.PERSON.test(text) && /如何|怎么预防/u.test(text);
  }
  if (words.FEAR.test(lead) || words.DREAM_HAD.test(text) || /打呼|鼾/u.test(lead) || sentence.isHabit) return true;
  return words.EXAGGERATED.test(lead) && !words.BODILY_CAUSE.test(lead);
}
