/*
 * Tests the way from a bed's raw messages to what is shown: first the views of single kinds and
 * the wording of schedules, then `parseQelSnapshot`, which joins state, night and set-up. Rates
 * held for a mattress outlive a single call, so they are cleared before each test. Row counts are
 * checked too, so a row added to a table has to be counted here as well.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { HOUR_MS } from "@/core/time";
import { formatAdaptive, formatIbRegular, ibView, ipView } from "./payloadViews";
import { parseQelSnapshot } from "./snapshot";
import type { QelViewField } from "./viewFields";
import { forgetHeldVitals } from "./vitalHold";

// Several tests use the same serial numbers. Without this a rate held in one of them could show up
// in the next.
beforeEach(forgetHeldVitals);

const params = (properties: object) => ({ params: properties });
/**
 * A key without a row gives undefined and not the dash, so a misspelled key can't pass for a value
 * that wasn't told.
 */
const textOf = (fields: QelViewField[], ...keys: string[]) =>
  keys.map((key) => fields.find((field) => field.key === key)?.value);

describe("the pillow", () => {
  // A number in a text and NaN both count as not told, and so does a schedule that isn't a list.
  it("shows a dash for all that it didn't tell, or told in another form", () => {
    const { fields } = ipView({ heart: "72", breathing: Number.NaN, TimeRange: 1, regularTime: {} });
    expect([fields.length, new Set(fields.map(({ value }) => value))]).toEqual([26, new Set(["--"])]);
  });

  it.each([
    [{ workMode: 4 }, "workMode", "早安唤醒"],
    [{ workMode: 7 }, "workMode", "7"],
    [{ workMode: 1.5 }, "workMode", "1.5"],
    [{ TimeRange: [1, 22, 0, 7] }, "TimeRange", "22:00–--"],
    [{ TimeRange: [0, 22, 0, 7, 0] }, "TimeRange", "关"],
    [{ regularTime: [0, 0, 0, 0, 0, 0, 0, 6, 5, 1] }, "regularTime", "06:05"],
    [{ regularTime: [] }, "regularTime", "关"],
  ])("says of %j under %s: %s", (status, key, text) => {
    expect(textOf(ipView(status).fields, key)).toEqual([text]);
  });
});

it("words the schedules of a mattress", () => {
  const days = [0, 1, 0, 1, 0, 1, 0, 7, 30];
  // In turn: switched on, switched off, without the switch at place 9, on but with no day marked,
  // and no list at all.
  const lists = [[...days, 1], [...days, 0], days, [0, 0, 0, 0, 0, 0, 0, 7, 30, 1], "07:30"];
  expect(lists.map(formatIbRegular)).toEqual(["07:30 周一三五", "关", "--", "07:30", "--"]);
  const sides = [{ status: 1, startH: 22, startM: 30, endH: 6, endM: 0 }, { status: 0 }];
  expect([0, 1, 2].map((side) => formatAdaptive(sides, side))).toEqual(["22:30–06:00", "关", "--"]);
});

describe("the rates of a mattress", () => {
  /** Heart and breath of the left side, as they are shown. */
  const show = (sn: string, heart: number, person = 1) => {
    // Only the left side changes between calls. For `person`, 1 means somebody lies there and 2
    // nobody.
    const { numbers, fields } = ibView({ HR: [heart, 15, 0, 70, 16, 0], airbagsPerson: [person, 2] }, true, sn);
    expect(textOf(fields, "heartL")).toEqual([numbers.heartL === undefined ? "--" : String(numbers.heartL)]);
    return numbers.heartL;
  };

  it("outlast its gaps while somebody lies there, and no longer", () => {
    // The second call shows the held 62 in place of 0. B1 has nothing held and shows none, and its
    // call leaves what is held for A1 alone.
    expect([show("A1", 62), show("A1", 0), show("B1", 0), show("A1", 0)]).toEqual([62, 62, undefined, 62]);
    // An empty side hides even a measured 62 and drops what was held, so the 0 that follows finds
    // nothing although somebody is back.
    expect([show("A1", 62, 2), show("A1", 0)]).toEqual([undefined, undefined]);
    // In the evening the phone last saw the bed in the morning.
    expect(show("A1", 62)).toBe(62);
    // Without fake timers this moves just the date, which is enough for a held rate to grow too
    // old.
    vi.setSystemTime(Date.now() + 15 * HOUR_MS);
    expect(show("A1", 0)).toBeUndefined();
    vi.useRealTimers();
  });

  it("are shown as they came where it isn't known whose they are", () => {
    // With no serial number there is nothing to hold a rate under: the 0 stays, and so does a rate
    // on an empty side.
    expect([show("", 62), show("", 0, 2)]).toEqual([62, 0]);
  });
});

describe("a snapshot", () => {
  it("of nothing knows nothing", () => {
    // An empty product key and an empty message still give a full set of rows, those of the
    // pillow.
    const snapshot = parseQelSnapshot("", {});
    const all = [snapshot.fields, snapshot.sleepFields, snapshot.configFields];
    expect(all.map(({ length }) => length)).toEqual([26, 7, 13]);
    expect(new Set(all.flat().map(({ value }) => value))).toEqual(new Set(["--"]));
    expect(snapshot).toMatchObject({ productKey: "qel_ip", hasReport: false, isLive: false, hasConfig: false });
  });

  it.each([
    ["qel_iswb", { heartData: [] }, [19, 10, 12]],
    ["qel_ib", { HR: [] }, [34, 8, 15]],
    ["qel_ib", { airbagsPressure: [] }, [34, 8, 15]],
    ["qel_ip", { deviceStatus: {} }, [26, 7, 13]],
  ])("finds a %s by %j", (productKey, state, rows) => {
    // The product key given is none of the three, so the kind has to be told by the properties of
    // the state, even when their lists are empty.
    const { fields, sleepFields, configFields, ...snapshot } = parseQelSnapshot("velmo_mvp", { raw: params(state) });
    expect(snapshot.productKey).toBe(productKey);
    expect([fields, sleepFields, configFields].map(({ length }) => length)).toEqual(rows);
  });

  it.each<[string, object, object, object]>([
    // What was measured just now goes first, also when it is nothing.
    ["qel_ip", { deviceStatus: { heart: 0 } }, { SleepReportNew: { heartRate: 60 } }, { heartRate: 0 }],
    ["qel_ip", { deviceStatus: {} }, { SleepReportNew: { heartRate: 60 } }, { heartRate: 60, inBed: undefined }],
    ["qel_ib", { HR: [0, 0, 0, 70, 16, 0], airbagsPerson: [2, 1] }, {}, { heartRate: 70, breathRate: 16, inBed: true }],
    ["qel_ib", { HR: [65, 15, 0, 0, 0, 0], airbagsPerson: [2, 2] }, {}, { heartRate: 65, inBed: false }],
    ["qel_ib", { HR: [0, 0, 0, 0, 0, 0], airbagsPerson: [0, 2] }, {}, { heartRate: undefined, inBed: false }],
    [
      "qel_iswb",
      { pressureLeft: 1 },
      { ISWBSleepReport: [1, 0, 14, 57, 0, 0, 0, 0, 0, 0] },
      { heartRate: 57, breathRate: 14 },
    ],
  ])("of a %s that told %j and %j", (productKey, state, night, expected) => {
    // The present time makes the state count as live, which the expected rates and presence rest
    // on. In the mattress cases a left heart rate of 0 gives way to the right side's 70, and one
    // occupied side is enough for `inBed`.
    const message = { raw: params(state), sleepRaw: params(night), receivedAt: Date.now() };
    expect(parseQelSnapshot(productKey, message, " a1b2c3 ")).toMatchObject(expected);
  });

  it("knows nobody in a bed that has fallen silent", () => {
    const raw = params({ HR: [60, 15], airbagsPerson: [1, 1] });
    // One second past the two minutes. Presence is no longer claimed for the bed as a whole, while
    // the row of the left side still shows the last code told.
    const { isLive, inBed, fields } = parseQelSnapshot("qel_ib", { raw, receivedAt: Date.now() - 121_000 });
    expect([isLive, inBed, ...textOf(fields, "person", "personL")]).toEqual([false, undefined, "--", "有人"]);
  });

  it("words the night and the set-up", () => {
    const report = { person: 1, heartRate: 58, snoreStatus: 3, db: 52 };
    const made = { firmwareVer: "1.2.3", characteristic: { bleName: " VQ-ip ", typeDouble: 1, typeWhole: 3 } };
    const old = params({ firmwareVer: "1.0.0" });
    // The firmware in the newest message wins over the older one in `configRaw`. With no state and
    // no time given, the bed is neither reported nor live, though night and set-up are still
    // worded.
    const { sleepFields, configFields, ...snapshot } = parseQelSnapshot("qel_ip", {
      raw: params(made),
      sleepRaw: params({ SleepReportNew: report }),
      configRaw: old,
    });
    expect(textOf(sleepFields, "sleepPerson", "sleepHeart", "sleepSnoreCount", "sleepDb", "moving")).toEqual([
      ...["在枕", "58", "有", "52"],
      "--",
    ]);
    // A code with a word is shown as that word, here `typeDouble` 1, and one without, here
    // `typeWhole` 3, as the bare number. The name is trimmed.
    expect(textOf(configFields, "cfgFirmware", "bleName", "typeDouble", "typeWhole")).toEqual([
      ...["1.2.3", "VQ-ip", "单人"],
      "3",
    ]);
    expect(snapshot).toMatchObject({ hasReport: false, isLive: false, hasConfig: true, firmwareVer: "1.2.3" });
  });
});
