/*
 * Checks the texts and prefilled fields of share drafts against a night that really passes through
 * the sleep records. The modules are loaded afresh before each test under a fixed clock, and one
 * test then moves the clock and switches the plan on.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";

const open = async () => ({
  ...(await import("./shareDrafts")),
  ...(await import("@/features/nights/sleep/ingest/nights")),
  ...(await import("@/features/nights/sleep/sleepRecords")),
  ...(await import("@/features/user/planMode/planMode")),
});
let app: Awaited<ReturnType<typeof open>>;

beforeEach(async () => {
  // Only `Date` is faked, so timers and promises still run by themselves.
  vi.useFakeTimers({ now: new Date("2026-03-08T09:00:00+08:00"), toFake: ["Date"] });
  // Must come before `open`, or the imports would return the modules of the previous test with
  // their state.
  vi.resetModules();
  app = await open();
});

it("drafts a post about the night that was typed in", async () => {
  expect(app.buildLastNightStoryIntent({})).toBeNull();
  expect(app.buildMomentsDraft().text).toBe("今晚想早点睡，Velmo陪我从第一晚开始记录…");
  const note = "和老公吵架，哭到三点";
  const night = { date: "2026-03-08", score: 85, duration: 7.5, deepRatio: 0.25, remRatio: 0.22, note };
  await app.ingestManualSleepRecord(night);
  await app.reloadSleepConsumption();
  const draft = app.buildMomentsDraft({ nickname: "小满" });
  expect(draft).toMatchObject({
    publishType: "checkin",
    sleepScore: "85",
    sleepDuration: "7.5",
    nightDate: "2026-03-08",
  });
  expect(draft.text).toBe("小满 最近一晚睡眠分 85（主观估算），和Velmo一起继续观察趋势～");
  // What was told to Velmo alone is for nobody else, and a score that nobody measured is none.
  const story = app.buildLastNightStoryIntent({ nickname: "小满" });
  // `toEqual` passes over undefined keys, so the absent `sleepScorePrefill` is accepted. The
  // ratios typed in above don't appear either.
  expect(story).toEqual({
    openPublish: true,
    publishType: "mood",
    draftText: "睡眠记录\n\n睡了 7h30m。\n\n—— 小满 与Velmo的昨夜",
    sleepDurationPrefill: "7.5",
    nightDate: "2026-03-08",
  });
  // Four days later the night is no longer last night and is named by its date; without a nickname
  // the signature is "我".
  vi.setSystemTime(new Date("2026-03-12T09:00:00+08:00"));
  expect(app.buildLastNightStoryIntent({})?.draftText).toMatch(/—— 我 与Velmo的3月8日那晚$/);
  app.setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
  expect(app.buildMomentsDraft().text).toBe("在跟Velmo做睡眠节律计划，每天按时起床…");
});

it("shares a report under its title", () => {
  // A title of blanks trims to "", so the default heading takes its place.
  expect(app.buildSleepReportShareIntent(" 这周睡得稳 ", " ").draftText).toBe(
    "Velmo睡眠周报\n\n这周睡得稳\n\n—— 来自Velmo睡眠报告",
  );
});
