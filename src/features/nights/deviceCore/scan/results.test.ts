/*
 * Pins down how scan hits are keyed, merged and listed. The hits are plain objects made by hit, so
 * no radio or module state is involved, and each case shows one rule of normalizing, merging or
 * sorting.
 */
import { describe, expect, it } from "vitest";
import type { ScannedDevice } from "../contract/types";
import { dedupeScannedDevices, mergeScannedDevice, scannedDeviceKey } from "./results";

/**
 * The mac is empty unless a case gives one, so the key then comes from deviceId.
 */
const hit = (adapterId: string, deviceId: string, rest: Partial<ScannedDevice> = {}): ScannedDevice => ({
  adapterId,
  deviceId,
  mac: "",
  name: adapterId,
  connectionType: adapterId.startsWith("qel") || adapterId === "br-mattress" ? "cloud" : "ble",
  ...rest,
});

// Case, blanks and separators must not make two devices of one; in the last row the mac wins over
// the id "ble-1".
it.each([
  [hit("radar-bio", "24:6f:28:ab:c6:1a"), "radar-bio:246F28ABC61A"],
  [hit("qel-ib", " sn-42 "), "qel-ib:SN-42"],
  [hit("br-mattress", "246F28ABC618"), "br-mattress:246F28ABC618"],
  [hit("snore-pillow", "a1b2c3d4e5f6"), "snore-pillow:A1:B2:C3:D4:E5:F6"],
  [hit("coolwear-ring", "ble-1", { mac: "a1-b2-c3-d4-e5-f6" }), "coolwear-ring:A1:B2:C3:D4:E5:F6"],
])("knows a found device by its key %#", (device, key) => {
  expect(scannedDeviceKey(device)).toBe(key);
});

describe("two hits of one device", () => {
  const merge = (a: Partial<ScannedDevice>, b: Partial<ScannedDevice>) =>
    mergeScannedDevice(hit("coolwear-ring", "A1", a), hit("coolwear-ring", "A1", b));

  // A trailing note is dropped in either order; "HK12" wins over the longer "Unknown device" as a
  // ring's name, while otherwise the longer name stays.
  it.each<[string, string, string]>([
    ["雷达（在线）", "雷达", "雷达"],
    ["雷达", "雷达（在线）", "雷达"],
    ["HK12", "Unknown device", "HK12"],
    ["Unknown device", "HK12", "HK12"],
    ["枕头", "枕头二号", "枕头二号"],
    [" ", "枕头", "枕头"],
    ["枕头", "", "枕头"],
  ])("named %j and %j become %j", (held, fresh, name) => {
    expect(merge({ name: held }, { name: fresh }).name).toBe(name);
  });

  it("keep the stronger signal, the higher battery and what only one of them knew", () => {
    expect(merge({ rssi: -80, battery: 35, charging: true }, { rssi: -60, battery: 0 })).toMatchObject({
      rssi: -60,
      battery: 35,
      charging: true,
    });
    // A battery known to be 0 stays 0 and doesn't turn into an unknown one.
    expect(merge({ battery: 0 }, {})).toMatchObject({ rssi: undefined, battery: 0 });
  });
});

// Ten hits give eight devices: "c1" joins "C1", and the blank id falls out. N1 has no signal yet
// precedes B2 at -50, because the adapter's rank counts before the signal.
it("lists each device once, by family, signal and name; what names no device is left out", () => {
  const found = [
    hit("snore-pillow", "A1"),
    hit("crp-smart-ring", "C1", { rssi: -80 }),
    hit("coolwear-bracelet", "B1", { rssi: -70 }),
    hit("coolwear-bracelet", "B2", { rssi: -50 }),
    hit("qel-ip", "P1"),
    hit("healthwear-band", " "),
    hit("radar-bio", "24:6F:28"),
    hit("crp-smart-ring", "c1", { rssi: -60 }),
    hit("br-mattress", "M1"),
    hit("coolwear-ring", "N1"),
  ];
  expect(dedupeScannedDevices(found).map(({ deviceId }) => deviceId)).toEqual([
    "246F28",
    "M1",
    "P1",
    "N1",
    "B2",
    "B1",
    "C1",
    "A1",
  ]);
});
