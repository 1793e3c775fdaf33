/*
 * Pins down the life of a prophecy, from the band it foretells through its reveal to the level and
 * card line built on it, and the phase that a waiting prophecy leads to. Cases that depend on the
 * date freeze the clock first, because buildProphecy reads the current time itself; the real clock
 * returns after each test.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { Prophecy } from "../classTypes";
import { resolveNightSchoolPhase } from "./phase";
import {
  buildProphecy,
  buildVerificationProphecy,
  computeProphetLevel,
  findPendingReveal,
  formatProphecyRevealLine,
  resolveNightSchoolCardProphecyLine,
  revealProphecy,
} from "./prophecies";

afterEach(() => void vi.useRealTimers());
/**
 * Only Date is faked, so timers keep running. The fixed offset makes each time the same instant on
 * a machine in another time zone.
 */
const at = (time: string) => vi.useFakeTimers({ now: new Date(`${time}+08:00`), toFake: ["Date"] });

// 72.4 rounds to 72, whose 8% is 5.76, so the reach is 6 and the band 66–78. A baseline of 20
// would end at 24, below the floor, so both bounds become 40.
it.each([
  [20, 40, 40],
  [36, 40, 40],
  [50, 46, 54],
  [60, 55, 65],
  [72.4, 66, 78],
  [90, 83, 97],
  [95, 87, 98],
  [100, 92, 98],
])("from %s foretells %i to %i", (baselineScore, predictedMin, predictedMax) =>
  expect(buildProphecy({ baselineScore })).toMatchObject({ predictedMin, predictedMax, outcome: "pending" }),
);

it.each([
  ["2026-06-10T23:30:00", "2026-06-10", "2026-06-11"],
  ["2026-06-11T00:30:00", "2026-06-11", "2026-06-12"],
])("of a class at %s bears %s and is revealed on %s", (time, nightDate, revealDate) => {
  at(time);
  expect(buildProphecy({ baselineScore: 80 })).toMatchObject({ nightDate, revealDate });
});

it("is hit up to its bounds, and never where it foretold no score", () => {
  const prophecy = buildProphecy({ baselineScore: 75 });
  expect([68, 69, 81, 82].map((score) => revealProphecy(prophecy, score).outcome)).toEqual([
    ...["miss", "hit", "hit", "miss"],
  ]);
  expect(formatProphecyRevealLine(prophecy)).toBe("");
  expect(formatProphecyRevealLine(revealProphecy(prophecy, 80))).toBe("🔮 Velmo昨日预言 69–81 → 实际 80 · 准了");
  const checked = revealProphecy(buildVerificationProphecy({ conditionText: "入睡 ≤ 26 分钟" }), 80);
  expect([checked.outcome, formatProphecyRevealLine(checked)]).toEqual(["skipped", "🔮 Velmo验证点 · 入睡 ≤ 26 分钟"]);
});

/**
 * The first outcome gets the latest date, 2026-06-20, and each further one a day earlier. The
 * level test reverses the list, so it passes only if the function sorts by date itself.
 */
const past = (...outcomes: Prophecy["outcome"][]): Prophecy[] =>
  outcomes.map((outcome, days) => ({
    ...buildProphecy({ baselineScore: 80 }),
    outcome,
    revealDate: `2026-06-${String(20 - days)}`,
  }));

it.each([
  [[], 0],
  [["hit", "hit"], 0],
  [["hit", "skipped", "hit", "hit"], 1],
  [["hit", "hit", "hit", "hit", "hit", "miss"], 1],
  [["miss", "hit", "hit", "hit", "hit", "hit", "hit"], 0],
] as const)("after %j, newest first, the prophet has level %i", (outcomes, level) =>
  expect(computeProphetLevel(past(...outcomes).toReversed())).toBe(level),
);

it("tells the card what is due in the morning, and in the evening what comes", () => {
  at("2026-06-10T21:00:00");
  const prophecy = buildProphecy({ baselineScore: 75 });
  const line = (time: string, known = prophecy) =>
    resolveNightSchoolCardProphecyLine(
      { prophecies: [known], tonightProphecyId: prophecy.id },
      new Date(`${time}+08:00`),
    );
  expect(line("2026-06-10T21:00:00")).toBe("🔮 Velmo预言 69–81 · 明早揭晓");
  expect(line("2026-06-11T08:00:00")).toBe("🔮 Velmo的预言待揭晓：69–81 分");
  expect(line("2026-06-11T08:00:00", revealProphecy(prophecy, 90))).toContain("偏了一点");
  // At noon the morning is over, and a prophecy already revealed isn't tonight's forecast any
  // more.
  expect(line("2026-06-11T12:00:00", revealProphecy(prophecy, 90))).toBeNull();
  expect(findPendingReveal([prophecy], "2026-06-12")).toBeNull();
});

it.each([
  ["08:00", true, 3, "reveal_pending"],
  ["12:00", true, 3, "completed_tonight"],
  ["12:00", true, 7, "between_seasons"],
  ["14:00", false, 3, "locked"],
  ["21:00", false, 3, "open"],
  ["21:00", true, 3, "completed_tonight"],
])("at %s, completed: %s, after %i nights the school is %s", (time, completedTonight, chapterProgress, phase) => {
  // Made on the evening of the 10th, the prophecy is due on the 11th, the day of every case.
  at("2026-06-10T21:00:00");
  const prophecies = [buildProphecy({ baselineScore: 75 })];
  const now = new Date(`2026-06-11T${time}:00+08:00`);
  expect(resolveNightSchoolPhase({ completedTonight, chapterProgress, prophecies, now })).toBe(phase);
});
