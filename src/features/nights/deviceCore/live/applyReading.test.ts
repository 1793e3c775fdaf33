/*
 * Feeds readings and nights into a simulated phone and checks what the live snapshot shows and
 * what is stored. Readings go in directly through updateFromSensorData, through the manager's
 * event, or from scripted devices that send by themselves. The table covers how successive
 * readings of one kind of device merge; the later tests cover sessions, consent, a change of
 * account, ownership and a restart. Storing runs on after a reading is handed over, so the tests
 * settle the app before they look at what was kept.
 */
import { scriptedNight } from "@tests/devices";
import { BED, NECKLACE, PILLOW, RING, startPhone, wake } from "@tests/kits/devicePhone";
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { LiveSensorSnapshot, SensorData } from "../contract/types";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

let app: Awaited<ReturnType<typeof startPhone>>;
beforeEach(async () => {
  wake("2026-06-08T07:30");
  app = await startPhone();
});

const BAND = { adapterId: "healthwear-band", deviceId: "E0:00:00:00:00:01" };
const RADAR = { adapterId: "radar-bio", deviceId: "F00000000001" };
type Ref = typeof RING;
/**
 * Spreads the device's adapter and address into the reading; the rest comes last and could replace
 * the timestamp too.
 */
const reading = (device: Ref, rest: Partial<SensorData>): SensorData => ({ ...device, timestamp: Date.now(), ...rest });
/**
 * The stages add up to the total, 90 + 250 + 100 = 440, which is the figure looked for below.
 */
const night = { totalMinutes: 440, deepMinutes: 90, lightMinutes: 250, remMinutes: 100 };

describe("a reading", () => {
  // A row holds a name, the device, the readings it tells in order, and the part of the snapshot
  // that must stand after the last one.
  it.each<[string, Ref, Partial<SensorData>[], Partial<LiveSensorSnapshot>]>([
    [
      "of the ring keeps what it lacks",
      RING,
      [{ vitals: { heartRate: 62 }, sleep: night, extra: { stress: 31 } }, { activity: { steps: 7 } }],
      { heartRate: 62, sleepTotalMinutes: 440, anxietyLevel: "正常 (31)", movementScore: 7, updatedAt: "已同步" },
    ],
    [
      "of the necklace that found no night keeps the one known",
      NECKLACE,
      [
        { sleep: night, extra: { anxietyLevel: "不焦虑", sleepStageLabel: "浅睡" } },
        { extra: { sleepSyncStatus: "no_data" } },
      ],
      { sleepTotalMinutes: 440, anxietyLevel: "不焦虑", sleepStage: "浅睡", updatedAt: "缓存" },
    ],
    [
      "of the band with a night ends the search for one",
      BAND,
      [{ extra: { sleepSyncStatus: "no_data" } }, { sleep: night, extra: { sleepEndTimeMs: 5 } }],
      { sleepTotalMinutes: 440, updatedAt: "刚刚", extra: { sleepEndTimeMs: 5 } },
    ],
    [
      "of the radar over an empty bed drops what was measured before",
      RADAR,
      [{ vitals: { heartRate: 60 } }, { vitals: { heartRate: 0 }, extra: { dataSource: "radar_ble" } }],
      { heartRate: null, updatedAt: "等待 BLE 数据", updatedAtMs: null },
    ],
    [
      "of a cloud bed bears the time of its record",
      BED,
      [{ vitals: { heartRate: 58 }, extra: { timeStamp: "2026-06-08T06:00:00+08:00" } }],
      { heartRate: 58, updatedAt: "2026-06-08T06:00:00+08:00", updatedAtMs: Date.parse("2026-06-08T06:00+08:00") },
    ],
    [
      "of the pillow counts without a snore",
      PILLOW,
      [{ extra: { snoreTimes: 0, moveTimes: 4 } }],
      { movementScore: 4, updatedAt: "刚刚（枕头）" },
    ],
  ])("%s", (_name, device, told, expected) => {
    app.activateDeviceSessionForConnect(device);
    for (const rest of told) app.updateFromSensorData(reading(device, rest));
    expect(app.getSensorData()).toMatchObject(expected);
    // Compared by itself because it must also be gone when the last reading has none: the band's
    // "no_data" may not outlive the night that follows it.
    expect(app.getSensorData().extra?.sleepSyncStatus).toBe(told.at(-1)?.extra?.sleepSyncStatus);
  });

  it("counts only while its device is the active one, and comes back with it", () => {
    app.activateDeviceSessionForConnect(RING);
    app.updateFromSensorData(reading(RING, { vitals: { heartRate: 62 }, device: { battery: 80 } }));
    // The ring is in use, so the necklace's 99 must neither show nor change the source.
    app.updateFromSensorData(reading(NECKLACE, { vitals: { heartRate: 99 }, device: { battery: 5 } }));
    expect([app.getSensorData().heartRate, app.getSensorSourceRef()]).toEqual([62, RING]);
    app.activateDeviceSessionForConnect(NECKLACE);
    expect(app.getSensorData()).toMatchObject({ heartRate: null, updatedAt: "连接中…" });
    app.clearActiveSession();
    app.updateFromSensorData(reading(NECKLACE, { vitals: { heartRate: 99 } }));
    expect(app.getSensorData()).toMatchObject({ heartRate: null, updatedAt: "未连接" });
    // The same address in lower case and without colons must lead back to the ring's own session,
    // where 62 is still kept.
    app.activateDeviceSessionForConnect({ ...RING, deviceId: RING.deviceId.toLowerCase().replaceAll(":", "") });
    expect(app.getSensorData().heartRate).toBe(62);
  });

  it("is told to the others once, however often it is handed over, and only with the consent", async () => {
    const sessions = vi.fn(async () => null);
    app.registerMeasureStore({ persistMeasureSession: sessions, getMeasureHistory: async () => [] });
    app.activateDeviceSessionForConnect(NECKLACE);
    const told = () => {
      const next = reading(NECKLACE, { vitals: { heartRate: 62 }, sleep: night, extra: { inBed: true, vitalsAt: 5 } });
      app.updateFromSensorData(next);
      // Hands over the very same object a second time, as a pull does; it may count only once.
      app.manager.emitDataUpdate(next);
      return app.settle();
    };
    await told();
    // Before the consent is given no measure session goes out, yet two observations and the
    // night's 440 minutes are kept.
    expect([sessions.mock.calls, await app.loadObservations()]).toMatchObject([[], { length: 2 }]);
    expect(app.minutes()).toEqual({ "2026-06-08": 440 });
    await app.updatePrivacyConsent({ deviceHealthData: true });
    await told();
    await told();
    // Two tellings since the consent make two sessions; four would mean that the second handover
    // of each reading had counted.
    expect(sessions.mock.calls).toHaveLength(2);
    expect(sessions).toHaveBeenLastCalledWith(expect.objectContaining({ source: "sync", measuredAt: 5 }));
    // Three tellings with the same presence in bed leave a single record of it.
    expect(app.getObservationsByType("bed_presence")).toHaveLength(1);
  });
});

it("stores what the ring measures by itself once, though the module and the adapter both tell of it", async () => {
  await app.updatePrivacyConsent({ deviceHealthData: true });
  await app.link(RING);
  for (let push = 0; push < 3; push++) {
    app.ring.sendVitals({ heartRate: 61 });
    app.updateFromSensorData(reading(RING, { vitals: { heartRate: 61 }, activity: { steps: 9 } }));
    await app.settle();
  }
  // Six tellings leave two records. The one with 9 steps can only come from the full reading, the
  // other from the ring's own push; the later rounds add nothing.
  expect(app.getObservationsByType("vital").map(({ payload }) => payload.steps)).toEqual([9, undefined]);
});

it("stores no night once the user has turned device data off", async () => {
  await app.link(RING);
  await app.updatePrivacyConsent({ deviceHealthData: true });
  // An express refusal differs from a consent not yet given, under which nights are still stored.
  await app.updatePrivacyConsent({ deviceHealthData: false });
  app.ring.nights = [scriptedNight("2026-06-08")];
  await app.pullSleepData();
  await app.settle();
  expect(app.minutes()).toEqual({});
});

it("leaves the next account nothing, though it links the same ring and the nights were still on their way", async () => {
  await app.link(RING);
  app.ring.nights = ["2026-06-08", "2026-06-07", "2026-06-06"].map((date) => scriptedNight(date));
  await app.pullSleepData();
  // Taken while the first account is still in use, so that it arrives late, after the change.
  const late = app.ring.reading();
  expect(await app.changeAccount()).toBe(true);
  app.updateFromSensorData(late);
  app.ring.sendNights();
  await app.settle();
  expect([app.minutes(), await app.loadObservations(), app.getSensorSourceRef()]).toEqual([{}, [], null]);
  // The same ring has the same session key, so values left from the first account would show up
  // here.
  app.activateDeviceSessionForConnect(RING);
  expect(app.getSensorData()).toMatchObject({ heartRate: null, sleepTotalMinutes: null, updatedAt: "连接中…" });
});

it("takes no nights from a ring that linked itself and is nobody's", async () => {
  // Neither device is on the user's list yet, so these nights have no owner and must be dropped.
  app.ring.sendNights([scriptedNight("2026-06-08")]);
  app.necklace.sendNights([scriptedNight("2026-06-08")]);
  await app.settle();
  expect(app.minutes()).toEqual({});
  // Has the necklace's address under another adapter. Once it is the user's, nights that the
  // necklace's module sends are filed under the bracelet.
  const bracelet = { ...NECKLACE, adapterId: "coolwear-bracelet" };
  await app.addUserDevice(bracelet);
  // The second one bears the time of a clock that was never set.
  const dates = ["2026-06-08", "2020-01-02", "2026-06-07"];
  // The empty entry and the night of 2020 are left out without costing the two good nights beside
  // them.
  app.necklace.sendNights([null as never, ...dates.map((date) => scriptedNight(date))]);
  await app.settle();
  expect(app.minutes()).toEqual({ "2026-06-07": 440, "2026-06-08": 440 });
  expect(app.getSleepNight("2026-06-08")?.fieldSources.sleepStages).toMatchObject({
    ...bracelet,
    role: "primary_sleep",
  });
});

it("shows a device's last night and values again, as old ones, until it tells of newer", async () => {
  await app.link(NECKLACE);
  const told = { vitals: { heartRate: 62, spo2: 97 }, sleep: night };
  app.updateFromSensorData(reading(NECKLACE, told));
  await app.settle();
  // A later run: the phone only has what is stored.
  app.resetDeviceState();
  await app.link(NECKLACE);
  // Brings back the stored night alone; the heart rate stays empty until the vitals are restored
  // as well.
  await app.prepareActiveDeviceSleepView(NECKLACE);
  expect(app.getSensorData()).toMatchObject({ heartRate: null, sleepTotalMinutes: 440, updatedAt: "缓存" });
  await app.restoreLastMeasureVitals();
  // A reading with nothing but steps must not make the restored values look fresh.
  app.updateFromSensorData(reading(NECKLACE, { activity: { steps: 3 } }));
  const old = { heartRate: 62, spo2: 97, sleepTotalMinutes: 440, updatedAt: "历史测量", updatedAtMs: null };
  expect(app.getSensorData()).toMatchObject(old);
  app.updateFromSensorData(reading(NECKLACE, { vitals: { heartRate: 70 } }));
  // Restoring again after a new measurement must not put the old 62 over the 70, while the oxygen
  // value of 97, not measured since, stays.
  await app.restoreLastMeasureVitals();
  expect(app.getSensorData()).toMatchObject({ heartRate: 70, spo2: 97, updatedAt: "刚刚", updatedAtMs: Date.now() });
});
