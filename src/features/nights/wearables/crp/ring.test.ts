/*
 * Tests the ring from the app's side, against a phone kit with a scripted ring. Each test gets a
 * newly opened app, sets the ring's state, links it and lets time pass, then checks snapshots,
 * stored nights and measurements or the calls that reached the ring. The toasts list is shared by
 * all tests, so those that check it also empty it.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { beforeEach, expect, it, vi } from "vitest";
import { DAY_MS, HOUR_MS, MINUTE_MS } from "@/core/time";
import type { CrpDay } from "@/platform/crpModule.types";
import type { DayTrends } from "./dayTrends";

/**
 * Vitest lifts mocks above the imports, so the list they use has to be lifted too.
 */
const toasts = vi.hoisted((): string[] => []);
// Only showToast is replaced; the rest of the module stays real.
vi.mock("@/ui/Toast", async (original) => ({
  ...(await original<object>()),
  showToast: (text: string) => toasts.push(text),
}));
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };

/**
 * The modules are imported after the phone is set up, because some of them subscribe to the ring
 * at import. With isLinked the ring is linked before they load.
 */
async function openApp({ isLinked = false, now = "2026-06-08T08:00:00+08:00" } = {}) {
  const app = await openPhone(({ ring }) => {
    ring.isInReach = true;
    if (isLinked) ring.link();
  }, now);
  const [native, upgrade, trends, profile, reconnect] = await Promise.all([
    import("./crpNative"),
    import("./firmwareUpgrade"),
    import("./dayTrends"),
    import("@/features/user/profile/profileStore"),
    import("@/features/nights/deviceCore/links/reconnect"),
  ]);
  return { ...app, ...native, ...upgrade, ...trends, ...profile, ...reconnect, ring: app.phone.ring };
}

let app: Awaited<ReturnType<typeof openApp>>;
beforeEach(async () => {
  app = await openApp();
});

const steps = () => app.currentLiveSensor().snapshot.movementScore;
/**
 * Fails the test unless the connection is done within 20 seconds.
 */
const link = async () => expect(await outcome(app.connectDevice(RING), 20_000)).toBe("done");

it("brings the ring's values, its night and what is measured now", async () => {
  // The night has to exist before the link, since the first synchronisation is expected to bring
  // it.
  app.ring.sleep();
  await link();
  expect(app.getDevice()).toMatchObject({ connected: true, battery: 82, firmwareVersion: "1.2.0", mac: RING.deviceId });
  expect(app.currentLiveSensor().snapshot).toMatchObject({ heartRate: 59, spo2: 96, sleepTotalMinutes: 440 });
  expect(app.getSleepNightsSync()).toMatchObject([{ nightDate: "2026-06-08", durationMinutes: 440 }]);
  await pass(HOUR_MS);
  const measured = { heartRate: 63, spo2: 97 };
  // 63 and 97 differ from the 59 and 96 of the synchronisation, which shows that the values are
  // new. Temperature comes with the snapshot, HRV doesn't.
  expect(await outcome(app.runDeviceMeasure())).toMatchObject({ ...measured, bodyTemp: 36.4, hrv: null });
  expect(app.measurements.at(-1)).toMatchObject({ source: "measure", vitals: { ...measured, temperature: 36.4 } });
  expect(app.measurements[0]?.source).toBe("sync");
});

it("calls nothing measured that it only remembers", async () => {
  await link();
  await pass(3 * HOUR_MS);
  const before = app.measurements.length;
  // Without the refresh, the pull can tell only what is already held.
  app.ring.missing = ["refreshBandData"];
  await outcome(app.runDeviceMeasure("heart_rate"));
  await outcome(app.pullLastData());
  // The device still shows the remembered oxygen of 98.
  expect(app.getSensorData()).toMatchObject({ heartRate: 70, spo2: 98 });
  const told = app.measurements.slice(before).map(({ vitals }) => [vitals.heartRate, vitals.spo2, vitals.hrv]);
  // Each new record carries the measured pulse alone; the remembered 98 must not be stored as if
  // it were measured.
  expect(told).toEqual(told.map(() => [70, undefined, undefined]));
});

it("tells nothing new of a ring that lies on its charger for two days", async () => {
  app.ring.sleep();
  app.ring.walk(8000);
  await link();
  // A function, so that the same counts can be taken before and after the two days.
  const told = () => ({
    nights: app.getSleepNightsSync().map(({ nightDate, sleepEndTimeMs }) => [nightDate, sleepEndTimeMs]),
    measurements: new Set(app.measurements.map(({ measuredAt }) => measuredAt)).size,
    observations: app.getObservationsByType("vital").length,
  });
  expect(steps()).toBe(8000);
  app.ring.isWorn = false;
  const before = told();
  // Forty-eight hourly rounds cross midnight twice, with both kinds of pull in each.
  for (let hour = 0; hour < 48; hour += 1) {
    await pass(HOUR_MS);
    await outcome(Promise.all([app.pullLastData(), app.pullSleepData()]), 5000);
  }
  // The 8000 steps belong to the first day and must not be carried over.
  expect(steps()).toBe(0);
  // A new link and a push are further chances for old values to slip in as new ones.
  app.ring.dropLink();
  await link();
  app.ring.push();
  await pass(MINUTE_MS);
  expect(told()).toEqual(before);
  for (const kind of ["health", "stress", "temperature"] as const) {
    // Nobody wears the ring, so each kind has to end with the request to put it on.
    expect(await outcome(app.runDeviceMeasure(kind))).toMatch(/未收到.*请确认戒指已佩戴/);
  }
});

it("knows yesterday's steps also after the app's restart", async () => {
  const disks = globalThis as { phoneDisk?: object };
  // A disk that outlives the app. It must be there before the app is opened again, hence the
  // second openApp.
  disks.phoneDisk = new Map();
  app = await openApp();
  app.ring.walk(8000);
  await link();
  // The restart falls on the next morning.
  app = await openApp({ now: "2026-06-09T08:00:00+08:00" });
  disks.phoneDisk = undefined;
  // On its charger the ring still tells yesterday's steps.
  Object.assign(app.ring, { isWorn: false, steps: 8000 });
  await link();
  await outcome(app.pullLastData());
  // The 8000 is recognised as yesterday's count, so today begins at 0.
  expect(steps()).toBe(0);
});

it("is free for the next link when the last one broke in the middle of its reads", async () => {
  await link();
  app.ring.isMute = true;
  const reads = [
    app.crpNative.fetchTimingHistory("heartRate", "today"),
    app.crpNative.fetchTimingHistory("hrv", "today"),
    app.crpNative.syncSleep(),
  ];
  // Attached before the link breaks, so the rejections are already handled when they come.
  const ends = Promise.allSettled(reads);
  await pass(MINUTE_MS);
  app.ring.dropLink();
  expect((await ends).map(({ status }) => status)).toEqual(["rejected", "rejected", "rejected"]);
  app.ring.isMute = false;
  // Marks where the calls of the new link begin.
  const calls = app.ring.calls().length;
  await link();
  expect(await outcome(app.runDeviceMeasure("heart_rate"))).toMatchObject({ heartRate: 59 });
  // The read that failed before works on the new link, so no lock is left from the broken one.
  expect(await outcome(app.crpNative.fetchTimingHistory("hrv", "today"))).toMatchObject({ intervalMinutes: 30 });
  // What was waiting behind the broken read isn't sent over the new link.
  expect(app.ring.calls().slice(calls)).not.toContain("hrvHistory today today");
});

it("is linked anew when it owes an answer for ever, and tells its night then", async () => {
  await link();
  await app.watchForSilence();
  app.ring.sleep();
  app.ring.isMute = true;
  // Keeps the list itself and the length at this point; the slices below show what was added
  // later.
  const calls = app.ring.calls();
  const asked = calls.length;
  const pull = outcome(app.pullSleepDataGuarded(), 10_000);
  expect(await pull).toBeUndefined();
  app.ring.isMute = false;
  await pass(3 * MINUTE_MS);
  expect(app.getSleepNightsSync()).toMatchObject([{ nightDate: "2026-06-08", durationMinutes: 440 }]);
  // Exactly one disconnect and one connect: the silent link is renewed once.
  expect(calls.slice(asked).filter((call) => /connect/.test(call))).toEqual(["disconnect", `connect ${RING.deviceId}`]);
  // A ring that stays mute is left in peace.
  app.ring.isMute = true;
  const renewed = calls.length;
  // Six further pulls, each with up to five minutes to end.
  for (let minute = 0; minute < 30; minute += 5) await outcome(app.pullSleepDataGuarded(), 5 * MINUTE_MS);
  expect(calls.slice(renewed).filter((call) => /connect/.test(call))).toEqual([]);
});

// Runs once with a final message from the ring and once without; both must end alike.
it.each([false, true])("follows an upgrade over the ring's restart (without a last word: %s)", async (endsSilently) => {
  await link();
  app.ring.endsSilently = endsSilently;
  void app.startFirmwareUpgrade();
  await pass(5000);
  // Halfway through, the run is still open at 60 percent.
  expect(app.getFirmwareUpgrade()).toMatchObject({ isRunning: true, progress: { percent: 60 } });
  await pass(60_000);
  // Success is reported exactly once, and splice empties the shared list for the tests that
  // follow.
  expect([app.getFirmwareUpgrade().isRunning, toasts.splice(0)]).toEqual([false, ["固件升级完成"]]);
  await outcome(app.pullLastData());
  // The version was 1.2.0 at first, so the pull must bring the one that the upgrade installed.
  expect(app.getDevice().firmwareVersion).toBe("1.3.0");
});

it("keeps what another ring tells out of everything", async () => {
  await link();
  // Kept to compare the whole snapshot with the one after the push.
  const { snapshot } = app.currentLiveSensor();
  app.ring.push();
  await pass(1000);
  expect(app.currentLiveSensor().snapshot).toEqual(snapshot);
  expect(app.crpNative.getVitals()).toMatchObject({ heartRate: 59, mac: RING.deviceId });
});

it("goes on with a link that stands since before the start", async () => {
  app = await openApp({ isLinked: true });
  // Pushed before the ring is the active device, when the adapter doesn't yet feed the app.
  app.ring.push();
  expect(await app.crpNative.isConnected()).toBe(true);
  // The existing link is taken over here instead of being made again.
  await app.deviceManager.switchActiveDevice(RING, { isLinked: true });
  app.ring.push();
  expect(app.currentLiveSensor().snapshot).toMatchObject({ heartRate: 59, spo2: 96 });
  expect(app.getDevice()).toMatchObject({ connected: true, mac: RING.deviceId, battery: 82 });
});

it("does without whatever the SDK of a build lacks", async () => {
  const { missing, module } = app.ring;
  // Leaves the SDK just what a link needs; each other operation is reported as missing.
  app.ring.missing = Object.keys(module() ?? {}).filter((name) => !["init", "connect", "addListener"].includes(name));
  await link();
  await outcome(Promise.all([app.pullLastData(), app.pullSleepData()]));
  expect(app.getDevice()).toMatchObject({ connected: true, battery: 0, firmwareVersion: "" });
  expect(await outcome(app.runDeviceMeasure("stress"))).toMatch(/未收到压力数据/);
  // The fallback names the day that was asked for, not a fixed one.
  expect(await outcome(app.crpNative.fetchTimingHistory("hrv", "yesterday"))).toEqual({ day: "yesterday", values: [] });
  expect(await outcome(app.crpNative.getTimingMonitorState())).toMatchObject({ heartRate: true, temp: true });
  await app.startFirmwareUpgrade();
  expect(toasts.splice(0)).toEqual(["启动升级失败"]);
  // Restored first, so that the disconnect below has its operation again.
  app.ring.missing = missing;
  await outcome(app.disconnectDevice());

  // From here on the SDK as a whole is gone, which must be told apart from a lack of single
  // operations.
  app.ring.isInstalled = false;
  expect(await outcome(app.connectDevice(RING))).toBe("当前版本不支持这款设备");
  expect(app.getDevice().connected).toBe(false);
});

it("links the ring that was wanted last", async () => {
  // Longer than the 1000 ms given to the first attempt, so that one is still open when the second
  // begins.
  app.ring.answerMs = 5000;
  const far = outcome(app.crpNative.connect("0A:0B:0C:0D:0E:01"), 1000);
  expect([await far, await outcome(app.crpNative.connect(RING.deviceId))]).toEqual([undefined, "done"]);
  expect(app.crpNative.getVitals().mac).toBe(RING.deviceId);
  app.ring.isInReach = false;
  app.ring.dropLink();
  // The 40 seconds allowed here leave room for the link's own limit of 30 seconds to strike first.
  expect(await outcome(app.crpNative.connect(RING.deviceId), 40_000)).toBe("CRP connection timeout");
});

it("tells the ring who wears it, also after a change", async () => {
  // Works because the adapter calls setUserInfo through the crpNative object at the time of the
  // call.
  const told = vi.spyOn(app.crpNative, "setUserInfo");
  await link();
  await outcome(app.saveUserProfile({ ...app.defaultProfile, gender: "male", height: 180 }));
  // The last call counts: the link has already told the earlier profile.
  expect(told.mock.lastCall).toEqual([{ height: 180, weight: 65, age: 30, gender: 1, stepsLength: 75 }]);
});

it("shows the curve of the day itself where the ring has lost it", async () => {
  await link();
  const load = async (day: CrpDay) => (await (outcome(app.loadDayTrends(day)) as Promise<DayTrends>)).heartRate.values;
  // Loading today's curve also stores it, which the second half of the test depends on.
  const seen = await load("today");
  await pass(DAY_MS);
  app.ring.monitors = { heartRate: false, bloodOxygen: false, hrv: false, stress: false, temp: false };
  // A day later the same curve is yesterday's and comes from storage, while the new day has no
  // values because the monitors are off.
  expect([await load("today"), await load("yesterday")]).toEqual([[], seen]);
});
