/*
 * Turns the payload of an answered command into typed data. parseRingResponse looks up the
 * command's parser and returns the result together with the command, so that a caller can tell the
 * type of data by cmd. Fixed layouts are checked for their length before they are read, and lists
 * of records share recordsOf. For bytes that form no frame, tryParseLenientNotify tries one
 * position after another as the start of an answer and uses the same parsers. Nothing is
 * remembered between calls.
 */
import { createLog } from "@/core/log";
import { twoDigits } from "@/core/time";
import { CMD, parseAnxiety, parseFatigue } from "./constants";

const log = createLog("CoolWear");

/**
 * Both values travel in a single byte, which powerOf takes apart.
 */
export interface Power {
  /** Percent. */
  batteryLevel: number;
  isCharging: boolean;
}

export interface DeviceInfo extends Power {
  hardVersion: string;
  softVersion: string;
  mac: string;
}

/**
 * A number is absent when the device has no reading, while its label is still there and says so.
 */
interface Levels {
  fatigue?: number;
  fatigueLevel: string;
  anxiety?: number;
  anxietyLevel: string;
}

/** 255 in `heartrate` and `spo2` stands for no reading. */
export interface SingleMeasure extends Levels {
  heartrate: number;
  spo2: number;
}

/** All times are epoch seconds by the device's clock. */
export interface HealthSnapshot {
  timestamp: number;
  heartrate: number;
  spo2: number;
  temperature: number;
}

export interface LastData extends Power, Levels {
  isWorn: boolean;
  step: number;
  /**
   * Here 255 has already become undefined; SingleMeasure and HealthSnapshot hand on the raw byte.
   */
  heartRate?: number;
  spo2?: number;
  temperature: number;
  sleepAwakeMinutes: number;
  sleepDeepMinutes: number;
  sleepLightMinutes: number;
  sleepRemMinutes: number;
  /** With the minutes awake. */
  sleepTotalMinutes: number;
}

export interface SleepRecord {
  /** 0 awake, 1 light, 2 deep, 3 REM. */
  status: number;
  timestamp: number;
}

type Records<Name extends string> = ({ timestamp: number } & Record<Name, number>)[];

/** What the device answers to each command. */
export interface RingResponses {
  [CMD.GET_DEVICE_INFO]: DeviceInfo;
  [CMD.SYNC_MEASURE]: SingleMeasure;
  [CMD.SYNC_STEP]: Records<"step">;
  [CMD.SYNC_AUTO_HEARTRATE]: Records<"heartrate">;
  [CMD.SYNC_AUTO_HRV]: Records<"hrv">;
  [CMD.SYNC_AUTO_SPO2]: Records<"spo2">;
  [CMD.SYNC_AUTO_TEMP]: Records<"temperature">;
  [CMD.SYNC_SLEEP_MONITOR]: SleepRecord[];
  [CMD.SYNC_HEALTH]: HealthSnapshot;
  [CMD.SYNC_HEARTBEAT]: Power;
  [CMD.SYNC_LAST_DATA]: LastData;
}
export type RingCommand = keyof RingResponses;

/**
 * Payloads are often subarrays of a longer notification. Without byteOffset and byteLength the
 * view would start at the beginning of the shared buffer and read the wrong bytes.
 */
const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) => new DataView(buffer, byteOffset, byteLength);

/** The device's numbers begin with their lowest byte. */
function reader(payload: Uint8Array) {
  const view = viewOf(payload);
  return {
    u8: (at: number) => view.getUint8(at),
    u16: (at: number) => view.getUint16(at, true),
    u32: (at: number) => view.getUint32(at, true),
    // Signed tenths of a degree: 6C 01 is 364 and gives 36.4, 38 FF is -200 and gives -20.
    degrees: (at: number) => view.getInt16(at, true) / 10,
  };
}
type Reader = ReturnType<typeof reader>;

export const formatMac = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => twoDigits(byte.toString(16)).toUpperCase()).join(":");

/**
 * The top bit tells charging, the other seven the percentage: E4 is charging at 100, 4C is not
 * charging at 76.
 */
export const powerOf = (byte: number): Power => ({ batteryLevel: byte & 0x7f, isCharging: byte > 0x7f });

/**
 * Reads four bytes from this place: two for fatigue, then two for anxiety.
 */
function levelsAt({ u16 }: Reader, at: number): Levels {
  const fatigue = parseFatigue(u16(at));
  const anxiety = parseAnxiety(u16(at + 2));
  return {
    fatigue: fatigue.value,
    fatigueLevel: fatigue.level,
    anxiety: anxiety.value,
    anxietyLevel: anxiety.level,
  };
}

function parseDeviceInfo(payload: Uint8Array): DeviceInfo | undefined {
  // One byte of power, two of hardware version, four of software version and six of address make
  // 13.
  if (payload.length < 13) return undefined;
  return {
    ...powerOf(payload[0] as number),
    hardVersion: payload.subarray(1, 3).join("."),
    softVersion: payload.subarray(3, 7).join("."),
    mac: formatMac(payload.subarray(7, 13)),
  };
}

const isEmpty = (bytes: Uint8Array) => bytes.every((byte) => byte === 0);

function parseHealthSnapshot(payload: Uint8Array): HealthSnapshot | undefined {
  // Eight zero bytes mean that there is no snapshot, even if more bytes follow them.
  if (payload.length < 8 || isEmpty(payload.subarray(0, 8))) return undefined;
  const { u8, u32, degrees } = reader(payload);
  return { timestamp: u32(0), heartrate: u8(4), spo2: u8(5), temperature: degrees(6) };
}

function parseSingleMeasureAt(payload: Uint8Array, at: number): SingleMeasure | undefined {
  // Offset 4 is tried first, and a payload of six bytes is too short for it. The check for zeros
  // matters there as well: a measurement at the beginning with zeros behind it would otherwise be
  // read from the zeros.
  if (payload.length < at + 6 || isEmpty(payload.subarray(at, at + 6))) return undefined;
  const read = reader(payload);
  const [heartrate, spo2] = [read.u8(at), read.u8(at + 1)];
  const levels = levelsAt(read, at + 2);
  // Neither 0 nor 255 is a measured value. One usable value or one level is enough, so a pulse
  // alone still counts, and a level of 0 counts too because it is compared with undefined.
  const isReading = [heartrate, spo2].some((value) => value > 0 && value < 255);
  const isLevel = levels.fatigue !== undefined || levels.anxiety !== undefined;
  return isReading || isLevel ? { heartrate, spo2, ...levels } : undefined;
}

/** Some devices put four more bytes before it. */
const parseSingleMeasure = (payload: Uint8Array) =>
  parseSingleMeasureAt(payload, 4) ?? parseSingleMeasureAt(payload, 0);

function parseLastData(payload: Uint8Array): LastData | undefined {
  // The last field, the two levels, starts at 18 and takes four bytes.
  if (payload.length < 22) return undefined;
  const read = reader(payload);
  const { u8, u16, u32, degrees } = read;
  const known = (value: number) => (value === 255 ? undefined : value);
  // The device sends deep before light. For 12, 88, 255 and 97 minutes the total is 452.
  const [awake, deep, light, rem] = [u16(10), u16(12), u16(14), u16(16)];
  return {
    ...powerOf(u8(0)),
    isWorn: u8(1) === 1,
    step: u32(2),
    heartRate: known(u8(6)),
    spo2: known(u8(7)),
    temperature: degrees(8),
    sleepAwakeMinutes: awake,
    sleepDeepMinutes: deep,
    sleepLightMinutes: light,
    sleepRemMinutes: rem,
    sleepTotalMinutes: awake + deep + light + rem,
    ...levelsAt(read, 18),
  };
}

/** As many records as the first byte says, or as have arrived whole. */
const recordsOf =
  <Entry>(size: number, read: (record: Reader) => Entry) =>
  (payload: Uint8Array): Entry[] => {
    // Cut-off records are left out: if the first byte promises 3 records of 5 bytes but 10 bytes
    // follow, 2 are read. An empty payload gives an empty list.
    const count = Math.min(payload[0] ?? 0, Math.floor(Math.max(0, payload.length - 1) / size));
    // Each record gets a reader that starts at its own first byte, so the offsets in the table
    // below count from the record.
    return Array.from({ length: count }, (_, index) => read(reader(payload.subarray(1 + index * size))));
  };

/**
 * The mapped type demands a parser for each command in RingResponses, so a new answer needs an
 * entry in both places.
 */
const PARSERS: { [Command in RingCommand]: (payload: Uint8Array) => RingResponses[Command] | undefined } = {
  [CMD.GET_DEVICE_INFO]: parseDeviceInfo,
  [CMD.SYNC_MEASURE]: parseSingleMeasure,
  [CMD.SYNC_STEP]: recordsOf(8, ({ u16, u32 }) => ({ timestamp: u32(0), step: u16(4) })),
  [CMD.SYNC_AUTO_HEARTRATE]: recordsOf(5, ({ u8, u32 }) => ({ timestamp: u32(0), heartrate: u8(4) })),
  [CMD.SYNC_AUTO_HRV]: recordsOf(5, ({ u8, u32 }) => ({ timestamp: u32(0), hrv: u8(4) })),
  [CMD.SYNC_AUTO_SPO2]: recordsOf(5, ({ u8, u32 }) => ({ timestamp: u32(0), spo2: u8(4) })),
  [CMD.SYNC_AUTO_TEMP]: recordsOf(6, ({ u32, degrees }) => ({ timestamp: u32(0), temperature: degrees(4) })),
  // Here the time comes last.
  [CMD.SYNC_SLEEP_MONITOR]: recordsOf(5, ({ u8, u32 }) => ({ status: u8(0), timestamp: u32(1) })),
  [CMD.SYNC_HEALTH]: parseHealthSnapshot,
  [CMD.SYNC_HEARTBEAT]: (payload) => (payload.length ? powerOf(payload[0] as number) : undefined),
  [CMD.SYNC_LAST_DATA]: parseLastData,
};

const isRingCommand = (cmd: number): cmd is RingCommand => cmd in PARSERS;

/** One answer with the command that it belongs to. */
export type RingAnswer = { [Command in RingCommand]: { cmd: Command; data: RingResponses[Command] } }[RingCommand];

/** Undefined for what can't be read, and for commands that bring nothing back. */
export function parseRingResponse(cmd: number, payload: Uint8Array): RingAnswer | undefined {
  if (!isRingCommand(cmd)) {
    log.warn("unknown cmd:", `0x${cmd.toString(16)}`);
    return undefined;
  }
  const data = PARSERS[cmd](payload);
  // An empty list is truthy and therefore still an answer; undefined is handed on as it is. The
  // cast is there because the compiler can't link cmd to the type that its parser returned.
  return data && ({ cmd, data } as RingAnswer);
}

/**
 * Sleep records are missing here on purpose of the search below: they win over these lists.
 */
const LISTS: readonly number[] = [
  CMD.SYNC_STEP,
  CMD.SYNC_AUTO_HEARTRATE,
  CMD.SYNC_AUTO_HRV,
  CMD.SYNC_AUTO_SPO2,
  CMD.SYNC_AUTO_TEMP,
];

/**
 * Looks for an answer inside a notification that is no frame. A list of records may be read out of anything, so it only
 * counts where nothing better is found.
 */
export function tryParseLenientNotify(bytes: Uint8Array): RingAnswer | undefined {
  let list: RingAnswer | undefined;
  // At least eight bytes must remain from the place that is tried, even for a shorter answer. A
  // heartbeat of three bytes is thus found only with five more behind it.
  for (let at = 0; at + 8 <= bytes.length; at += 1) {
    const length = bytes[at] as number;
    // The length counts the command but not itself, so the candidate ends at at + 1 + length and
    // must lie within the notification.
    if (length < 1 || length > 48 || at + 1 + length > bytes.length) continue;
    const answer = parseRingResponse(bytes[at + 1] as number, bytes.subarray(at + 2, at + 1 + length));
    // The first answer that is not a mere list ends the search. Among lists the last one found is
    // kept.
    if (answer && !LISTS.includes(answer.cmd)) return answer;
    list = answer ?? list;
  }
  return list;
}
