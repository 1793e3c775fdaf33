/*
 * Plays clearing and fetching back against a started server and app, comparing the phone's list
 * with the cloud's copies. Each test starts its own pair and imports the history modules only
 * after startApp.
 */
import { startServer } from "@server/app";
import { CODE, copiesOf, startApp } from "@tests/phones";
import { afterEach, expect, it, vi } from "vitest";

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

afterEach(() => void vi.unstubAllGlobals());

/**
 * The Swedish locale writes year-month-day, the form of a night date.
 */
const dateOf = (daysAgo: number) =>
  new Date(Date.now() - daysAgo * 86_400_000).toLocaleDateString("sv", { timeZone: "Asia/Shanghai" });
/**
 * It carries no start time, so after a clear its date alone decides whether it may come in.
 */
const night = (daysAgo: number) => ({
  nightDate: dateOf(daysAgo),
  durationMinutes: 420,
  primarySource: "device_sleep" as const,
});

it("never sends the cleared history over the cloud's, however fetching it back ends", async () => {
  const server = await startServer({ fixedCode: CODE });
  const app = await startApp(server);
  const clear = await import("./historyClear");
  await app.logIn("13800138000");
  await app.updatePrivacyConsent({ cloudHealthSync: true });
  for (const daysAgo of [4, 3, 2]) await app.upsertSleepNight(night(daysAgo));
  await app.pushDomain("sleep_nights");
  const inCloud = () => copiesOf(server, "sleep_nights").map((list) => (list as unknown[]).length);

  await clear.clearLocalSleepHistory();
  const tonight = { ...night(0), primarySource: "user_self_report" as const };
  // A self-reported night counts from its check-in, which must be later than the boundary just
  // drawn; the extra second makes sure of it.
  await app.upsertSleepNight({ ...tonight, checkInAt: new Date(Date.now() + 1000).toISOString() });
  await app.pullBootstrap();
  // The pull brings none of the three old nights back, and the push is held, so the cloud still
  // has 3 and not the phone's 1.
  expect([app.getSleepNightsSync().length, await app.pushDomain("sleep_nights"), inCloud()]).toEqual([1, "kept", [3]]);

  const { store } = app.hardware.storage;
  const { setItem } = store;
  // Only writes of the nights fail, so the fetch reaches the phone but can't be stored there.
  store.setItem = (key, text) =>
    key === app.SLEEP_NIGHTS_KEY ? Promise.reject(new Error("full")) : setItem(key, text);
  expect(await clear.resumeSleepHistoryCloudSync()).toBe(false);
  // The failed restore has dropped the fetched nights again and left tonight's.
  expect(app.getSleepNightsSync()).toHaveLength(1);

  store.setItem = setItem;
  expect(await clear.resumeSleepHistoryCloudSync()).toBe(true);
  // The 3 fetched nights and tonight's make 4, and now they may be sent.
  expect([app.getSleepNightsSync().length, await app.pushDomain("sleep_nights"), inCloud()]).toEqual([4, "sent", [4]]);
  await server.close();
});

it("knows what the cloud could give back, and ends the pause for somebody who turns the sync on later", async () => {
  const server = await startServer({ fixedCode: CODE });
  const app = await startApp(server);
  const clear = await import("./historyClear");
  const { sleepHistoryCloudPaused } = await import("./historyBoundary");
  await app.logIn("13800138000");
  await app.upsertSleepNight(night(3));
  expect([await clear.findCloudCopy(), copiesOf(server, "sleep_nights")]).toEqual(["none", []]);
  await clear.clearLocalSleepHistory();
  const told = { ...night(0), primarySource: "user_self_report" as const };
  await app.upsertSleepNight({ ...told, checkInAt: new Date(Date.now() + 1000).toISOString() });
  // Without consent the resume ends before it fetches, and the boundary goes on holding the sync.
  expect([await clear.resumeSleepHistoryCloudSync(), sleepHistoryCloudPaused()]).toEqual([false, true]);

  await app.updatePrivacyConsent({ cloudHealthSync: true });
  expect(await clear.resumeSleepHistoryCloudSync()).toBe(true);
  // What waits is sent before anybody is asked.
  expect([sleepHistoryCloudPaused(), await clear.findCloudCopy()]).toEqual([false, "whole"]);
  // The night of three days ago was cleared before it was ever sent, so only tonight's arrives.
  expect(copiesOf(server, "sleep_nights")).toMatchObject([[{ nightDate: dateOf(0) }]]);

  // The new night can't be sent now, so the cloud's copy lacks it.
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("offline")));
  await app.upsertSleepNight(night(2));
  expect(await clear.findCloudCopy()).toBe("part");
  await server.close();
});

it("keeps no night out for a clock that stood a month ahead when the history was cleared", async () => {
  const server = await startServer({ fixedCode: CODE });
  const app = await startApp(server);
  const { LOCAL_SLEEP_HISTORY_BOUNDARY_KEY, createSleepHistoryBoundary } = await import("./historyBoundary");
  // Thirty days ahead is beyond the one day that loading tolerates, so the boundary is drawn anew
  // at the present time. Left standing, it would refuse tonight's check-in as too early.
  const ahead = createSleepHistoryBoundary(Date.now() + 30 * 86_400_000);
  await app.hardware.storage.store.setItem(LOCAL_SLEEP_HISTORY_BOUNDARY_KEY, JSON.stringify(ahead));
  const tonight = { ...night(0), primarySource: "user_self_report" as const };
  await app.upsertSleepNight({ ...tonight, checkInAt: new Date(Date.now() + 1000).toISOString() });
  expect(app.getSleepNightsSync()).toHaveLength(1);
  await server.close();
});
