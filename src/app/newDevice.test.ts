import { readdirSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { scriptDevice, scriptedNight } from "@tests/devices";
import { RING, wake } from "@tests/kits/devicePhone";
import { openPhone, pass } from "@tests/kits/deviceSheet";
import { expect, it, vi } from "vitest";
import { type DeviceFamilyRecord, getKinds, registerDeviceKinds } from "@/features/nights/devices/deviceKinds";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const FAMILY_FOLDERS = /^features\/nights\/(wearables|beds|radar)\//;
/** What stored nights say of one device alone. */
const MAY_NAME_A_DEVICE = [
  // The smart ring's curves.
  "features/nights/sleep/ingest/crpSeries.ts",
  // Summaries from the time when there was one ring.
  "features/nights/sleep/ingest/nights.ts",
  // The bed's pillow, which feels how its own sleeper moves.
  "features/nights/sleep/ingest/sensorEpoch.ts",
  // A sleep that the first necklaces made up.
  "features/nights/sleep/observationStore.ts",
];

it("names no device outside its family's folder", () => {
  const root = fileURLToPath(new URL("../", import.meta.url));
  const names = new RegExp(
    `"(${getKinds()
      .map(({ adapterId }) => adapterId)
      .join("|")})"`,
  );
  const found = readdirSync(root, { recursive: true, encoding: "utf8" })
    .filter((path) => /(?<!\.test)\.tsx?$/.test(path) && !FAMILY_FOLDERS.test(path))
    .filter((path) => names.test(readFileSync(root + path, "utf8")));
  expect(found.sort()).toEqual(MAY_NAME_A_DEVICE);
});

const ANKLET = { adapterId: "sole-anklet", deviceId: "E0:00:00:00:00:01" };
/** All that the folder of a new family would hold beside its adapter. */
const soleKinds: DeviceFamilyRecord = {
  family: "sole",
  lockLabel: "仅脚环",
  kinds: {
    [ANKLET.adapterId]: {
      name: "Velmo脚环",
      noun: "脚环",
      sort: "worn",
      icon: "bracelet",
      order: { listed: 5, scanned: 5 },
      memory: "all",
      radio: { connect: { moves: [["others", "spare"]], waitMs: 0 } },
      pairing: { way: "nearby" },
    },
  },
};

it("takes in a new kind of device by its record and adapter alone", async () => {
  registerDeviceKinds(soleKinds);
  const phone = await openPhone();
  const anklet = scriptDevice(ANKLET.adapterId, { mac: ANKLET.deviceId, calls: phone.ring.calls });
  phone.registerDeviceFamilies([anklet.support]);
  const [{ pairingTypes }, { iconOfAdapter }, { wornKindsIn }, { getDeviceDebugLockOptions }, { Bracelet }] =
    await Promise.all([
      import("@/features/pages/devices/pairing/pairingKinds"),
      import("@/features/nights/deviceKit/deviceIcon"),
      import("@/features/talk/agent/devices/deviceRequests"),
      import("@/features/nights/deviceCore/debugLock"),
      import("@/features/nights/deviceKit/deviceDrawings"),
    ]);
  expect(pairingTypes().find(({ adapterId }) => adapterId === ANKLET.adapterId)).toMatchObject({
    isWorn: true,
    caption: "靠近手机通电",
    bluetooth: { nothing: "点击「开始扫描」搜索附近脚环" },
  });
  expect(iconOfAdapter(ANKLET.adapterId)).toBe(Bracelet);
  expect(wornKindsIn("用脚环测一下心率")).toEqual([ANKLET.adapterId]);
  expect(getDeviceDebugLockOptions()).toContainEqual({ id: "sole", label: "仅脚环" });

  // The anklet is found, and the ring lets go of the radio for it, as it does for the ring.
  await phone.open(RING);
  anklet.found = [{}];
  await phone.openWizard();
  void phone.actions.startPairingScan(ANKLET.adapterId);
  await pass(30_000);
  const [found] = phone.sheet().devices.filter(({ adapterId }) => adapterId === ANKLET.adapterId);
  expect(found).toBeDefined();
  anklet.nights = [scriptedNight("2026-06-08")];
  void phone.actions.connectScannedDevice(found as NonNullable<typeof found>);
  await pass(20_000);
  expect([phone.page(), phone.ring.isLinked(), anklet.isLinked()]).toEqual(["ready", false, true]);
  expect((await phone.getUserDevices()).map(({ adapterId, roles }) => [adapterId, ...roles])).toContainEqual([
    ANKLET.adapterId,
    "secondary",
  ]);

  // In the morning the anklet is asked for its night, and a lost link is told by its name.
  wake("2026-06-09T07:30");
  anklet.nights = [scriptedNight("2026-06-09", 431)];
  const { maybeMorningSleepSync } = await import("@/features/nights/deviceCore/nights/morningSync");
  void maybeMorningSleepSync();
  await pass(10_000);
  expect(phone.minutes()).toMatchObject({ "2026-06-09": 431 });
  phone.news();
  anklet.dropLink();
  await pass(60_000);
  expect(phone.news()).toContain("脚环连接已断开");
});
