import { expect, it } from "vitest";
import { LearningNet } from "../../scripts/weigh/net";
import { openHead, openNet } from "./net";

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
