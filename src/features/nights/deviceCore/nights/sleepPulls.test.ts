/*
 * Checks how fetches from a device are shared, spaced out and repeated: one pull of the night
 * serves several callers, the ring's curves follow the night, and a measurement on demand needs a
 * linked device that supports it. Scripted devices record the calls made to them, so the tests
 * count calls as well as stored results. The app starts anew at 07:30 before each test, and the
 * waiting time between two curve fetches is tested by moving that clock.
 */
import { scriptDevice, scriptedNight } from "@tests/devices";
import { BED, NECKLACE, RING, startPhone, wake } from "@tests/kits/devicePhone";
import { beforeEach, expect, it, vi } from "vitest";
import { type DeviceKind, kindOf, registerDeviceKinds } from "@/features/nights/devices/deviceKinds";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

let app: Awaited<ReturnType<typeof startPhone>>;
beforeEach(async () => {
  wake("2026-06-08T07:30");
  app = await startPhone();
});
const pulls = () => app.ring.calls.filter((call) => call.endsWith("pullSleep")).length;

it("pulls a night once for all who ask at the same time, and is free again after a failure", async () => {
  await app.link(RING);
  app.ring.nights = [scriptedNight("2026-06-08")];
  const first = app.pullSleepDataGuarded();
  // The flag must be up as soon as the call returns its promise, because callers that arrive
  // before the first answer rely on it.
  expect(app.isSleepOrBandSyncInFlight()).toBe(true);
  await Promise.all([first, app.pullSleepDataGuarded(), app.pullCrpSleepThenTiming()]);
  expect(pulls()).toBe(1);
  // The failure reaches the caller, yet the in-flight mark has to be cleared too, or later syncs
  // would be held off.
  await expect(app.runBackgroundSleepSync(() => Promise.reject(new Error("out of reach")))).rejects.toThrow();
  expect(app.isBackgroundSleepSyncInFlight()).toBe(false);
});

it("fetches the ring's curves after its night, not more than every fifteen minutes, and tries again after a failure", async () => {
  const fetchHistory = vi.fn(async (_metric: string, day: "today" | "yesterday") => ({ day, values: [61] }));
  app.ring.link.fetchTimingHistory = fetchHistory;
  await app.link(RING);
  app.ring.nights = [scriptedNight("2026-06-08")];
  // The night counts although nobody has answered the question about device data yet.
  await app.crpConnectSyncAfterLink();
  await app.settle();
  expect([app.minutes(), fetchHistory.mock.calls.length]).toEqual([{ "2026-06-08": 440 }, 0]);
  // Set before consent is given, because giving it starts the fetch by itself. One call fails, and
  // that round stops at five calls.
  fetchHistory.mockRejectedValueOnce(new Error("busy"));
  await app.updatePrivacyConsent({ deviceHealthData: true });
  await vi.waitFor(() => expect(fetchHistory).toHaveBeenCalledTimes(5));
  await app.settle();
  // A full round takes ten calls. The first pass brings 5 + 10 = 15, since a failed round does not
  // start the waiting time; the second pass comes too early and leaves the count at 15.
  for (const _ of ["again", "too soon"]) {
    await app.pullCrpSleepThenTiming();
    expect(fetchHistory).toHaveBeenCalledTimes(15);
  }
  // Sixteen minutes after 07:30 the wait is over, and another ten calls make 25.
  wake("2026-06-08T07:46");
  await app.pullCrpSleepThenTiming();
  expect(fetchHistory).toHaveBeenCalledTimes(25);
});

it("fetches the day's curves and values of each kind of smart ring while it is in use", async () => {
  const other = { adapterId: "other-ring", deviceId: "F0:00:00:00:00:01" };
  const kind = kindOf(RING.adapterId) as DeviceKind;
  // The second ring borrows the first one's kind under its own adapter id, so whatever treats the
  // two differently must be going by the id.
  registerDeviceKinds({ family: "other", lockLabel: "", kinds: { [other.adapterId]: kind } });
  const otherRing = scriptDevice(other.adapterId, { mac: other.deviceId });
  for (const { link } of [app.ring, otherRing]) link.fetchTimingHistory = async (_, day) => ({ day, values: [61] });
  const [{ registerDeviceFamilies }, { startDeviceFeeds }] = await Promise.all([
    import("@/features/nights/deviceCore/registry"),
    import("@/features/nights/deviceCore/nights/sleepFeeds"),
  ]);
  registerDeviceFamilies([otherRing.support]);
  // The feeds look up families and smart rings at the moment they start, so the new ring has to be
  // registered first. Starting again releases the earlier listeners, so no value is taken in
  // twice.
  startDeviceFeeds();
  await app.updatePrivacyConsent({ deviceHealthData: true });
  for (const [device, ring] of [
    [RING, app.ring],
    [other, otherRing],
  ] as const) {
    await app.link(device);
    await app.pullCrpSleepThenTiming();
    ring.sendVitals({ heartRate: 58 });
    await app.settle();
    // Filtered by adapter, or the first ring's observations would satisfy the check for the
    // second.
    const told = app.getObservationsSync().filter(({ source }) => source.adapterId === device.adapterId);
    expect(told.map(({ payload }) => payload)).toEqual(
      expect.arrayContaining([
        expect.objectContaining({ metric: "heartRate", values: [61] }),
        expect.objectContaining({ heartRate: 58 }),
      ]),
    );
  }
});

it("measures with what is worn and linked, and says why else it can't", async () => {
  // Turns a rejection into its message, so that success and failure can be compared through the
  // same helper.
  const measure = () => app.runDeviceMeasure("heart_rate").catch((failure: Error) => failure.message);
  expect(await measure()).toBe("设备未连接");
  await app.link(NECKLACE);
  expect(await measure()).toMatchObject({ heartRate: 62, spo2: 97, updatedAt: "刚刚", sleepTotalMinutes: null });
  expect(app.getSensorData().heartRate).toBe(62);
  app.necklace.dropLink();
  expect(await measure()).toBe("设备未连接");
  // Without this method the bed can be linked but not asked to measure, which must give a
  // different message from a missing link.
  delete app.bed.adapter.requestMeasurement;
  await app.link(BED);
  expect(await measure()).toContain("qel-ib name不支持即时点测。");
});
