import type { BedtimeBucket, StoredNight } from "./types";

/** What the morning check-in asks. Whatever tells of all answers has a record of them, which lacks none. */
export interface CheckInAnswers {
  /** 1 to 4 */
  mood: number;
  bedtimeBucket: BedtimeBucket;
  napMinutes: number;
  caffeineAfter14: boolean;
  tags: string[];
}

export type CheckInQuestion = keyof CheckInAnswers;

/** Where a night keeps each answer, in the order in which they are told. */
const FIELDS = {
  mood: "subjectiveMood",
  bedtimeBucket: "bedtimeBucket",
  napMinutes: "napMinutes",
  caffeineAfter14: "caffeineAfter14",
  tags: "morningTags",
} as const satisfies Record<CheckInQuestion, keyof StoredNight>;

const QUESTIONS = Object.keys(FIELDS) as CheckInQuestion[];

type Answered = Partial<Pick<StoredNight, (typeof FIELDS)[CheckInQuestion]>>;

export const answersOf = (night: Answered): Partial<CheckInAnswers> =>
  Object.fromEntries(QUESTIONS.map((question) => [question, night[FIELDS[question]]]));

export const fieldsOf = (answers: Partial<CheckInAnswers>): Answered =>
  Object.fromEntries(QUESTIONS.map((question) => [FIELDS[question], answers[question]]));

/** What there is to say of each answer that was given. */
export function ofEachAnswer<T>(
  answers: Partial<CheckInAnswers>,
  say: { [Q in CheckInQuestion]: (answer: CheckInAnswers[Q]) => T },
): T[] {
  const sayOf = <Q extends CheckInQuestion>(question: Q): T[] => {
    const answer = answers[question];
    return answer === undefined ? [] : [say[question](answer)];
  };
  return QUESTIONS.flatMap(sayOf);
}
