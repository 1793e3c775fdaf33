import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { MAY_HURT } from "./answers/stings";
import { hearStings } from "./hearTalk";
import { isWeighty } from "./weighty";

/**
 * `scripts/weigh talk` may teach another scale: the limits from which on a laugh, a joy or a yes may hurt, and a question is grave, then
 * stand elsewhere. These sentences have taught nothing.
 */
const readRows = (name: string) =>
  readFileSync(`src/features/mind/velmo/said/learnt/${name}.tsv`, "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"));

const shareOf = <T>(all: readonly T[], is: (one: T) => boolean): number => all.filter(is).length / all.length;

it("spares most messages a laugh, half of them a joy, and one of ten a bare yes or no", () => {
  const said = readRows("said").flatMap(([, sentence = "", , set = ""]) => (["5", "7"].includes(set) ? sentence : []));
  const stings = said.map((sentence) => hearStings(sentence));
  const shares = (["laugh", "joy", "verdict"] as const).map((name) =>
    shareOf(stings, (one) => one[name] >= MAY_HURT[name]),
  );
  const isNear = (share: number, from: number, to: number) => share > from && share < to;
  const [laugh = 0, joy = 0, verdict = 0] = shares;
  expect([isNear(laugh, 0.5, 0.75), isNear(joy, 0.35, 0.6), isNear(verdict, 0.04, 0.15)], `${shares}`).toEqual(
    Array(3).fill(true),
  );
});

it("knows nearly every question that no friend settles, and leaves most others alone", () => {
  const rows = readRows("unseenWeighty");
  const [weighty, light] = ["weighty", "light"].map((label) =>
    shareOf(
      rows.filter((row) => row[0] === label),
      ([, sentence = ""]) => isWeighty([sentence]),
    ),
  );
  expect(weighty).toBeGreaterThan(0.92);
  expect(light).toBeLessThan(0.35);
});
