import { toSimplified } from "@/core/simplified";
import { aboutTheSame } from "@/features/mind/memory/sameMatter";

/** "Did I ever dream of rain": what is looked for may be one character, and a common one. */
const SUBJECT = /(?:梦[到见]过?|梦过|做过|关于)(?:关于)?(.{1,8}?)的?(?:梦|[吗么嘛没?？]|$)/;

/** All dreams, first those that a question asks after. */
export function askedFirst<T extends { text: string }>(question: string, dreams: readonly T[]): T[] {
  const [, subject] = SUBJECT.exec(toSimplified(question.trim())) ?? [];
  const named = subject ? dreams.filter(({ text }) => toSimplified(text).includes(subject)) : [];
  return [...new Set([...named, ...aboutTheSame(question, dreams), ...dreams])];
}
