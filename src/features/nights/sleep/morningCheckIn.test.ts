/*
 * Checks what a morning check-in does to the stored night, with the clock at 08:00 on 8 June 2026
 * in Shanghai. A test may first store a measured or typed-in night, then answers through `say` or
 * directly and compares the merged night. `phone` is opened anew with an empty disk before each
 * test, so no night carries over.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { StoredNight } from "./types";

vi.spyOn(console, "warn").mockImplementation(() => {});

async function openPhone() {
  Object.assign(globalThis, { phoneDisk: new Map(), databases: undefined });
  // Modules hold state in memory, so they are imported again once the disk and the clock are set.
  vi.resetModules();
  vi.setSystemTime(new Date("2026-06-08T08:00:00+08:00"));
  const [nights, checkIns] = await Promise.all([import("./nightStore"), import("./morningCheckIn")]);
  return { ...nights, ...checkIns };
}
let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});

const NIGHT = "2026-06-08";
const measured: Partial<StoredNight> = {
  nightDate: NIGHT,
  durationMinutes: 420,
  deepMinutes: 80,
  score: 81,
  primarySource: "device_sleep",
  confidence: "medium",
};
const told = { nightDate: NIGHT, mood: 2, bedtimeBucket: "23_01", napMinutes: 0, tags: ["易醒", "做梦多"] } as const;
/** Answers the night as it is stored then. */
async function say(changes = {}) {
  const { nightDate } = await phone.upsertSubjectiveCheckIn({ ...told, tags: [...told.tags], ...changes });
  return phone.getStoredNight(nightDate);
}

it("adds what the user felt to what was measured", async () => {
  await phone.upsertSleepNight(measured as StoredNight);
  expect(await say({ note: " 后半夜醒了两次 " })).toMatchObject({
    ...measured,
    subjectiveMood: 2,
    morningTags: told.tags,
    userNote: "后半夜醒了两次",
  });
  expect(phone.hasMorningCheckInToday()).toBe(true);
  // No note comes this time; the stored one doesn't start with `CHECK_IN_NOTE`, so it stays as the
  // user's own words.
  expect((await say())?.userNote).toBe("后半夜醒了两次");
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
  } as unknown as StoredNight);
  // The `manual_sleep:` prefix saves the 420 minutes; without it they would become 0 like the 80
  // deep minutes.
  expect(await say()).toMatchObject({ durationMinutes: 420, deepMinutes: 0, score: 0 });
});

it("loses nothing of a first check-in by a second one", async () => {
  await say({ caffeineAfter14: true });
  // Not through `say`, which would fill in `napMinutes` and the tags from `told` and hide whether
  // the stored ones are kept.
  const again = await phone.upsertSubjectiveCheckIn({ nightDate: NIGHT, mood: 4, bedtimeBucket: "after_01" });
  expect(again).toMatchObject({ subjectiveMood: 4, napMinutes: 0, caffeineAfter14: true, morningTags: told.tags });
  expect(again.userNote).toBe(
    "晨间打卡 · 感受：很好 · 就寝：01:00 后 · 午睡：无 · 昨天 14 点后：有咖啡因 · 标签：易醒、做梦多",
  );
});
