/*
 * Trains small nets on a toy vocabulary, writes them out as tables with `writeNet`, and listens
 * through `openNet` and the heads opened from those tables. The first test has a head whose things
 * compete, the second one that judges each thing by itself. Expectations are bounds, not exact
 * numbers, since the weights are learnt.
 */
import { expect, it } from "vitest";
import { LearningNet } from "../../scripts/weigh/net";
import { sideBySide, writeNet } from "../../scripts/weigh/netTables";
import { openHead, openHeadAlone, openNet } from "./net";

const PIECES = ["rain", "sun", "not"];
const WEATHERS = ["wet", "dry"];
const SHAPE = { pieces: PIECES.length, place: 8, middle: 16, epochs: 5, leftOut: 0.15 };
/** "Not" turns round what the word beside it means, which no sum of weights could tell. */
const SAID: [string[], number[]][] = [
  [["rain"], [0]],
  [["sun"], [1]],
  [["rain", "not"], [1]],
  [["sun", "not"], [0]],
  [["not"], []],
];

function learnWeather(seed: number) {
  const net = new LearningNet({ ...SHAPE, heads: [{ things: WEATHERS.length, weight: 1 }] }, seed);
  // Lessons name pieces and weathers by their place in `PIECES` and `WEATHERS`, so the order of
  // both lists must match the names given with the tables.
  const lessons = SAID.map(([said, meant]) => ({
    pieces: Int32Array.from(said, (piece) => PIECES.indexOf(piece)),
    meant: [meant],
    worth: 1,
  }));
  net.learn(Array.from({ length: 400 }, () => lessons).flat());
  return net.numbers;
}

it("hears what two were taught, from their table as it is written", () => {
  const { net: table, heads } = writeNet(sideBySide([learnWeather(1), learnWeather(2)]), PIECES);
  const head = { names: WEATHERS.join(" "), ...heads[0]! };
  const [feel, weigh] = [openNet(table), openHead(head, WEATHERS)];
  for (const [said, meant] of SAID) {
    const shares = weigh(feel([...said, "unknown"]));
    // Keeps the places of shares above 0.6. For "not" alone the list must be empty: neither
    // weather may stand out.
    expect(shares.flatMap((share, at) => (share > 0.6 ? at : []))).toEqual(meant);
  }
  // Names come, go and stand in another order, though it has learnt nothing since.
  const sun = feel(["sun"]);
  const [wet = 0, dry = 0] = weigh(sun);
  // Shares follow the names asked for, not the order learnt; "snowy", which the table doesn't
  // know, gets 0.
  expect(openHead(head, ["dry", "snowy", "wet"])(sun)).toEqual([expect.closeTo(dry), 0, expect.closeTo(wet)]);
  // With "wet" not asked for, "dry" gets more than it had beside it.
  expect(openHead(head, ["snowy", "dry"])(sun)[1]).toBeGreaterThan(dry);
});

it("hears how right each thing is by itself, from what was judged", () => {
  const plan = { ...SHAPE, heads: [{ things: WEATHERS.length, weight: 1, alone: true }] };
  // Rain is wet, and may be dry; whether "not" is either, nobody has judged.
  const judged = [
    new Map([
      [0, 1],
      [1, 0.5],
    ]),
    new Map([[0, 0]]),
    null,
  ];
  // The place in `judged` is the piece, and each map's keys are places in `WEATHERS`: "sun" is
  // judged for "wet" only, "not" for neither.
  const lessons = judged.map((right, piece) => ({
    pieces: Int32Array.of(piece),
    meant: [right],
    worth: 1,
  }));
  const many = Array.from({ length: 400 }, () => lessons).flat();
  const learner = new LearningNet(plan);
  learner.learn(many);
  const { net, heads } = writeNet(learner.numbers, PIECES);
  const weigh = openHeadAlone({ names: WEATHERS.join(" "), ...heads[0]! }, WEATHERS);
  const feel = openNet(net);
  const [wet = 0, dry = 0] = weigh(feel(["rain"]));
  expect(wet).toBeGreaterThan(0.85);
  // "Rain" may pass 0.85 for "wet" and still lie near 0.5 for "dry": together more than 1, so
  // these are no shares of one whole.
  expect(Math.abs(dry - 0.5)).toBeLessThan(0.15);
  expect(weigh(feel(["sun"]))[0]).toBeLessThan(0.15);
});
