import { expect, it } from "vitest";
import { LearningNet } from "../../scripts/weigh/net";
import { openHead, openHeadAlone, openNet } from "./net";

const PIECES = ["rain", "sun", "not"];
const WEATHERS = ["wet", "dry"];
/** "Not" turns round what the word beside it means, which no sum of weights could tell. */
const SAID: [string[], number[]][] = [
  [["rain"], [0]],
  [["sun"], [1]],
  [["rain", "not"], [1]],
  [["sun", "not"], [0]],
  [["not"], []],
];

function learnWeather() {
  const net = new LearningNet({ pieces: PIECES.length, heads: [{ things: WEATHERS.length, weight: 1 }] });
  const lessons = SAID.map(([said, meant]) => ({
    pieces: Int32Array.from(said, (piece) => PIECES.indexOf(piece)),
    meant: [meant],
    worth: 1,
  }));
  net.learn(Array.from({ length: 400 }, () => lessons).flat());
  const { net: table, heads } = net.write(PIECES);
  return { table, head: { names: WEATHERS.join(" "), ...heads[0]! } };
}

it("hears what it was taught, from the table as it is written", () => {
  const { table, head } = learnWeather();
  const [feel, weigh] = [openNet(table), openHead(head, WEATHERS)];
  for (const [said, meant] of SAID) {
    const shares = weigh(feel([...said, "unknown"]));
    expect(shares.flatMap((share, at) => (share > 0.6 ? at : []))).toEqual(meant);
  }
  expect(() => openHead(head, ["dry", "wet"])(feel(["rain"]))).toThrow("run scripts/weigh again");
});

it("hears how right each thing is by itself, from what was judged, and a pupil from his teachers", () => {
  const plan = { pieces: PIECES.length, heads: [{ things: WEATHERS.length, weight: 1, alone: true }] };
  // Rain is wet, and may be dry; whether "not" is either, nobody has judged.
  const judged = [
    new Map([
      [0, 1],
      [1, 0.5],
    ]),
    new Map([[0, 0]]),
    undefined,
  ];
  const lessons = judged.map((right, piece) => ({
    pieces: Int32Array.of(piece),
    meant: [[]],
    judged: right,
    worth: 1,
  }));
  const many = Array.from({ length: 400 }, () => lessons).flat();
  const teacher = new LearningNet(plan, 2);
  teacher.learn(many);
  const pupil = new LearningNet(plan);
  pupil.learn(
    many.map((lesson) => ({ ...lesson, judged: undefined })),
    undefined,
    [teacher],
  );
  const { net, heads } = pupil.write(PIECES);
  const weigh = openHeadAlone({ names: WEATHERS.join(" "), ...heads[0]! }, WEATHERS);
  const feel = openNet(net);
  const [wet = 0, dry = 0] = weigh(feel(["rain"]));
  expect(wet).toBeGreaterThan(0.85);
  expect(Math.abs(dry - 0.5)).toBeLessThan(0.15);
  expect(weigh(feel(["sun"]))[0]).toBeLessThan(0.15);
});
