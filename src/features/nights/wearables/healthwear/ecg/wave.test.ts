/*
 * Checks the wave's arithmetic without its store or a real clock: the tests hand their own times
 * to `extendWave` and `shiftAt`, and read the drawn points back from the path text of `lineOf`.
 */
import { expect, it } from "vitest";
import { extendWave, lineOf, NO_WAVE, shiftAt, WIDTH } from "./wave";

const placesOf = (line: string) =>
  line
    .split(/[ML]/)
    .slice(1)
    .map((point) => point.split(" ").map(Number));

it("moves on evenly, however unevenly the packets come", () => {
  let wave = NO_WAVE;
  // Not 0, because `extendWave` takes an `at` of 0 to mean that no packet came before.
  let now = 1000;
  let drawn = 0;
  const moves: number[] = [];
  for (const gap of Array.from({ length: 60 }, (_, index) => [120, 280, 200][index % 3] as number)) {
    wave = extendWave(wave, Array(12).fill(0), now);
    for (let frame = 20; frame <= gap; frame += 20) {
      // The samples received less those still owed, in surface units: how far the line has got by
      // this frame.
      const next = wave.samples.length * (WIDTH / 249) - shiftAt(wave, now + frame);
      moves.push(next - drawn);
      drawn = next;
    }
    now += gap;
  }
  // The first 200 of the 600 moves are left out, as the pace is still settling in them.
  const settled = moves.slice(200);
  const average = settled.reduce((sum, move) => sum + move, 0) / settled.length;
  expect(average).toBeCloseTo((12 / 200) * 20 * (WIDTH / 249), 1);
  expect(Math.min(...settled) / average).toBeGreaterThan(0.3);
  expect(Math.max(...settled) / average).toBeLessThan(2);
});

it("keeps the newest 3000 samples and draws 250 of them, within its surface", () => {
  const samples = Array.from({ length: 3100 }, (_, index) => index);
  // With the 3100 new samples still owed, `lineOf` would take more than 250.
  const wave = { ...extendWave(NO_WAVE, samples, 1000), owed: 0 };
  expect([wave.samples.length, wave.samples[0]]).toEqual([3000, 100]);
  // -9000 is cut to -500 and lands at 132 - 4 = 128, 0 in the middle at 66, and 500 at the top
  // margin, 4.
  const places = placesOf(lineOf({ ...wave, samples: [...wave.samples.slice(3), -9000, 0, 500] }));
  expect([places.length, places[0]?.[0], places.slice(-4)]).toEqual([
    250,
    0,
    [
      [expect.any(Number), 4],
      [expect.any(Number), 128],
      [expect.any(Number), 66],
      [WIDTH, 4],
    ],
  ]);
});
