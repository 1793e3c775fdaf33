/*
 * Runs the app without the radar's module against a running server, to see what becomes of cloud
 * answers: nights, measurements, scan lists and strict failures. Each test gets its own server and
 * the same fixed morning, and logs in through openPhone. It sets the radar's state with steer or
 * breaks requests with server.faults, then reads the adapter or the stored nights; look waits a
 * little in between, because storing may go on after a pull has returned.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

const ANNA = "13800138000";
const RADAR = { adapterId: "radar-bio", deviceId: "246F28ABC61A" };
const OTHER = "3C71BF2E9999";
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
beforeEach(async () => {
  // Only the date is set and timers stay real, so requests and the 60 ms waits run as usual.
  vi.setSystemTime(new Date("2026-06-08T09:00:00+08:00"));
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  process.env.TZ = "Asia/Shanghai";
  vi.useRealTimers();
  vi.unstubAllGlobals();
  await server.close();
});
afterAll(() => vi.restoreAllMocks());

const steer = (body: object) =>
  fetch(`${server.url}/_control/radar`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ mac: RADAR.deviceId, ...body }),
  });

/** An iPhone, or another phone without the radar's module. */
async function openPhone({ isBound = true } = {}) {
  const app = await startApp(server);
  // Takes the module away before the radar's adapter is looked up, so that all goes through the
  // cloud.
  app.hardware.radar.isInstalled = false;
  const modules = await Promise.all([
    import("@/features/nights/deviceCore/deviceManager"),
    import("@/features/nights/deviceCore/registry"),
    import("@/features/nights/deviceCore/links/connect"),
    import("@/features/nights/deviceCore/nights/pulls"),
    import("./radarApi"),
  ]);
  // Object.assign over a spread list loses the types, so they are put together by hand; a sixth
  // module needs its own line here.
  const phone = Object.assign({}, app, ...modules) as typeof app &
    (typeof modules)[0] &
    (typeof modules)[1] &
    (typeof modules)[2] &
    (typeof modules)[3] &
    (typeof modules)[4];
  await app.logIn(ANNA);
  await app.updatePrivacyConsent({ deviceHealthData: true });
  const adapter = phone.getAdapter(RADAR.adapterId);
  if (!adapter) throw new Error("no radar");
  if (isBound) for (const mac of [RADAR.deviceId, OTHER]) await steer({ mac, phone: ANNA });
  return { ...phone, adapter };
}

/** Reads the radar as an open page does, and waits for what comes of it. */
async function look({ pullAllData, getSleepNightsSync }: Awaited<ReturnType<typeof openPhone>>) {
  await pullAllData();
  await new Promise((resolve) => setTimeout(resolve, 60));
  return getSleepNightsSync().map(({ nightDate, durationMinutes }) => [nightDate, durationMinutes]);
}

/**
 * more comes last and so replaces a figure. As it stands the stages make 90 + 240 + 80 = 410
 * minutes of 480 in bed.
 */
const report = (more: object) => ({
  ...{ sleep_score: 83, inbed_time: 480, deep_sleeptime: 90, light_sleeptime: 240, rem_time: 80, wake_time: 40 },
  ...more,
});

// A night has the date of the morning it ends on: 23:30 UTC on the 6th is 07:30 on the 7th at
// +08:00. A report with only a start on the evening of the 6th goes to the 7th as well; null
// stands for a report that files no night.
it.each([
  ["this morning's", { sdate: "2026-06-07 23:05:00", edate: "2026-06-08 07:05:00" }, "2026-06-08"],
  ["one of three weeks ago", { sdate: "2026-05-17 23:05:00", edate: "2026-05-18 07:05:00" }, "2026-05-18"],
  ["one begun after midnight", { sdate: "2026-06-08T00:40:00", edate: "2026-06-08T08:40:00" }, "2026-06-08"],
  ["one without an end", { sdate: "2026-06-06 23:00:00" }, "2026-06-07"],
  ["one with its zone", { edate: "2026-06-06T23:30:00.000Z" }, "2026-06-07"],
  ["one without any time", {}, null],
  ["one of a clock never set", { sdate: "1970-01-01 08:00:10", edate: "1970-01-01 16:00:10" }, null],
  ["one with a broken time", { edate: "0000-00-00 00:00:00" }, null],
])("files a report under its own night: %s", async (_name, times, nightDate) => {
  const phone = await openPhone();
  await steer({ reports: [report(times)] });
  await phone.connectDevice(RADAR);
  const expected = nightDate ? [[nightDate, 410]] : [];
  expect(await look(phone)).toEqual(expected);
  // The radar tells its last report every day, until there is another one.
  vi.setSystemTime(new Date("2026-06-09T09:00:00+08:00"));
  // A day later the same report must neither move to the new date nor be filed twice.
  expect(await look(phone)).toEqual(expected);
});

it("is asked in the morning as the main sleep device, though another one was used last", async () => {
  const phone = await openPhone();
  await steer({ reports: [report({ sdate: "2026-06-07 23:05:00", edate: "2026-06-08 07:05:00" })] });
  await phone.addUserDevice(RADAR);
  const [{ saveLastConnectedDevice }, { fetchOwedNight }] = await Promise.all([
    import("@/features/nights/deviceCore/links/lastDevice"),
    import("@/features/nights/deviceCore/nights/owedNight"),
  ]);
  // A ring is the last device, so the radar can only be asked because it was saved.
  await saveLastConnectedDevice({ adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" });
  await fetchOwedNight();
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(phone.getSleepNightsSync()).toMatchObject([{ nightDate: "2026-06-08", durationMinutes: 410 }]);
  expect(phone.deviceManager.getActiveAdapter()).toBeNull();
});

it("writes an unchanged report once, and calls no time in bed sleep", async () => {
  const phone = await openPhone();
  const times = { sdate: "2026-06-07 23:05:00", edate: "2026-06-08 07:05:00" };
  await steer({ reports: [report(times)] });
  await phone.connectDevice(RADAR);
  expect(await look(phone)).toEqual([["2026-06-08", 410]]);
  const [before] = phone.getSleepNightsSync();
  await look(phone);
  // toBe asks for the very same object, so the night wasn't written anew.
  expect(phone.getSleepNightsSync()[0]).toBe(before);
  await steer({ reports: [report({ ...times, deep_sleeptime: 100 })] });
  expect(await look(phone)).toEqual([["2026-06-08", 420]]);
  // This radar tells 480 minutes in bed and no stages, which must not take the place of the 420.
  await steer({ mac: OTHER, reports: [{ ...times, inbed_time: 480 }] });
  await phone.connectDevice({ ...RADAR, deviceId: OTHER });
  expect(await look(phone)).toEqual([["2026-06-08", 420]]);
});

it("keeps what it knew while the cloud is silent, and never another radar's", async () => {
  const phone = await openPhone();
  await steer({ presence: 11 });
  // Bound by the label's address, ending in 18, though the server was steered under the one ending
  // in 1A.
  await phone.adapter.connect("246F28ABC618");
  const before = await phone.adapter.pullAllData();
  expect(before).toMatchObject({
    sleep: { totalMinutes: expect.any(Number) },
    extra: { isBed: 11, inBed: false, online: 1 },
  });
  server.faults.add({ on: "GET /api/radar/latest", status: 500 } as never);
  // With latest failing, the values of the last pull are given again, their time included.
  expect((await phone.adapter.pullLastData()).extra).toEqual(before.extra);
  await phone.adapter.connect(OTHER);
  expect(await phone.adapter.pullLastData()).not.toHaveProperty("sleep");
  await phone.adapter.disconnect();
  // Unbound, the adapter gives ids and a time, and no leftover of either radar.
  expect(await phone.adapter.pullLastData()).toEqual({
    ...{ adapterId: "radar-bio", deviceId: "", timestamp: expect.any(Number) },
  });
});

it("files nothing of a moment that nobody has seen", async () => {
  const phone = await openPhone();
  const [{ getMeasureHistory }, { subscribeBedEpochs }] = await Promise.all([
    import("@/features/nights/health/measureStore"),
    import("@/features/nights/sleep/ingest/sensorEpoch"),
  ]);
  const epochs: boolean[] = [];
  subscribeBedEpochs(({ inBed }) => epochs.push(inBed));
  await phone.connectDevice(RADAR);
  await look(phone);
  expect([(await getMeasureHistory()).length, new Set(epochs)]).toEqual([1, new Set([true])]);
  // One look asks for latest and report, so times: 2 below breaks both requests of it.
  epochs.length = 0;
  // First the phone has no network, then the radar no power.
  server.faults.add({ on: "GET /api/radar.*", status: 502, times: 2 });
  vi.setSystemTime(new Date("2026-06-08T09:30:00+08:00"));
  await look(phone);
  await steer({ isOn: false });
  vi.setSystemTime(new Date("2026-06-08T10:00:00+08:00"));
  await look(phone);
  // Still the one measurement and no epoch: neither a silent cloud nor a radar without power says
  // who is in bed.
  expect([(await getMeasureHistory()).length, epochs]).toEqual([1, []]);
});

it("reads odd reports, and takes no failure for an empty one", async () => {
  const phone = await openPhone();
  const start = Date.parse("2026-06-07T23:05:00+08:00");
  const odd = { sleep_score: "81", sdate: start, edate: "2026-06-08 07:05:00", deep_sleeptime: "90", rem_time: {} };
  await steer({ reports: [odd, null, "x"] });
  const read = (strict = true) => phone.fetchRadarReports(RADAR.deviceId, 7, { strict });
  // null and "x" are dropped from the list and spoil no neighbour.
  expect(await read()).toEqual([
    { sleep_score: 81, sdate: new Date(start).toISOString(), edate: odd.edate, deep_sleeptime: 90 },
  ]);
  await steer({ reports: [] });
  // Empty is an answer, so even strict gives an empty list and null here.
  expect([await read(), await phone.fetchRadarReport(RADAR.deviceId, undefined, { strict: true })]).toEqual([[], null]);
  // Neither garbage, a 404 without the server's own error nor a 500 may pass for an empty list;
  // each fault holds for the two reads, lenient and strict.
  for (const fault of [{ how: "garbage" }, { status: 404, body: "<html>" }, { status: 500 }] as const) {
    server.faults.add({ on: "GET /api/radar.*", times: 2, ...fault });
    expect(await read(false)).toEqual([]);
    await expect(read()).rejects.toThrow("radar_unavailable");
  }
  await phone.connectDevice(RADAR);
  expect(phone.adapter.wasReached?.()).toBe(true);
  server.faults.add({ on: "GET /api/radar.*", status: 502 });
  await phone.pullLastData();
  expect(phone.adapter.wasReached?.()).toBe(false);
});

it("lists the user's saved radars, else those of the account; a guest asks nothing", async () => {
  const phone = await openPhone({ isBound: false });
  const scan = async () =>
    (await phone.adapter.scan(() => {})).map(({ deviceId, name, rssi }) => [deviceId, name, rssi]);
  expect(await scan()).toEqual([]);
  await steer({ phone: ANNA, alias: "奶奶房间", isOn: false });
  // No radar is saved, so the account's list is used, alias included; offline gives -95.
  expect(await scan()).toEqual([[RADAR.deviceId, "奶奶房间", -95]]);
  await steer({ isOn: true });
  expect(await scan()).toEqual([[RADAR.deviceId, "Velmo生物雷达（在线）", -55]]);
  // From now on a saved radar exists, and the account's own no longer shows in the scan.
  await phone.addUserDevice({ ...RADAR, deviceId: OTHER });
  // One that isn't bound to the account tells it nothing.
  expect(await scan()).toEqual([[OTHER, "Velmo生物雷达", -95]]);
  expect(await phone.fetchRadarMyDevices({ strict: true })).toHaveLength(1);

  const guest = await startApp(server);
  await guest.ensureApiSession();
  const { fetchRadarLatest, fetchRadarMyDevices } = await import("./radarApi");
  // Counted after the guest's session is there, so that any later request shows as a difference.
  const asked = server.faults.log.length;
  expect([await fetchRadarLatest(RADAR.deviceId), await fetchRadarMyDevices()]).toEqual([null, []]);
  await expect(fetchRadarMyDevices({ strict: true })).rejects.toThrow("radar_devices_unavailable");
  // Neither call got as far as the server.
  expect(server.faults.log).toHaveLength(asked);
});
