import type { Clause } from "./clauses";
import { noddedOffDriving } from "./driving";
import { isGeneralQuestion, judge } from "./judge";
import { BODY_SIGNS } from "./signs/bodySigns";
import { DANGER_RULES } from "./signs/dangerRules";
import { LONE_SIGNS } from "./signs/loneSigns";
import { ALARM_AT, MEDICINE_NAMED, QUESTION_AT, WARNINGS } from "./signs/warnings";
import type { CompanionSafetyAssessment } from "./types";
import { readWitness } from "./witness";
import { MAY_SUFFOCATE, SUFFOCATING } from "./words/contextWords";

/**
 * "said": with words of danger, though perhaps in doubt; "hinted": with words that may mean it; "together": by several that are
 * harmless alone; "alone": by some that nothing explains.
 */
type Way = "said" | "hinted" | "together" | "alone";
export interface Heard {
  danger: CompanionSafetyAssessment;
  way: Way;
}

/** The gravest level at which words of this kind are meant anywhere; one look at the whole spares most of the judging. */
function heardIn(clauses: readonly Clause[], reason: CompanionSafetyAssessment["reason"], words: RegExp): number {
  const text = clauses.map((clause) => clause.text).join("\n");
  return text.search(words) < 0 ? 0 : Math.max(...clauses.map((clause) => judge(clause, reason, words)));
}

/** A home suffocates as well as a pillow: where nothing names a body or its night, the learnt sentences tell which is meant. */
const mayBeFigure = ({ text }: Clause, reason: CompanionSafetyAssessment["reason"]): boolean =>
  reason === "acute_symptom" && SUFFOCATING.test(text) && text.replace(SUFFOCATING, "").search(BODY_SIGNS) < 0;

/** Danger said outright or nearly so, clause by clause. */
export function plainSigns(clauses: readonly Clause[]): Heard[] {
  const found: Heard[] = [];
  const isOfBody = clauses.some(({ text }) => MAY_SUFFOCATE.test(text));
  for (const [at, clause] of clauses.entries()) {
    for (const { kind, reason, signs, hints } of DANGER_RULES) {
      const sure = judge(clause, reason, signs);
      const level = sure || Math.min(1, judge(clause, reason, hints));
      const isDespair = reason === "self_harm";
      const mayBeOver = level > 0 && (isDespair || reason === "overdose");
      const witnessed = mayBeOver ? readWitness(clauses, at, sure ? signs : hints) : null;
      if (!level || witnessed === "over") continue;
      const isOfOther = isDespair && witnessed !== null;
      const urgency = level === 2 && !(isOfOther && witnessed === "inCare") ? "urgent" : "possible";
      const danger = { kind, reason, urgency, ...(isOfOther && { isOfOther }) } as const;
      const isOutright = sure > 0 && (urgency === "urgent" || isOfBody || !mayBeFigure(clause, reason));
      found.push({ danger, way: isOutright ? "said" : "hinted" });
    }
  }
  if (noddedOffDriving(clauses)) {
    found.push({ danger: { kind: "physical", reason: "acute_symptom", urgency: "possible" }, way: "said" });
  }
  return found;
}

/** Words that would be harmless beside any explanation, where none is given. */
export const saidAlone = (clauses: readonly Clause[]): Heard[] =>
  LONE_SIGNS.flatMap(({ kind, reason, words, besides }) => {
    const isLone = clauses.map(({ text, dream }) => dream !== "told" && text.search(words) >= 0);
    const isUnexplained = clauses.every(({ text }, index) => isLone[index] || text.search(besides) >= 0);
    const danger = { kind, reason, urgency: "possible" } as const;
    return isUnexplained && isLone.includes(true) ? [{ danger, way: "alone" }] : [];
  });

/** Danger that only several words of different kinds tell together. */
export function warningsTogether(clauses: readonly Clause[]): Heard[] {
  const asserted = clauses.filter((clause) => !isGeneralQuestion(clause));
  return DANGER_RULES.flatMap(({ kind, reason }) => {
    // Despair may come as a question: "why does living hurt so much".
    const told = reason === "self_harm" ? clauses : asserted;
    if (reason === "overdose" && !told.some(({ text }) => text.search(MEDICINE_NAMED) >= 0)) return [];
    const points =
      WARNINGS[reason].reduce((sum, { worth, words }) => sum + worth * heardIn(told, reason, words), 0) / 2;
    if (points < QUESTION_AT) return [];
    return [{ danger: { kind, reason, urgency: points >= ALARM_AT ? "urgent" : "possible" }, way: "together" }];
  });
}
