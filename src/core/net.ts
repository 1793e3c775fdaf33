import { NOTHING, numbered, once, readWeight } from "./learnt";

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

/** What a layer makes of the numbers before it: a sum for each of its rows. */
export function openLayer({ units, numbers, bases }: Layer): (from: ArrayLike<number>) => Float32Array {
  const open = once(() => ({
    worths: toNumbers(units),
    starts: toNumbers(bases),
    rows: new TextEncoder().encode(numbers),
  }));
  return (from) => {
    const { worths, starts, rows } = open();
    // A number that nobody tells any more says nothing.
    const parts = worths.map((worth, column) => worth * (from[column] ?? 0));
    const nothing = NOTHING * parts.reduce((sum, part) => sum + part, 0);
    const sums = new Float32Array(starts.length);
    // One plain loop: a phone's engine takes twice as long for one within a function of its own.
    for (let row = 0, at = 0; row < sums.length; row += 1) {
      let sum = starts[row]! - nothing;
      for (let column = 0; column < parts.length; column += 1, at += 1) sum += rows[at]! * parts[column]!;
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
    rows: numbered(pieces),
    worths: toNumbers(places.units),
  }));
  const bend = openLayer(middle);
  return (said) => {
    const { rows, worths } = open();
    const starts: number[] = [];
    for (const piece of new Set(said)) {
      const row = rows.get(piece);
      if (row !== undefined) starts.push(row * worths.length);
    }
    // Column by column: a phone's engine has done so in half the time.
    const point = Float32Array.from(worths, (worth, column) => {
      let sum = 0;
      for (let at = 0; at < starts.length; at += 1) sum += places.numbers.charCodeAt(starts[at]! + column);
      return (sum - starts.length * NOTHING) * worth;
    });
    return bend(point).map(Math.tanh);
  };
}

/**
 * Reads what a head makes of a message: a number for each of these names. Of a name that it hasn't learnt it makes nothing, and what it has
 * learnt of others is passed over: names come and go before it learns again.
 */
function openThings(table: HeadTable, names: readonly string[]): (heard: ArrayLike<number>) => number[] {
  const weigh = openLayer(table);
  const findPlaces = once(() => {
    const learnt = numbered(table.names);
    return names.map((name) => learnt.get(name) ?? -1);
  });
  return (heard) => {
    const sums = weigh(heard);
    return findPlaces().map((place) => sums[place] ?? Number.NEGATIVE_INFINITY);
  };
}

/** How likely each of a head's things is, from 0 to 1; what is none of them weighs nothing. */
export function openHead(table: HeadTable, names: readonly string[]): (heard: Float32Array) => number[] {
  const weigh = openThings(table, names);
  return (heard) => {
    const parts = weigh(heard).map(Math.exp);
    const all = parts.reduce((sum, part) => sum + part, 1);
    return parts.map((part) => part / all);
  };
}

/** How right each of a head's things is by itself, from 0 to 1: several may be, or none. */
export function openHeadAlone(table: HeadTable, names: readonly string[]): (heard: Float32Array) => number[] {
  const weigh = openThings(table, names);
  return (heard) => weigh(heard).map((sum) => 1 / (1 + Math.exp(-sum)));
}
