/*
 * Drives the app against a simulated phone and band, from the link to the values, nights,
 * measurements and ECG that come out of it. `beforeEach` opens the app anew, a test then changes
 * the band through `app.band` and moves time on with `pass`. `outcome` turns a promise into
 * something to compare: its value, "done" for one without a value, or the text of its failure.
 * Most tests call `link` first, since the pulls and measurements need a linked band.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { beforeEach, expect, it, vi } from "vitest";
import { HOUR_MS, MINUTE_MS } from "@/core/time";

// Keeps warnings and infos out of the test output; `console.error` still prints.
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const BAND = { adapterId: "healthwear-band", deviceId: "E2:0B:9C:44:7A:10" };

async function openApp({ isLinked = false } = {}) {
  const app = await openPhone(({ band }) => {
    band.isInReach = true;
    if (isLinked) band.link();
  });
  // Imported only once `openPhone` has resolved: a static import at the top would load these
  // modules before the simulated phone exists.
  const [native, extended] = await Promise.all([import("./healthwearNative"), import("./healthwearExtendedNative")]);
  return { ...app, ...native, ...extended, band: app.phone.band };
}

let app: Awaited<ReturnType<typeof openApp>>;
beforeEach(async () => {
  app = await openApp();
});

const shown = () => app.currentLiveSensor().snapshot;
/**
 * Checks the link itself, so that a failed one shows up here and not as a missing value further
 * on.
 */
const link = async () => expect(await outcome(app.connectDevice(BAND), 20_000)).toBe("done");

it("brings the band's values, its nights and what is measured now", async () => {
  // This is the night of 400 minutes filed under 2026-06-07; the call without arguments gives the
  // 440 minutes of 2026-06-08, which the snapshot shows as the newer one.
  app.band.sleep(Date.parse("2026-06-07T06:30:00+08:00"), 400);
  app.band.sleep();
  await link();
  expect(app.getDevice()).toMatchObject({ connected: true, battery: 71, firmwareVersion: "2.0.1", mac: BAND.deviceId });
  await outcome(app.pullAllData());
  expect(shown()).toMatchObject({ heartRate: 59, spo2: 96, sleepTotalMinutes: 440 });
  expect(app.getSleepNightsSync()).toMatchObject([
    { nightDate: "2026-06-07", durationMinutes: 400 },
    { nightDate: "2026-06-08", durationMinutes: 440 },
  ]);
  // The blood pressure that the band tells is weeks old.
  expect([shown().extra?.bloodPressure, app.measurements.some(({ vitals }) => vitals.sbp)]).toEqual([undefined, false]);
  await pass(HOUR_MS);
  // 63 and 97 differ from the 59 and 96 pulled before, so they can only come from the measurement
  // and not from the earlier values.
  expect(await outcome(app.runDeviceMeasure())).toMatchObject({ heartRate: 63, spo2: 97, bodyTemp: 36.4, hrv: null });
  // A blood pressure measurement leaves the heart rate null instead of repeating the 63 from the
  // one before.
  expect(await outcome(app.runDeviceMeasure("blood_pressure"))).toMatchObject({ heartRate: null, extra: { sbp: 113 } });
  expect(app.measurements.at(-1)?.vitals).toMatchObject({ sbp: 113, dbp: 70 });
  // The same pull that left the blood pressure out before shows it now that one has been measured.
  await outcome(app.pullAllData());
  expect(shown().extra?.bloodPressure).toBe("113/70");
});

it("tells nothing new of a band that lies on its charger for two days, though its link comes and goes", async () => {
  app.band.sleep();
  app.band.walk(8000);
  await link();
  // Nights are compared with their end times, so a night that merely shifts is noticed too.
  // Measurements count once for each distinct time, while observations are all counted.
  const told = () => ({
    nights: app.getSleepNightsSync().map(({ nightDate, sleepEndTimeMs }) => [nightDate, sleepEndTimeMs]),
    measurements: new Set(app.measurements.map(({ measuredAt }) => measuredAt)).size,
    observations: app.getObservationsByType("vital").length,
  });
  await outcome(app.pullAllData());
  expect(shown().movementScore).toBe(8000);
  app.band.isWorn = false;
  // Taken after the first pull, which has already brought the night and the steps; whatever is
  // added from here on is a repetition.
  const before = told();
  for (let hour = 0; hour < 48; hour += 1) {
    await pass(HOUR_MS);
    // Hours 0, 12, 24 and 36 drop the link, four times in all; the next line brings it back before
    // the three pulls run side by side.
    if (hour % 12 === 0) app.band.dropLink();
    if (!app.band.isLinked()) app.band.link();
    await pass(2000);
    await outcome(Promise.all([app.pullAllData(), app.pullLastData(), app.pullSleepData()]), 10_000);
  }
  // The 8000 steps belong to a day that is over by now, so the score is back at 0.
  expect(shown().movementScore).toBe(0);
  expect(told()).toEqual(before);
  for (const [kind, name] of [
    ["health", "测量"],
    ["stress", "压力"],
    ["blood_pressure", "血压"],
  ] as const) {
    expect(await outcome(app.runDeviceMeasure(kind))).toMatch(`未收到${name}数据`);
  }
});

it("is free for the next link when the last one broke in the middle of its reads", async () => {
  await link();
  app.band.isMute = true;
  const { healthwearNative, healthwearExtendedNative } = app;
  const reads = [
    healthwearNative.syncAllHealthData(),
    healthwearNative.runMeasurement("hrv"),
    healthwearNative.stopEcg(),
    healthwearExtendedNative.setStepGoal(9000),
  ];
  // Gathered before the link drops, so that each rejection already has a handler when it comes.
  const ends = Promise.allSettled(reads);
  await pass(MINUTE_MS);
  app.band.dropLink();
  // A read that succeeded would stand as `false` in this list, so all four must have failed for
  // want of a link.
  expect((await ends).map((end) => end.status === "rejected" && end.reason.message)).toEqual(
    Array(4).fill("设备未连接"),
  );
  app.band.isMute = false;
  // The count before the new link, so that the slice below holds only what is sent over it.
  const calls = app.band.calls().length;
  await link();
  // A hold left over from the old link would answer BUSY here.
  expect(await outcome(app.runDeviceMeasure("heart_rate"))).toMatchObject({ heartRate: 59 });
  expect(await outcome(healthwearNative.syncAllHealthData())).toMatchObject({ heartRate: 59, battery: 71 });
  // What was waiting behind the broken read isn't sent over the new link.
  expect(app.band.calls().slice(calls)).not.toContain("measure hrv");
});

it("finds bands alone, and waits for its link before it asks for the night", async () => {
  const adapter = app.getAdapter(BAND.adapterId);
  // A missing adapter rejects and so fails the test instead of being skipped.
  const found = await outcome(adapter?.scan(() => {}, 2000) ?? Promise.reject());
  // `toMatchObject` compares the length of arrays too: a second device among the hits would fail
  // here.
  expect(found).toMatchObject([{ ...BAND, name: "Velmo Band", rssi: -61, battery: 71 }]);
  app.band.sleep();
  await link();
  app.band.dropLink();
  const sleep = outcome(app.pullSleepData(), 12_000);
  // The link returns after 8 seconds, within the 15 or so for which the adapter looks for it and
  // before the 12 second limit of this pull.
  setTimeout(app.band.link, 8000);
  // The elements are evaluated in order, so the snapshot is read only after the pull has ended.
  expect([await sleep, shown().sleepTotalMinutes]).toEqual(["done", 440]);
});

it("keeps what another band tells out of everything", async () => {
  await link();
  await pass(1000);
  // Taken before the push, as the values that have to stand after it.
  const { heartRate, movementScore, sleepTotalMinutes } = shown();
  app.band.push();
  await pass(1000);
  expect(shown()).toMatchObject({ heartRate, movementScore, sleepTotalMinutes });
  expect(app.healthwearNative.getVitals()).toMatchObject({ heartRate: 59, mac: BAND.deviceId });
  expect(app.getSleepNightsSync()).toEqual([]);
});

it("goes on with a link that stands since before the start", async () => {
  // Replaces the app from `beforeEach`, because here the band has to be linked before the app
  // opens.
  app = await openApp({ isLinked: true });
  expect(await app.healthwearNative.isConnected()).toBe(true);
  await app.deviceManager.switchActiveDevice(BAND, { isLinked: true });
  app.band.push();
  expect(shown()).toMatchObject({ heartRate: 59, spo2: 96 });
  expect(app.getDevice()).toMatchObject({ connected: true, mac: BAND.deviceId, battery: 71 });
  // Adopting a link doesn't wait for the band's capabilities, so they get a second to arrive.
  await pass(1000);
  expect(app.getActiveCapabilities()).toContain("ecg");
});

it("does without whatever the SDK of a build lacks", async () => {
  const names = [...Object.keys(app.band.module() ?? {}), ...Object.keys(app.band.extendedModule() ?? {})];
  // Leaves just enough to start, link and listen; every other function of both modules is gone.
  app.band.missing = names.filter((name) => !["init", "connect", "addListener"].includes(name));
  await link();
  await outcome(Promise.all([app.pullAllData(), app.pullSleepData()]));
  expect(app.getDevice()).toMatchObject({ connected: true, battery: 0, firmwareVersion: "" });
  expect(app.getActiveCapabilities()).toEqual(["sleep_monitor", "heart_rate", "spo2", "steps", "battery"]);
  const { healthwearNative, healthwearExtendedNative } = app;
  const answers = [
    app.runDeviceMeasure("stress"),
    healthwearNative.startEcg(),
    healthwearNative.stopEcg(),
    healthwearNative.listEcgRecords(),
    healthwearExtendedNative.startOtaUpgrade("/firmware.bin"),
    healthwearExtendedNative.startBloodMeasurement(),
    healthwearExtendedNative.getMeasurementFunction(),
    healthwearExtendedNative.downloadEcgRecord(0),
    healthwearExtendedNative.setHeartMonitor(true, 10),
  ];
  // Starting or measuring fails with a text for the user, whereas stopping, listing and
  // downloading give an empty answer and a setting gives `false`.
  expect(await Promise.all(answers.map((answer) => outcome(answer, 1000)))).toEqual([
    "HealthWear 测量不可用",
    "ECG 不可用",
    {},
    [],
    "OTA 不可用",
    "精准血压测量不可用",
    { code: -1 },
    { samples: [], sampleCount: 0 },
    false,
  ]);
  await outcome(app.disconnectDevice());
  app.band.isInstalled = false;
  expect(await outcome(app.connectDevice(BAND))).toBe("当前版本不支持这款设备");
  expect([app.getDevice().connected, healthwearExtendedNative.isAvailable()]).toEqual([false, false]);
});

it("takes an ECG over the link, and nothing else meanwhile", async () => {
  await link();
  const heard = { samples: 0, contact: [] as unknown[], heartRates: new Set<unknown>() };
  app.healthwearNative.onEcgWaveform((samples) => {
    heard.samples += samples.length;
  });
  app.healthwearNative.onEcgContactStatus(({ contactOk }) => heard.contact.push(contactOk));
  app.healthwearNative.onEcgLiveMetrics(({ heartRate }) => heard.heartRates.add(heartRate));
  await outcome(app.healthwearNative.startEcg(), 1000);
  // The ECG holds the band, so a measurement is refused at once instead of waiting in the queue.
  const pressure = outcome(app.runDeviceMeasure("blood_pressure"), 10_000);
  expect(await pressure).toBe("BUSY");
  await pass(50_000);
  const report = await outcome(app.healthwearNative.stopEcg(), 1000);
  // The exact number of samples is left open here; the next line ties it to the report, and the
  // download at the end has to match it as well.
  expect(heard).toEqual({ samples: expect.any(Number), contact: [true, false, true], heartRates: new Set([0, 59]) });
  expect(report).toMatchObject({ sampleCount: heard.samples, heartRate: 59, qrstype: 1 });
  expect(heard.samples).toBeGreaterThan(2800);
  expect(await outcome(app.healthwearNative.listEcgRecords())).toMatchObject([{ collectSN: 1 }]);
  const download = app.healthwearExtendedNative.downloadEcgRecord(0);
  expect(await outcome(download)).toMatchObject({ sampleCount: heard.samples });
});
