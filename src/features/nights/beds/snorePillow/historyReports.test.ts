/*
 * Checks how raw packets become the reports of a night, in two layers. The transfer tests feed
 * byte arrays to a fresh PillowHistoryAccumulator and let fake time run until its silence timer
 * fires; the last table skips the packets and hands ready slots to splitReportsByIdleSegments.
 * Both compare through show, which prints times relative to the pillow's start.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { PillowHistoryAccumulator, type PillowHistoryReport, splitReportsByIdleSegments } from "./historyReports";

/**
 * The same moment stands in HEADER as its bytes 2 to 5, highest byte first: 5F 5E 10 00 is
 * 1,600,000,000.
 */
const BOOT = 1_600_000_000;
const bytesOf = (hex: string) => hex.split(" ").map((byte) => Number.parseInt(byte, 16));

const HEADER = bytesOf("55 AA 5F 5E 10 00 00 00 01 2C");
/**
 * The same header with zeros for the time: it still marks a beginning, but leaves the start that
 * is already known.
 */
const NO_CLOCK = bytesOf("55 AA 00 00 00 00 00 00 01 2C");
/**
 * The second byte is wrong and the length is not that of a data packet, so that it counts as
 * neither.
 */
const BROKEN_HEADER = bytesOf("55 AB 5F 5E 10 00 00 00 01 2C");
/** Still; 2 snores, 1 vibration and 2 movements; 3 movements; still; 1 snore and 1 movement; no slot. */
const DATA = bytesOf("00 01 00 00 00 02 01 02 00 00 03 00 00 00 01 00 01 FF FF FF");
/**
 * Only FF where the snores stand: the packet adds no slot, yet it starts the wait for silence.
 */
const EMPTY = bytesOf("00 02 FF FF FF FF FF FF FF FF FF FF FF FF FF FF FF FF FF FF");

/** Each piece: its beginning and end since the pillow's start, its snores, vibrations and movements. */
const show = (reports: PillowHistoryReport[], boot = BOOT) =>
  reports.map(({ startTime, endTime, snoreTimes, stopTimes, moveTimes }) =>
    [startTime - boot, endTime - boot, snoreTimes, stopTimes, moveTimes].join(),
  );

let told: PillowHistoryReport[][];
let pillow: PillowHistoryAccumulator;
beforeEach(() => {
  vi.useFakeTimers();
  told = [];
  pillow = new PillowHistoryAccumulator((reports) => told.push(reports));
});

/** What is told until the pillow has been silent for long enough. */
function hear(...packets: number[][]) {
  for (const bytes of packets) pillow.feedPacket(bytes);
  // Just long enough for the timer that the last data packet set. Taking the reports out of the
  // list lets a test listen several times.
  vi.advanceTimersByTime(1500);
  return told.splice(0);
}

/**
 * Slots 2 to 5 of DATA: trimmed to the movements they begin at 120 s and last 4 × 120 s, with 2 +
 * 1 snores, 1 vibration and 2 + 3 + 1 movements.
 */
const ONCE = ["120,600,3,1,6"];
it.each<[string, number[][], string[][]]>([
  ["a whole one", [HEADER, DATA], [ONCE]],
  ["over two packets", [HEADER, DATA, DATA], [["120,1200,6,2,12"]]],
  ["its start told last", [DATA, HEADER], [ONCE]],
  ["a second header without a clock", [HEADER, NO_CLOCK, DATA], [ONCE]],
  ["all of it twice", [HEADER, DATA, HEADER, DATA], [ONCE, ONCE]],
  ["nothing but empty slots", [HEADER, EMPTY], [[]]],
  ["no data", [HEADER], []],
])("reads a transfer: %s", (_name, packets, expected) => {
  expect(hear(...packets).map((reports) => show(reports))).toEqual(expected);
});

it("takes the SDK's word for the pillow's start, and a header's only when that is one", () => {
  // The SDK's start, a minute later than the header's, wins. After the reset only a broken header
  // comes, so that the times count from 0.
  pillow.feedPacket(HEADER, BOOT + 60);
  expect(hear(DATA).map((reports) => show(reports, BOOT + 60))).toEqual([ONCE]);
  pillow.reset();
  expect(hear(BROKEN_HEADER, DATA).map((reports) => show(reports, 0))).toEqual([ONCE]);
});

it("counts nothing that was cut or joined on the way, at whatever byte", () => {
  for (const packet of [HEADER, DATA]) {
    // Cuts at each inner byte: no piece has a valid length and beginning, and so none may leave a
    // slot or start the timer.
    for (let at = 1; at < packet.length; at += 1) {
      expect([at, hear(packet.slice(0, at), packet.slice(at))]).toEqual([at, []]);
    }
  }
  expect(hear([...HEADER, ...DATA], [...DATA, ...DATA])).toEqual([]);
  expect(hear(HEADER, DATA).map((reports) => show(reports))).toEqual([ONCE]);
});

it("waits for the last packet, and forgets what was dropped", () => {
  for (let packet = 0; packet < 5; packet += 1) {
    pillow.feedPacket(DATA);
    // 100 ms short of the silence: each packet sets the wait anew, so that 7 seconds pass without
    // a report.
    vi.advanceTimersByTime(1400);
  }
  expect(told).toEqual([]);
  pillow.reset();
  expect(hear()).toEqual([]);
  expect(hear(HEADER, DATA).map((reports) => show(reports))).toEqual([ONCE]);
});

it("takes what comes after a pause for the rest of the same night, until the pillow begins anew", () => {
  // The second DATA has no header and is added to the five slots before it, so that the night is
  // told again as a whole: ten slots, trimmed to nine.
  expect([...hear(HEADER, DATA), ...hear(DATA)].map((reports) => show(reports))).toEqual([ONCE, ["120,1200,6,2,12"]]);
  // A header after the pause drops the old slots without telling them a second time.
  expect(hear(HEADER, DATA).map((reports) => show(reports))).toEqual([ONCE]);
});

type Counts = [snore: number, stop: number, move: number];
const STILL: Counts = [0, 0, 0];
const times = (count: number, slot: Counts): Counts[] => Array.from({ length: count }, () => slot);

// A cut needs 30 slots and then a still one. 70 moving slots therefore stay one piece of 8400 s,
// while 40 without movement part into 30 and 10. Snores outside the first and last movement are
// not counted.
it.each<[string, Counts[], string[]]>([
  [
    "trims to the movements",
    [
      [2, 1, 0],
      [0, 0, 3],
      [1, 0, 0],
    ],
    ["120,240,0,0,3"],
  ],
  ["drops what is still", [...times(30, [0, 0, 1]), ...times(5, STILL)], ["0,3600,0,0,30"]],
  ["cuts after an hour without a movement", times(40, [1, 0, 0]), ["0,3600,30,0,0", "3600,4800,10,0,0"]],
  ["goes on while somebody moves", times(70, [0, 1, 1]), ["0,8400,0,70,70"]],
  ["tells nothing of an empty bed", times(90, STILL), []],
])("cuts the night into pieces: %s", (_name, slots, expected) => {
  const night = slots.map(([snore, stop, move], index) => ({ time2m: index + 1, snore, stop, move }));
  expect(show(splitReportsByIdleSegments(night, BOOT))).toEqual(expected);
});
