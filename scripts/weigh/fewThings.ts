import { LearningNet } from "./net";
import { writeNet } from "./netTables";
import { choosing, Pieces } from "./pieces";
import { tellingPieces } from "./telling";

/** A text, taken apart, and which of the things it is: none is -1. */
export interface Taught {
  pieces: readonly string[];
  thing: number;
  worth: number;
}

interface Plan {
  /** How many pieces are known: those that tell the most. */
  size: number;
  place: number;
  middle: number;
  epochs: number;
  leftOut: number;
}

/** A small net that tells a few things apart, and its one head. The texts are taken apart one after the other: they are many. */
export function learnFewThings(texts: Iterable<Taught>, names: readonly string[], { size, ...shape }: Plan) {
  const pieces = new Pieces();
  const taught = Array.from(texts, ({ pieces: said, thing, worth }) => ({ said: pieces.number(said), thing, worth }));
  const known = tellingPieces(
    taught.map(({ said, thing, worth }) => ({ pieces: said, meant: [thing + 1], worth })),
    pieces.count,
    size,
  );
  const choose = choosing(known);
  const net = new LearningNet({ ...shape, pieces: known.length, heads: [{ things: names.length, weight: 1 }] });
  net.learn(
    taught.map(({ said, thing, worth }) => ({ pieces: choose(said), meant: [thing < 0 ? [] : [thing]], worth })),
  );
  const called = pieces.names;
  const written = writeNet(
    net.numbers,
    known.map((piece) => called[piece]!),
  );
  return { net: written.net, head: { names: names.join(" "), ...written.heads[0]! } };
}
