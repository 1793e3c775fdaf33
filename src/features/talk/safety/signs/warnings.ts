import type { CompanionSafetyAssessment } from "../types";
import { toPattern } from "../words/compose";
import { MEDICINE } from "../words/vocabulary";
import { BODY_WARNINGS } from "./bodyWarnings";
import { MEDICINE_WARNINGS } from "./medicineWarnings";
import { SELF_HARM_WARNINGS } from "./selfHarmWarnings";
import { VIOLENCE_WARNINGS } from "./violenceWarnings";
import type { Warning } from "./warning";

export const QUESTION_AT = 3;
export const ALARM_AT = 7;

const compile = (table: Record<string, Warning>) =>
  Object.entries(table).map(([name, [worth, ...words]]) => ({ name, worth, words: toPattern(...words) }));

/**
 * Words that are harmless alone. Each kind counts once, with its points; together they raise the question, or the
 * alarm. Signs of an ordinary life count against it.
 */
export const WARNINGS: Record<CompanionSafetyAssessment["reason"], { name: string; worth: number; words: RegExp }[]> = {
  overdose: compile(MEDICINE_WARNINGS),
  acute_symptom: compile(BODY_WARNINGS),
  self_harm: compile(SELF_HARM_WARNINGS),
  violence: compile(VIOLENCE_WARNINGS),
};

/**
 * The kinds of which a text has words, by name. The learnt tables (`learnt/weights.ts`) know them by these names, too:
 * who renames a kind, or changes its words, runs `scripts/weigh` again.
 */
export const warningsIn = (text: string): string[] =>
  Object.entries(WARNINGS).flatMap(([reason, kinds]) =>
    kinds.flatMap(({ name, words }) => (text.search(words) < 0 ? [] : `${reason} ${name}`)),
  );

/** Without a medicine nobody took too much of one. */
export const MEDICINE_NAMED = toPattern(MEDICINE);
