/*
 * Checks that a device list keeps its role rules through linking, moving a role and merging the
 * lists of two phones, and that Bluetooth addresses are written in one form. The cases build small
 * lists, send them through the functions under test and mostly compare just the roles, in list
 * order. Functions that don't settle contested roles themselves are wrapped in
 * `normalizeUserDeviceList` first.
 */
import { describe, expect, it } from "vitest";
import { normalizeBleMac } from "./deviceIds";
import {
  assignRoleExclusive,
  mergeUserDeviceLists,
  normalizeUserDeviceList,
  stampNewRoles,
  upsertUserDeviceInList,
} from "./roles";
import type { DeviceRole, UserDevice } from "./types";

/**
 * A device that holds no primary role and was never connected. Cases override just what they are
 * about; the shared id "A1" does no harm, since the adapter id is part of every comparison.
 */
const device = (adapterId: string, rest: Partial<UserDevice> = {}): UserDevice => ({
  adapterId,
  deviceId: "A1",
  roles: ["secondary"],
  priority: 1,
  isPrimary: false,
  lastConnectedAt: 0,
  ...rest,
});
const rolesOf = (list: UserDevice[]) => list.map(({ roles }) => roles.join("+"));
const ring = "crp-smart-ring";

// In the last case NaN becomes 1 and -3 becomes 2, after the places in the list, so the ring keeps
// the role although -3 is the lower number.
describe("roles in a device list", () => {
  it.each<[string, UserDevice[], string[]]>([
    ["one device always has the sleep role", [device("snore-pillow")], ["primary_sleep"]],
    [
      "the lower priority number wins a contested role",
      [
        device(ring, { roles: ["primary_sleep", "primary_vitals"], priority: 2 }),
        device("healthwear-band", { roles: ["primary_sleep"] }),
      ],
      ["primary_vitals", "primary_sleep"],
    ],
    [
      "an invalid priority ranks by position",
      [
        device(ring, { roles: ["primary_sleep"], priority: Number.NaN }),
        device("radar-bio", { roles: ["primary_sleep"], priority: -3 }),
      ],
      ["primary_sleep", "secondary"],
    ],
  ])("%s", (_name, list, expected) => {
    expect(rolesOf(normalizeUserDeviceList(list))).toEqual(expected);
  });

  // Alone, the ring takes sleep and vitals. The radar then asks for vitals and presence with
  // priority 2 and loses vitals to the ring's priority 1.
  it("adds a radar beside a ring for presence only, and moves a role on request", () => {
    const first = normalizeUserDeviceList(upsertUserDeviceInList([], { adapterId: ring, deviceId: "R" }, 1));
    const both = normalizeUserDeviceList(upsertUserDeviceInList(first, { adapterId: "radar-bio", deviceId: "AA" }, 2));
    expect(rolesOf(both)).toEqual(["primary_sleep+primary_vitals", "primary_presence"]);
    const moved = assignRoleExclusive(both, { adapterId: "radar-bio", deviceId: "AA" }, "primary_vitals" as DeviceRole);
    expect(rolesOf(moved)).toEqual(["primary_sleep", "primary_vitals+primary_presence"]);
  });

  it("keeps the name that a device was given when it is linked again", () => {
    const [linked] = upsertUserDeviceInList(
      [device(ring, { alias: "妈妈的戒指" })],
      { ...device(ring), alias: "戒指" },
      1,
    );
    expect(linked).toMatchObject({ alias: "妈妈的戒指", lastConnectedAt: 1 });
  });

  // "aa:bb" and "AABB" are one radar once normalized, and at equal times the local copy stays. The
  // ring is dropped although its connection is the newest, because its key is among the removed
  // ones.
  it("merges by the newer connection and leaves out what was removed here", () => {
    const local = [device("radar-bio", { deviceId: "aa:bb", lastConnectedAt: 5, alias: "here" })];
    const remote = [
      device("radar-bio", { deviceId: "AABB", lastConnectedAt: 5, alias: "there" }),
      device(ring, { deviceId: "gone", lastConnectedAt: 9 }),
    ];
    expect(mergeUserDeviceLists(local, remote, [`${ring}:gone`]).map(({ alias }) => alias)).toEqual(["here"]);
  });

  // The other phone's choice is stamped 8, while the ring may be linked here at 20. A later link
  // must not undo the choice.
  it.each([
    ["as it was", (list: UserDevice[]) => list],
    ["linked since", (list: UserDevice[]) => upsertUserDeviceInList(list, device(ring), 20)],
    ["of a phone that knows no other", () => upsertUserDeviceInList([], device("healthwear-band"), 20)],
  ])("keeps the roles that were chosen on the other phone, with a ring %s", (_name, goOn) => {
    const both = normalizeUserDeviceList([device(ring, { lastConnectedAt: 9 }), device("radar-bio", { priority: 2 })]);
    const there = stampNewRoles(both, assignRoleExclusive(both, device("radar-bio"), "primary_sleep"), 8);
    const here = normalizeUserDeviceList(goOn(both));
    // Both phones have to reach the same result, whichever list counts as the local one.
    for (const merged of [mergeUserDeviceLists(here, there), mergeUserDeviceLists(there, here)]) {
      const [main] = merged.filter(({ roles }) => roles.includes("primary_sleep"));
      expect([main?.adapterId, main?.isPrimary]).toEqual(["radar-bio", true]);
    }
  });
});

it.each([
  ["a1b2c3d4e5f6", "A1:B2:C3:D4:E5:F6"],
  ["A1-B2-C3-D4-E5-F6", "A1:B2:C3:D4:E5:F6"],
  [" sn-42 ", "SN-42"],
  [undefined, ""],
])("writes the address %s as %s", (id, expected) => {
  expect(normalizeBleMac(id)).toBe(expected);
});
