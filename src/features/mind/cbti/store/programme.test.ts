import { type RunningServer, startServer } from "@server/app";
import { JOIN, night } from "@tests/kits/cbtiNights";
import { ANNA, BEN, openPhone as open, type Phone, wake } from "@tests/kits/cbtiPhone";
import { CODE, type Disk } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { HOUR_MS, rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";

for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
const openPhone = (number = ANNA, disk?: Disk) => open(server, number, disk);

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  wake("06-01T21:00");
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

const offline = () => server.faults.add({ on: ".* /cbti/.*", status: 503 });
const online = () => server.faults.clear();

it("joins, records a first week, and gets a window that each week moves", async () => {
  const phone = await openPhone();
  expect(await phone.joinCbti(JOIN)).toMatchObject({ ok: true, data: { status: "baseline", planDay: 1 } });
  expect(phone.currentPlanMode()).toMatchObject({ level: "on", status: "baseline", track: null });
  // Eight hours in bed, of which two are spent awake.
  await phone.live(2, 3, night("23:00", 120));
  expect(await phone.answerBoth()).toMatchObject({ ok: true, data: { assignment: { track: "full" } } });
  await phone.live(4, 6, night("23:00", 120));
  expect(phone.window()).toEqual(["baseline", undefined, undefined]);
  await phone.live(7, 7, night("23:00", 120));
  // 360 minutes asleep, and so much time in bed before seven.
  expect(phone.window()).toEqual(["active", 360, "01:00"]);
  expect(phone.getCbtiStateSync().current?.lastSettlement).toMatchObject({ kind: "initial", planDay: 7 });
  expect(phone.currentPlanMode()).toMatchObject({ nightWindow: { start: "00:30", end: "07:00" } });

  // 350 of 360 minutes asleep, and awake by day: half an hour more.
  await phone.live(8, 13, night("01:00", 10));
  expect(phone.window()).toEqual(["active", 360, "01:00"]);
  wake("06-14T00:10");
  await phone.refreshCbti();
  expect(phone.window()).toEqual(["active", 360, "01:00"]);
  await phone.live(14, 14, night("01:00", 10));
  expect(phone.window()).toEqual(["active", 390, "00:30"]);
  // 312 of 390 are eight tenths: the window stays. Then 300 of 390: a quarter of an hour less.
  await phone.live(15, 21, night("00:30", 78));
  expect(phone.window()).toEqual(["active", 390, "00:30"]);
  await phone.live(22, 28, night("00:30", 90));
  expect(phone.window()).toEqual(["active", 375, "00:45"]);
  expect(phone.getCbtiStateSync().settlements.map(({ planDay, reason }) => [planDay, reason])).toEqual([
    [7, "from_avg_sleep"],
    [14, "se_high"],
    [21, "se_ok"],
    [28, "se_low"],
  ]);
  expect(phone.currentPlanAiFacts()).toEqual({
    lastSettlementReason: "se_low",
    recent: { validNights: 7, avgTibMin: 390, avgTstMin: 300, avgSolMin: 90 },
  });
});

describe("with a window of six hours", () => {
  let phone: Phone;
  beforeEach(async () => {
    phone = await openPhone();
    await phone.joinCbti(JOIN);
    await phone.answerBoth();
    await phone.live(2, 7, night("23:00", 120));
    expect(phone.window()).toEqual(["active", 360, "01:00"]);
  });

  it("settles a week once more when nights come late, and shows that again", async () => {
    const other = await openPhone();
    await phone.live(8, 11, night("01:00", 10));
    offline();
    await phone.live(12, 14, night("01:00", 10));
    expect(phone.pendingOutboxCount()).toBe(3);
    expect(phone.diary()).toMatchObject({ "06-12": "01:00", "06-14": "01:00" });
    online();
    wake("06-15T07:00");
    await other.refreshCbti();
    expect(other.getCbtiStateSync().current?.lastSettlement).toMatchObject({
      ...{ planDay: 14, reason: "insufficient_nights", newTibMin: 360 },
    });
    other.updateCbtiUi({ seenSettlementDay: 14 });
    await phone.refreshCbti();
    expect([phone.pendingOutboxCount(), ...phone.window()]).toEqual([0, "active", 390, "00:30"]);
    await other.refreshCbti();
    expect([other.getCbtiStateSync().ui.seenSettlementDay, ...other.window()]).toEqual([13, "active", 390, "00:30"]);
    expect(other.getCbtiStateSync().settlements).toHaveLength(2);
  });

  it("opens no diary by itself on the day on which a pause ends, on either phone", async () => {
    const other = await openPhone();
    wake("06-08T07:30");
    await phone.applyCbtiAction({ action: "pause" });
    await other.refreshCbti();
    wake("06-11T08:00");
    await phone.refreshCbti();
    expect(phone.getCbtiStateSync().ui.diaryPromptedOn).toBeNull();
    await phone.applyCbtiAction({ action: "resume" });
    await other.refreshCbti();
    const marks = [phone, other].map((one) => one.getCbtiStateSync().ui.diaryPromptedOn);
    expect(marks).toEqual(["2026-06-11", "2026-06-11"]);
  });

  it("asks for a settlement once a day, once more with a late night, and never before it", async () => {
    const asked = () =>
      server.faults.log.filter(({ path, method }) => method === "POST" && path === "/cbti/settlements");
    await phone.live(8, 13, night("01:00", 10));
    wake("06-14T07:00");
    await phone.refreshCbti();
    const before = asked().length;
    server.faults.add({ on: "PUT /cbti/.*", status: 503 });
    await phone.saveCbtiDiary("2026-06-14", night("01:00", 10));
    wake("06-15T00:10");
    await phone.refreshCbti();
    expect([asked().length - before, ...phone.window()]).toEqual([0, "active", 360, "01:00"]);
    wake("06-14T09:00");
    online();
    await phone.refreshCbti();
    await phone.refreshCbti();
    expect([asked().length - before, ...phone.window()]).toEqual([1, "active", 390, "00:30"]);
  });

  it("keeps the nights of a session that ended, through a restart, for their owner alone", async () => {
    wake("06-08T07:30");
    server.faults.add({ on: "PUT /cbti/.*", status: 401, body: { error: "unauthorized" }, times: 1 });
    await phone.saveCbtiDiary("2026-06-08", night("01:00", 10)).catch(() => undefined);
    expect([await phone.getApiToken(), phone.currentPlanMode().level, phone.diary()]).toEqual([null, "off", {}]);

    const again = await openPhone(ANNA, phone.disk);
    expect([again.diary()["06-08"], again.pendingOutboxCount()]).toEqual(["01:00", 0]);
    expect((await openPhone()).diary()["06-08"]).toBe("01:00");
    await again.logoutAccount();
    await again.logIn(BEN);
    await again.refreshCbti();
    expect([again.getCbtiPlanSync(), again.diary(), await again.loadWorries()]).toEqual([null, {}, []]);
  });

  it("lets the later of two phones' edits stand, whichever arrives first", async () => {
    const other = await openPhone();
    wake("06-08T07:30");
    offline();
    await phone.saveCbtiDiary("2026-06-08", night("01:00", 10));
    online();
    wake("06-08T08:00");
    await other.saveCbtiDiary("2026-06-08", night("02:00", 10));
    const sent = server.faults.log.length;
    await phone.refreshCbti();
    expect([phone.diary()["06-08"], other.diary()["06-08"]]).toEqual(["02:00", "02:00"]);
    expect(server.faults.log.slice(sent).some(({ method }) => method === "PUT")).toBe(false);
    wake("06-08T08:10");
    await phone.saveCbtiDiary("2026-06-08", night("01:30", 10));
    await other.refreshCbti();
    expect(other.diary()["06-08"]).toBe("01:30");
  });
});

it("settles a week with a bed's nights on the very morning, though somebody looked at midnight", async () => {
  const phone = await openPhone();
  await phone.joinCbti(JOIN);
  await phone.answerBoth();
  const { callServer } = await import("@/features/user/account/serverCall");
  const body = { sn: "SN000001", productKey: "qel_ib" };
  await callServer({ method: "POST", path: "/iot/devices/bind", body, access: "user" });
  server.store.set("cbtiProof", "SN000001", { since: "", capabilities: ["settlementSummary"] });
  // The bed comes into a plan that began with a diary alone.
  await phone.applyCbtiAction({ action: "update_devices", devices: [{ kind: "qel_ib", id: "SN000001" }] });
  const seen = [];
  for (const time of ["02T08:00", "05T08:00", "07T00:10", "07T08:00"]) {
    wake(`06-${time}`);
    seen.push((await phone.refreshCbti()).current?.plan?.status);
  }
  expect(seen).toEqual(["baseline", "baseline", "baseline", "active"]);
  expect(phone.getCbtiStateSync().nightFacts.at(-1)).toMatchObject({ mode: "device", state: "included" });
});

it("tells a diary's night everywhere with its times awake, on another phone as well, and again when it is corrected", async () => {
  const phone = await openPhone();
  await phone.joinCbti(JOIN);
  const told = () => {
    const nights = phone.getSleepNightsSync();
    return nights.map((entry) => [entry.durationMinutes, entry.awakeMinutes, entry.awakenings, entry.synthesizedAt]);
  };
  wake("06-02T07:30");
  await phone.saveCbtiDiary("2026-06-02", night("23:00", 20, { wasoMin: 90, leaveCount: 2 }));
  wake("06-03T07:30");
  await phone.saveCbtiDiary("2026-06-03", night("23:00", 20));
  await phone.keepDiaryNights();
  const first = told();
  expect(first.map((entry) => entry.slice(0, 3))).toEqual([
    [370, 90, 2],
    [460, 0, 0],
  ]);
  const other = await openPhone();
  wake("06-03T20:00");
  await other.keepDiaryNights();
  // A diary's night is as old as it was told: what came from the first phone since then is newer.
  expect(other.getSleepNightsSync().map(({ synthesizedAt }) => synthesizedAt.slice(0, 16))).toEqual([
    "2026-06-01T23:30",
    "2026-06-02T23:30",
  ]);
  await other.saveCbtiDiary("2026-06-03", night("23:00", 80));
  await other.keepDiaryNights();
  expect(other.getSleepNight("2026-06-03")).toMatchObject({ durationMinutes: 400, latencyMinutes: 80 });
});

it("believes the diary, and no ring, that somebody lay awake, on each phone that reads the ring", async () => {
  const readRing = async () => {
    const { ingestRingSleepSummary } = await import("@/features/nights/sleep/ingest/nights");
    const sleep = { totalMinutes: 450, deepMinutes: 90, lightMinutes: 270, remMinutes: 90, awakeMinutes: 0 };
    await ingestRingSleepSummary({
      nightDate: "2026-06-02",
      date: "2026-06-02",
      awakenings: 0,
      deviceId: "ring",
      ...sleep,
    });
  };
  let phone = await openPhone();
  await phone.joinCbti(JOIN);
  wake("06-02T07:30");
  await readRing();
  const told = () => phone.getSleepNight("2026-06-02");
  expect(told()).toMatchObject({ awakenings: 0, primarySource: "device_sleep" });
  await phone.saveCbtiDiary("2026-06-02", night("23:00", 20, { wasoMin: 60, leaveCount: 2 }));
  wake("06-02T07:31");
  const entry = phone.getCbtiStateSync().diary.at(-1);
  await phone.keepDiaryNights(entry);
  const byDiary = { deepMinutes: 90, awakeMinutes: 60, awakenings: 2, latencyMinutes: 20 };
  expect(told()).toMatchObject(byDiary);
  phone = await openPhone();
  wake("06-02T09:00");
  await readRing();
  await phone.refreshCbti();
  await phone.keepDiaryNights();
  expect(told()).toMatchObject(byDiary);
  // Another phone's copy of the night, without the diary, has come since.
  const { upsertSleepNight } = await import("@/features/nights/sleep/nightStore");
  await upsertSleepNight({ nightDate: "2026-06-02", awakeMinutes: 0, awakenings: 0 });
  await phone.keepDiaryNights();
  expect(told()).toMatchObject(byDiary);
  // A phone that never met the ring has its night from the cloud.
  const measured = phone.storedNights();
  phone = await openPhone();
  wake("06-04T08:00");
  await phone.applySleepNightsFromSync(measured.map((night) => ({ ...night, awakeMinutes: 0, latencyMinutes: 0 })));
  await phone.refreshCbti();
  await phone.keepDiaryNights();
  expect(phone.getSleepNightsSync()).toMatchObject([{ nightDate: "2026-06-02", ...byDiary }]);
});

/** The server's faults, half of the time none; a cut line has done its work, but nobody hears of it. */
const WEATHER = [
  ...[null, null, null, null],
  { on: ".* /cbti/.*", status: 503 },
  { on: ".* /cbti/.*", how: "cut" },
  { on: "PUT /cbti/.*", how: "cut" },
  { on: ".* /cbti/.*", how: "garbage", status: 200 },
] as const;

it.each([1, 2, 5])("loses no night on two phones, whatever comes between (%i)", async (seed) => {
  let state = seed * 104_729;
  const draw = (count: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * count);
  };
  const first = await openPhone();
  await first.joinCbti(JOIN);
  const phones = [first, await openPhone()];
  const written: Record<string, string> = {};
  wake("06-03T09:00");
  for (let step = 0; step < 30; step += 1) {
    vi.setSystemTime(Date.now() + (1 + draw(12)) * HOUR_MS);
    const which = draw(2);
    const phone = phones[which] ?? first;
    server.faults.clear();
    const weather = WEATHER[draw(WEATHER.length)];
    if (weather) server.faults.add(weather);
    if (draw(4) === 0) phones[which] = await openPhone(ANNA, phone.disk);
    else {
      const nightDate = rollCivilDays(getLastNightDate(), -draw(3));
      const bedTime = `23:${10 + draw(50)}`;
      written[nightDate.slice(5)] = bedTime;
      await phone.saveCbtiDiary(nightDate, night(bedTime, 10));
    }
  }
  online();
  vi.setSystemTime(Date.now() + HOUR_MS);
  for (const phone of [...phones, ...phones]) await phone.refreshCbti();
  for (const phone of phones) expect([phone.diary(), phone.pendingOutboxCount()]).toEqual([written, 0]);
});
