/*
 * Tests how beds from several sources are merged, bound and cached, with `iotApi` mocked. `cloud`
 * sets what the mock answers and records what it was asked. The modules are loaded anew for each
 * test, since `hardware` keeps its listing and the numbers it has tried at module level.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { IotDevice } from "./iotApi";

/**
 * Hoisted because `vi.mock` moves above the imports and its functions use this object. Null
 * devices make the fetch fail.
 */
const cloud = vi.hoisted(() => ({ devices: [] as IotDevice[] | null, asked: 0, bound: [] as string[] }));
vi.mock("./iotApi", () => ({
  async fetchMyIotDevices() {
    cloud.asked += 1;
    if (!cloud.devices) throw new Error("iot_devices_unavailable");
    return cloud.devices;
  },
  async bindIotDevice(sn: string, { productKey, alias }: { productKey: string; alias: string }) {
    cloud.bound.push(`${sn} ${productKey} ${alias}`);
    // Each binding is refused, which shows that a refusal isn't tried again.
    return { ok: false };
  },
}));

let hardware: typeof import("./hardware");
let devices: typeof import("@/features/nights/devices/userDevices");
beforeEach(async () => {
  vi.useFakeTimers();
  // Must precede the imports: both then come from the same fresh registry and share one list of
  // user devices.
  vi.resetModules();
  Object.assign(cloud, { devices: [], asked: 0, bound: [] });
  [hardware, devices] = await Promise.all([import("./hardware"), import("@/features/nights/devices/userDevices")]);
});

it("lists each device once, the mattress first, under the user's name for it", () => {
  // Case and spaces don't make a new device, and an alias beats the catalog name. IB-0002 ends as
  // `qel_ib`, which ranks before `qel_iswb`; the unknown product and the empty number are dropped.
  const list = hardware.mergeQelHardwareCandidates([
    { sn: "ip-0001", productKey: "qel_ip" },
    { sn: " IP-0001 ", productKey: "qel_ip", alias: "妈妈的枕头" },
    { sn: "IB-0002", productKey: "qel_iswb" },
    { sn: "ib-0002", productKey: "qel_ib" },
    { sn: "XX-0003", productKey: "velmo_mvp" },
    { sn: "", productKey: "qel_ip" },
  ]);
  expect(list).toEqual([
    { sn: "IB-0002", productKey: "qel_ib", deviceName: "Velmo智能床垫" },
    { sn: "IP-0001", productKey: "qel_ip", deviceName: "妈妈的枕头" },
  ]);
});

it("binds what the account lacks once, and asks again only after a minute or a change of the user's devices", async () => {
  const list = async () => (await hardware.listQelHardwareCandidates()).map(({ sn }) => sn);
  await devices.addUserDevice({ adapterId: "qel-ip", deviceId: "IP-0001" });
  cloud.devices = null;
  // The saved bed is listed without the cloud, but not bound: nobody knows yet whether the account
  // lacks it.
  expect([await list(), cloud.bound]).toEqual([["IP-0001"], []]);
  cloud.devices = [{ sn: "IP-0009", productKey: "qel_ip" }];
  // Just past the minute for which a listing stays fresh. The next call asks the cloud, the one
  // after it doesn't, hence two requests in all.
  await vi.advanceTimersByTimeAsync(61_000);
  expect([await list(), await list(), cloud.asked]).toEqual([["IP-0001", "IP-0009"], ["IP-0001", "IP-0009"], 2]);
  // A changed device list outdates the listing at once. Only IB-0002 is bound now, as IP-0001 was
  // already tried.
  await devices.addUserDevice({ adapterId: "qel-ib", deviceId: "IB-0002" });
  expect(await list()).toEqual(["IB-0002", "IP-0001", "IP-0009"]);
  expect(cloud.bound).toEqual(["IP-0001 qel_ip Velmo智能枕", "IB-0002 qel_ib Velmo智能床垫"]);
});
