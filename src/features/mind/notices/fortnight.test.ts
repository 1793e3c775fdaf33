/*
 * Plays days and weeks on a simulated phone with a fake clock, and compares the notices that
 * arrived, by minute and wording. A test opens a fresh phone, moves time with `until`, and in
 * between opens the app, syncs nights or checks in. `came` returns only what arrived since its
 * last call, so some tests call it just to discard earlier notices. Times in the texts are at
 * +08:00.
 */
import { storedRingNight as ringNight } from "@tests/kits/nights";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { StoredNight } from "@/features/nights/sleep/types";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
vi.spyOn(console, "warn").mockImplementation(() => {});
const at = (text: string) => Date.parse(`2026-06-${text}:00+08:00`);

async function openPhone() {
  // The disk lives on globalThis and the modules keep state in memory. Both must be new, or a test
  // would find the nights and records of the one before. The imports follow the reset so that they
  // share the same fresh instances.
  Object.assign(globalThis, { phoneDisk: new Map(), databases: undefined });
  vi.resetModules();
  const [reschedule, report, discover, nights, last, checkIn, profile, scope, prefs, clear, { phone }, watch] =
    await Promise.all([
      import("./reschedule"),
      import("./reportNotices"),
      import("./discoverNotices"),
      import("@/features/nights/sleep/nightStore"),
      import("@/features/nights/sleep/lastNight"),
      import("@/features/nights/sleep/morningCheckIn"),
      import("@/features/user/profile/profileStore"),
      import("@/features/user/account/insightScope"),
      import("@/features/user/notifications/prefs"),
      import("@/features/user/notifications/clearNotifications"),
      import("@simulator/phone"),
      import("@/features/user/notifications/nightWatch"),
      import("./follow"),
    ]);
  // By now ./follow, imported only for its subscriptions, is already listening.
  scope.openSleepInsightScope("guest:a", scope.getSleepInsightGeneration());
  await profile.saveUserProfile({ ...profile.defaultProfile, nickname: "小满" });
  let read = 0;
  return {
    phone,
    ...prefs,
    ...clear,
    ...scope,
    ...discover,
    ...nights,
    ...report,
    ...watch,
    /** The phone lies untouched until this time. */
    until: (text: string) => vi.advanceTimersByTimeAsync(at(text) - Date.now()),
    open: async () => {
      // The promise is awaited only after the clock has moved: if the work waits for a timer,
      // awaiting it at once would hang, since nothing else moves the fake time.
      const done = reschedule.rescheduleAllLocalNotifications();
      await vi.advanceTimersByTimeAsync(5000);
      await done;
    },
    sync: (nightDate: string, over: Partial<StoredNight> = {}) => nights.upsertSleepNight(ringNight(nightDate, over)),
    async checkIn(over = {}) {
      const nightDate = last.getLastNightDate();
      await checkIn.upsertSubjectiveCheckIn({ nightDate, mood: 3, bedtimeBucket: "23_01", ...over });
      // Saving sets off planning in ./follow that nobody awaits; these five seconds let it finish.
      await vi.advanceTimersByTimeAsync(5000);
    },
    /** What came since the last look. */
    came() {
      const all = phone.notifications.arrived();
      const fresh = all.slice(read);
      read = all.length;
      return fresh.map(({ title, body, arrivedAt }) => {
        // Shifted by eight hours and read as UTC, so the text stays at +08:00 even when a test
        // changes TZ. From 2026-06-02T08:30 the slice keeps 02T08:30.
        const clock = new Date(arrivedAt + 8 * 3_600_000).toISOString().slice(8, 16);
        return `${clock} ${title}｜${body}`;
      });
    },
  };
}

// The 1st of June 2026 is a Monday, and 07:00 lies before the first notice of the day.
beforeEach(() => void vi.useFakeTimers({ now: at("01T07:00") }));
afterEach(() => {
  // Put back here rather than in the test that changes it, so that a failure there does not move
  // the hours of later tests.
  process.env.TZ = "Asia/Shanghai";
  vi.useRealTimers();
});

/** One poor and short night, and one with a good score that was short all the same. */
const SLEPT: Record<number, { score: number; durationMinutes: number }> = {
  3: { score: 60, durationMinutes: 330 },
  4: { score: 85, durationMinutes: 360 },
};
const EVERY_MORNING = "08:30 早安 · 睡眠日记｜小满，30 秒告诉Velmo昨晚睡得怎样";
const EVERY_EVENING = "21:30 睡前留一句｜小满，和Velmo聊聊，或听段故事";
const chapter = (count: number) => `09:15 睡眠故事 · 第 ${count} 章｜Velmo整理了昨夜趋势，打开报告看看分维度评估`;

it("tells whoever wears a ring of each night on its own morning, and is true though he stays away", async () => {
  const user = await openPhone();
  await user.open();
  await user.until("01T23:00");
  expect(user.came()).toEqual([`01T${EVERY_MORNING}`, `01T${EVERY_EVENING}`]);
  for (const day of [2, 3, 4, 5, 6]) {
    // The night arrives before 08:30, in time to change that morning's words. Opening twice shows
    // that planning again doubles nothing. The check-in on the 6th leaves no question for 08:30,
    // and with the fifth night the portrait notice comes at once.
    await user.until(`0${day}T07:40`);
    await user.sync(`2026-06-0${day}`, SLEPT[day] ?? { score: 85 });
    await user.open();
    await user.open();
    if (day === 6) await user.checkIn();
  }
  await user.until("06T23:00");
  expect(user.came()).toEqual([
    "02T08:30 早安，小满｜昨夜睡得不错（7小时）· 已归档 1/7 晚，继续写下一章",
    `02T${chapter(1)}`,
    `02T${EVERY_EVENING}`,
    "03T08:30 早安，小满｜昨夜偏短（5小时30分钟）· 打卡后Velmo帮你看看原因",
    `03T${chapter(2)}`,
    `03T${EVERY_EVENING}`,
    "04T08:30 早安，小满｜已归档 3/7 晚 · 有空看看Velmo的分析",
    `04T${chapter(3)}`,
    `04T${EVERY_EVENING}`,
    "05T08:30 早安，小满｜昨夜睡得不错（7小时）· 已归档 4/7 晚，继续写下一章",
    `05T${chapter(4)}`,
    `05T${EVERY_EVENING}`,
    "06T07:40 睡眠肖像 · 成形｜5 晚数据成形，睡眠肖像可以分享了",
    `06T${chapter(5)}`,
    `06T${EVERY_EVENING}`,
  ]);

  await user.until("16T23:00");
  const away = user.came();
  // Cutting three characters removes the day, such as 07T. The 7th to the 16th have ten mornings
  // and ten evenings; the morning of the 13th is missing, because the 6th's weekday was left out
  // of the repeating notices, and so 19 remain.
  expect(new Set(away.map((text) => text.slice(3)))).toEqual(new Set([EVERY_MORNING, EVERY_EVENING]));
  // A week after the morning on which nothing had to be asked, nothing is.
  expect(away).toHaveLength(19);

  // The last archived night is the 6th, so the gap is 17 - 6 = 11 days. The second opening must
  // not call him back again, and the recall takes the place of that morning's question.
  await user.until("17T07:30");
  await user.open();
  await user.open();
  await user.until("17T23:00");
  expect(user.came()).toEqual(["17T07:30 睡眠故事等你续写｜11 天没打卡了 · 小满，回来补一格吧", `17T${EVERY_EVENING}`]);
});

it("asks nobody twice, nor at night, and falls silent when he leaves", async () => {
  const user = await openPhone();
  // The first check-in comes after the question of 08:30, the second before it, so the 1st has a
  // morning notice and the 2nd has none. The caffeine changes the words of one evening only.
  await user.until("01T08:45");
  await user.checkIn({ caffeineAfter14: true });
  await user.until("02T07:30");
  await user.checkIn();
  await user.until("04T12:00");
  expect(user.came()).toEqual([
    `01T${EVERY_MORNING}`,
    "01T21:30 睡前留一句｜昨天有咖啡因记录 · 和Velmo聊聊，明早报告会记得",
    `02T${EVERY_EVENING}`,
    `03T${EVERY_MORNING}`,
    `03T${EVERY_EVENING}`,
    `04T${EVERY_MORNING}`,
  ]);
  expect(user.phone.notifications.shown().map(({ data }) => data.action)).toContain("morning_checkin");
  // The last check-in was on the 2nd, so a recall would be due, but half past midnight is sleep
  // time. Opening the app still clears what lies on the screen.
  await user.until("05T00:30");
  await user.open();
  expect(user.phone.notifications.shown()).toEqual([]);
  await user.until("05T08:45");
  expect(user.came()).toEqual([`04T${EVERY_EVENING}`, `05T${EVERY_MORNING}`]);
  await user.checkIn();
  expect(user.phone.notifications.shown()).toEqual([]);

  // Planning is started but not awaited, so that the scope closes and the notices are cleared
  // while it is under way. Nothing it does afterwards may leave a notice behind, up to the 28th.
  const late = user.open();
  user.closeSleepInsightScope();
  await user.clearNotifications();
  await late;
  await user.until("28T23:00");
  expect([user.came(), user.phone.notifications.shown()]).toEqual([[], []]);
});

it("rings beside nobody whose sleep the phone watches, and again when that is over", async () => {
  const user = await openPhone();
  user.registerDiscoverSource({ isNightPublished: async () => false, loadSquad: async () => null });
  await user.open();
  await user.until("01T21:00");
  user.came();
  // The watch begins at 21:00, so opening has to take back what was already planned for 21:30,
  // 22:00 and 08:30 the next morning.
  user.registerNightWatch(() => true);
  await user.open();
  await user.until("02T09:00");
  expect(user.came()).toEqual([]);
  user.registerNightWatch(() => false);
  await user.open();
  await user.until("03T09:00");
  expect(user.came()).toEqual([
    `02T${EVERY_EVENING}`,
    "02T22:00 入夜前的一小步｜睡不着？写一只梦境漂流瓶，或看看睡眠小队进度",
    `03T${EVERY_MORNING}`,
  ]);
});

it("lets a night nurse sleep in the morning, and tells her of her nights again when they are nights", async () => {
  const user = await openPhone();
  // A sleep is filed under the date on which it ends: 03T23:30 to 04T07:10 is the night of the
  // 4th.
  const sleep = (from: string, until: string) =>
    user.sync(`2026-06-${until.slice(0, 2)}`, { sleepStartTimeMs: at(from), sleepEndTimeMs: at(until) });
  await user.until("02T16:30");
  await sleep("02T09:00", "02T16:00");
  await user.open();
  user.came();
  await user.until("03T16:30");
  expect(user.came()).toEqual([`02T${EVERY_EVENING}`]);
  await sleep("03T09:00", "03T16:00");
  await user.open();
  await user.until("04T07:50");
  // This sleep ends in the morning, so the notices of 08:30 and 09:15 return, after a day of sleep
  // had kept them away.
  await sleep("03T23:30", "04T07:10");
  await user.open();
  await user.until("04T10:00");
  expect(user.came().map((text) => text.slice(0, 8))).toEqual(["03T21:30", "04T08:30", "04T09:15"]);
});

it("invites nobody within two hours of an alarm, but comes again the day after though he stays away", async () => {
  const user = await openPhone();
  user.registerDiscoverSource({ isNightPublished: async () => false, loadSquad: async () => null });
  await user.open();
  await user.until("01T21:00");
  user.came();
  // Imported only now, because openPhone has reset the modules: an instance imported at the top
  // would not have the subscribers of this phone.
  const { raiseToAll, registerAlarmMemory } = await import("@/core/quiet");
  // Quiet lasts until 23:00, which covers the 21:30 and 22:00 of the 1st. Those of the 2nd must
  // come without another opening.
  const end = Date.now() + 2 * 3_600_000;
  registerAlarmMemory({ load: async () => undefined, quietUntil: () => (Date.now() < end ? end : 0) });
  raiseToAll("rules");
  await user.until("03T07:00");
  expect(user.came().map((text) => text.slice(0, 8))).toEqual(["02T08:30", "02T21:30", "02T22:00"]);
});

it("comes at the phone's own hours once it was looked at after a flight", async () => {
  const user = await openPhone();
  await user.until("02T07:40");
  await user.sync("2026-06-02");
  await user.open();
  user.came();
  // In June 07:40 in Shanghai is 01:40 in Berlin, so the morning's notices still lie ahead and
  // must move, not double. The evening's 21:30 would be 03:30 on the 3rd, after this test ends.
  process.env.TZ = "Europe/Berlin";
  await user.open();
  await user.until("02T23:00");
  // Six hours behind: half past eight, and a quarter past nine.
  expect(user.came().map((text) => text.slice(0, 8))).toEqual(["02T14:30", "02T15:15"]);
});

it("calls back also whom it reminds of nothing else", async () => {
  const user = await openPhone();
  await user.updateNotificationPrefs({ morningCheckIn: false, reportChapter: false, eveningReportNudge: false });
  await user.checkIn();
  // The check-in archived the 1st, so on the 4th the gap is 3 days, above the least gap of 2.
  await user.until("04T10:00");
  await user.open();
  expect(user.came()).toEqual(["04T10:00 睡眠故事等你续写｜3 天没打卡了 · 小满，回来补一格吧"]);
});

it("calls nobody back while his ring is still to tell of the nights", async () => {
  const user = await openPhone();
  const { addUserDevice } = await import("@/features/nights/devices/userDevices");
  await addUserDevice({ adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" });
  await user.checkIn();
  const recalls = () => user.came().filter((text) => text.includes("续写"));
  await user.until("04T10:00");
  await user.open();
  expect(recalls()).toEqual([]);
  // At 10:00 the ring may still bring the night, and the check returned before noting the gap. By
  // 14:10 the night is no longer waited for, so the same gap can still be told.
  await user.until("04T14:10");
  await user.open();
  expect(recalls()).toHaveLength(1);
});

// In the first case the fourth night goes on rising (75, 82, 83), yet brings no second notice.
it.each([
  [[70, 75, 82, 83], ["03T09:30 睡眠趋势 · 睡眠评分上升｜睡眠评分连续 3 晚上升（70 → 75 → 82）· 值得看看原因"]],
  // The report calls a point a night steady.
  [[72, 71, 70], []],
  // One bad night after two alike is no fall of three.
  [[84, 83, 58], []],
])("tells of three nights that rose or fell, once: %j", async (scores, told) => {
  const user = await openPhone();
  for (const [index, score] of scores.entries()) {
    await user.until(`0${index + 1}T09:30`);
    await user.sync(`2026-06-0${index + 1}`, { score });
    await user.open();
  }
  expect(user.came().filter((text) => text.includes("趋势 ·"))).toEqual(told);
});

it("invites nobody to an empty discover tab, and later with nothing that is old by then", async () => {
  const user = await openPhone();
  // Keeps only the hours of the discover notices: story at 07:30, ritual at 22:00, squad at 09:00.
  const fromDiscover = () => user.came().filter((text) => /T(07:30|22:00|09:00)/.test(text));
  await user.until("05T23:00");
  expect(fromDiscover()).toEqual([]);
  user.registerDiscoverSource({ isNightPublished: async () => false, loadSquad: async () => ({ label: "早睡小队" }) });
  await user.until("06T07:10");
  await user.sync("2026-06-06", { durationMinutes: 400 });
  await user.open();
  await user.until("07T23:00");
  const ritual = "22:00 入夜前的一小步｜睡不着？写一只梦境漂流瓶，或看看睡眠小队进度";
  // The 7th is a Sunday, the squad's day. It has no story, since no night was synced for it.
  expect(fromDiscover()).toEqual([
    "06T07:30 晨起zu｜昨夜·多云转醒 · 昨夜故事已备好，一键分享到zu",
    `06T${ritual}`,
    "07T09:00 睡眠小队周报｜「早睡小队」本周进度 · 来看看集体节奏",
    `07T${ritual}`,
  ]);
});

it("still tells of its chapters once a clock that stood ahead is put right", async () => {
  const user = await openPhone();
  // setSystemTime jumps without running the timers in between, unlike `until`.
  vi.setSystemTime(at("20T07:40"));
  await user.sync("2026-06-20");
  await user.open();
  // The chapter on record is for the 20th at 09:15, some 18 days ahead. That is beyond the two
  // days planChapterNotice tolerates, so the night of the 2nd does not count as old.
  vi.setSystemTime(at("02T07:40"));
  user.resetSleepNightsMemory();
  await user.sync("2026-06-02");
  await user.open();
  await user.until("02T10:00");
  expect(user.came()).toContain(`02T${chapter(1)}`);
});
