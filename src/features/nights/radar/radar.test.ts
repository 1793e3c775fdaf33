/*
 * Runs the radar family against a simulated phone: scanning, linking, presence, losing the link
 * and the way through the cloud. openApp builds the phone with the radar in reach, lets a test
 * alter it first, and loads the radar's modules only afterwards. The tests then change app.radar,
 * let time pass and read what the app shows and has stored.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { afterEach, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});
afterEach(() => void vi.useRealTimers());

const RADAR = { adapterId: "radar-bio", deviceId: "246F28ABC61A" };

async function openApp(prepare: (radar: Awaited<ReturnType<typeof openPhone>>["phone"]["radar"]) => void = () => {}) {
  const app = await openPhone(({ radar }) => {
    radar.isInReach = true;
    // Runs after isInReach is set, so a test can take the radar out of reach again.
    prepare(radar);
  }, "2026-06-08T23:00:00+08:00");
  const [{ radarFamily }, native, scan] = await Promise.all([
    import("./family"),
    import("./radarNative"),
    import("@/features/nights/deviceCore/scan/scan"),
  ]);
  app.registerDeviceFamilies([radarFamily]);
  const shown = () => app.currentLiveSensor().snapshot;
  // Newest first: [false, true] means that somebody came and then left.
  const exits = () => app.getObservationsByType("bed_presence").map(({ payload }) => payload.inBed);
  return { ...app, ...native, ...scan, radar: app.phone.radar, shown, exits };
}

it("is found under its name and linked by its address", async () => {
  const app = await openApp();
  // The 5000 ms asked for are raised to 8000 by the adapter, so the limit here has to be longer.
  const found = await outcome(app.startBleScan(undefined, 5000, { adapterIds: [RADAR.adapterId] }), 12_000);
  expect(found).toMatchObject([{ ...RADAR, name: "OME_BR485", connectionType: "ble", rssi: -52 }]);
  // The label's address ends in 18, but the link must go to the one ending in 1A.
  expect(await outcome(app.connectDevice({ ...RADAR, deviceId: "24:6f:28:ab:c6:18" }))).toBe("done");
  expect(app.radar.calls()).toContain("connect 246F28ABC61A");
  expect(app.getDevice()).toMatchObject({ id: "radar-bio", mac: "246F28ABC61A", connected: true });
  expect(app.shown()).toMatchObject({ heartRate: expect.any(Number), extra: { isBed: 1, inBed: true, online: 1 } });
  expect(app.exits()).toEqual([true]);
});

it("shows and stores no heart rate of an empty bed, nor of one that it has lost", async () => {
  const app = await openApp((radar) => {
    radar.heartRate = 58;
  });
  await outcome(app.connectDevice(RADAR));
  expect(app.shown().heartRate).toBe(58);
  const stored = app.measurements.length;
  // Neither state says that the bed is empty, so the rate goes but no exit is stored.
  for (const room of ["analysing", "fault"] as const) {
    app.radar.room = room;
    await pass(2000);
    expect([app.shown().heartRate, app.exits()]).toEqual([null, [true]]);
  }
  app.radar.room = "nobody";
  await pass(2000);
  expect([app.shown().heartRate, app.radarNative.getVitals().heartRate, app.exits()]).toEqual([
    null,
    undefined,
    [false, true],
  ]);
  expect(app.measurements).toHaveLength(stored);

  app.radar.room = "somebody";
  await pass(2000);
  expect(app.shown().heartRate).toBe(58);
  app.radar.goAway();
  await pass(1000);
  // A lost link reads as 11, the same as analysing, and not as an empty bed; no exit is added.
  expect(app.shown()).toMatchObject({ heartRate: null, extra: { isBed: 11, online: 0 } });
  expect(app.exits()).toEqual([true, false, true]);
  app.radar.isInReach = true;
  // The link comes back without another connectDevice.
  await pass(5000);
  expect([app.shown().heartRate, app.getDevice().connected]).toEqual([58, true]);
});

it("keeps a link that has outlasted the app", async () => {
  const app = await openApp((radar) => radar.link());
  await outcome(app.connectDevice(RADAR));
  // The pattern matches "disconnect" too, so the old link was neither opened anew nor cut.
  expect(app.radar.calls().filter((call) => /connect/.test(call))).toEqual([]);
  expect(app.shown().heartRate).toEqual(expect.any(Number));
});

it("says why it can't be linked, and goes by the cloud where the phone has no module for it", async () => {
  const app = await openApp((radar) => {
    radar.isInReach = false;
  });
  await expect(app.getAdapter("radar-bio")?.connect("1234")).rejects.toThrow("当前解析：4 位 1234");
  expect(await outcome(app.radarNative.connect(RADAR.deviceId), 46_000)).toBe("Radar BLE connection timeout");
  expect(app.getAdapter("br-mattress")?.connectionType).toBe("cloud");
  const iPhone = await openApp((radar) => {
    // Without the module usesBle is false, and the address check is the cloud's.
    radar.isInstalled = false;
  });
  expect(iPhone.getAdapter("radar-bio")?.connectionType).toBe("cloud");
  await expect(iPhone.getAdapter("radar-bio")?.connect("12345")).rejects.toThrow("雷达 MAC 无效");
});
