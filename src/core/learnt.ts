/**
 * What an ear knows: pieces of text, and for each of them the kinds for or against which it speaks. One letter names the
 * kind, the next one how much it says. The scripts in `scripts/weigh` learn such tables from labelled sentences.
 */
export interface LearntTable {
  /** What each kind weighs before a word is said. */
  bases: string;
  pieces: string;
  /** The pieces' weights, apart from them: a phone keeps a text with Chinese in it at twice the size. */
  weights: string;
  /** What its kinds are called, in its order, where they have names. */
  labels?: string;
}

/** Weights are whole numbers, so many to one. */
export const FINENESS = 12;
const FIRST_KIND = "a".charCodeAt(0);
/** The letters behind "~" can't be seen: the kinds after it go on with "À". */
const UP_TO_TILDE = "~".charCodeAt(0) - FIRST_KIND + 1;
const LATER_KINDS = "À".charCodeAt(0) - UP_TO_TILDE;
/** A weight's sign: "?" is nothing, "@" one, ">" takes one away: from "#" to "[" no character needs a backslash. */
export const NOTHING = "?".charCodeAt(0);
export const GREATEST_WEIGHT = "[".charCodeAt(0) - NOTHING;

export const writeWeight = (kind: number, weight: number): string =>
  String.fromCharCode((kind < UP_TO_TILDE ? FIRST_KIND : LATER_KINDS) + kind, NOTHING + weight);

const readKind = (letter: number): number => letter - (letter < LATER_KINDS ? FIRST_KIND : LATER_KINDS);

export const readWeight = (written: string, at = 0): number => written.charCodeAt(at + 1) - NOTHING;

/** Every run of up to so many characters, and "^" and "$" where the text begins and ends. */
export function runsOf(text: string, longest: number): string[] {
  const marked = `^${text}$`;
  // A face is one sign of two characters: so the tables have learnt to count.
  const { length: starts } = Array.from(marked);
  const runs: string[] = [];
  for (let start = 0; start < starts; start += 1) {
    const last = Math.min(start + longest, marked.length);
    for (let end = start + 1; end <= last; end += 1) runs.push(marked.slice(start, end));
  }
  return runs;
}

/** Opens at the first word that is heard: the app starts without it. */
export function once<T>(open: () => T): () => T {
  let opened: T | undefined;
  return () => (opened ??= open());
}

/** Each piece with its place in their list. */
export function numbered(pieces: string): Map<string, number> {
  const places = new Map<string, number>();
  // A phone's engine takes three times as long to make a pair of each first.
  pieces.split(" ").forEach((piece, place) => void places.set(piece, place));
  return places;
}

/**
 * What the pieces of a text weigh together, for each kind. Each piece counts once, and unknown ones say nothing. A table that
 * was learnt for other `kinds`, or in another order, would take each of them for another: it isn't opened.
 */
export function openTable(
  { bases, pieces, weights, labels }: LearntTable,
  kinds?: readonly string[],
): (pieces: readonly string[]) => number[] {
  if (kinds && labels !== undefined && labels !== kinds.join(" "))
    throw new Error(`This table was learnt for other labels than "${kinds.join(" ")}": run scripts/weigh again`);
  const open = once(() => ({
    weightOfNothing: bases.split(" ").map(Number),
    places: numbered(pieces),
    all: weights.split(" "),
  }));
  return (said) => {
    const { weightOfNothing, places, all } = open();
    const sums = [...weightOfNothing];
    for (const piece of new Set(said)) {
      const place = places.get(piece);
      if (place === undefined) continue;
      const says = all[place] ?? "";
      for (let index = 0; index < says.length; index += 2) {
        const kind = readKind(says.charCodeAt(index));
        sums[kind] = (sums[kind] ?? 0) + readWeight(says, index);
      }
    }
    return sums;
  };
}
