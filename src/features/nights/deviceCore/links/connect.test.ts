/*
 * Drives linking, reconnecting, removing and the consent question through the app's real
 * functions, against scripted devices and a clock that stands still unless a test moves it. Before
 * each test `phone` is opened anew, and its functions and scripted devices are the state that the
 * steps of a test share. A test usually scripts a device, starts some work, lets `outcome` or
 * `pass` move the time, and then compares the active device, the saved list and the last device.
 */
import type { scriptDevice } from "@tests/devices";
import { BED, NECKLACE, RING, startPhone } from "@tests/kits/devicePhone";
import { beforeEach, describe, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

/** The phone of the kit, on a clock that only the test moves. */
async function openPhone() {
  // Has to come before the kit starts and the modules load, since a timer set on the real clock
  // would not move with `pass`.
  vi.useFakeTimers({ now: new Date("2026-06-08T21:00:00+08:00") });
  const phone = await startPhone();
  // These modules keep state at their top level, such as `latest` in connect.ts. Static imports
  // would run them before the kit has started.
  const parts = await Promise.all([
    import("./connect"),
    import("./reconnect"),
    import("./lastDevice"),
    import("./savedDevices"),
    import("../debugLock"),
    import("../scan/scan"),
    import("@/ui/pages"),
    import("@/features/user/consent/join"),
  ]);
  const [connect, reconnect, last, saved, lock, scan, pages, { consent }] = parts;
  pages.registerPages(consent.pages ?? {});
  return {
    ...{ ...phone, ...connect, ...reconnect, ...last, ...saved, ...lock, ...scan },
    openPages: () => pages.openedPages().filter(({ isOpen }) => isOpen),
    leaveQuestion: () => pages.closePage("deviceConsent"),
    activeId: () => phone.manager.getActiveAdapter()?.id,
    listed: async () => (await phone.getUserDevices()).map(({ adapterId }) => adapterId),
  };
}

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});

/**
 * The async form lets promises settle between timers. The linking code alternates awaits with
 * timers, so a later timer is often set only after an earlier one has fired.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** How the work ends within the time; undefined while it hasn't. */
async function outcome(work: Promise<unknown>, ms = 30_000) {
  let end: unknown;
  work.then(
    (value) => {
      // A void result becomes "done", because undefined is kept for work that is still going on;
      // false passes through as it is.
      end = value ?? "done";
    },
    (failure: Error) => {
      end = failure.message;
    },
  );
  // The clock moves by the whole span even when the work ends early, so later steps must count it
  // in full.
  await pass(ms);
  return end;
}
/**
 * The spaces on both sides matter: "disconnect" contains "connect" too, and must not be counted.
 */
const connectsOf = ({ calls }: ReturnType<typeof scriptDevice>) => calls.filter((call) => call.includes(" connect "));

describe("a link that comes after its time limit", () => {
  beforeEach(async () => {
    // 50 s lies between the two limits of connect.ts: callers give up at 45 s, while the link may
    // still come until 90 s. At 46 s the error is out and the link is about 4 s away.
    phone.ring.connectMs = 50_000;
    expect(await outcome(phone.connectDevice(RING), 46_000)).toBe("连接超时");
  });

  it("is taken into use when nothing else was wanted since", async () => {
    await pass(10_000);
    expect(phone.activeId()).toBe(RING.adapterId);
    expect([await phone.listed(), await phone.getLastConnectedDevice()]).toEqual([[RING.adapterId], RING]);
  });

  it("does not keep a second try from succeeding", async () => {
    phone.ring.connectMs = 1000;
    expect(await outcome(phone.connectDevice(RING))).toBe("done");
    // The first try's connect ends within this minute. `closeUnwanted` spares a link whose adapter
    // is the one wanted now, so the second try keeps its ring.
    await pass(60_000);
    expect([phone.activeId(), phone.ring.isLinked()]).toEqual([RING.adapterId, true]);
  });

  // The last column lists the adapters that must remain. With an empty list `expected[0]` is
  // undefined, which is also what `activeId` and the absent last device give.
  it.each<[string, () => Promise<unknown>, string[]]>([
    ["another device", () => outcome(phone.connectDevice(NECKLACE), 3000), [NECKLACE.adapterId]],
    ["no device", () => phone.disconnectDevice(), []],
    ["it gone", () => phone.removeSavedDevice(RING), []],
    ["to leave the phone to somebody else", () => phone.changeAccount(), []],
  ])("writes nothing once the user wants %s", async (_name, wantOther, expected) => {
    await wantOther();
    await pass(60_000);
    expect([phone.activeId(), await phone.listed()]).toEqual([expected[0], expected]);
    expect((await phone.getLastConnectedDevice())?.adapterId).toBe(expected[0]);
    expect(phone.ring.isLinked()).toBe(false);
    // Even nights that the ring still sends afterwards must not reach the snapshot.
    phone.ring.sendNights();
    expect(phone.getSensorData().sleepTotalMinutes).toBeNull();
  });

  it("is not cut off by a reconnect that nobody asked for", async () => {
    // Gives the reconnect another device to choose. It must wait for the ring instead, which
    // counts as under way although its caller has already been told of the timeout.
    await phone.addUserDevice(NECKLACE);
    await phone.saveLastConnectedDevice(NECKLACE);
    expect(await outcome(phone.connectLastDevice())).toBe(true);
    expect(phone.activeId()).toBe(RING.adapterId);
  });
});

it("leaves the radio to the user who is looking for a device", async () => {
  await outcome(phone.connectDevice(RING));
  phone.ring.dropLink();
  // Not awaited yet, because the reconnect has to be tried while the scan runs. The same call
  // succeeds once the scan is over.
  const scan = outcome(phone.startBleScan(undefined, 5000, { adapterIds: [NECKLACE.adapterId] }), 10_000);
  expect(await outcome(phone.connectLastDevice(), 1000)).toBe(false);
  expect(await scan).toEqual([]);
  expect(await outcome(phone.connectLastDevice())).toBe(true);
});

describe("connecting", () => {
  it("joins callers who mean the same device, and ends at once for who is outdone by another one", async () => {
    phone.ring.connectMs = 20_000;
    const first = phone.connectDevice(RING);
    // The same ring with its id written plainly. Both forms must give one `sensorDeviceKey`, or a
    // second connect would start.
    const second = outcome(phone.connectDevice({ ...RING, deviceId: "a1b2c3d4e5f6" }), 5000);
    first.catch(() => {});
    expect(await second).toBeUndefined();
    expect(connectsOf(phone.ring)).toHaveLength(1);
    void phone.connectDevice(NECKLACE);
    // 100 ms is enough: a voided caller doesn't wait for the ring's 20 s connect to end.
    expect(await outcome(first, 100)).toBe("voided");
  });

  it("succeeds for a device that is bound, though its first data fail or never come", async () => {
    phone.bed.adapter.pullAllData = () => Promise.reject(new Error("offline"));
    expect(await outcome(phone.connectDevice(BED))).toBe("done");
    // This reading never settles, so the connect ends by the 10 s limit on first data, well within
    // the 30 s of `outcome`.
    phone.necklace.adapter.pullLastData = () => new Promise(() => {});
    expect(await outcome(phone.connectDevice(NECKLACE))).toBe("done");
    expect(await phone.listed()).toEqual([BED.adapterId, NECKLACE.adapterId]);
  });

  it("touches nothing when the developer has locked the phone to another family", async () => {
    await outcome(phone.connectDevice(RING));
    await phone.setDeviceDebugLock("crp");
    // Empties the record in place, so that only calls made after the lock count. `assertAllowed`
    // throws before a new attempt begins, which leaves the ring in use.
    phone.ring.calls.length = 0;
    expect(await outcome(phone.connectDevice(NECKLACE))).toBe("开发者选项已锁定「仅 CRP 戒指」");
    expect([phone.ring.calls, phone.activeId()]).toEqual([[], RING.adapterId]);
  });
});

it("comes back only by the user's own hand once he has removed it, whatever the cloud still holds", async () => {
  await outcome(phone.connectDevice(RING));
  // Taken before the removal, so it still lists the ring, as a cloud copy would that hasn't heard
  // of it.
  const inCloud = await phone.getUserDevicesForSync();
  await phone.removeSavedDevice({ ...RING, deviceId: "a1b2c3d4e5f6" });
  expect([phone.activeId(), phone.ring.isLinked(), await phone.getLastConnectedDevice()]).toEqual([
    undefined,
    false,
    null,
  ]);
  await phone.applyUserDevicesFromSync(inCloud);
  expect([await phone.listed(), await outcome(phone.connectLastDevice())]).toEqual([[], false]);
  // A link by hand registers the ring as `explicit`, and from then on the same cloud copy no
  // longer meets a removed device.
  await outcome(phone.connectDevice(RING));
  await phone.applyUserDevicesFromSync(inCloud);
  expect(await phone.listed()).toEqual([RING.adapterId]);
});

it("offers the saved devices as a scan finds them, without those that the phone may not link", async () => {
  for (const device of [RING, NECKLACE, BED]) await phone.addUserDevice({ ...device, alias: "我的" });
  // Saved like the others, yet absent from the result even without a lock.
  await phone.addUserDevice({ adapterId: "mqtt-iot", deviceId: "SN-0" });
  const found = await phone.getSavedDevicesAsScanned();
  expect(found.map(({ deviceId, name, rssi, battery }) => [deviceId, name, rssi, battery])).toEqual([
    [BED.deviceId, "我的", -55, 0],
    [NECKLACE.deviceId, "我的", -70, 0],
    [RING.deviceId, "我的", -70, 0],
  ]);
  await phone.setDeviceDebugLock("crp");
  expect((await phone.getSavedDevicesAsScanned()).map(({ deviceId }) => deviceId)).toEqual([RING.deviceId]);
});

it("keeps a bed that the server will not let go", async () => {
  await outcome(phone.connectDevice(BED));
  phone.bed.adapter.unbind = () => Promise.reject(new Error("请稍后再试"));
  await expect(phone.removeSavedDevice(BED)).rejects.toThrow("请稍后再试");
  expect(await phone.listed()).toEqual([BED.adapterId]);
});

describe("the question about device data", () => {
  it("is put once, after the first link that the user makes", async () => {
    await outcome(phone.connectDevice(RING));
    expect(phone.openPages()).toMatchObject([{ name: "deviceConsent" }]);
    phone.leaveQuestion();
    await outcome(phone.connectDevice(NECKLACE));
    expect(phone.openPages()).toEqual([]);
  });

  it("is not put to who has decided; a yes brings what was not kept", async () => {
    // A yes followed by a no leaves a decision on record, so the link below must neither ask nor
    // store anything.
    await phone.updatePrivacyConsent({ deviceHealthData: true });
    await phone.updatePrivacyConsent({ deviceHealthData: false });
    const persistMeasureSession = vi.fn(async () => {});
    phone.registerMeasureStore({ persistMeasureSession, getMeasureHistory: async () => [] });
    await outcome(phone.connectDevice(RING));
    expect([phone.openPages(), persistMeasureSession.mock.calls]).toEqual([[], []]);
    await phone.updatePrivacyConsent({ deviceHealthData: true });
    await pass(1000);
    expect(persistMeasureSession).toHaveBeenCalled();
  });
});
