/*
 * Checks which adapters a build offers, in what order, and how the developer's lock narrows them.
 * Each test starts with openBuild, which loads the modules afresh, sets the SDK stack and the
 * stored lock, and registers scripted families. The tests then ask the registry, the flavor and
 * the lock together, since the registry applies the flavor itself but leaves the lock to its
 * callers.
 */
import { scriptDevice } from "@tests/devices";
import { describe, expect, it, vi } from "vitest";
import { crpKinds } from "@/features/nights/wearables/crp/kinds";

vi.spyOn(console, "warn").mockImplementation(() => {});

const LOCK = "@velmo_debug_device_lock";
const IN_ORDER = ["coolwear-ring", "crp-smart-ring", "snore-pillow", "radar-bio", "br-mattress", "qel-ib", "qel-ip"];

/** The app as it was built, whose features join in any order. */
async function openBuild(sdkStack?: string, lock?: string) {
  // The registry keeps its families and made adapters in module-level maps; without the reset, one
  // test's adapters would still be there in the next.
  vi.resetModules();
  const [{ phone }, { kv }, registry, flavor, debugLock] = await Promise.all([
    import("@simulator/phone"),
    import("@/platform/kv"),
    import("./registry"),
    import("./buildFlavor"),
    import("./debugLock"),
  ]);
  phone.deviceSdkStack = sdkStack;
  if (lock !== undefined) await kv.setItem(LOCK, lock);
  const supports = new Map<string, ReturnType<typeof scriptDevice>["support"]>();
  // Registered back to front, so the expected order can't simply be the order of registration.
  for (const id of [...IN_ORDER].reverse()) {
    const { support } = scriptDevice(id);
    const known = supports.get(support.family);
    // Adapters of one family are gathered into one support first: registerDeviceFamilies replaces
    // a family's former entry, so the last adapter alone would remain.
    supports.set(support.family, { ...support, adapters: { ...known?.adapters, ...support.adapters } });
  }
  registry.registerDeviceFamilies([...supports.values()]);
  return { ...registry, ...flavor, ...debugLock, kv, supports };
}

describe("the build", () => {
  // An unknown stack counts as the full build; "crp" loses the first id of IN_ORDER and keeps the
  // order of the rest.
  it.each<[string | undefined, string, string[]]>([
    [undefined, "全量", IN_ORDER],
    ["something new", "全量", IN_ORDER],
    ["crp", "CRP 分包", IN_ORDER.slice(1)],
  ])("of the stack %j is called %s and carries its adapters in their order", async (stack, label, ids) => {
    const build = await openBuild(stack);
    expect(build.getDeviceSdkStackLabel()).toBe(label);
    expect(build.getRegisteredAdapters().map(({ id }) => id)).toEqual(ids);
    expect(build.isAdapterInBuildFlavor("mqtt-iot")).toBe(true);
    expect(build.isAdapterInBuildFlavor("toaster")).toBe(label === "全量");
  });

  it("goes without an adapter that can't be made, and asks no more for it", async () => {
    const build = await openBuild();
    const make = vi.fn(() => {
      throw new Error("no radio");
    });
    // Takes the place of the scripted entry because no adapter has been asked for yet; one already
    // made would go on being returned.
    build.registerDeviceFamilies([{ ...crpKinds, adapters: { "crp-smart-ring": make } }]);
    for (let turn = 0; turn < 2; turn++) expect(build.getRegisteredAdapters()).toHaveLength(IN_ORDER.length - 1);
    // The failure is held as null, which getAdapter tells apart from undefined, so the second turn
    // doesn't call make again.
    expect(make).toHaveBeenCalledOnce();
  });
});

describe("the developer's lock", () => {
  // Nothing stored, "none" and an unknown word all leave the full list.
  it.each<[string | undefined, string, string[]]>([
    [undefined, "不锁定（全部设备）", IN_ORDER],
    ["none", "不锁定（全部设备）", IN_ORDER],
    ["toaster", "不锁定（全部设备）", IN_ORDER],
    ["radar", "仅雷达", ["radar-bio", "br-mattress"]],
  ])("stored as %j reads %s", async (stored, label, allowed) => {
    const build = await openBuild(undefined, stored);
    await build.loadDeviceDebugLock();
    expect(build.deviceDebugLockLabel(build.getDeviceDebugLockSync())).toBe(label);
    expect(build.filterAdaptersByDebugLock(build.getRegisteredAdapters()).map(({ id }) => id)).toEqual(allowed);
    expect(build.shouldSkipCrossSdkDisconnect("crp")).toBe(stored === "radar");
    expect(build.shouldSkipCrossSdkDisconnect("radar")).toBe(false);
  });

  it("holds at once, also against a load that is under way, and is stored as plain text", async () => {
    const build = await openBuild(undefined, "radar");
    // Not awaited, so that the new lock is set while the stored "radar" is still being read; the
    // load must then answer "crp".
    const loading = build.loadDeviceDebugLock();
    const setting = build.setDeviceDebugLock("crp");
    expect(await loading).toBe("crp");
    await setting;
    expect(await build.kv.getItem(LOCK)).toBe("crp");
    // Lifting the lock writes the word "none" instead of removing the key.
    await build.setDeviceDebugLock(null);
    expect(await build.kv.getItem(LOCK)).toBe("none");
  });
});
