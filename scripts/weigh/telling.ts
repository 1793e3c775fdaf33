/** A text's pieces by number, and which of several things it means. */
export interface Labelled {
  pieces: Int32Array;
  meant: readonly number[];
  /** It counts as so many. */
  worth?: number;
}

/** What stands in fewer texts tells nothing of others. */
const FEWEST = 3;
/** The rarer ones never tell enough: of so many times as many as are wanted the best are found. */
const AMONG = 4;
/** So many numbers are counted at once: those of all pieces wouldn't fit into the memory that a process has. */
const AT_ONCE = 2 ** 24;

/** Which of so many pieces tell the most of what is meant, the most telling first. */
export function tellingPieces(texts: readonly Labelled[], count: number, size: number): number[] {
  const seen = new Float64Array(count);
  const all: number[] = [];
  for (const { pieces, meant, worth = 1 } of texts) {
    for (const piece of pieces) seen[piece]! += worth;
    for (const thing of meant) all[thing] = (all[thing] ?? 0) + worth / meant.length;
  }
  const things = all.length;
  const whole = all.reduce((one, other) => one + other, 0);
  const known = Array.from(seen.keys())
    .filter((piece) => seen[piece]! >= FEWEST)
    .sort((one, other) => seen[other]! - seen[one]!)
    .slice(0, AMONG * size);
  const rows = new Int32Array(count).fill(-1);
  for (const [row, piece] of known.entries()) rows[piece] = row;
  const stretch = Math.floor(AT_ONCE / things);
  const tells = new Float64Array(known.length);
  for (let from = 0; from < known.length; from += stretch) {
    const counts = new Float64Array(Math.min(stretch, known.length - from) * things);
    for (const { pieces, meant, worth = 1 } of texts)
      for (const piece of pieces) {
        const start = (rows[piece]! - from) * things;
        if (start >= 0 && start < counts.length)
          for (const thing of meant) counts[start + thing]! += worth / meant.length;
      }
    for (let start = 0; start < counts.length; start += things) {
      const parts = counts.subarray(start, start + things);
      const sum = parts.reduce((one, other) => one + other, 0);
      for (const [thing, part] of parts.entries())
        if (part) tells[from + start / things]! += part * Math.log((part / sum / all[thing]!) * whole);
    }
  }
  const best = Array.from(known.keys()).sort((one, other) => tells[other]! - tells[one]!);
  return best.slice(0, size).map((row) => known[row]!);
}
