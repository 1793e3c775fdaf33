/*
 * Follows trials from start to result, mostly through the store and in places through the summary
 * functions directly. `startApp` reloads the modules, so a second call within a test acts as a
 * restart with empty memory. Before each test the stored data is replaced and the clock faked; the
 * tests then move from day to day with `setSystemTime`. Modules that share state with the store
 * must be imported after `startApp`, or they belong to an earlier load.
 */
import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { SleepNight } from "@/features/nights/sleep/types";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { buildHomeAdviceDetail } from "../advice/adviceDetail";
import type { HomeAdvice } from "../advice/types";
import { buildHomeAdviceExperimentEntry } from "./experimentLogic";
import { comparisonSource } from "./measure";
import { buildExperimentResultSummary } from "./resultSummary";
import type { AdviceExperiment } from "./types";

/**
 * Day and time in June 2026 at UTC+8: `10T00:30` is 16:30 UTC on 9 June.
 */
const at = (text: string) => new Date(`2026-06-${text}+08:00`);
/**
 * Sorted, the latencies are 20, 24, 24, 24, 30. Their median, 24, is the baseline that the
 * week-long test expects.
 */
const before = nightsUntil(
  9,
  [24, 20, 30, 24, 24].map((latencyMinutes) => ({ latencyMinutes })),
);

function detailOf(adviceId: string, nights = before) {
  const advice = { id: adviceId, title: adviceId, reason: "", action: "companion_plan" } as HomeAdvice;
  return buildHomeAdviceDetail({ advice, lastNight: nights.at(-1) ?? null, nights, insight: null });
}

/** The app after a start; what is stored stays. */
async function startApp(owner = "guest:a") {
  // The imports have to follow the reset; otherwise they would return the loaded modules with
  // their state still in memory.
  vi.resetModules();
  const [store, scope] = await Promise.all([
    import("./experimentStore"),
    import("@/features/user/account/insightScope"),
  ]);
  scope.openSleepInsightScope(owner, scope.getSleepInsightGeneration());
  return { ...store, ...scope, start: (id: string) => store.startExperimentFromHomeAdvice(detailOf(id), [], before) };
}

beforeEach(() => {
  Object.assign(globalThis, { phoneDisk: new Map() });
  // Only `Date` is faked. Real timers keep running for awaited code, while `new Date()` follows
  // `setSystemTime`.
  vi.useFakeTimers({ toFake: ["Date"] });
});
afterEach(() => void vi.useRealTimers());

describe("the days of a trial", () => {
  // The first day depends on the advice and the hour. At 09:00 the bedtime trial can still use the
  // coming evening, while the caffeine trial begins a day later. At 00:30 the arousal trial still
  // counts to the night of the 9th; at 05:00 it belongs to the 10th.
  it.each([
    ["stabilize-bedtime", "10T09:00", "2026-06-10"],
    ["stabilize-bedtime", "10T00:30", "2026-06-10"],
    ["caffeine-cutoff", "10T09:00", "2026-06-11"],
    ["caffeine-cutoff", "10T00:30", "2026-06-10"],
    ["lower-pre-sleep-arousal", "10T00:30", "2026-06-09"],
    ["lower-pre-sleep-arousal", "10T05:00", "2026-06-10"],
  ])("%s, begun on %s, is first done on %s", async (id, now, first) => {
    vi.setSystemTime(at(now));
    const { opportunities } = await (await startApp()).start(id);
    expect([opportunities?.length, opportunities?.[0]?.actionDate]).toEqual([7, first]);
  });
});

it("lives through a week: asked each morning, answered to the last day, reckoned from the same ring's nights", async () => {
  vi.setSystemTime(at("10T09:00"));
  let app = await startApp();
  const { id } = await app.start("reduce-evening-screen");
  const nights: SleepNight[] = [...before];
  // Five done and one missed make 5/6; the not applicable night is left out of both numbers.
  const answers = ["done", "missed", "done", "done", "not_applicable", "done", "done"] as const;
  // The first three answers are given as `guest:a`. From 14 June the owner is `user:anna`, so the
  // same trial id is found only if the take-over moved it.
  for (const [index, answer] of answers.entries()) {
    const day = 11 + index;
    // The done nights have 18, 16, 20, 18 and 14 minutes, median 18, hence 6 less than the
    // baseline of 24. The two nights of 60 minutes weren't done and must not be among the five
    // compared.
    nights.push(ringNight(`2026-06-${day}`, { latencyMinutes: [18, 60, 16, 20, 60, 18, 14][index] }));
    vi.setSystemTime(at(`${day}T04:59`));
    expect(app.getExperimentCheckInSync()).toBeNull();
    vi.setSystemTime(at(`${day}T07:30`));
    await app.refreshSleepExperiments(nights);
    const asked = app.getExperimentCheckInSync();
    expect(asked?.question).toBe("昨晚是否在睡前窗口内停屏？");
    // The app may end at any time, and a guest may log in.
    app = await startApp(index > 2 ? "user:anna" : "guest:a");
    await app.loadSleepExperiment();
    expect(await app.recordExperimentResponse(id, `2026-06-${day}`, answer, nights)).not.toBeNull();
  }
  expect(await app.loadSleepExperimentById(id)).toMatchObject({
    status: "completed",
    resultSummary:
      "执行 5/6 次，未执行 1 次，未记录 0 次，不适用 1 次。开始前有 5 晚，已执行后有 5 晚同源有效记录。「入睡用时」由 24分钟 到 18分钟，少 6分钟。本轮观测达到预设目标。单轮记录用于继续观察。",
  });
  // A named account follows another here, so no trial may move along.
  const other = await startApp("user:ben");
  expect(await other.loadSleepExperimentHistory()).toEqual([]);
});

it("tells a change that fits the two figures beside it", () => {
  // The bedtimes lie 0, 10, 20, 30, 15 and 5 minutes after 23:00, with a standard deviation of
  // about 9.86. The unrounded change from 77.62 would be told as 67.8, but the figures shown are
  // 77.6 and 9.9, so the text must say 67.7.
  const nights = ["23:00", "23:10", "23:20", "23:30", "23:15", "23:05"].map((from, day) =>
    ringNight(`2026-06-1${day}`, { from }),
  );
  const trial = {
    ...{ verificationMetric: "bedtime_regularity", baselineMetricValue: Math.sqrt(6025), baselineMetricSampleSize: 4 },
    baselineSourceKey: comparisonSource(ringNight("2026-06-10"), "bedtime_regularity"),
    ...{ targetDays: 6, targetChange: 10, skippedNights: [], completedNights: nights.map((night) => night.nightDate) },
  } as unknown as AdviceExperiment;
  expect(buildExperimentResultSummary(trial, nights)).toContain("由 77.6分钟 到 9.9分钟，少 67.7分钟。");
});

// Wanted is a change of 10 minutes. A baseline spread of 0 can't shrink by that much, so the goal
// is to stay within 10: a spread of 5 reaches it and 20 doesn't. A baseline of 20 leaves room, and
// 10 is just enough.
it.each([
  [
    "to stay so, for who goes to bed like a clock",
    "23:30",
    "23:40",
    "保持在 10 分钟以内",
    "到 5分钟，多 5分钟。本轮观测达到",
  ],
  ["and no more", "23:30", "00:10", "保持在 10 分钟以内", "到 20分钟，多 20分钟。本轮观测尚未达到"],
  ["to gain as much as is wanted", "00:10", "23:50", "收窄 ≥10 分钟", "到 10分钟，少 10分钟。本轮观测达到"],
])("sets a goal that can be reached: %s", (_name, earlier, later, goal, told) => {
  // Every other night starts at 23:30 and the rest at `from`, so the spread is half the gap: 23:30
  // and 00:10 lie 40 minutes apart and give 20.
  const alternate = (day: number, from: string) =>
    nightsUntil(
      day,
      Array.from({ length: 6 }, (_, index) => ({ from: index % 2 ? "23:30" : from })),
    );
  const [first, trial] = [alternate(9, earlier), alternate(15, later)];
  const detail = detailOf("stabilize-bedtime", first);
  expect(detail.verification.target).toContain(goal);
  const start = { startedAt: at("09T20:00"), recentRecords: [], recentNights: first, id: "a" };
  const completedNights = trial.map(({ nightDate }) => nightDate);
  // Without opportunities, `outcomeDates` falls back to the completed nights, so no answers need
  // to be recorded first.
  const done = { ...buildHomeAdviceExperimentEntry({ detail, ...start }), opportunities: undefined, completedNights };
  expect(buildExperimentResultSummary(done, trial)).toContain(told);
});

it("waits for late nights, and then says that it can't tell", async () => {
  vi.setSystemTime(at("10T09:00"));
  const app = await startApp();
  const heard = vi.fn();
  app.subscribeCompletedExperiments(({ status }) => heard(status));
  const { id } = await app.start("reduce-evening-screen");
  // The seven outcome nights run from the 11th to the 17th, and `before` holds none of them. The
  // trial is still open on the last evening, waits on the 18th and closes without data on the
  // 19th.
  vi.setSystemTime(at("17T20:00"));
  expect(await app.refreshSleepExperiments(before)).toMatchObject({ status: "active" });
  vi.setSystemTime(at("18T08:00"));
  expect(await app.refreshSleepExperiments(before)).toMatchObject({ status: "awaiting_data" });
  vi.setSystemTime(at("19T08:00"));
  const settled = await app.refreshSleepExperiments(before);
  expect(settled).toMatchObject({ id, status: "completed", resultRevision: 1 });
  expect(settled?.resultSummary).toContain("暂时无法判断「入睡用时」的变化");
  // A further refresh finds the trial completed before and after, so the listener must have heard
  // it only once.
  await app.refreshSleepExperiments(before);
  expect(heard.mock.calls).toEqual([["completed"]]);
});

it("keeps one trial at a time, and pauses what the programme forbids", async () => {
  vi.setSystemTime(at("10T09:00"));
  const app = await startApp();
  const first = await app.start("stabilize-bedtime");
  expect(await app.start("stabilize-bedtime")).toEqual(first);
  await app.start("caffeine-cutoff");
  const second = await app.start("stabilize-bedtime");
  const statuses = (await app.loadSleepExperimentHistory()).map(({ status }) => status);
  // Three entries from four starts: the repeated first start added none. The newest stands first,
  // and each start of another advice abandoned the trial before it.
  expect(statuses).toEqual(["active", "abandoned", "abandoned"]);
  // Imported after `startApp`, so this is the plan module that the store itself uses.
  const { setPlanModeForTests: setMode } = await import("@/features/user/planMode/planMode");
  setMode({ ...PLAN_MODE_OFF, level: "on", status: "active" });
  // The getter refuses at once, although the stored status stays active until the refresh below.
  expect(app.getActiveExperimentSync()).toBeNull();
  vi.setSystemTime(at("12T09:00"));
  expect(await app.refreshSleepExperiments(before)).toMatchObject({ status: "paused_by_plan", pausedOn: "2026-06-12" });
  // Paused on the 12th, the trial still takes an answer for that night but none for the 13th.
  expect(await app.recordExperimentResponse(second.id, "2026-06-12", "done")).not.toBeNull();
  expect(await app.recordExperimentResponse(second.id, "2026-06-13", "done")).toBeNull();
  await expect(app.start("stabilize-bedtime")).rejects.toThrow("sleep experiment unavailable");
});

it("ends the trial of an earlier bedtime for who lies awake since", async () => {
  vi.setSystemTime(at("10T09:00"));
  const app = await startApp();
  await app.start("protect-sleep-opportunity");
  const sleep = (awakeMinutes: number) =>
    nightsUntil(13, Array(4).fill({ from: "22:00", durationMinutes: 350, awakeMinutes }));
  expect(await app.refreshSleepExperiments(sleep(30))).toMatchObject({ status: "active" });
  // Null although the change was stored: `latestOf` passes over abandoned trials. The history
  // shows that the entry is still there.
  expect(await app.refreshSleepExperiments(sleep(150))).toBeNull();
  expect(await app.loadSleepExperimentHistory()).toMatchObject([{ status: "abandoned" }]);
});

it("counts a morning's word as a record", async () => {
  vi.setSystemTime(at("10T09:00"));
  const app = await startApp();
  await app.start("collect-three-nights");
  const nights = ["11", "12", "13"].map((day) => checkInNight(`2026-06-${day}`));
  vi.setSystemTime(at("13T09:00"));
  // A trial that counts nights by itself asks nothing, even on a morning with a new record.
  expect(app.getExperimentCheckInSync()).toBeNull();
  expect(await app.refreshSleepExperiments(nights)).toMatchObject({
    status: "completed",
    resultSummary: "本轮新增 3/3 晚有效记录。已达到本轮记录目标。",
  });
});

it("is not stopped by a list that nobody can read", async () => {
  const { kv } = await import("@/platform/kv");
  // Cut-off JSON under the guest's own key, so loading the list meets text that can't be parsed.
  await kv.setItem("@velmo_sleep_experiments:v2:guest%3Aa", "{half");
  vi.setSystemTime(at("10T09:00"));
  expect(await (await startApp()).start("caffeine-cutoff")).toMatchObject({ status: "active" });
});

it("has begun nothing that a full phone couldn't keep", async () => {
  vi.setSystemTime(at("10T09:00"));
  const app = await startApp();
  const running = await app.start("caffeine-cutoff");
  const { keyValueStore } = await import("@simulator/storage");
  keyValueStore.faults.writes = true;
  await expect(app.start("stabilize-bedtime")).rejects.toThrow("sleep experiment not saved");
  // The failed start had already marked the running trial as abandoned in its new list; the
  // rollback must bring it back as it was.
  expect(app.getSleepExperimentSync()).toEqual(running);
  keyValueStore.faults.writes = false;
  expect(await app.start("stabilize-bedtime")).toMatchObject({ status: "active" });
});
