import { beforeEach, expect, it, vi } from "vitest";

const open = async () => ({
  ...(await import("./shareDrafts")),
  ...(await import("@/features/nights/sleep/ingest/nights")),
  ...(await import("@/features/nights/sleep/sleepRecords")),
});
let app: Awaited<ReturnType<typeof open>>;

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-08T09:00:00+08:00"), toFake: ["Date"] });
  vi.resetModules();
  app = await open();
});

it("drafts a post about the night that was typed in", async () => {
  expect(app.buildLastNightStoryIntent({})).toBeNull();
  expect(app.buildMomentsDraft().text).toBe("今晚想早点睡，Velmo陪我从第一晚开始记录…");
  await app.ingestManualSleepRecord({ date: "2026-03-08", score: 85, duration: 7.5, deepRatio: 0.25, remRatio: 0.22 });
  await app.reloadSleepConsumption();
  const draft = app.buildMomentsDraft({ nickname: "小满" });
  expect(draft).toMatchObject({
    publishType: "checkin",
    sleepScore: "85",
    sleepDuration: "7.5",
    nightDate: "2026-03-08",
  });
  expect(draft.text).toBe("小满 最近一晚睡眠分 85（主观估算），和Velmo一起继续观察趋势～");
  expect(app.buildLastNightStoryIntent({ nickname: "小满" })?.draftText).toMatch(
    /睡了 7h30m[\s\S]+—— 小满 与Velmo的昨夜$/,
  );
});

it("shares a report under its title", () => {
  expect(app.buildSleepReportShareIntent(" 这周睡得稳 ", " ").draftText).toBe(
    "Velmo睡眠周报\n\n这周睡得稳\n\n—— 来自Velmo睡眠报告",
  );
});
