/** A text's pieces, and which of several things it means. */
export interface Labelled {
  pieces: ReadonlySet<string>;
  meant: readonly number[];
  /** It counts as so many. */
  worth?: number;
}

/** What stands in fewer texts tells nothing of others. */
const FEWEST = 3;

/** Which pieces tell the most of what is meant, the most telling first, and where each of them stands. */
export function tellingPieces(texts: readonly Labelled[], size: number): Map<string, number> {
  const seen = new Map<string, number>();
  for (const { pieces, worth = 1 } of texts)
    for (const piece of pieces) seen.set(piece, (seen.get(piece) ?? 0) + worth);
  const all = new Map<number, number>();
  const counts = new Map<string, Map<number, number>>();
  const add = (to: Map<number, number>, { meant, worth = 1 }: Labelled) => {
    for (const thing of meant) to.set(thing, (to.get(thing) ?? 0) + worth / meant.length);
  };
  for (const text of texts) {
    add(all, text);
    for (const piece of text.pieces) {
      if (seen.get(piece)! < FEWEST) continue;
      const count = counts.get(piece) ?? new Map<number, number>();
      add(count, text);
      counts.set(piece, count);
    }
  }
  const whole = [...all.values()].reduce((one, other) => one + other, 0);
  const told = [...counts].map(([piece, count]): [string, number] => {
    const sum = [...count.values()].reduce((one, other) => one + other, 0);
    const tells = [...count].map(([thing, part]) => part * Math.log((part / sum / all.get(thing)!) * whole));
    return [piece, tells.reduce((one, other) => one + other, 0)];
  });
  const best = told.toSorted((one, other) => other[1] - one[1]).slice(0, size);
  return new Map(best.map(([piece], place) => [piece, place]));
}
