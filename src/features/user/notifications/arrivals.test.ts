/*
 * Runs notification taps and the inbox against a simulated phone. Each test starts the app through
 * `startApp`, and a second start within a test shows what was stored and what was just in memory.
 * The cases cover taps followed once, merging of repeated deliveries, unread marks and what the
 * list shows.
 */
import { beforeEach, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});

/** The app after a start; what is stored stays. */
async function startApp() {
  // Drops the modules' memory, while the disk hangs on `globalThis` and outlives the reset.
  vi.resetModules();
  const [taps, inbox, { phone }] = await Promise.all([import("./taps"), import("./inbox"), import("@simulator/phone")]);
  const { notifications } = phone;
  return { ...taps, ...inbox, notifications };
}
// A new disk for each test, not for each start.
beforeEach(() => void Object.assign(globalThis, { phoneDisk: new Map() }));

/**
 * Taps and deliveries are handled in the background, so the tests wait a moment in real time
 * before looking.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));
const isReport = (data: Record<string, unknown>) => data.action === "report_chapter";
const notice = { id: "chapter", title: "第 2 章", body: "打开看看", data: { action: "report_chapter" } };

it("follows each tap once, also one that came before anybody knew where it leads", async () => {
  let app = await startApp();
  app.notifications.plan(notice);
  app.notifications.tap("chapter");
  // Kept for the second start, where the phone reports this same tap again.
  const tap = app.notifications.lastTap();
  app.readNotificationTaps();
  await settle();
  const opened = vi.fn();
  // A route that doesn't know the action must leave the tap waiting for one that does.
  app.registerNotificationRoute({ knows: (data) => data.action === "cbti", open: opened });
  expect(opened).not.toHaveBeenCalled();
  // The waiting tap is delivered during registration itself, as nothing is awaited before the
  // check.
  const release = app.registerNotificationRoute({ knows: isReport, open: opened });
  expect(opened).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "chapter" }));
  expect(app.notifications.lastTap()).toBeNull();
  release();

  // Some phones tell of a tap again, hours later.
  app = await startApp();
  vi.spyOn(app.notifications, "lastTap").mockReturnValue(tap);
  app.registerNotificationRoute({ knows: isReport, open: opened });
  app.readNotificationTaps();
  await settle();
  // Still one call, although the modules are new: that the tap was followed is remembered across
  // starts.
  expect(opened).toHaveBeenCalledOnce();
  app.notifications.plan(notice);
  app.notifications.tap("chapter");
  await settle();
  // The same notice planned and tapped anew is a new tap, even with the same id.
  expect(opened).toHaveBeenCalledTimes(2);
});

it("keeps what has arrived, each once, until another account takes over", async () => {
  const app = await startApp();
  // Arrives before the capture starts and is still found. Its blank title is replaced by "Velmo提醒"
  // below.
  app.notifications.plan({ ...notice, id: "before", title: " " });
  await app.startInboxCapture();
  app.notifications.plan(notice);
  app.notifications.plan({ ...notice, id: "class", data: { action: "night_school_open" } });
  await settle();
  app.readNotificationTaps();
  app.notifications.tap("chapter");
  await settle();
  // The `night_school_open` notice is left out, and the tap on "chapter" neither adds it again nor
  // marks it read.
  expect(app.getInboxItems().map(({ title, read }) => [title, read])).toEqual([
    ["第 2 章", false],
    ["Velmo提醒", false],
  ]);
  await app.markInboxRead();
  const toBed = app.inboxItemFromNotification({ identifier: "bed", title: "睡前提醒", data: { action: "cbti" } });
  await app.ingestInboxItem(toBed);
  // A reminder is unread in the inbox but doesn't count as news.
  expect([app.hasUnreadInbox(), app.hasUnreadNews()]).toEqual([true, false]);
  expect((await (await startApp()).loadInbox()).map(({ sourceId }) => sourceId)).toEqual(["bed", "chapter", "before"]);
  app.resetInboxMemory();
  expect(app.getInboxItems()).toEqual([]);
});

it("tells two deliveries of one notice from one that is told twice", async () => {
  const { inboxItemFromNotification, mergeInboxItem, inboxActionLabel } = await startApp();
  const at = (time: string) =>
    inboxItemFromNotification({ identifier: "daily", title: "早", date: `2026-06-08T${time}Z` });
  const first = mergeInboxItem([], at("08:30:00"));
  // 90 seconds later or earlier is still the same delivery, so the list stays at 1; 120 seconds
  // later is a second one.
  expect(["08:31:30", "08:28:30", "08:32:00"].map((time) => mergeInboxItem(first, at(time)).length)).toEqual([1, 1, 2]);
  const full = Array.from({ length: 50 }, (_, index) => ({ ...at("08:30:00"), id: `${index}`, sourceId: `${index}` }));
  // The list holds 50 at most. The new item goes in ahead of the old ones despite its earlier
  // time, which moves "47" and "48" to the last two places and drops "49".
  expect(
    mergeInboxItem(full, at("01:00:00"))
      .map(({ id }) => id)
      .slice(48),
  ).toEqual(["47", "48"]);
  // Without an identifier the time serves as the source, in its full ISO form.
  expect(inboxItemFromNotification({ date: "2026-06-08T00:00:00Z" }).sourceId).toBe("notice:2026-06-08T00:00:00.000Z");
  // "constructor" is a name that plain objects inherit; it must get the general label like any
  // unknown action.
  expect(["squad", "cbti", "constructor", null].map(inboxActionLabel)).toEqual(["睡眠小队", "提醒", "提醒", "提醒"]);
});

it("shows once what comes daily, and calls no reminder a letter", async () => {
  const app = await startApp();
  const come = (date: string, identifier: string, body: string, action: string) =>
    app.ingestInboxItem(app.inboxItemFromNotification({ identifier, body, data: { action }, date: `${date}T13:30Z` }));
  // The same text on two evenings, as a daily reminder brings it.
  for (const date of ["2026-06-08", "2026-06-09"]) await come(date, "evening", "写一只漂流瓶", "evening_bottle");
  expect(app.hasUnreadNews()).toBe(false);
  // The identifier is the same on both days, but the text differs, so neither is a repeat of the
  // other.
  for (const day of ["1", "2"]) await come(`2026-06-1${day}`, "chapter", `第 ${day} 章`, "report_chapter");
  expect(app.hasUnreadNews()).toBe(true);
  // Characters 8 to 10 are the day. Of the two equal evenings the newer one, the 09th, stays.
  expect(app.withoutRepeats(app.getInboxItems()).map(({ createdAt }) => createdAt.slice(8, 10))).toEqual([
    ...["12", "11", "09"],
  ]);
});
