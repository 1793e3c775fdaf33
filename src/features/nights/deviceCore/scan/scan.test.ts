/*
 * Plays scans and connects against scripted SDKs on a fake clock, to show what each SDK is told,
 * in which order and how long it takes. Before each test openPhone loads all modules anew and
 * registers the scripted devices, which write into one shared list of calls. The ownership tests
 * read that list and the time spent through watch. The scan tests move the clock themselves and
 * look at the result, the reported hits and the kept list.
 */
import { scriptDevice } from "@tests/devices";
import { beforeEach, describe, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const PILLOW_MAC = "AA:BB:CC:DD:EE:FF";
const KINDS = ["crp-smart-ring", "coolwear-ring", "healthwear-band", "radar-bio", "snore-pillow", "qel-ib"];

/** A phone with every maker's SDK, each noting what it is told to do. */
async function openPhone() {
  // The queue of ownership steps, the registry's maps and the loaded lock live in the modules; a
  // fresh load keeps one test's state out of the next.
  vi.resetModules();
  vi.useFakeTimers();
  const [registry, ownership, scan, lock, devices, { phone: hardware }] = await Promise.all([
    import("../registry"),
    import("./ownership"),
    import("./scan"),
    import("../debugLock"),
    import("@/features/nights/devices/userDevices"),
    import("@simulator/phone"),
  ]);
  hardware.deviceSdkStack = undefined;
  // Shared by all scripted devices, so that the order across different SDKs can be checked.
  const calls: string[] = [];
  const kinds = Object.fromEntries(
    KINDS.map((id) => [id, scriptDevice(id, { calls, mac: id === "snore-pillow" ? PILLOW_MAC : undefined })]),
  );
  registry.registerDeviceFamilies(Object.values(kinds).map(({ support }) => support));
  const startedAt = Date.now();
  return {
    ...ownership,
    ...scan,
    ...lock,
    ...devices,
    hardware,
    calls,
    of: (id: string) => kinds[id] as ReturnType<typeof scriptDevice>,
    /** What the SDKs were told, and how long it took. */
    async watch(step: Promise<unknown>) {
      // Stays -1 when the step hasn't ended within the minute that is played below.
      let ms = -1;
      void step.then(() => {
        ms = Date.now() - startedAt;
      });
      // The async form lets promises settle between timers, which steps need that wait, call and
      // wait again.
      await vi.advanceTimersByTimeAsync(60_000);
      // Questions about a link are left out: they change nothing on the radio.
      return [calls.filter((call) => !/isLinkUp/.test(call)).join(", "), ms];
    },
  };
}

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});

/**
 * The moves of QUIET_SCAN, in their order: each wearable family stops and drops, then the radar.
 */
const ALL_QUIET =
  "crp stop, crp drop, coolwear stop, coolwear drop, healthwear stop, healthwear drop, radar stop, radar drop";
/**
 * With a linked pillow, both the pillow and coolwear are stopped but keep their links.
 */
const PILLOW_KEPT =
  "crp stop, crp drop, coolwear stop, healthwear stop, healthwear drop, radar stop, radar drop, pillow stop";
/**
 * A function, because the tables below are built before beforeEach has opened a phone.
 */
const linkPillow = () => phone.of("snore-pillow").linkBeforeStart();

describe("before a scan the other SDKs let go", () => {
  // Each row has the adapter, the calls, the pause and, if needed, a preparation. A linked pillow
  // selects the gentler step where the kind has one: for coolwear-ring the drop becomes a stop and
  // the pause falls from 400 to 0 ms. "hide " ends in a blank because no device is saved, so the
  // list of excluded MACs is empty.
  it.each<[string, string, number, (() => void)?]>([
    ["crp-smart-ring", "crp stop, crp drop", 500],
    ["coolwear-ring", "crp stop, coolwear drop", 400],
    ["coolwear-ring", "crp stop, coolwear stop", 0, linkPillow],
    ["coolwear-bracelet", "crp stop, coolwear stop", 300],
    ["healthwear-band", "crp stop, crp drop, coolwear stop, coolwear drop", 400],
    ["radar-bio", `${ALL_QUIET}, radar hide `, 400],
    ["snore-pillow", `${ALL_QUIET}, pillow stop, pillow drop, pillow hide `, 800],
    ["snore-pillow", `${PILLOW_KEPT}, pillow hide `, 200, linkPillow],
    ["br-mattress", "", 0],
  ])("for %s: %s, %i ms", async (adapterId, told, ms, prepare) => {
    prepare?.();
    expect(await phone.watch(phone.prepareBleScanForAdapter(adapterId))).toEqual([told, ms]);
  });

  it("and do not report each other's saved devices", async () => {
    await phone.addUserDevice({ adapterId: "snore-pillow", deviceId: PILLOW_MAC });
    // Doesn't come to twelve characters when normalized, so it must be missing from the excluded
    // MACs.
    await phone.addUserDevice({ adapterId: "snore-pillow", deviceId: "short" });
    await phone.watch(phone.prepareBleScanForAdapter("radar-bio"));
    expect(phone.calls).toContain("radar hide AABBCCDDEEFF");
  });
});

describe("before a connect the other SDKs let go", () => {
  // The default is the pillow's own MAC, so a linked pillow is recognized as the device asked for
  // and gets its shorter step.
  const connect = (adapterId: string, deviceId = PILLOW_MAC) =>
    phone.watch(phone.beforeConnectForAdapter({ adapterId, deviceId }));

  // The lock on "crp" silences every "spare" move, while healthwear-band's own step still drops
  // links under its lock. A build with one SDK skips the step for radar-bio. Connecting to a
  // pillow that is already linked takes 200 ms instead of 2000.
  it.each<[string, string, number, (() => unknown)?]>([
    ["crp-smart-ring", "coolwear drop, healthwear drop, radar drop, pillow drop", 0],
    ["crp-smart-ring", "", 0, () => phone.setDeviceDebugLock("crp")],
    ["coolwear-bracelet", "crp drop, healthwear drop, radar drop, pillow drop", 0],
    [
      "healthwear-band",
      "healthwear stop, healthwear drop, crp stop, crp drop, coolwear stop, coolwear drop",
      400,
      () => phone.setDeviceDebugLock("healthwear"),
    ],
    ["radar-bio", "crp drop, coolwear drop, healthwear drop, pillow drop", 0],
    [
      "radar-bio",
      "",
      0,
      () => {
        phone.hardware.deviceSdkStack = "crp";
      },
    ],
    ["snore-pillow", `${ALL_QUIET}, pillow stop, pillow drop, pillow hide `, 2000],
    ["snore-pillow", `${PILLOW_KEPT}, pillow hide `, 200, linkPillow],
    ["qel-ib", "", 0],
  ])("to %s: %s, %i ms", async (adapterId, told, ms, prepare) => {
    // Awaited because setting the lock is asynchronous, and the step must find it in force.
    await prepare?.();
    expect(await connect(adapterId)).toEqual([told, ms]);
  });

  it("one step after another, and past an SDK that fails or never answers", async () => {
    // Never settles, so the time limit of 8000 ms has to end this call.
    phone.of("crp-smart-ring").link.disconnect = () => new Promise(() => {});
    // A refused forceDisconnect falls back to disconnect, which is why "coolwear drop" still shows
    // up below.
    phone.of("coolwear-ring").link.forceDisconnect = () => Promise.reject(new Error("busy"));
    // Not awaited: the connect is asked for while this step is running and must queue behind it.
    void phone.prepareBleScanForAdapter("crp-smart-ring");
    // The scan's step takes 8000 ms for the silent drop and 500 ms of pause; the connect's own
    // calls add no time. "crp drop" is missing because the replaced disconnect notes nothing.
    expect(await connect("crp-smart-ring")).toEqual([
      "crp stop, coolwear drop, healthwear drop, radar drop, pillow drop",
      8500,
    ]);
  });
});

describe("a scan", () => {
  const scan = (adapterIds?: string[], onFound?: () => void) => phone.startBleScan(onFound, 5000, { adapterIds });

  it("finds devices in the cloud and nearby, each once", async () => {
    phone.of("qel-ib").found = [{ deviceId: "sn-1" }];
    phone.of("crp-smart-ring").found = [{ rssi: -80 }, { rssi: -60 }, { deviceId: "", mac: "" }];
    const onFound = vi.fn();
    const found = scan([], onFound);
    // The clock is moved before the result is awaited; the other way round, the scan's pauses
    // would never end.
    await vi.advanceTimersByTimeAsync(60_000);
    expect((await found)?.map(({ deviceId, rssi }) => [deviceId, rssi])).toEqual([
      ["SN-1", undefined],
      ["A1:B2:C3:D4:E5:F6", -60],
    ]);
    // One call for the bed and two for the ring: repeated hits are passed on as they come, but the
    // one without an id is not.
    expect(onFound).toHaveBeenCalledTimes(3);
    expect(phone.getScannedDevices()).toHaveLength(2);
  });

  it("looks only for the wanted kind, and finds a radar without its module in the cloud", async () => {
    phone.of("radar-bio").isInstalled = false;
    phone.of("radar-bio").found = [{ deviceId: "246F28ABC61A" }];
    const found = scan(["radar-bio"]);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await found).toHaveLength(1);
    // Shows that no other adapter was started and that the radar was looked for once.
    expect(phone.calls.filter((call) => call.endsWith(" scan"))).toEqual(["radar-bio scan"]);
  });

  it.each<[string, () => Promise<unknown>]>([
    ["stopped", () => phone.stopBleScan()],
    ["replaced", () => scan(["snore-pillow"])],
  ])("that was %s ends at once, tells nothing more and lets no other SDK begin", async (_name, end) => {
    const onFound = vi.fn();
    const ring = phone.of("crp-smart-ring").adapter;
    // Reports and then fails 5 seconds after it begins, when the scan has long been ended; neither
    // may reach the caller.
    ring.scan = async (report) => {
      await new Promise((resolve) => setTimeout(resolve, 5000));
      report({ ...ring, adapterId: ring.id, deviceId: PILLOW_MAC, mac: PILLOW_MAC });
      throw new Error("too late");
    };
    const found = scan(["crp-smart-ring", "healthwear-band"], onFound);
    // The ring's step takes 500 ms, so at 2000 ms its scan is under way and healthwear-band is
    // still to come.
    await vi.advanceTimersByTimeAsync(2000);
    void end();
    // Awaited without moving the clock: the ended scan must answer null before the ring's own 5
    // seconds are over.
    expect(await found).toBeNull();
    // Lets the late report and the late error happen before checking that nothing came of them.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(onFound).not.toHaveBeenCalled();
    expect(phone.calls).not.toContain("healthwear-band scan");
  });

  it("that fails says so and leaves the last list", async () => {
    phone.of("crp-smart-ring").found = [{}];
    void scan(["crp-smart-ring"]);
    await vi.advanceTimersByTimeAsync(60_000);
    phone.of("healthwear-band").adapter.scan = () => Promise.reject(new Error("蓝牙未开启"));
    // The expectation is attached before the clock moves, or the rejection would come while nobody
    // handles it.
    const failing = expect(scan(["healthwear-band"])).rejects.toThrow("蓝牙未开启");
    await vi.advanceTimersByTimeAsync(60_000);
    await failing;
    // The ring found by the first scan is still listed after the second one failed.
    expect(phone.getScannedDevices()).toHaveLength(1);
  });
});
