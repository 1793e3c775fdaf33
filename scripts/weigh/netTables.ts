import { GREATEST_WEIGHT, writeWeight } from "../../src/core/learnt";
import type { NetTable, WrittenRows } from "../../src/core/net";

/** All that a net has learnt. */
export interface NetNumbers {
  /** How many numbers each piece has, and how many stand between these and what is told apart. */
  place: number;
  middle: number;
  /** How many things each head tells apart. */
  heads: readonly number[];
  ofPieces: Float32Array;
  ofMiddle: Float32Array;
  middleBases: Float32Array;
  ofThings: Float32Array;
  bases: Float32Array;
}

/** Rows of several tables, each row beside the others' same row. */
function beside(tables: readonly Float32Array[], width: number): Float32Array {
  const whole = new Float32Array(tables.length * tables[0]!.length);
  for (const [part, table] of tables.entries())
    for (let at = 0; at < table.length; at += width)
      whole.set(table.subarray(at, at + width), at * tables.length + part * width);
  return whole;
}

/**
 * Nets that learnt the same with other chances err elsewhere, and are right more often together than any of them: side by side they
 * are one net, whose heads take the mean of what each would say.
 */
export function sideBySide(nets: readonly NetNumbers[]): NetNumbers {
  const { place, middle, heads } = nets[0]!;
  const mean = (table: Float32Array) => table.map((number) => number / nets.length);
  const width = place * nets.length;
  const ofMiddle = new Float32Array(middle * nets.length * width);
  for (const [part, net] of nets.entries())
    for (let row = 0; row < middle; row += 1)
      ofMiddle.set(net.ofMiddle.subarray(row * place, (row + 1) * place), (part * middle + row) * width + part * place);
  const bases = nets[0]!.bases.map((_, at) => nets.reduce((sum, net) => sum + net.bases[at]!, 0) / nets.length);
  return {
    place: width,
    middle: middle * nets.length,
    heads,
    ofPieces: beside(
      nets.map(({ ofPieces }) => ofPieces),
      place,
    ),
    ofMiddle,
    middleBases: Float32Array.from(nets.flatMap(({ middleBases }) => [...middleBases])),
    ofThings: beside(
      nets.map(({ ofThings }) => mean(ofThings)),
      middle,
    ),
    bases,
  };
}

export const textOf = (bases: Float32Array): string => Array.from(bases, (base) => base.toFixed(2)).join(" ");

export function writeNet(learnt: NetNumbers, pieces: readonly string[]) {
  const { place, middle } = learnt;
  let from = 0;
  const heads = learnt.heads.map((things) => {
    const start = from;
    from += things;
    return {
      bases: textOf(learnt.bases.subarray(start, from)),
      ...writeRows(learnt.ofThings.subarray(start * middle, from * middle), middle),
    };
  });
  const net: NetTable = {
    pieces: pieces.join(" "),
    places: writeRows(learnt.ofPieces, place),
    middle: { bases: textOf(learnt.middleBases), ...writeRows(learnt.ofMiddle, place) },
  };
  return { net, heads };
}

/** So many of a column's numbers are written as they are; the few that are greater still, as the greatest that there is. */
const WITHIN = 0.998;

export function writeRows(numbers: Float32Array, width: number): WrittenRows {
  const count = numbers.length / width;
  const units = Array.from({ length: width }, (_, column) => {
    const sizes = Float64Array.from({ length: count }, (_, row) => Math.abs(numbers[row * width + column]!)).sort();
    return Number((sizes[Math.floor(count * WITHIN)]! / GREATEST_WEIGHT).toPrecision(4));
  });
  const write = (number: number, at: number) => {
    const size = Math.round(number / units[at % width]!);
    return writeWeight(0, Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, size))).slice(1);
  };
  return { units: units.join(" "), numbers: Array.from(numbers, write).join("") };
}
