/*
 * Checks the protocol from both sides: the parsers with written-out payloads, the encoders against
 * exact bytes, and the receiver with streams that are cut, joined, numbered or damaged. The
 * receiver tests share FRAMES, whose undamaged reading, whole, is checked against fixed values and
 * then serves as the expected result for the other ways of delivery. Names, levels and the
 * estimate of sleep are tested at their limits. The timers are fake, so waiting takes no real
 * time.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { isCoolWearRingName } from "@/features/nights/devices/deviceIds";
import { isCoolWearBraceletMac, isCoolWearBraceletName, isCoolWearK6BandName, resolveBraceletName } from "../names";
import { estimateSleepMinutesFromStages } from "../sleepStages";
import { parseAdvertisV02 } from "./advertisement";
import { BRACELET_FORMATS, encodeBraceletCmd } from "./bracelet";
import { CMD, parseAnxiety, parseFatigue } from "./constants";
import { buildFrames, joinBytes } from "./frames";
import { parseRingResponse, type RingAnswer, tryParseLenientNotify } from "./parsers";
import { createReceiver } from "./receiver";

/**
 * Picks out pairs of hex digits and skips the spaces between them; an empty text gives no bytes.
 */
const bytes = (hex: string) => Uint8Array.from(hex.match(/[0-9a-f]{2}/gi) ?? [], (pair) => Number.parseInt(pair, 16));
const hex = (told: Uint8Array) =>
  Array.from(told, (byte) => byte.toString(16).padStart(2, "0").toUpperCase()).join(" ");
/**
 * Keeps warnings out of the test output, and lets the test of gaps look at the last one.
 */
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});

it("tells the devices by their names and addresses", () => {
  const names = [" hk3 ", "XHK3", "BK06", "OM_P1A_12AB34", "Spring", "酷Wear"];
  // Spaces around the name and small letters don't matter, but a letter in front of HK3 does.
  expect(names.map(isCoolWearRingName)).toEqual([true, false, true, false, true, true]);
  expect(names.map(isCoolWearK6BandName)).toEqual([false, false, true, false, false, false]);
  expect(names.map(isCoolWearBraceletName)).toEqual([false, false, false, true, false, false]);
  const macs = ["E1:00:12:34:56:78", "e10012345678", "E1001234567", "0E1001234567"];
  // Colons are optional. The third address is one digit short; the fourth has twelve digits but
  // doesn't begin with E1.
  expect(macs.map(isCoolWearBraceletMac)).toEqual([true, true, false, false]);
  // A usable name is only trimmed. For an empty or foreign one the name is made from the last six
  // digits of the address.
  expect([" OM_P1A_12AB34 ", "", "Mi Band"].map((name) => resolveBraceletName(name, "e1:00:12:34:56:78"))).toEqual([
    "OM_P1A_12AB34",
    "OM_P1A_345678",
    "OM_P1A_345678",
  ]);
  // Neither the name nor the address fits a bracelet, so there is no name to give.
  expect(resolveBraceletName("Mi Band", "C0:00:12:34:56:78")).toBeUndefined();
});

it("words what the indices say", () => {
  // The values lie on both sides of each limit: 360 is still light and 361 medium, 420 still
  // medium and 421 strong.
  expect([0, 300, 360, 361, 420, 421, 65_535].map((index) => parseFatigue(index).level)).toEqual([
    "不疲劳",
    "轻度疲劳",
    "轻度疲劳",
    "中度疲劳",
    "中度疲劳",
    "重度疲劳",
    "无效",
  ]);
  expect([299, 700, 701, 1000, 1001].map((index) => parseAnxiety(index).level)).toEqual([
    "不焦虑",
    "轻度焦虑",
    "中度焦虑",
    "中度焦虑",
    "重度焦虑",
  ]);
  // An index of 0 is a real value and must not be mistaken for a missing one.
  expect([parseFatigue(0).value, parseFatigue(65_535).value]).toEqual([0, undefined]);
});

const NO_LEVELS = { fatigue: undefined, fatigueLevel: "无效", anxiety: undefined, anxietyLevel: "无效" };
/**
 * Stands in the payloads below as 10 20 30 40, lowest byte first.
 */
const AT = 0x40302010;

// Each row holds a name, a command, its payload in hex and the expected data; undefined means that
// no answer may come out.
it.each<[name: string, cmd: number, payload: string, data: unknown]>([
  [
    "device information",
    CMD.GET_DEVICE_INFO,
    "80 01 02 03 00 01 0C E1 00 12 34 56 78",
    { batteryLevel: 0, isCharging: true, hardVersion: "1.2", softVersion: "3.0.1.12", mac: "E1:00:12:34:56:78" },
  ],
  ["… cut short", CMD.GET_DEVICE_INFO, "80 01 02 03 00 01 0C E1 00 12 34 56", undefined],
  [
    "a snapshot",
    CMD.SYNC_HEALTH,
    "10 20 30 40 48 FF 38 FF",
    { timestamp: AT, heartrate: 72, spo2: 255, temperature: -20 },
  ],
  ["an empty snapshot", CMD.SYNC_HEALTH, "00 00 00 00 00 00 00 00 48", undefined],
  [
    "a measurement behind a time",
    CMD.SYNC_MEASURE,
    "10 20 30 40 48 61 36 01 E9 03",
    { heartrate: 72, spo2: 97, fatigue: 310, fatigueLevel: "轻度疲劳", anxiety: 1001, anxietyLevel: "重度焦虑" },
  ],
  [
    "… at the beginning",
    CMD.SYNC_MEASURE,
    "48 FF FF FF 00 00 00 00 00 00",
    { heartrate: 72, spo2: 255, ...NO_LEVELS, anxiety: 0, anxietyLevel: "不焦虑" },
  ],
  ["a pulse alone", CMD.SYNC_MEASURE, "48 FF FF FF FF FF", { heartrate: 72, spo2: 255, ...NO_LEVELS }],
  ["a measurement of nobody", CMD.SYNC_MEASURE, "FF FF FF FF FF FF", undefined],
  [
    "the summary",
    CMD.SYNC_LAST_DATA,
    "CC 02 40 1F 00 00 FF 61 6C 01 0C 00 58 00 FF 00 61 00 FF FF FF FF",
    {
      batteryLevel: 76,
      isCharging: true,
      isWorn: false,
      step: 8000,
      heartRate: undefined,
      spo2: 97,
      temperature: 36.4,
      sleepAwakeMinutes: 12,
      sleepDeepMinutes: 88,
      sleepLightMinutes: 255,
      sleepRemMinutes: 97,
      sleepTotalMinutes: 452,
      ...NO_LEVELS,
    },
  ],
  [
    "fewer records than promised",
    CMD.SYNC_AUTO_HEARTRATE,
    "03 10 20 30 40 48 10 20 30 40 49",
    [
      { timestamp: AT, heartrate: 72 },
      { timestamp: AT, heartrate: 73 },
    ],
  ],
  ["more bytes than records", CMD.SYNC_AUTO_HRV, "00 10 20 30 40 48", []],
  ["temperatures", CMD.SYNC_AUTO_TEMP, "01 10 20 30 40 6C 01", [{ timestamp: AT, temperature: 36.4 }]],
  ["stages, whose time comes last", CMD.SYNC_SLEEP_MONITOR, "01 02 10 20 30 40", [{ status: 2, timestamp: AT }]],
  ["steps", CMD.SYNC_STEP, "01 10 20 30 40 40 1F 00 00", [{ timestamp: AT, step: 8000 }]],
  ["a heartbeat", CMD.SYNC_HEARTBEAT, "E4", { batteryLevel: 100, isCharging: true }],
  ["a command without an answer", CMD.SYNC_USER_INFO, "01", undefined],
])("reads %s", (_name, cmd, payload, data) => {
  // An expected undefined stays undefined, while an empty list is truthy and so asks for an answer
  // with no records.
  expect(parseRingResponse(cmd, bytes(payload))).toEqual(data && { cmd, data });
});

it("estimates a night by its stages, whose times are seconds or milliseconds", () => {
  // The first night spans 630 seconds although its times are out of order: 10.5 minutes, rounded
  // to 11. The second spans exactly four hours, 240 minutes. One second more breaks the span, and
  // the result is 1, as for a single stage. The fifth is in milliseconds and lasts 30 minutes.
  const nights = [[1000, 1630, 1600], [1000, 15_400], [1000, 15_401], [1000], [1.7e12, 1.7e12 + 1_800_000], []];
  const stages = nights.map((times) => times.map((timestamp) => ({ timestamp, status: 1 })));
  expect(stages.map(estimateSleepMinutesFromStages)).toEqual([11, 240, 1, 1, 30, undefined]);
});

it("reads an advertisement", () => {
  const told = { deviceType: 2, protocolVersion: 1, batteryLevel: 100, isCharging: true, mac: "E1:00:12:34:56:78" };
  // Nine bytes are needed and the two behind them are ignored; the next case has eight. E4 holds
  // the charging bit and 100 percent.
  expect(parseAdvertisV02(bytes("02 01 E4 E1 00 12 34 56 78 00 00"))).toEqual(told);
  expect(parseAdvertisV02(bytes("02 01 E4 E1 00 12 34 56"))).toBeUndefined();
});

it("writes a command in as many frames as the link needs", () => {
  const frames = (cmd: number, payload: number[], mtuSize = 244) =>
    buildFrames(cmd, Uint8Array.from(payload), mtuSize).map(hex);
  // The checksum leaves out the leading device type: the other bytes add up to 4, whose complement
  // is FB.
  expect(frames(CMD.GET_DEVICE_INFO, [])).toEqual(["00 01 01 00 00 00 00 00 00 00 01 01 FB"]);
  expect(frames(CMD.SYNC_LAST_DATA, [])).toEqual(["00 01 01 00 00 00 00 00 00 00 01 70 8C"]);
  expect(frames(CMD.SYNC_ASSIST_SWITCH, [1])).toEqual(["00 01 01 00 00 00 00 00 00 00 02 20 01 DA"]);
  // Writes of 20 bytes leave 7 for the payload after the 13 that a frame adds, so 8 bytes need two
  // frames. Both state the sum of 2, and their places are 0 and 1.
  expect(frames(CMD.SYNC_USER_INFO, [1, 2, 3, 4, 5, 6, 7, 8], 20)).toEqual([
    "00 01 02 00 00 00 00 00 00 00 08 02 01 02 03 04 05 06 07 D6",
    "00 01 02 00 00 00 01 00 00 00 02 02 08 EF",
  ]);
  // However large the write, a frame carries at most 254 payload bytes: 300 are split into 254 and
  // 46, which with 13 more each makes 267 and 59.
  expect(buildFrames(1, new Uint8Array(300), 514).map(({ length }) => length)).toEqual([267, 59]);
});

/**
 * The second and third frames are one message about sleep stages, which is why six frames bring
 * five answers. Tests below pick frames by their place, so the order matters.
 */
const FRAMES = [
  "00 01 01 00 00 00 00 00 00 00 0E 01 E4 01 02 03 00 01 0C E1 00 12 34 56 78 02",
  "00 01 02 00 00 00 00 00 00 00 07 15 02 01 10 20 30 40 3D",
  "00 01 02 00 00 00 01 00 00 00 06 15 02 74 20 30 40 DA",
  "00 01 01 00 00 00 00 00 00 00 09 41 10 14 26 6A 48 61 6C 01 E9",
  "00 01 01 00 00 00 00 00 00 00 17 70 4C 01 40 1F 00 00 48 61 6C 01 0C 00 58 00 FF 00 61 00 36 01 BC 02 FB",
  "00 01 01 00 00 00 00 00 00 00 02 69 4C 46",
].map(bytes);
const ANSWERS = [CMD.GET_DEVICE_INFO, CMD.SYNC_SLEEP_MONITOR, CMD.SYNC_HEALTH, CMD.SYNC_LAST_DATA, CMD.SYNC_HEARTBEAT];

/**
 * Uses a new receiver for each call, so no leftover bytes pass from one case to the next.
 */
function hear(notifications: readonly Uint8Array[], isLenient = false): RingAnswer[] {
  const heard: RingAnswer[] = [];
  const receiver = createReceiver({ isLenient, onAnswer: (answer) => heard.push(answer) });
  for (const notification of notifications) receiver.receive(notification);
  return heard;
}
/**
 * Cuts the bytes into pieces of the given size; the last may be shorter.
 */
const cut = (stream: Uint8Array, size: number, from = 0): Uint8Array[] =>
  from < stream.length ? [stream.subarray(from, from + size), ...cut(stream, size, from + size)] : [];

// Time then moves only when a test advances it, so leftover bytes can't expire in the middle of a
// case.
beforeEach(() => void vi.useFakeTimers());

/**
 * Computed while the tests are being collected. The next test checks it before others rely on it.
 */
const whole = hear(FRAMES);

it("understands frames wherever they are split and joined", () => {
  expect(whole.map(({ cmd }) => cmd)).toEqual(ANSWERS);
  // The two records come from different frames, so this also proves that the payloads were joined
  // in order.
  expect(whole[1]?.data).toEqual([
    { status: 1, timestamp: AT },
    { status: 2, timestamp: 0x40302074 },
  ]);
  const stream = joinBytes(...FRAMES);
  // First the stream is cut into equal pieces of each size, from single bytes up to the whole at
  // once; then it is cut in two at each possible place.
  for (let size = 1; size <= stream.length; size += 1) expect(hear(cut(stream, size)), `every ${size}`).toEqual(whole);
  for (let at = 1; at < stream.length; at += 1) {
    expect(hear([stream.subarray(0, at), stream.subarray(at)]), `at ${at}`).toEqual(whole);
  }
});

it("understands parts that the device has numbered, without the device type", () => {
  for (const [place, frame] of FRAMES.entries()) {
    for (let size = 1; size < frame.length; size += 1) {
      // The device type is dropped and each part gets its number in front, counting from 0.
      const parts = cut(frame.subarray(1), size).map((part, number) => joinBytes([number], part));
      // Part numbers from 16 on are not accepted, so such small cuts can't be put together.
      if (parts.length > 16) continue;
      // The earlier frames are heard first, because the second half of the sleep message means
      // nothing without the first.
      const before = FRAMES.slice(0, place);
      expect(hear([...before, ...parts]), `frame ${place} by ${size}`).toEqual(hear([...before, frame]));
    }
  }
});

it("drops a frame with any wrong byte, and hears the next one", () => {
  const [info, , , , , heartbeat] = FRAMES as [Uint8Array, ...Uint8Array[]];
  // Starts at 1 because the checksum doesn't cover the device type; a change there would go
  // unnoticed.
  for (let at = 1; at < info.length; at += 1) {
    // Flipping these two bits shifts the sum by 28 or 36 either way, so the checksum can't match
    // by chance. The method with returns a copy and leaves FRAMES as it was.
    const broken = info.with(at, (info[at] as number) ^ 0x24);
    expect(hear([broken]), `byte ${at}`).toEqual([]);
    // The damaged frame must not swallow the intact one behind it, even where the wrong byte is
    // the length.
    expect(hear([broken, heartbeat as Uint8Array]), `byte ${at}`).toEqual(whole.slice(-1));
  }
});

it("knows the devices' own ways with a frame", () => {
  const told = whole.slice(-1);
  // The same heartbeat in three shapes. Its checksum is 46 without the device type; counting a
  // device type of 5 too lowers it to 41, and an extra byte 07 behind the payload makes it 3F.
  const ways = [
    ["without its device type", "01 01 00 00 00 00 00 00 00 02 69 4C 46"],
    ["with a checksum over the device type too", "05 01 01 00 00 00 00 00 00 00 02 69 4C 41"],
    ["with bytes behind the payload", "00 01 01 00 00 00 00 00 00 00 02 69 4C 07 3F"],
  ];
  for (const [name, frame] of ways) expect(hear([bytes(frame as string)]), name).toEqual(told);
});

it("begins a message anew at its first frame, and drops one with a gap", () => {
  const [first, second] = FRAMES.slice(1, 3) as [Uint8Array, Uint8Array];
  // The repeated first frame replaces the one already held, so the stages come out once and not
  // doubled.
  expect(hear([first, first, second])).toEqual(whole.slice(1, 2));
  // A message can't begin with its second frame, and the first frame that follows is left waiting
  // for its successor.
  expect(hear([second, first])).toEqual([]);
  expect(warn.mock.lastCall).toContain("packet seq mismatch, discarding");
});

it("waits half a second for the rest of a frame", () => {
  const [info] = FRAMES as [Uint8Array];
  // The pauses lie on either side of the limit. The frame has 26 bytes, cut after 20: after 400 ms
  // the last 6 complete it, after 600 ms the beginning is gone and they mean nothing.
  const answers = [400, 600].map((pauseMs) => {
    const onAnswer = vi.fn();
    const receiver = createReceiver({ isLenient: false, onAnswer });
    receiver.receive(info.subarray(0, 20));
    vi.advanceTimersByTime(pauseMs);
    receiver.receive(info.subarray(20));
    return onAnswer.mock.calls.length;
  });
  expect(answers).toEqual([1, 0]);
});

it("writes to a bracelet in each of its formats", () => {
  // Also fixes the order of the formats, which is the order of trial.
  const written = BRACELET_FORMATS.map((format) => [format, hex(encodeBraceletCmd(CMD.GET_DEVICE_INFO, [], format))]);
  expect(written).toEqual([
    ["full", "00 01 01 00 00 00 00 00 00 00 01 01 FB"],
    ["noDeviceType", "01 01 00 00 00 00 00 00 00 01 01 FB"],
    ["orgOnly", "01 01"],
    ["orgChecksum", "01 01 FD"],
    ["lenCmd", "01 01"],
    ["maker03", "55 AA 03 01 0D 0A"],
    ["deviceType1", "01 01 01 00 00 00 00 00 00 00 01 01 FB"],
    ["cmdOnly", "01"],
    ["maker01", "55 AA 04 01 0D 0A"],
    ["maker06", "55 AA 06 01 0D 0A"],
  ]);
  // The command above is 1, so orgOnly and lenCmd look alike there. Another command with a payload
  // shows the difference: lenCmd leaves the payload out and keeps its length at 1.
  expect(hex(encodeBraceletCmd(CMD.SYNC_ASSIST_SWITCH, [1], "lenCmd"))).toBe("01 20");
});

it("finds an answer anywhere in a bracelet's notification", () => {
  const heartbeat = { cmd: CMD.SYNC_HEARTBEAT, data: { batteryLevel: 100, isCharging: true } };
  // Exactly eight bytes, the least that the search looks at. The next case has the same answer in
  // seven and finds nothing.
  expect(tryParseLenientNotify(bytes("02 69 E4 00 00 00 00 00"))).toEqual(heartbeat);
  expect(tryParseLenientNotify(bytes("02 69 E4 00 00 00 00"))).toBeUndefined();
  // Length 7, the command for automatic heart rates, then one record of five bytes.
  const list = "07 10 01 10 20 30 40 48";
  expect(tryParseLenientNotify(bytes(list))).toMatchObject({ cmd: CMD.SYNC_AUTO_HEARTRATE });
  // The sleep record comes later but still wins, since the heart rates are only kept in reserve.
  expect(tryParseLenientNotify(bytes(`${list} 07 15 01 02 10 20 30 40`))).toMatchObject({
    cmd: CMD.SYNC_SLEEP_MONITOR,
  });
  const notification = bytes("00 AA 55 02 69 E4 00 00 00 00 00");
  // The first three bytes can't be a length that fits, so the answer is found at the fourth. Only
  // the lenient receiver looks there; the strict one hears nothing.
  expect([hear([notification]), hear([notification], true)]).toEqual([[], [heartbeat]]);
});
