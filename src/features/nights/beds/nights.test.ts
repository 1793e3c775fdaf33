/*
 * Tests how a bed's night gets from a running server into the user's nights, with the clock set by
 * hand. Each test starts a fresh server on the evening of 7 June, opens a phone with the bed
 * bound, then moves the clock to the moment in question. The tests check both what a fetch returns
 * and what is stored, since a night may be returned without being kept. The count of logged
 * requests shows when the server was left alone.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

const ANNA = "13800138000";
const BED = { adapterId: "qel-ib", deviceId: "SNDEMO0001" };
const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
beforeEach(async () => {
  // Without fake timers this replaces only the date, so timers and requests run on as usual. The
  // evening hour lets a bed be bound before the night under test ends.
  vi.setSystemTime(new Date("2026-06-07T21:00:00+08:00"));
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  // The table of times below changes the zone for the whole process, so it is put back after each
  // test.
  process.env.TZ = "Asia/Shanghai";
  vi.useRealTimers();
  vi.unstubAllGlobals();
  await server.close();
});
afterAll(() => vi.restoreAllMocks());

const wake = (time: string) => vi.setSystemTime(new Date(`2026-06-${time}+08:00`));

/** A phone whose user has bound the bed. */
async function openPhone(devices = [BED], number = ANNA) {
  const app = await startApp(server);
  const modules = await Promise.all([
    import("./nights"),
    import("./qel/iotApi"),
    import("@/features/nights/sleep/consumptionState"),
    import("@/features/nights/sleep/bedRates"),
  ]);
  const phone = { ...app, ...modules[0], ...modules[1], ...modules[2], ...modules[3] };
  await app.logIn(number);
  await phone.bindIotDevice(BED.deviceId, { productKey: "qel_ib" });
  // The bed is bound on the server whatever the list holds; the list decides which devices the
  // user has in the app, and in which order.
  for (const device of devices) await app.addUserDevice(device);
  return phone;
}
const asked = () => server.faults.log.filter(({ path }) => path.includes("sleep-summary")).length;

it("has the bed's night in the morning, whole, without the bed's page, and then leaves the server in peace", async () => {
  const phone = await openPhone();
  wake("08T04:50:00");
  await phone.fetchMorningNight();
  expect([asked(), phone.getSleepNight("2026-06-08")]).toEqual([0, null]);
  expect(phone.buildConsumptionSleepState()).toMatchObject({ shouldPromptCheckIn: false, shouldPromptSync: true });

  wake("08T05:10:00");
  await phone.fetchMorningNight();
  // A missing night counts as 0 here and so fails the check for more than 300 minutes.
  const early = phone.getSleepNight("2026-06-08")?.durationMinutes ?? 0;
  wake("08T07:30:00");
  await phone.fetchMorningNight();
  const night = phone.getSleepNight("2026-06-08");
  expect(early).toBeGreaterThan(300);
  // From 23:02 to 06:52 are 470 minutes, of which 460 count as sleep.
  expect(night).toMatchObject({
    primarySource: "device_sleep",
    durationMinutes: 460,
    sleepStartTimeMs: Date.parse("2026-06-07T23:02:00+08:00"),
    sleepEndTimeMs: Date.parse("2026-06-08T06:52:00+08:00"),
    fieldSources: { sleepStages: { ...BED, role: "primary_sleep" } },
  });
  // The mean rates stand beside the night.
  expect(night?.avgHeartRate).toBeUndefined();
  expect(night && phone.withBedRates(night)).toMatchObject({
    avgHeartRate: expect.closeTo(59.6, 1),
    avgBreathRate: expect.closeTo(14.9, 1),
  });
  expect(phone.buildConsumptionSleepState().shouldPromptSync).toBe(false);
  await phone.fetchMorningNight();
  // The calls at 05:10 and 07:30 make the two requests. The one at 04:50 came too early, and the
  // last one found the night already whole.
  expect(asked()).toBe(2);
});

// Each row gives a moment and the phone's zone. Ten past midnight in Paris is 06:10 on the 9th in
// Shanghai, yet the night must still be that of the 8th, as it is ten minutes past midnight at
// home.
it.each([
  ["at seven", "2026-06-08T07:00:00+08:00", undefined],
  ["after lunch", "2026-06-08T13:00:00+08:00", undefined],
  ["before midnight", "2026-06-08T23:50:00+08:00", undefined],
  ["after it", "2026-06-09T00:10:00+08:00", undefined],
  ["abroad at noon", "2026-06-08T12:00:00-04:00", "America/New_York"],
  ["abroad after midnight", "2026-06-09T00:10:00+02:00", "Europe/Paris"],
])("means the same night by its card: %s", async (_name, time, zone) => {
  const phone = await openPhone();
  process.env.TZ = zone ?? "Asia/Shanghai";
  vi.setSystemTime(new Date(time));
  expect((await phone.fetchBedNight(BED.deviceId))?.nightDate).toBe("2026-06-08");
  expect(phone.getSleepNightsSync().map(({ nightDate }) => nightDate)).toEqual(["2026-06-08"]);
});

it("keeps no night of a bed beside the main device, nor against the user's will", async () => {
  const phone = await openPhone([RING, BED]);
  wake("08T08:00:00");
  await phone.fetchMorningNight();
  // The elements are evaluated in order, so the count is read before the direct fetch beside it
  // and speaks for the morning call alone. With the ring first, the bed's night is returned but
  // not stored.
  expect([asked(), (await phone.fetchBedNight(BED.deviceId))?.nightDate]).toEqual([0, "2026-06-08"]);
  expect(phone.getSleepNightsSync()).toEqual([]);

  // Once the bed is the main device, only the withdrawn consent is left to keep the night out.
  await phone.setPrimaryDevice(BED.adapterId, BED.deviceId);
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  await phone.updatePrivacyConsent({ deviceHealthData: false });
  await phone.fetchBedNight(BED.deviceId);
  expect(phone.getSleepNightsSync()).toEqual([]);
});

it("brings no night that ended before the bed was bound, unless its user had the bed before", async () => {
  const former = await openPhone();
  wake("08T07:20:00");
  expect(await former.unbindIotDevice(BED.deviceId)).toMatchObject({ ok: true });
  wake("08T07:30:00");
  const phone = await openPhone([BED], "13900139000");
  // The night ended at 06:52 and this account bound the bed at 07:30, so the night belongs to the
  // former user.
  expect([await phone.fetchBedNight(BED.deviceId), phone.getSleepNightsSync()]).toEqual([null, []]);

  wake("09T07:20:00");
  expect((await phone.fetchBedNight(BED.deviceId))?.nightDate).toBe("2026-06-09");
  wake("10T07:20:00");
  await phone.unbindIotDevice(BED.deviceId);
  // The new binding is also later than the end of that night. It is still accepted, because the
  // stored night of the 9th shows that this account had the bed before.
  await phone.bindIotDevice(BED.deviceId, { productKey: "qel_ib" });
  expect((await phone.fetchBedNight(BED.deviceId))?.nightDate).toBe("2026-06-10");
  expect(phone.getSleepNightsSync().map(({ nightDate }) => nightDate)).toEqual(["2026-06-09", "2026-06-10"]);
});

it("reads a night without stages, and none where nobody slept", async () => {
  const { readBedNight } = await openPhone([]);
  wake("08T08:00:00");
  const night = { nightDate: "2026-06-08", durationMinutes: 400, lightMinutes: 400, awakeMinutes: 20, avgHeartRate: 0 };
  // Deep and REM sleep at 0 mean no stages at all: the light minutes are left out and the score is
  // 0, while the total stays 400. A heart rate of 0 is read as not measured.
  const read = readBedNight({ ...night, deepMinutes: 0, remMinutes: 0 });
  expect(read).toMatchObject({ totalMinutes: 400, score: 0, heartRate: undefined });
  expect(read).not.toHaveProperty("lightMinutes");
  expect(readBedNight({ ...night, durationMinutes: 0 })).toBeNull();
  expect(readBedNight({ ...night, nightDate: "2019-01-01" })).toBeNull();
});
