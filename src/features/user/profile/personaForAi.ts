import type { SleepPersona } from "./types";

type Answer = Exclude<keyof SleepPersona, "completedAt" | "skippedAt" | "timesSkipped">;

/** Each answer stands in the companion's memory as a fact, and there the user lets the AI use it or not. */
export const FACT_OF_ANSWER = {
  nickname: "identity.nickname",
  sleepType: "concern.sleep_type",
  gender: "identity.gender",
  ageRange: "identity.age_range",
  personalityTone: "preference.personality.tone",
  mainConcern: "concern.main",
  bedtimeMood: "concern.bedtime_mood",
  companionStyle: "preference.companion.style",
} as const satisfies Record<Answer, string>;

let mayAiUse = (_stableKey: string): boolean => true;

export function registerFactSwitch(reader: typeof mayAiUse): void {
  mayAiUse = reader;
}

const ANSWERS = Object.keys(FACT_OF_ANSWER) as Answer[];

/** Whether the AI may know this answer, wherever else the app has it from. */
export const isAnswerForAi = (answer: Answer): boolean => mayAiUse(FACT_OF_ANSWER[answer]);
export const areAllAnswersForAi = (): boolean => ANSWERS.every(isAnswerForAi);

export type PersonaForAi = Pick<SleepPersona, "gender" | "ageRange"> & Partial<SleepPersona>;

/** What any text for the AI may say of the answers. One that the user keeps from it is missing, or secret. */
export function personaForAi(persona: SleepPersona): PersonaForAi {
  const known = ANSWERS.filter(isAnswerForAi).map((answer) => [answer, persona[answer]]);
  const { completedAt, skippedAt } = persona;
  return { gender: "secret", ageRange: "secret", completedAt, skippedAt, ...Object.fromEntries(known) };
}
