const IGNORED = /[\s，,。？！、.!?;；：:"'()（）【】]/g;

/** A text as overlap and option labels are compared: lower case, without spaces and punctuation. */
export const normalizeForMatch = (text: string): string => text.toLowerCase().replace(IGNORED, "");

/** Every pair of neighbouring characters. Build it once for a text that is compared with many others. */
export function bigramsOf(text: string): Set<string> {
  const plain = normalizeForMatch(text);
  return new Set(Array.from({ length: Math.max(0, plain.length - 1) }, (_, at) => plain.slice(at, at + 2)));
}

/** The share of the smaller set that both have, from 0 to 1. */
export function bigramOverlap(a: Set<string>, b: Set<string>): number {
  const [smaller, larger] = a.size < b.size ? [a, b] : [b, a];
  let shared = 0;
  for (const pair of smaller) if (larger.has(pair)) shared += 1;
  return smaller.size && shared / smaller.size;
}

export const ngramOverlap = (a: string, b: string): number => bigramOverlap(bigramsOf(a), bigramsOf(b));
