/*
 * Runs the whole app against a simulated phone, necklace, bracelet and maker's SDK, and checks
 * what a user would see: values shown, nights kept, measurements and failure texts. A first group
 * runs the same cases over both ways to the necklace; two more cover what only the app's own
 * protocol or only the SDK has to cope with. Each test starts with a fresh `open`, then sets up
 * the devices, links, and lets simulated time go by with `pass`. The helpers read `app` anew at
 * each call, so they need `open` first.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { HOUR_MS } from "@/core/time";
import { pillowKinds } from "@/features/nights/beds/snorePillow/kinds";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const NECKLACE = { adapterId: "coolwear-ring", deviceId: "C0:5E:A1:00:12:34" };

let app: Awaited<ReturnType<typeof openPhone>>;
/**
 * `family.ts` chooses between SDK and own protocol once, as it loads, so whether the SDK is there
 * is settled in this setup and not in a test's body.
 */
const open = async (hasSdk: boolean) => {
  app = await openPhone(({ necklace, bracelet, coolwearSdk }) => {
    coolwearSdk.isInstalled = hasSdk;
    necklace.isInReach = true;
    bracelet.isInReach = true;
  });
};
/**
 * `outcome` gives a failure's text instead of throwing, so a refused link shows its reason in the
 * comparison with "done".
 */
const link = async (device = NECKLACE) => expect(await outcome(app.connectDevice(device))).toBe("done");
const shown = () => app.currentLiveSensor().snapshot;
/**
 * Reduces a night to its date, its minutes and the local hour of waking. An end at 05:20+08:00 is
 * expected as 5, so the tests count on a time zone eight hours ahead of UTC.
 */
const nights = () =>
  app
    .getSleepNightsSync()
    .map(({ nightDate, durationMinutes, sleepEndTimeMs = 0 }) => [
      nightDate,
      durationMinutes,
      new Date(sleepEndTimeMs).getHours(),
    ]);
/**
 * Sleep begins at 23:08 on 7 June; 440 minutes later it is 06:28 on 8 June. The night bears the
 * date of its morning, and 6 is the hour of waking.
 */
const LAST_NIGHT = [["2026-06-08", 440, 6]];

// The expectations are the same for both ways, so a change to one that shifts a value or a text
// fails here.
describe.each([
  ["the app's own protocol", false],
  ["its maker's SDK", true],
])("the necklace over %s", (_way, hasSdk) => {
  beforeEach(() => open(hasSdk));

  it("brings its values, its night and what is measured now", async () => {
    app.phone.necklace.sleep();
    app.phone.necklace.walk(3200);
    await link();
    expect(app.getDevice()).toMatchObject({
      connected: true,
      battery: 76,
      firmwareVersion: "3.0.1.12",
      mac: NECKLACE.deviceId,
    });
    expect(shown()).toMatchObject({ heartRate: 59, spo2: 96, movementScore: 3200, sleepTotalMinutes: 440 });
    expect(nights()).toEqual(LAST_NIGHT);
    // After this hour the necklace measures 63 instead of 59, so an answer taken from the values
    // held since the link can't pass.
    await pass(HOUR_MS);
    expect(await outcome(app.runDeviceMeasure())).toMatchObject({ heartRate: 63, spo2: 97, bodyTemp: 36.4 });
    expect(app.measurements.at(-1)?.vitals).toMatchObject({ heartRate: 63, spo2: 97, temperature: 36.4 });
    expect(await outcome(app.runDeviceMeasure("stress"))).toMatchObject({ anxietyLevel: "轻度焦虑" });
  });

  it("tells the next night as another one", async () => {
    app.phone.necklace.sleep();
    await link();
    await pass(24 * HOUR_MS);
    app.phone.necklace.sleep(Date.parse("2026-06-09T05:20:00+08:00"), 380);
    await outcome(app.pullLastData());
    await outcome(app.pullSleepData());
    expect(nights()).toEqual(expect.arrayContaining([...LAST_NIGHT, ["2026-06-09", 380, 5]]));
    // `arrayContaining` alone would let a third entry through, such as the first night told twice.
    expect(nights()).toHaveLength(2);
  });

  it("tells nothing new while it lies about for two days, first on its charger", async () => {
    app.phone.necklace.sleep();
    app.phone.necklace.walk(8000);
    await link();
    await outcome(app.pullSleepData());
    await outcome(app.runDeviceMeasure());
    // Counts measurements by distinct time, so the same one stored again doesn't count, but an old
    // value under a new time does.
    const told = () => [nights(), new Set(app.measurements.map(({ measuredAt }) => measuredAt)).size];
    const before = told();
    // Makes sure that there is something to compare with: two empty states would be equal as well.
    expect([shown().movementScore, before[0]]).toEqual([8000, LAST_NIGHT]);
    app.phone.necklace.isWorn = false;
    for (let hour = 0; hour < 48; hour += 1) {
      // A day on the charger, then a day off it but still not worn: the second has no charging
      // flag to give the idle necklace away.
      app.phone.necklace.isCharging = hour < 24;
      await pass(HOUR_MS);
      await outcome(Promise.all([app.pullLastData(), app.pullSleepData()]), 8000);
    }
    // Steps count from midnight, so the 8000 of the first day must be gone.
    expect(shown().movementScore).toBe(0);
    expect(told()).toEqual(before);
    for (const kind of ["health", "heart_rate", "stress"] as const) {
      expect(await outcome(app.runDeviceMeasure(kind), 50_000)).toMatch(/未收到|等待设备响应超时/);
    }
  });

  it("is free for the next link when the last one broke in the middle", async () => {
    await link();
    app.phone.necklace.isMute = true;
    // The catch is attached at once, because the measurement fails while the test is still busy
    // with other steps. It turns the failure into its text.
    const measurement = app.runDeviceMeasure("heart_rate").catch(({ message }) => message);
    await pass(1000);
    // Both kinds of link are dropped, as the test doesn't know which one is in use.
    app.phone.bluetooth.dropLinks();
    app.phone.coolwearSdk.dropLink();
    expect([await outcome(measurement, 0), app.getDevice().connected]).toEqual(["设备未连接", false]);
    app.phone.necklace.isMute = false;
    await link();
    // A measurement of the same kind has to work again, so the broken one may leave nothing locked
    // or waiting.
    expect(await outcome(app.runDeviceMeasure("heart_rate"))).toMatchObject({ heartRate: 59 });
  });
});

describe("the app's own protocol", () => {
  beforeEach(() => open(false));

  // Answers arrive in pieces as small as one byte and have to be put together again. At an MTU of
  // 23 a notification carries at most 20 bytes.
  it.each([
    [1, 247],
    [7, 247],
    [61, 247],
    [0, 23],
  ])("bears a link that cuts every %i bytes, at an MTU of %i", async (chunkBytes, grantedMtu) => {
    const { bluetooth, necklace, necklaceRadio } = app.phone;
    Object.assign(bluetooth, { chunkBytes, grantedMtu });
    // An older night beside the last one: only the last may be listed.
    necklace.sleep(Date.parse("2026-06-07T07:10:00+08:00"), 400);
    necklace.sleep();
    await link();
    // Raw bytes between the link and the pull; what follows must still be read correctly.
    necklaceRadio.say([0, 1, 1, 0, 0, 0, 0, 0, 0, 0, 2, 0x69, 0x4c, 0x45]);
    await outcome(app.pullAllData());
    expect(nights()).toEqual(LAST_NIGHT);
    expect(shown()).toMatchObject({ hrv: 57, extra: { sleepStartTimeMs: Date.parse("2026-06-07T23:08:00+08:00") } });
    expect(await outcome(app.runDeviceMeasure("single"))).toMatchObject({ heartRate: 59, spo2: 96 });
  });

  // The link itself succeeds, but values stay null rather than zero and no night is made up.
  it("doesn't take silence for an answer", async () => {
    app.phone.necklace.isMute = true;
    await link();
    expect(shown()).toMatchObject({ heartRate: null, sleepTotalMinutes: null });
    await outcome(app.pullSleepData());
    expect(shown()).toMatchObject({ updatedAt: "缓存", extra: { sleepSyncStatus: "no_data" } });
    expect(await outcome(app.runDeviceMeasure())).toBe("等待设备响应超时 (0x41)");
    expect(nights()).toEqual([]);
  });

  // The phone's id for the device is no address here, yet the saved address has to lead to the
  // link and must also be what the scan reports.
  it("finds a saved necklace on an iPhone, which doesn't know its address", async () => {
    app.phone.bluetooth.knowsAddresses = false;
    await link();
    expect(app.getDevice()).toMatchObject({ connected: true, mac: NECKLACE.deviceId });
    await outcome(app.disconnectDevice());
    expect(await outcome(app.deviceManager.scanBle({ adapterIds: ["coolwear-ring"] }))).toMatchObject([
      { deviceId: NECKLACE.deviceId, name: "HK06_1234", battery: 76 },
    ]);
    await link();
  });

  it("goes by what the necklace measures, whatever its clock says", async () => {
    await link();
    // A new measurement now bears a time three hours back and must still count. Once the necklace
    // is off, the values known before mustn't pass for a new one.
    app.phone.necklace.clockShiftMs = -3 * HOUR_MS;
    expect(await outcome(app.runDeviceMeasure())).toMatchObject({ heartRate: 59 });
    app.phone.necklace.isWorn = false;
    expect(await outcome(app.runDeviceMeasure())).toMatch(/未收到测量数据/);
  });
});

describe("its maker's SDK", () => {
  // The address begins with E100 once the colons are gone, which marks a bracelet. Its last six
  // digits, AB3456, end the name expected below.
  const BRACELET = { adapterId: "coolwear-bracelet", deviceId: "E1:00:12:AB:34:56" };
  beforeEach(() => open(true));

  it("serves the bracelet with the same link", async () => {
    const { bracelet, coolwearSdk } = app.phone;
    bracelet.sleep();
    coolwearSdk.hasTemperature = false;
    expect(await outcome(app.deviceManager.scanBle({ adapterIds: [BRACELET.adapterId] }))).toMatchObject([
      { ...BRACELET, name: "OM_P1A_AB3456", battery: 76 },
    ]);
    await link();
    // The SDK holds one link for both devices, so the bracelet takes over from the necklace
    // without a disconnect in between.
    await link(BRACELET);
    expect(coolwearSdk.calls()).toContain(`connect ${BRACELET.deviceId} OM_P1A_AB3456`);
    expect(app.getDevice()).toMatchObject({ id: BRACELET.adapterId, connected: true, mac: BRACELET.deviceId });
    expect(nights()).toEqual(LAST_NIGHT);
    expect(app.getActiveCapabilities()).not.toContain("temperature");
    expect(await outcome(app.runDeviceMeasure("stress"))).toMatchObject({ anxietyLevel: "轻度焦虑" });
  });

  it("goes on with a link that stands since before the start", async () => {
    const { coolwearSdk, necklace } = app.phone;
    // The SDK is linked before the app knows of it; `isLinked` makes the app take the link over
    // instead of connecting.
    coolwearSdk.link(necklace);
    await app.deviceManager.switchActiveDevice(NECKLACE, { isLinked: true });
    coolwearSdk.push();
    expect(shown()).toMatchObject({ heartRate: 59, spo2: 96 });
    expect(app.getDevice()).toMatchObject({ connected: true, mac: NECKLACE.deviceId, battery: 76 });
  });

  it("leaves the snore pillow its link", async () => {
    const isLinkUp = async () => true;
    app.registerDeviceFamilies([
      { ...pillowKinds, adapters: {}, link: { isAvailable: () => true, isLinkUp } as never },
    ]);
    // Imported here because an import at the top would load the module before the phone is set up.
    const { coolwearNative } = await import("./native/coolwearNative");
    app.phone.coolwearSdk.link(app.phone.necklace);
    expect(await outcome(coolwearNative.connect(NECKLACE.deviceId, ""))).toMatch(/^Velmo止鼾枕正在使用蓝牙/);
    // Gives up quietly while the pillow is linked, so the necklace's link must still stand
    // afterwards.
    await coolwearNative.forceDisconnect();
    expect(await coolwearNative.checkConnected()).toBe(true);
  });

  it("does without whatever the SDK of a build lacks", async () => {
    const { coolwearSdk } = app.phone;
    // Leaves only what a link can't do without. Everything else has to be skipped or to fail with
    // its own text.
    coolwearSdk.missing = Object.keys(coolwearSdk.module() ?? {}).filter(
      (name) => !["init", "connect", "addListener"].includes(name),
    );
    await link();
    await outcome(Promise.all([app.pullLastData(), app.pullSleepData()]));
    expect(app.getDevice()).toMatchObject({ connected: true, battery: 0 });
    expect(await outcome(app.runDeviceMeasure("stress"))).toBe("原生压力测量不可用");
    expect(await outcome(app.deviceManager.scanBle({ adapterIds: [BRACELET.adapterId] }))).toBe(
      "CoolWear 手链扫描不可用",
    );
    // Neither disconnect operation exists here. `coolwearNative.disconnect` lets its own timeout
    // pass, so leaving still ends well.
    expect(await outcome(app.disconnectDevice())).toBe("done");
  });
});
