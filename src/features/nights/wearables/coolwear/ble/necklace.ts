/*
 * Keeps what the linked necklace has told and turns it into readings. Each answer passes through
 * note, asked for or not, which updates known, the wearer's values and the day's steps; readings
 * are put together from these without asking the device. connectNecklace clears that state, links
 * and then greets the necklace, so that its first answers fill it again. Calls to connect and
 * disconnect share a counter, by which an older connect sees that it was overtaken.
 */
import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import type { ConnectHint, SensorData } from "@/features/nights/deviceCore/contract/types";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { createDayCount } from "../../bridge/dayCount";
import { LinkLostError } from "../../bridge/linkCalls";
import { NECKLACE } from "../kinds";
import { isAddress } from "../names";
import { CMD, SLEEP_STAGE_LABELS } from "../protocol/constants";
import type { DeviceInfo, LastData, Power, RingAnswer, SleepRecord } from "../protocol/parsers";
import { bodyReading, withExtra } from "../readings";
import { spanOfLastSleep } from "../sleepStages";
import { type BodyValues, createWearer, type HeldValues } from "../wearer";
import { phoneIdOf } from "./address";
import { ask, connection, onAnswer, scanner } from "./exchange";
import { enableDataSwitch, requestDeviceInfo, requestLastData, requestSleepMonitor } from "./requests";

/** How long the radio needs between two links. */
const SETTLE_MS = 350;
const SWITCH_PAUSE_MS = 200;
const GREETING_MS = 5000;
const GREETING_PAUSE_MS = 150;

const log = createLog("CoolWearRing");

/** What the linked necklace has told. */
interface Known {
  /**
   * Partial, because a fresh connect knows at most the battery level from the hint. Heartbeats,
   * summaries and device info replace it as a whole.
   */
  power?: Partial<Power>;
  info?: DeviceInfo;
  summary?: LastData;
  /** The stages of the summary's night. */
  stages?: SleepRecord[];
}

const wearer = createWearer();
const steps = createDayCount("necklace");
let known: Known = {};
let mac = "";
/**
 * Raised by each connect and disconnect. A connect remembers its number and fails once the two
 * differ.
 */
let connects = 0;

/**
 * Tells nights apart by their minutes: 90, 200, 60 and 10 give "90,200,60,10". Without a summary
 * it is ",,,".
 */
const nightOf = (summary?: LastData): string =>
  [summary?.sleepDeepMinutes, summary?.sleepLightMinutes, summary?.sleepRemMinutes, summary?.sleepAwakeMinutes].join();

function noteSummary(summary: LastData): void {
  const { step, heartRate, spo2, temperature, fatigue, fatigueLevel, anxiety, anxietyLevel } = summary;
  wearer.hear({ heartRate, spo2, temperature, fatigue, fatigueLevel, anxiety, anxietyLevel }, summary.isCharging);
  steps.note(mac, step);
  // Must be compared before known is replaced. Once the minutes change, the old stages no longer
  // fit and are dropped, which makes readSummary ask again.
  const isSameNight = nightOf(summary) === nightOf(known.summary);
  known = { ...known, power: summary, summary, stages: isSameNight ? known.stages : undefined };
}

function note({ cmd, data }: RingAnswer): void {
  if (cmd === CMD.SYNC_LAST_DATA) noteSummary(data);
  if (cmd === CMD.SYNC_HEARTBEAT) known.power = data;
  if (cmd === CMD.GET_DEVICE_INFO) known = { ...known, power: data, info: data };
  if (cmd === CMD.SYNC_SLEEP_MONITOR) known.stages = data;
  // Takes the last entry alone; an empty list gives an undefined hrv.
  if (cmd === CMD.SYNC_AUTO_HRV) wearer.hear({ hrv: data.at(-1)?.hrv }, known.power?.isCharging);
}
// Subscribed on load, so answers are noted even when nobody is waiting. readSummary counts on
// this: it looks at known.stages after its first question.
onAnswer(note);

/** Goes on without what the necklace doesn't answer. */
export async function attempt(name: string, work: Promise<unknown>): Promise<boolean> {
  try {
    await work;
    return true;
  } catch (failure) {
    log.warn(name, failure);
    return false;
  }
}

/** The newest values. When a night was is told by its stages alone: they are asked for once for each night. */
export async function readSummary(): Promise<void> {
  const { sleepTotalMinutes } = await ask(CMD.SYNC_LAST_DATA, requestLastData);
  // An empty list of stages also counts as told, so a night without them isn't asked for again and
  // again. A total of 0 minutes asks for nothing.
  if (sleepTotalMinutes && !known.stages) await ask(CMD.SYNC_SLEEP_MONITOR, requestSleepMonitor);
}

export const getMac = (): string => (connection.isConnected() ? mac : "");

export function getPower() {
  const { batteryLevel: battery, isCharging: charging } = known.power ?? {};
  return { battery, charging };
}

export function forgetNecklace(): void {
  known = {};
  wearer.forget();
}

/**
 * Failures are logged and passed over, so an unanswered question costs its 5000 ms but doesn't end
 * the connect. The caller has to check the link itself afterwards.
 */
async function greet(): Promise<void> {
  await attempt("enableDataSwitch failed:", enableDataSwitch(connection));
  await wait(SWITCH_PAUSE_MS);
  await attempt("device info:", ask(CMD.GET_DEVICE_INFO, requestDeviceInfo, GREETING_MS));
  await wait(GREETING_PAUSE_MS);
  await attempt("last data:", ask(CMD.SYNC_LAST_DATA, requestLastData, GREETING_MS));
  await wait(GREETING_PAUSE_MS);
}

/** Also ends a connect that is under way. */
export async function disconnectNecklace(): Promise<void> {
  connects += 1;
  await connection.disconnect();
}

/** The latest call has its way. */
export async function connectNecklace(deviceId: string, hint?: ConnectHint): Promise<void> {
  const left = disconnectNecklace();
  // disconnectNecklace raises the counter before its first wait, so this already reads the number
  // of this very call.
  const mine = connects;
  await scanner.stop();
  await left;
  const phoneId = await phoneIdOf(deviceId);
  await wait(SETTLE_MS);
  // Checked before anything is cleared, or an overtaken call would wipe what belongs to the newer
  // one.
  if (mine !== connects) throw new LinkLostError();
  forgetNecklace();
  mac = normalizeBleMac(deviceId);
  // A hinted battery of 0 becomes undefined, the same as no hint.
  known = { power: { batteryLevel: hint?.battery || undefined } };
  await connection.connect(phoneId);
  await greet();
  // greet hides its failures, so a link that broke meanwhile shows only here.
  if (mine !== connects || !connection.isConnected()) throw new LinkLostError();
  // An iPhone doesn't know the address, unless the necklace has advertised it.
  if (!isAddress(mac)) mac = known.info?.mac ?? mac;
}

function sleepOf({ summary, stages }: Known): Pick<SensorData, "sleep"> {
  if (!summary) return {};
  const { sleepDeepMinutes, sleepLightMinutes, sleepRemMinutes, sleepAwakeMinutes, sleepTotalMinutes } = summary;
  const last = stages?.at(-1);
  // More deep than light sleep makes the whole night "deep", as with 120 against 90 minutes.
  // Otherwise the last stage gives the label, and "light" stands in when there is none.
  const stage = sleepDeepMinutes > sleepLightMinutes ? "deep" : last && SLEEP_STAGE_LABELS[last.status];
  return {
    sleep: {
      stage: stage ?? "light",
      deepMinutes: sleepDeepMinutes,
      lightMinutes: sleepLightMinutes,
      remMinutes: sleepRemMinutes,
      awakeMinutes: sleepAwakeMinutes,
      totalMinutes: sleepTotalMinutes,
    },
  };
}

/** A reading of these values alone. */
export const readingOf = (values: HeldValues & { steps?: number }): SensorData =>
  bodyReading(NECKLACE, { ...getPower(), firmwareVersion: known.info?.softVersion, mac: getMac() }, values);

/** All that is known of the necklace and its wearer. */
export function wholeReading(): SensorData {
  const { summary, info, stages } = known;
  // Steps are left undefined until a summary has come; after that a day without a count reads as
  // 0.
  const body = readingOf({ ...wearer.get(), steps: summary && (steps.today(mac) ?? 0) });
  const extra = { isWorn: summary?.isWorn, hardVersion: info?.hardVersion, ...spanOfLastSleep(stages) };
  return { ...withExtra(body, extra), ...sleepOf(known) };
}

export const measured = (values: BodyValues): SensorData => {
  // The wearer keeps the values for later whole readings, while the reading returned holds just
  // these, stamped with the present time.
  wearer.measure(values);
  return readingOf({ ...values, vitalsAt: Date.now() });
};
