import { beforeEach, expect, it, vi } from "vitest";
import type { SleepNight } from "./types";

vi.mock("@/platform/database", () => import("@/features/mind/memory/facts/testDatabase"));
vi.spyOn(console, "warn").mockImplementation(() => {});

async function openPhone() {
  Object.assign(globalThis, { phoneDisk: new Map(), databases: undefined });
  vi.resetModules();
  vi.setSystemTime(new Date("2026-06-08T08:00:00+08:00"));
  const [nights, checkIns, facts, ledger, state] = await Promise.all([
    import("./nightStore"),
    import("./morningCheckIn"),
    import("@/features/mind/memory/facts/nightFacts"),
    import("@/features/mind/memory/facts/userFactLedger"),
    import("@/features/mind/memory/facts/ledgerState"),
  ]);
  return { ...nights, ...checkIns, ...facts, ...ledger, ...state };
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
const told = { mood: 2, bedtimeBucket: "23_01", napMinutes: 0, tags: ["易醒", "做梦多"] } as const;
const say = (changes = {}) => phone.upsertSubjectiveCheckIn({ ...told, tags: [...told.tags], ...changes });

it("adds what the user felt to what was measured", async () => {
  await phone.upsertSleepNight(measured as SleepNight);
  expect(await say({ note: " 后半夜醒了两次 " })).toMatchObject({
    ...measured,
    subjectiveMood: 2,
    morningTags: told.tags,
    userNote: "后半夜醒了两次",
  });
  expect(phone.hasMorningCheckInToday()).toBe(true);
  expect((await say()).userNote).toBe("后半夜醒了两次");
});

it("makes a night of its own when nothing was measured, and never counts yesterday's as today's", async () => {
  expect(await say({ nightDate: "2026-06-07" })).toMatchObject({
    durationMinutes: 0,
    score: 0,
    primarySource: "user_self_report",
    confidence: "low",
    userNote: "晨间打卡 · 感受：一般 · 就寝：23:00–01:00 · 午睡：无 · 标签：易醒、做梦多",
  });
  expect(phone.hasMorningCheckInToday()).toBe(false);
});

it("keeps the hours of a night typed in by hand, without its estimated stages", async () => {
  await phone.upsertSleepNight({
    ...measured,
    primarySource: "user_self_report",
    fieldSources: { sleepStages: { observationId: "manual_sleep:1" } },
  } as unknown as SleepNight);
  expect(await say()).toMatchObject({ durationMinutes: 420, deepMinutes: 0, score: 0 });
});

it("tells the companion what was answered, the night's facts last", async () => {
  await say({ mood: 7 });
  await vi.waitFor(() =>
    expect(phone.getUserFactByStableKey(`behavior.nap.minutes@${NIGHT}`)?.source.refType).toBe("night"),
  );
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
  expect(texts.some((text) => text.includes("总睡眠"))).toBe(false);
});

it("tells only what a night really has, and corrects it later", async () => {
  const night = { ...measured, latencyMinutes: 14, sleepStartTimeMs: 1 } as SleepNight;
  await phone.emitFactsFromSleepNight(night);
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
