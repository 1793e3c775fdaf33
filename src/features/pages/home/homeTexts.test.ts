// @vitest-environment jsdom
import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { expect, it, vi } from "vitest";
import type { CbtiDiaryEntry, CbtiNightFact } from "@/features/mind/cbti/types";
import type { HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import type { AdviceExperiment } from "@/features/mind/insights/experiments/types";
import { type ActionTile, checkInWords, games, ritualWords, tools } from "./actions/actionTiles";
import { adviceTexts, analysisTexts } from "./cards/insightTexts";
import { nightOverview, planOverview } from "./cards/overviewTexts";
import { buildSevenNightScoreSlots, buildSmoothTrendPaths } from "./cards/scoreTrend";
import { dateLine } from "./dateLine";

// Vitest hoists this call above the imports, so modules that load the database get the test kit.
vi.mock("@/platform/database", () => import("@tests/kits/database"));

it("names the day", () => {
  // Two dates, so that both an ordinary weekday and index 0 of the weekday characters, Sunday, are
  // covered.
  expect(dateLine("2026-03-05")).toBe("3月5日 · 星期四");
  expect(dateLine("2026-03-08")).toBe("3月8日 · 星期日");
});

/**
 * The paths depend on the order and the score of the slots, so the index will do as a date and the
 * label can stay blank.
 */
const trendOf = (scores: (number | null)[]) =>
  buildSmoothTrendPaths(scores.map((score, day) => ({ date: String(day), label: "", score })));

it("draws the seven days that end today, a line through neighbours only", () => {
  // Three nights end on 10 June; taking out the middle one leaves 70 on the 8th and 90 on the 10th
  // with a gap between.
  const nights = nightsUntil(10, [{ score: 70 }, { score: 80 }, { score: 90 }]).filter(({ score }) => score !== 80);
  const slots = buildSevenNightScoreSlots(nights, "2026-06-10");
  expect(slots.map(({ label }) => label)).toEqual(["6/4", "6/5", "6/6", "6/7", "6/8", "6/9", "6/10"]);
  expect(slots.map(({ score }) => score)).toEqual([null, null, null, null, 70, null, 90]);
  // Both scores have null neighbours, so no run reaches the two points that a line needs.
  expect(buildSmoothTrendPaths(slots).linePaths).toEqual([]);

  expect(buildSevenNightScoreSlots([checkInNight("2026-06-10")], "2026-06-10").every(({ score }) => score === null));
  // An end four days later moves the window to 8–14 June: the same scores slide to the front and
  // the days after the newest night are null.
  expect(buildSevenNightScoreSlots(nights, "2026-06-14").map(({ score }) => score)).toEqual([
    70,
    null,
    90,
    ...[null, null, null, null],
  ]);
  // Without nights the end date decides: none gives no slots, a given one still gives seven empty
  // days.
  expect(buildSevenNightScoreSlots([])).toEqual([]);
  expect(buildSevenNightScoreSlots([], "2026-06-10")).toHaveLength(7);

  // The scale is y = 7 + (1 - share) * 57. A score of 55 has share 15 / 60 = 0.25, hence 49.75; 25
  // is clamped to the floor of 40 and shares y 64 with the null days.
  const { points, linePaths, areaPaths } = trendOf([100, 70, 40, 25, null, 55, null]);
  expect(points.map(({ y }) => y)).toEqual([7, 35.5, 64, 64, 64, 49.75, 64]);
  // The first four scores make one run, while 55 stands between nulls and draws nothing.
  expect(linePaths).toHaveLength(1);
  // Four points are joined by three curves.
  expect(linePaths[0]?.match(/C/g)).toHaveLength(3);
  expect(linePaths[0]).toMatch(/^M7\.00 7\.00C14\.39 11\.75 /);
  // The fourth point is at x = 7 + 3 * 44.33 = 140. From there the area drops to the full height
  // of 72, runs back to x 7 and closes.
  expect(areaPaths[0]).toMatch(/L140\.00 72\.00L7\.00 72\.00Z$/);
  expect(trendOf([70]).points).toEqual([{ x: 7, y: 35.5, score: 70 }]);
});

it("tells a measured night, and of a reported one only what was told", () => {
  // The expected figures follow from these: 425 minutes is 7 hours 5, deep sleep is 85 / 425 =
  // 20%, and 57.6 beats round to 58.
  const measured = nightOverview(
    ringNight("2026-06-10", { durationMinutes: 425, deepMinutes: 85, lightMinutes: 250, avgHeartRate: 57.6 }),
  );
  expect(measured.score).toBe(80);
  expect(measured.metrics.map(({ value }) => value)).toEqual(["7小时5分钟", "20%", "58次/分"]);
  // A night known from a check-in has a duration that was told, but no score, and the other two
  // figures are marked as not measured.
  const told = nightOverview(checkInNight("2026-06-10", { durationMinutes: 420 }));
  expect(told).toMatchObject({ score: null, metrics: [{ value: "7小时" }, { value: "未测得" }, { value: "未测得" }] });
  // A phone that lay still: 550 of 560 minutes count as deep and none as REM. Such stages must not
  // be shown as sleep, so the three figures below read as not measured.
  const still = {
    primarySource: "phone_motion",
    durationMinutes: 560,
    deepMinutes: 550,
    lightMinutes: 10,
    remMinutes: 0,
  };
  const lying = nightOverview(ringNight("2026-06-10", still as object)).metrics;
  expect(lying.map(({ value }) => value)).toEqual(["未测得", "未测得", "未测得"]);
  // Once the user has checked in as well, the tiles change to what is known: the 560 minutes
  // appear as time the phone lay there, 9 hours 20, next to the bedtime that was told.
  const felt = { subjectiveMood: 3, bedtimeBucket: "23_01", checkInAt: "2026-06-10T08:00:00+08:00" };
  expect(nightOverview(ringNight("2026-06-10", { ...still, ...felt } as object)).metrics).toEqual([
    { label: "手机躺了", value: "9小时20分钟" },
    { label: "就寝", value: "23:00–01:00" },
  ]);
  // toEqual is strict about the list: without a duration there is no tile for it, and the bedtime
  // and morning tags fill the two tiles.
  expect(nightOverview(checkInNight("2026-06-10", { bedtimeBucket: "23_01", morningTags: ["易醒"] }))).toEqual({
    score: null,
    feeling: "还行",
    metrics: [
      { label: "就寝", value: "23:00–01:00" },
      { label: "早上感觉", value: "易醒" },
    ],
  });
});

/**
 * In bed from 23:30 to 07:00 is 450 minutes; less 15 to fall asleep and 10 awake leaves 425, the
 * 7h05m expected in the diary rows below.
 */
const entry = {
  nightDate: "2026-06-10",
  ...{ bedTime: "23:30", wakeTime: "07:00", preLightsMin: 0, solMin: 15, wasoMin: 10, emaMin: 0, special: null },
} as CbtiDiaryEntry;
/**
 * A counted device night by default: 480 minutes in bed reads as 8h and 420 asleep as 7h. The
 * spread is shallow, so an override of metrics or source replaces the whole object.
 */
const fact = (over: Partial<CbtiNightFact>): CbtiNightFact => ({
  ...{ nightDate: "2026-06-10", mode: "device", state: "included", reason: null },
  metrics: { tibMin: 480, tstMin: 420, solMin: 20 },
  source: { kind: "qel_ib", role: "primary_sleep" },
  ...over,
});
const told = checkInNight("2026-06-10", { bedtimeBucket: "23_01", morningTags: ["易醒"] });
/**
 * The device's night is expected but has not come yet, so there are no metrics to show.
 */
const late = fact({ state: "waiting", reason: "awaiting_sync", metrics: null });

// The rows fix which source wins. A diary entry goes before a check-in, and a counted device night
// speaks for itself. A device that is still awaited gives way to a diary entry if there is one and
// otherwise says that it is waiting. A fact in diary mode uses the entry even though its state is
// included.
it.each([
  ["nothing yet", {}, "昨晚 · 按你的日记", "还没记昨晚", ["—", "—", "未测得"]],
  ["a check-in", { night: told }, "昨晚 · 按你的晨间打卡", "还行", ["23:00–01:00", "易醒"]],
  ["a diary night", { entry, night: told }, "昨晚 · 按你的日记", "23:30 上床，07:00 起床", ["7h05m", "15分", "未测得"]],
  ["a device night", { fact: fact({}) }, "昨晚 · 智能床垫 · 主睡眠", "在床 8h", ["7h", "20分", "未测得"]],
  ["a late device", { fact: late }, "昨晚 · 智能床垫 · 主睡眠", "等待设备同步", ["—", "—", "未测得"]],
  [
    "a diary meanwhile",
    { fact: late, entry },
    "昨晚 · 按你的日记",
    "23:30 上床，07:00 起床",
    ["7h05m", "15分", "未测得"],
  ],
  [
    "a diary by policy",
    { fact: fact({ mode: "diary", source: null }), entry },
    "昨晚 · 按你的日记",
    "23:30 上床，07:00 起床",
    ["7h05m", "15分", "未测得"],
  ],
])("shows last night as the plan counts it: %s", (_, given, eyebrow, line, values) => {
  // The row is spread last, so it names just the sources it has and the others stay null.
  const shown = planOverview({ entry: null, fact: null, night: null, ...given });
  expect(shown).toMatchObject({ eyebrow, line });
  // Comparing the whole list also fixes its length: a check-in yields two values, the other rows
  // three.
  expect(shown.metrics.map(({ value }) => value)).toEqual(values);
});

it("says of the analysis what there is", () => {
  const night = ringNight("2026-06-10");
  const input: Parameters<typeof analysisTexts>[0] = {
    ...{ night, kind: "last_night", summary: "时长够了。深睡偏少！", deltaTitle: "", isLoading: false },
    ...{ targetNightState: "complete", isDeviceLinked: false },
  };
  // The headline is the first sentence of the summary without its full stop.
  expect(analysisTexts(input)).toMatchObject({ headline: "时长够了", action: "查看这晚分析" });
  // Loading goes before the text of the analysis, whether or not a night is already there.
  expect(analysisTexts({ ...input, isLoading: true }).headline).toBe("Velmo正在核对记录");
  expect(analysisTexts({ ...input, isLoading: true, night: null }).headline).toBe("Velmo正在核对记录");
  // The summary is still set here, yet the comparison takes the headline, and the reason explains
  // why an earlier night is shown.
  expect(
    analysisTexts({ ...input, kind: "recent", targetNightState: "fragment", deltaTitle: "比前晚多睡 20 分钟" }),
  ).toMatchObject({ headline: "比前晚多睡 20 分钟", reason: "今晨记录仍不完整，可查看最近一晚的分析。" });
  // The const assertion keeps kind and targetNightState as literals, which the parameter's type
  // needs.
  const none = { ...input, night: null, kind: "empty", targetNightState: "missing" } as const;
  expect(analysisTexts(none)).toMatchObject({ headline: "还没有可分析的睡眠记录", action: "记录睡眠" });
  // With a linked device and a fragment of a night the user is sent to sync, where the case above
  // asks for a record by hand.
  expect(analysisTexts({ ...none, targetNightState: "fragment", isDeviceLinked: true })).toMatchObject({
    headline: "本次记录尚未覆盖完整主睡眠",
    action: "前往设备同步",
  });
});

it("follows a trial of the very advice that it shows", () => {
  // The first anchor is of insufficient quality, so the text is expected to pass over it and quote
  // the second.
  const detail = {
    ...{ adviceId: "wind_down", action: "meditation", title: "睡前放松", reason: "入睡偏慢" },
    dataAnchors: [
      { label: "心率", value: "—", sourceLabel: "戒指", quality: "insufficient" },
      { label: "入睡", value: "40分钟", sourceLabel: "戒指", quality: "complete" },
    ],
  } as unknown as HomeAdviceDetail;
  // A skipped night is an answer too: one completed and one skipped make the 2 of 2/5 below.
  const answered = { completedNights: ["2026-06-09"], skippedNights: ["2026-06-10"] };
  const trial = { status: "active", sourceAdviceId: "wind_down", targetDays: 5, ...answered } as unknown;
  expect(adviceTexts(detail, null, "last_night")).toMatchObject({
    label: "适合先做的一件事",
    anchor: "入睡 · 40分钟 · 戒指",
    action: "查看详细建议",
  });
  expect(adviceTexts(detail, trial as AdviceExperiment, "last_night")).toMatchObject({
    label: "尝试进行中 · 已回复 2/5 次",
    action: "查看尝试进度",
  });
  // Nobody is told to begin with what he has just done for a week.
  expect(adviceTexts(detail, { ...(trial as AdviceExperiment), status: "completed" }, "last_night")).toMatchObject({
    label: "本轮尝试已结束",
    action: "查看本轮结果",
  });
  // This metric changes what is counted, from replies to recorded nights, so the label reads 1/5
  // with another unit.
  const counted = {
    ...(trial as object),
    verificationMetric: "data_completeness",
    resultSamples: 1,
    skippedNights: [],
  };
  expect(adviceTexts(detail, counted as unknown as AdviceExperiment, "last_night").label).toBe(
    "尝试进行中 · 已记录 1/5 晚",
  );
  // The kind of action alone changes the label, with the rest of the advice the same.
  expect(adviceTexts({ ...detail, action: "expert_consultation" }, null, "last_night").label).toBe("需要优先关注");
  // Without advice the last argument tells whether it is still being prepared; left out, the kind
  // of night supplies the reason.
  expect(adviceTexts(null, null, "empty", true).headline).toBe("正在整理建议");
  expect(adviceTexts(null, null, "recent").reason).toBe("当前没有完整的新记录，补记或同步后再看个性化建议。");
});

it("asks for the check-in when there is something to tell", () => {
  const at = (hour: number) => checkInWords(false, hour).badge;
  // The hours lie on both sides of each edge: from 5 up to and including 17 there is no badge,
  // while at 4 and 18 it points to tomorrow morning.
  expect([4, 5, 17, 18].map(at)).toEqual(["明早打卡", undefined, undefined, "明早打卡"]);
  // A finished check-in goes before the hour, since 23 would otherwise point to tomorrow.
  expect(checkInWords(true, 23).badge).toBe("已完成");
});

it("says on its tile what is under way", () => {
  const tileOf = (tiles: readonly ActionTile[], name: string) => tiles.find(({ title }) => title === name);
  expect(tileOf(tools(false, true), "睡眠监测")).toMatchObject({ badge: "监测中" });
  // The label is the sole input, so the badge has to be worked out from its wording. Changing the
  // words for continuing or completed can therefore change the badge.
  expect(tileOf(games("继续 · 抽签"), "入夜仪式")).toMatchObject({ subtitle: "继续 · 抽签", badge: "进行中" });
  expect(ritualWords("今晚已完成 · 再看一遍").badge).toBe("已完成");
});
