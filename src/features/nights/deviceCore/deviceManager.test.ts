/*
 * Runs the device manager against scripted devices on a fake clock. Every test opens a new phone
 * with freshly loaded modules, links devices through the manager, then compares two logs: `calls`,
 * what the devices were asked, and `told`, what listeners heard. Both keep their order, and
 * several tests depend on it. Work that waits for timers needs the clock moved while it is
 * pending, mostly through `outcome`; awaiting it directly would hang.
 */
import { RING_MAC, scriptDevice, scriptedNight } from "@tests/devices";
import { beforeEach, describe, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

/**
 * Ring, necklace and pillow share one address, so only the adapter id tells them apart; the bed
 * goes by a serial number.
 */
const [ring, necklace, bed, pillow] = ["crp-smart-ring", "coolwear-ring", "qel-ib", "snore-pillow"].map(
  (adapterId) => ({
    adapterId,
    deviceId: adapterId === "qel-ib" ? "SN-1" : RING_MAC,
  }),
) as [Ref, Ref, Ref, Ref];
type Ref = { adapterId: string; deviceId: string };

/** A phone with one device of each kind within reach. */
async function openPhone() {
  // Modules keep the active device and session in their own variables. Without the reset the
  // imports below would answer the former test's instances.
  vi.resetModules();
  // Set before the imports, so that a clock read while a module loads is the fake one already.
  vi.useFakeTimers({ now: new Date("2026-06-08T07:30:00+08:00") });
  const [{ deviceManager }, { deviceCore }, registry, session, list] = await Promise.all([
    import("./deviceManager"),
    import("./join"),
    import("./registry"),
    import("./session"),
    import("@/features/nights/devices/userDevices"),
  ]);
  // One log for all four devices, so that the order of calls across makers can be compared.
  const calls: string[] = [];
  const devices = Object.fromEntries(
    [ring, necklace, bed, pillow].map(({ adapterId }) => [adapterId, scriptDevice(adapterId, { calls })]),
  );
  registry.registerDeviceFamilies(Object.values(devices).map(({ support }) => support));
  // A session change is noted by its adapter id, a connection change by its word, so one list
  // shows which came first.
  const told: unknown[] = [];
  deviceManager.on("sessionChange", ({ adapterId }) => told.push(adapterId));
  deviceManager.on("connectionChange", (change) => told.push(change));
  return {
    calls,
    told,
    ...session,
    ...list,
    manager: deviceManager,
    endAccount: () => deviceCore.reset?.stop?.(),
    of: ({ adapterId }: Ref) => devices[adapterId] as ReturnType<typeof scriptDevice>,
    activeId: () => deviceManager.getActiveAdapter()?.id,
  };
}

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});

/** Lets time pass until the work has ended; answers its failure. */
async function outcome(work: Promise<unknown>, ms = 100_000) {
  // The handlers are attached before the clock moves, so a failure on the way becomes its message
  // instead of an unhandled rejection.
  const ended = work.then(
    () => "done",
    (failure: Error) => failure.message,
  );
  await vi.advanceTimersByTimeAsync(ms);
  return ended;
}
const connect = (device: Ref) => outcome(phone.manager.connect(device));

describe("linking", () => {
  it("leaves the former device, but not the one that is linked already, however its address is written", async () => {
    await connect(necklace);
    phone.of(necklace).isStuck = true;
    await connect(ring);
    // The necklace must be asked to leave before the ring is connected. Link questions are
    // filtered out, so their number doesn't matter here.
    expect(phone.calls.filter((call) => !call.includes("isLinkUp"))).toEqual([
      `coolwear-ring connect ${RING_MAC}`,
      "coolwear-ring disconnect",
      `crp-smart-ring connect ${RING_MAC}`,
    ]);
    const before = phone.told.length;
    // The ring's address written another way: taken for a new device, it would add another event
    // to `told`.
    await connect({ ...ring, deviceId: "a1b2c3d4e5f6" });
    expect(phone.told).toHaveLength(before);
    // Once the link is lost, the same request must reach the SDK again rather than count as done.
    phone.of(ring).dropLink();
    await connect(ring);
    expect(phone.calls.at(-1)).toBe(`crp-smart-ring connect ${RING_MAC}`);
  });

  it("changes nothing for a device that it does not know or that fails", async () => {
    await connect(ring);
    expect(await connect({ adapterId: "toaster", deviceId: "1" })).toBe("未知设备类型: toaster");
    phone.of(ring).isInReach = false;
    // Another address is needed here, because a ring that is linked already would not be connected
    // again.
    expect(await connect({ ...ring, deviceId: "00:00:00:00:00:02" })).toContain("未找到设备");
    expect(phone.activeId()).toBe(ring.adapterId);
    expect(phone.told).toEqual(["connected"]);
  });

  // Each row gives the later wish, the adapter active in the end, and whether the ring may keep
  // its link. The last row doesn't wait for its connect, as nothing would move the clock
  // meanwhile.
  it.each<[string, () => unknown, string | undefined, boolean]>([
    ["another device", () => connect(necklace), necklace.adapterId, false],
    ["a disconnect", () => phone.manager.disconnect(), undefined, false],
    ["an account's end", () => phone.endAccount(), undefined, false],
    ["the same device, asked for again", () => void phone.manager.connect(ring).catch(() => {}), ring.adapterId, true],
  ])("that ends late gives way to %s", async (_name, wantOther, activeId, staysLinked) => {
    // The wish comes at 50 of 60 seconds, so the connect has 10 seconds left and ends after it was
    // given up.
    phone.of(ring).connectMs = 60_000;
    const late = phone.manager.connect(ring);
    // The connect may fail while the clock moves, before `outcome` listens to it; unhandled, that
    // would fail the run.
    late.catch(() => {});
    await vi.advanceTimersByTimeAsync(50_000);
    await wantOther();
    await outcome(late);
    expect(phone.activeId()).toBe(activeId);
    expect(phone.of(ring).isLinked()).toBe(staysLinked);
  });
});

it("ends with the account: no device is active, none stays linked, and nothing more is heard of them", async () => {
  await connect(ring);
  // The manager never connected this pillow, yet the account's end must drop its link too.
  phone.of(pillow).linkBeforeStart();
  const heard = vi.fn();
  phone.manager.on("dataUpdate", heard);
  phone.endAccount();
  // Checked before any time passes: the active device is gone at once, while the links get a
  // second to drop.
  expect(phone.activeId()).toBeUndefined();
  phone.manager.emitDataUpdate(phone.of(ring).reading());
  await vi.advanceTimersByTimeAsync(1000);
  expect([ring, pillow].map((device) => phone.of(device).isLinked())).toEqual([false, false]);
  expect(heard).not.toHaveBeenCalled();
});

describe("switching", () => {
  it("takes over a ring that is linked since before the start, and notes both devices", async () => {
    await connect(necklace);
    phone.of(ring).linkBeforeStart();
    phone.of(ring).nights = [scriptedNight("2026-06-08")];
    await outcome(phone.manager.switchActiveDevice(ring, { isLinked: true }));
    expect(phone.calls).not.toContain(`crp-smart-ring connect ${RING_MAC}`);
    // "connected" is the necklace's; the switch then tells the new session before the change.
    expect(phone.told).toEqual(["connected", ring.adapterId, "switched"]);
    expect(await phone.manager.pullSleepData()).toMatchObject(ring);
    expect((await phone.getUserDevices()).map(({ adapterId }) => adapterId)).toEqual([
      necklace.adapterId,
      ring.adapterId,
    ]);
  });

  it("claims no link that nobody has seen, and links a device in the cloud", async () => {
    // Without `isLinked` the ring becomes active but its adapter holds no address, hence the ""
    // below.
    await outcome(phone.manager.switchActiveDevice(ring));
    expect(phone.manager.getActiveAdapter()?.getMac()).toBe("");
    await outcome(phone.manager.switchActiveDevice(bed));
    expect(phone.manager.getActiveAdapter()?.getMac()).toBe(bed.deviceId);
  });

  it("does not bring back a device that the user removed; linking it does", async () => {
    await phone.addUserDevice(ring);
    await phone.removeUserDevice(ring.adapterId, ring.deviceId);
    // Switching alone must not undo the removal; only the explicit registration below puts the
    // ring back.
    await outcome(phone.manager.switchActiveDevice(ring));
    expect(await phone.getUserDevices()).toEqual([]);
    await phone.registerConnectedDevice(ring, { explicit: true });
    expect(await phone.getUserDevices()).toHaveLength(1);
  });
});

describe("the native link", () => {
  type Device = ReturnType<typeof scriptDevice>;
  // Each script alters a ring that is linked already; the last value is the expected answer.
  it.each<[string, (device: Device) => unknown, boolean]>([
    ["is up", () => {}, true],
    ["is down", (device) => device.dropLink(), false],
    ["counts as down when its SDK never answers", (device) => Object.assign(device, { isMute: true }), false],
    [
      "counts as down when the question fails",
      (device) => Object.assign(device.link, { isLinkUp: () => Promise.reject(new Error("busy")) }),
      false,
    ],
    [
      "is not asked for when its SDK tells every loss",
      (device) => Object.assign(device.link, { tellsEveryLoss: true, isLinkUpSync: () => false }),
      false,
    ],
    [
      "is what the adapter says without a native module",
      (device) => Object.assign(device, { isInstalled: false }),
      true,
    ],
  ])("%s", async (_name, script, expected) => {
    await connect(ring);
    script(phone.of(ring));
    // Not awaited yet: a mute SDK never answers, so the time limit must run out on the fake clock
    // first.
    const answer = phone.manager.isNativeLinkReady(ring.adapterId);
    await vi.advanceTimersByTimeAsync(3000);
    expect(await answer).toBe(expected);
  });
});

describe("readings", () => {
  it("reach every listener, though one of them throws", async () => {
    const heard = vi.fn();
    phone.manager.on("dataUpdate", () => {
      throw new Error("a screen's fault");
    });
    const release = phone.manager.on("dataUpdate", heard);
    // With no active device a pull answers null, whereas a command fails.
    expect(await phone.manager.pullLastData()).toBeNull();
    await expect(phone.manager.sendControl({ capability: "vibration" })).rejects.toThrow("无设备连接");
    await connect(ring);
    await phone.manager.pullAllData();
    await phone.manager.sendControl({ capability: "vibration" });
    expect(heard).toHaveBeenCalledTimes(2);
    release();
    await phone.manager.pullLastData();
    expect(heard).toHaveBeenCalledTimes(2);
  });

  it("that nobody asked for count only within the active session", () => {
    const heard: string[] = [];
    phone.manager.on("dataUpdate", ({ deviceId }) => heard.push(deviceId));
    const push = (deviceId: string) => phone.manager.emitDataUpdate({ ...ring, deviceId, timestamp: 0 });
    push("before the first session");
    phone.setActiveSessionKey(phone.sensorDeviceKey(ring));
    // The first is the ring's address in another spelling and passes; a foreign address and an
    // empty id are dropped.
    for (const deviceId of ["a1b2c3d4e5f6", "00:00:00:00:00:02", ""]) push(deviceId);
    phone.clearActiveSessionKey();
    // A cleared session differs from one never set: now even the ring's own address is refused.
    push(RING_MAC);
    expect(heard).toEqual(["before the first session", "a1b2c3d4e5f6"]);
  });
});
