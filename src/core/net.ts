import { readWeight } from "./learnt";

/** Rows of numbers, one character each: a whole text of them takes little room, and is read where it stands. */
export interface WrittenRows {
  /** What one is worth in each column. */
  units: string;
  numbers: string;
}

/** What one layer adds to the rows' sums, whatever was said. */
export interface Layer extends WrittenRows {
  bases: string;
}

/**
 * What an ear knows that tells many things apart: each piece of text has a row of numbers, the sum of a message's rows is bent once,
 * and each head reads from that how likely its things are. `scripts/weigh` learns it.
 */
export interface NetTable {
  pieces: string;
  places: WrittenRows;
  middle: Layer;
}

/** One head: what it tells apart, by name, in its order. */
export interface HeadTable extends Layer {
  names: string;
}

const toNumbers = (text: string): number[] => text.split(" ").map(Number);

/** Opens at the first word that is heard: the app starts without it. */
function once<T>(open: () => T): () => T {
  let opened: T | undefined;
  return () => (opened ??= open());
}

/** What a layer makes of the numbers before it: a sum for each of its rows. */
export function openLayer({ units, numbers, bases }: Layer): (from: ArrayLike<number>) => Float32Array {
  const open = once(() => {
    const worths = toNumbers(units);
    const rows = new Float32Array(numbers.length);
    for (let at = 0; at < rows.length; ) for (const worth of worths) rows[at] = readWeight(numbers, at++ - 1) * worth;
    return { width: worths.length, rows, starts: Float32Array.from(toNumbers(bases)) };
  });
  // One plain loop: a phone's engine takes twice as long for one within a function of its own.
  return (from) => {
    const { width, rows, starts } = open();
    const sums = Float32Array.from(starts);
    for (let row = 0, at = 0; row < sums.length; row += 1) {
      let sum = sums[row]!;
      for (let column = 0; column < width; column += 1, at += 1) sum += rows[at]! * from[column]!;
      sums[row] = sum;
    }
    return sums;
  };
}

/** The same for a layer of which hardly any row is asked for: each is read where it stands. */
export function openRows({ units, numbers, bases }: Layer): (from: ArrayLike<number>) => (row: number) => number {
  const open = once(() => ({ worths: toNumbers(units), starts: toNumbers(bases) }));
  return (from) => {
    const { worths, starts } = open();
    const parts = worths.map((worth, column) => worth * from[column]!);
    return (row) => {
      const start = row * parts.length - 1;
      return parts.reduce((sum, part, column) => sum + part * readWeight(numbers, start + column), starts[row] ?? 0);
    };
  };
}

/** Reads the pieces of a message. Each counts once, and unknown ones say nothing. */
export function openNet({ pieces, places, middle }: NetTable): (said: readonly string[]) => Float32Array {
  const open = once(() => ({
    rows: new Map(pieces.split(" ").map((piece, row) => [piece, row])),
    worths: toNumbers(places.units),
  }));
  const bend = openLayer(middle);
  return (said) => {
    const { rows, worths } = open();
    const point = new Float32Array(worths.length);
    for (const piece of new Set(said)) {
      const row = rows.get(piece);
      if (row === undefined) continue;
      const start = row * point.length - 1;
      for (let column = 0; column < point.length; column += 1)
        point[column]! += readWeight(places.numbers, start + column);
    }
    return bend(point.map((sum, column) => sum * worths[column]!)).map(Math.tanh);
  };
}

/** Reads what a head makes of a message: a number for each of its things, in the order of their names. */
function openThings(table: HeadTable, names: readonly string[]): (heard: ArrayLike<number>) => Float32Array {
  const open = once(() => {
    // Learnt for others, or in another order, it would take each of them for another.
    if (table.names !== names.join(" "))
      throw new Error(
        `This table was learnt for others than "${names[0]}" to "${names.at(-1)}": run scripts/weigh again`,
      );
    return openLayer(table);
  });
  return (heard) => open()(heard);
}

/** How likely each of a head's things is, from 0 to 1; what is none of them weighs nothing. */
export function openHead(table: HeadTable, names: readonly string[]): (heard: Float32Array) => number[] {
  const weigh = openThings(table, names);
  return (heard) => {
    const parts = Array.from(weigh(heard), Math.exp);
    const all = parts.reduce((sum, part) => sum + part, 1);
    return parts.map((part) => part / all);
  };
}

/** How right each of a head's things is by itself, from 0 to 1: several may be, or none. */
export function openHeadAlone(table: HeadTable, names: readonly string[]): (heard: Float32Array) => number[] {
  const weigh = openThings(table, names);
  return (heard) => Array.from(weigh(heard), (sum) => 1 / (1 + Math.exp(-sum)));
}
