/*
 * Runs check-in and night facts through the real ledger modules over a mocked database, and reads
 * them back by stable key and by query. Each test gets modules loaded anew, so nothing the ledger
 * holds in memory passes from one test to the next. The first test covers a self-reported night,
 * the second a measured night that is told twice.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { SubjectiveCheckIn } from "@/features/nights/sleep/morningCheckIn";
import type { SleepNight } from "@/features/nights/sleep/types";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
vi.spyOn(console, "warn").mockImplementation(() => {});

/**
 * The modules are imported after the reset because they keep the opened ledger in module
 * variables. The clock stands on the night's own morning, or facts that expire after 30 or 90 days
 * would drop out of the queries as real time goes on.
 */
async function openPhone() {
  Object.assign(globalThis, { phoneDisk: new Map(), databases: undefined });
  vi.resetModules();
  vi.setSystemTime(new Date("2026-06-08T08:00:00+08:00"));
  const [checkIns, nights, ledger] = await Promise.all([
    import("./checkInFacts"),
    import("./nightFacts"),
    import("./ledgerState"),
  ]);
  return { ...checkIns, ...nights, ...ledger };
}
let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});

const NIGHT = "2026-06-08";
const measured: Partial<SleepNight> = {
  nightDate: NIGHT,
  durationMinutes: 420,
  deepMinutes: 80,
  score: 81,
  primarySource: "device_sleep",
  confidence: "medium",
};

const answers: SubjectiveCheckIn = {
  nightDate: NIGHT,
  mood: 7,
  bedtimeBucket: "23_01",
  napMinutes: 0,
  tags: ["易醒", "做梦多"],
};

// Both batches hold a nap fact under one stable key, so its refType shows which was written last.
it("tells the companion what was answered, the night's facts last", async () => {
  const night = { nightDate: NIGHT, durationMinutes: 0, primarySource: "user_self_report", napMinutes: 0 };
  await phone.emitFactsFromSavedCheckIn(night as SleepNight, answers);
  expect(phone.getUserFactByStableKey(`behavior.nap.minutes@${NIGHT}`)?.source.refType).toBe("night");
  const texts = phone.queryUserFacts().map(({ displayText }) => displayText);
  expect(texts).toEqual(
    expect.arrayContaining([
      "晨间感受：7",
      "昨日没有午睡",
      "晨起标签：易醒",
      "晨起标签：做梦多",
      `${NIGHT} 睡眠数据含主观估算`,
    ]),
  );
  // A duration of 0 means unknown here, so no sleep total may be told.
  expect(texts.some((text) => text.includes("总睡眠"))).toBe(false);
});

it("tells only what a night really has, and corrects it later", async () => {
  const night = { ...measured, latencyMinutes: 14, sleepStartTimeMs: 1 } as SleepNight;
  await phone.emitFactsFromSleepNight(night);
  // The second telling replaces 420 with 432 minutes, but has no latency to tell: the 14 minutes
  // stay.
  await phone.emitFactsFromSleepNight({ ...night, latencyMinutes: undefined, durationMinutes: 432 });
  expect(
    phone
      .queryUserFacts()
      .map(({ displayText, confidence }) => `${displayText} ${confidence}`)
      .sort(),
  ).toEqual(
    [
      `${NIGHT} 总睡眠 432 分钟 high`,
      `${NIGHT} 入睡潜伏期约 14 分钟 medium`,
      `${NIGHT} 睡眠评分 81 medium`,
      `${NIGHT} 睡眠数据来自设备或客观观测 high`,
    ].sort(),
  );
});
