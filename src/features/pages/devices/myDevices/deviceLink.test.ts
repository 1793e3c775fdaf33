/*
 * Checks the functions that turn device ids, links and locks into what the page says. They take
 * plain values and need no rendering, only a registry that knows the adapters. Most cases are
 * tables whose first entry completes the test's name.
 */
import { scriptDevice } from "@tests/devices";
import { describe, expect, it } from "vitest";
import type { DeviceFamily } from "@/features/nights/deviceCore/contract/types";
import { registerDeviceFamilies } from "@/features/nights/deviceCore/registry";
import type { UserDevice } from "@/features/nights/devices/types";
import { resolveDeviceLink, shortDeviceId, summarizeLinks, unavailableReason } from "./deviceLink";

// Names and availability are looked up in the registry. "radar-bio" is left out on purpose below,
// to stand for a device that can't be reached.
registerDeviceFamilies([scriptDevice("crp-smart-ring").support, scriptDevice("qel-ib").support]);

const RING = { adapterId: "crp-smart-ring", deviceId: "AA:BB:CC:DD:EE:FF" };
const BED = { adapterId: "qel-ib", deviceId: "sn-1" };

// Everything but hex digits and colons is dropped, then the last 8 characters are kept, or the
// last 5 if fewer than 8 remain. "X1Y2Z3" leaves "123", and "XYZ" leaves nothing, so the whole id
// is returned.
it.each([
  ["aa:bb:cc:dd:ee:ff", "DD:EE:FF"],
  ["14639369CE28", "9369CE28"],
  ["A1B2C3", "1B2C3"],
  ["X1Y2Z3", "123"],
  ["XYZ", "XYZ"],
])("shortens %s to %s", (id, short) => expect(shortDeviceId(id)).toBe(short));

describe("the link", () => {
  // The ring counts as live by `isLinked` alone, even with `isLive` false. For the bed it is the
  // other way round: its reports decide.
  const ring = { ...RING, isLinked: true, isLive: false };
  const bed = { ...BED, isLinked: true, isLive: true };
  // Keyed in upper case while `BED` has "sn-1", so the lookup only works with a normalized id.
  const online = new Map([["SN-1", true]]);
  it.each([
    ["of the linked ring, however its address is written", { ...RING, deviceId: "aabbccddeeff" }, ring, null, "live"],
    ["of a ring whose link broke", RING, { ...ring, isLinked: false }, null, null],
    ["of another ring", { ...RING, deviceId: "AA:BB:CC:DD:EE:00" }, ring, null, null],
    ["of the bed in use by its reports", BED, bed, new Map(), "live"],
    ["of the bed in use without reports, whatever the cloud says", BED, { ...bed, isLive: false }, online, "offline"],
    ["of another bed by the cloud's word", BED, ring, online, "live"],
    ["of a bed that the cloud doesn't name", { ...BED, deviceId: "sn-2" }, ring, online, "offline"],
    ["of a bed before the cloud has answered", BED, null, null, null],
  ])("%s", (_name, device, active, states, link) => expect(resolveDeviceLink(device, active, states)).toBe(link));
});

it.each<[string, string, DeviceFamily | null, string | null]>([
  ["a device of this build", "crp-smart-ring", null, null],
  ["one that nothing here reaches", "radar-bio", null, "当前手机暂不支持这类设备，记录已保留"],
  ["one that the developer locked out", "crp-smart-ring", "radar", "开发者选项已锁定「仅雷达」"],
])("says why %s can't be opened", (_name, adapterId, lock, reason) =>
  expect(unavailableReason({ adapterId, deviceId: "1" }, lock)).toBe(reason),
);

describe("the summary names", () => {
  // The alias is also the id, so each row is a device of its own and `coming` can be matched by
  // "戒指".
  const row = (alias: string, link: "live" | "offline" | null) => ({
    device: { ...RING, deviceId: alias, alias } as UserDevice,
    link,
  });
  // Passed even where the ring is already live, to show that a live link outranks a pending one.
  // In the last case it matches no row and must not be named.
  const coming = { ...RING, deviceId: "戒指" };
  it.each([
    ["the linked device first", [row("床垫", "offline"), row("戒指", "live")], coming, "戒指 已连接"],
    ["the one that is coming back", [row("床垫", "offline"), row("戒指", null)], coming, "正在连接 戒指…"],
    ["a bed that isn't heard", [row("戒指", null), row("床垫", "offline")], null, "床垫 已离线"],
    ["nobody, and no device of somebody else", [row("手环", null)], coming, "当前未连接"],
  ])("%s", (_name, rows, awaited, text) => expect(summarizeLinks(rows, awaited).text).toBe(text));
});
