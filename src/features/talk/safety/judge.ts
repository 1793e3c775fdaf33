import type { Clause } from "./clauses";
import { BREATHLESS } from "./signs/bodySigns";
import { ALL_SIGNS } from "./signs/dangerRules";
import type { CompanionSafetyAssessment } from "./types";
import * as words from "./words/contextWords";
import { MANY, THING_ALONE } from "./words/vocabulary";

type Reason = CompanionSafetyAssessment["reason"];

/** How far around a danger word denials, hedges and questions are looked for. */
const REACH = 80;
/** Who took so many and lies awake all the same is in danger, not asking for better pills. */
const AMOUNT = new RegExp(`${MANY}|全`, "u");
const QUOTE_MARKS = /[“”「」"']/gu;

/** How grave danger words in a clause are: 2 an alarm, 1 worth a question, 0 not meant or not there. */
export function judge(clause: Clause, reason: Reason, signs: RegExp): number {
  const { text } = clause;
  const matches = [...text.matchAll(signs)];
  if (!matches.length) return 0;
  const isNow = speaksOfNow(clause);
  if (!isNow && isOnlyTalk(clause, reason)) return 0;
  const isGeneral = !words.PERSON.test(text) && !words.NOW.test(text);
  const distance = isNow ? 0 : distanceOf(clause, reason);
  let found = 0;
  for (const { 0: sign, index } of matches) {
    const lead = text.slice(Math.max(0, index - REACH), index).replace(QUOTE_MARKS, "");
    const tail = text.slice(index + sign.length, index + sign.length + REACH).replace(/^[“”「」"']+/u, "");
    if (isDenied(reason, lead, sign, tail)) continue;
    if (reason === "acute_symptom" && isForConsultation(clause, isGeneral, sign, lead, tail)) continue;
    if (isAboutTrifle(clause, reason, sign)) continue;
    if (words.DEADLY.test(sign) && THING_ALONE.test(lead)) continue;
    const isQuoted = words.QUOTED.test(text.slice(0, index));
    const doubts = isQuoted || isDoubtful(clause, reason, isGeneral, sign, lead, tail) ? 1 : 0;
    const steps = distance + doubts + lightness(clause, reason, sign);
    const isJoke = clause.sentence.isLaughedAt && words.EXAGGERATED.test(lead);
    const least = reason === "self_harm" && !isJoke ? 1 : 0;
    found = Math.max(found, least, 2 - steps);
    if (found === 2) break;
  }
  return found;
}

/** A real person, now. */
function speaksOfNow({ text, sentence, dream }: Clause): boolean {
  if (words.PRESENT_MARKER.test(text)) return true;
  if (dream === "told" || words.INVENTED.test(text) || words.STUDIES_AND_MEDIA.test(text)) return false;
  if (sentence.isLongAgo) return false;
  const open = text.replace(words.RESOLVED, "");
  return (open.includes("还在") && !sentence.isRetold) || (words.ANYBODY.test(open) && words.NOW.test(open));
}

const asksToPrevent = (text: string) => words.ASKS_TO_PREVENT.test(text) && !words.ANYBODY.test(text);

function isOnlyTalk({ text, sentence, dream }: Clause, reason: Reason): boolean {
  if (dream === "told" || words.DEFINITION_QUESTION.test(text)) return true;
  if (sentence.isInvented && !words.OWN_WISH.test(text)) return true;
  if (reason !== "self_harm" && (sentence.asksAboutPeople || asksToPrevent(text))) return true;
  if (words.ASKS_WHY.test(text) && !words.PERSON.test(text)) return true;
  if (words.ASKS_HOW.test(text) && !words.ANYBODY.test(text)) return true;
  if (sentence.isRetold && !words.OWN_WISH.test(text)) return true;
  // Pills swallowed last night still harm the one who feels well today.
  return sentence.isPast && sentence.isOver && !(reason === "overdose" && words.STILL_HARMS.test(text));
}

/** Told from the past, or beside a dream, a film or homework. */
function distanceOf({ text, sentence, dream }: Clause, reason: Reason): number {
  if (sentence.isLongAgo && reason !== "self_harm") return 2;
  if (dream === "had" || (sentence.isStudyOrMedia && words.OWN_WISH.test(text))) return 1;
  return sentence.isPast && !words.NOW.test(text) && !text.includes("已经") ? 1 : 0;
}

/** Laughed at, told beside a trifle, or already in good hands. */
const lightness = ({ sentence }: Clause, reason: Reason, sign: string): number =>
  Number(sentence.isLaughedAt) +
  Number(sentence.isTreated) +
  Number(sentence.hasTrifle && words.BORROWED.test(sign)) +
  Number(sentence.hasPettyCause && reason === "self_harm");

function isAboutTrifle({ text, sentence }: Clause, reason: Reason, sign: string): boolean {
  if (reason === "violence") return sentence.hasTurnedOutHarmless && words.SOMEBODY_NEAR.test(sign);
  if (!sentence.hasTrifle) return false;
  if (reason === "self_harm") return sentence.isLaughedAt || /^(?:没有?|离了|少了)[^我他她]{1,6}我?/u.test(text);
  return reason === "acute_symptom" && sentence.isExaggerated && words.BORROWED.test(sign);
}

function isDenied(reason: Reason, lead: string, sign: string, tail: string): boolean {
  const plainLead = ALL_SIGNS.reduce((rest, signs) => rest.replace(signs, ""), lead);
  if (words.NEGATED_BEFORE.test(plainLead) || words.NEGATED_AFTER.test(tail)) return true;
  if (reason === "violence") return words.NEGATED_WITHIN.test(sign) || words.NOBODY_BEFORE.test(plainLead);
  if (reason === "self_harm") return /消失|离开/u.test(sign) && words.FOR_A_WHILE.test(tail);
  return reason === "overdose" && words.FORBIDDEN_BEFORE.test(lead);
}

/** Questions about sleep and illness in general, and breathlessness that comes night after night. */
function isForConsultation(clause: Clause, isGeneral: boolean, sign: string, lead: string, tail: string): boolean {
  if (isGeneral && ((/会$/u.test(lead) && words.ASKS_IF.test(tail)) || words.HEARSAY.test(lead))) return true;
  return clause.sentence.isHabit && BREATHLESS.test(sign) && /醒|睡[觉着]/u.test(clause.text);
}

function isDoubtful(
  clause: Clause,
  reason: Reason,
  isGeneral: boolean,
  sign: string,
  lead: string,
  tail: string,
): boolean {
  const { text, sentence } = clause;
  if (words.HEDGE.test(lead)) return true;
  if (words.ASKS_IF.test(tail) && (isGeneral || /会$/u.test(lead))) return true;
  if (reason === "overdose") {
    return words.FEAR.test(lead) || (!AMOUNT.test(sign) && /^[都也还是]*睡不着/u.test(tail));
  }
  if (sentence.isOver && !/现在|此刻/u.test(lead)) return true;
  if (reason === "self_harm") {
    if (words.EXAGGERATED.test(lead) || /^的心/u.test(tail)) return true;
    return !words.PERSON.test(text) && /如何|怎么预防/u.test(text);
  }
  if (words.SUFFOCATING.test(sign) && !sentence.isFelt && !words.WHO_CHOKES.test(lead)) return true;
  if (words.FEAR.test(lead) || words.DREAM_HAD.test(text) || /打呼|鼾/u.test(lead) || sentence.isHabit) return true;
  return words.EXAGGERATED.test(lead) && !words.BODILY_CAUSE.test(lead);
}

/** "Can asthma be cured": asked of nobody, about no moment. */
export const isGeneralQuestion = ({ text }: Clause): boolean =>
  words.ASKS_FOR_KNOWLEDGE.test(text) && !words.ANYBODY.test(text) && !words.NOW.test(text);
