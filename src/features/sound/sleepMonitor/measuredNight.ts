import { HOUR_MS, localClock, MINUTE_MS } from "@/core/time";
import { LEAST_NIGHT_MINUTES } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { isNightMeasured } from "@/features/nights/sleep/nightMeasured";
import { isStillPhone } from "@/features/nights/sleep/phoneMotion";
import { isAwakeAtMidnight, isDayNap, isOneDaySleep, NAP_HOUR } from "@/features/nights/sleep/sleepSpan";
import type { ClipStats } from "./clipClassifier";
import type { MonitorStage, SessionKind, SleepMonitorEpoch, SleepMonitorSession } from "./types";

export const EPOCH_MS = 30_000;
const EPOCH_MINUTES = EPOCH_MS / MINUTE_MS;
export const EPOCHS_A_MINUTE = 2;

const SHORTEST_NIGHT_MINUTES = 30;
const SHORTEST_AWAKENING_MINUTES = 5;
/** With less of it measured a night has gaps. */
export const LEAST_COVERAGE = 0.9;
/** Whoever lays the phone down and takes it up again moves it, also on a table. */
export const HANDLING_EPOCHS = 5 * EPOCHS_A_MINUTE;

/** Half a minute each: its stage, or that nothing was measured. A whole night is a text of a thousand letters. */
const LETTERS = { deep: "d", light: "l", rem: "r", awake: "a" } as const satisfies Record<MonitorStage, string>;
const STAGES: Readonly<Record<string, MonitorStage | undefined>> = { d: "deep", l: "light", r: "rem", a: "awake" };
export const UNMEASURED = "-";

/** A night as it is stored. */
export interface NightRecord {
  id: string;
  startedAt: number;
  /** Null while the night goes on. */
  endedAt: number | null;
  epochs: string;
  /** The half minutes in which somebody used the app. */
  usedIn: readonly number[];
  sounds: ClipStats;
  /** The microphone was on, at least for a while. */
  hasListened: boolean;
  /** The app was ended during the night: nobody knows whether the sleeper was up afterwards. */
  isCutOff: boolean;
  /** The sleep data has the night as it stands. */
  isHandedOver: boolean;
  /** The user has had his energy for the night. */
  isRewarded: boolean;
}

export const letterOf = (stage: MonitorStage): string => LETTERS[stage];
export const stageOf = (letter: string | undefined): MonitorStage | null => STAGES[letter ?? ""] ?? null;

/** Minutes with readings. */
export const elapsedMinutes = ({ epochs }: NightRecord): number =>
  epochs.replaceAll(UNMEASURED, "").length * EPOCH_MINUTES;

const countOf = (epochs: string, letter: string) => epochs.split(letter).length - 1;

function stagesOf(epochs: string): SleepMonitorEpoch[] {
  let measured = 0;
  return [...epochs].flatMap((letter, index) => {
    const stage = stageOf(letter);
    if (!stage) return [];
    const startMinute = measured;
    measured += EPOCH_MINUTES;
    return [{ stage, startMinute, endMinute: measured, clockMinute: index * EPOCH_MINUTES }];
  });
}

const WAKING_EPOCHS = 5 * EPOCHS_A_MINUTE;
const FIRST_EPOCHS = 60 * EPOCHS_A_MINUTE;
/** Who uses the phone twice within this time doesn't sleep in between. */
const SHORTEST_SLEEP_EPOCHS = 10 * EPOCHS_A_MINUTE;

/**
 * What the phone felt, and that its user was awake when he wrote to Velmo, however still it lay: for five minutes each
 * time. Who does so in the first hour wasn't asleep yet.
 */
function epochsWithUse({ epochs, usedIn }: NightRecord): string {
  let awakeUntil = 0;
  return usedIn.reduce((told, used) => {
    const from = used < FIRST_EPOCHS || used < awakeUntil + SHORTEST_SLEEP_EPOCHS ? awakeUntil : used;
    awakeUntil = used + WAKING_EPOCHS;
    const waking = told.slice(from, awakeUntil).replace(/[dlr]/g, LETTERS.awake);
    return told.slice(0, from) + waking + told.slice(awakeUntil);
  }, epochs);
}

/** Times awake of five minutes and more, between two times asleep. */
function countAwakenings(measured: string): number {
  const asleep = measured.replace(/^a+|a+$/g, "");
  return (asleep.match(/a+/g) ?? []).filter((run) => run.length * EPOCH_MINUTES >= SHORTEST_AWAKENING_MINUTES).length;
}

type Figures = Pick<
  SleepMonitorSession,
  "durationMinutes" | "deepSleepMinutes" | "remMinutes" | "awakeMinutes" | "latencyMinutes"
>;

/** 0 to 100. Light sleep doesn't count. */
export function calcSleepScore(night: Figures): number {
  const { durationMinutes: whole, deepSleepMinutes, remMinutes, awakeMinutes, latencyMinutes } = night;
  if (whole < SHORTEST_NIGHT_MINUTES) return 0;
  const soonAsleep = latencyMinutes === null ? 0 : Math.max(0, 1 - latencyMinutes / 60);
  const score = 60 + (25 * deepSleepMinutes + 10 * remMinutes - 20 * awakeMinutes) / whole + 5 * soonAsleep;
  return Math.min(100, Math.max(0, Math.round(score)));
}

export const EVENING = 18;
/** Until this hour somebody who is up may lie down again. */
export const DAWN = 5;
/** Who lies down with the phone from then on has had most of his night without it. */
const LATE = 3;
/** Who was up again sooner tried the monitor, or dozed off early. */
const LEAST_MINUTES = 180;

const beginsInEvening = (startedAt: number) => localClock(startedAt).hour >= EVENING;

function isNap(startedAt: number, minutes: number): boolean {
  const { date } = localClock(startedAt);
  if (!beginsInEvening(startedAt)) return isDayNap({ startMs: startedAt, endMs: undefined, minutes });
  return minutes < LEAST_MINUTES && localClock(startedAt + minutes * MINUTE_MS).date === date;
}

export function isBegunLate(startedAt: number): boolean {
  const { hour } = localClock(startedAt);
  return hour >= LATE && hour < NAP_HOUR;
}

/** A short piece of a night that went on without the phone, or had begun without it. */
function isPiece({ startedAt, endedAt, epochs }: NightRecord): boolean {
  if (endedAt === null) return false;
  const minutes = epochs.length * EPOCH_MINUTES;
  const { hour } = localClock(endedAt);
  if (hour < DAWN || hour >= EVENING) return minutes < LEAST_NIGHT_MINUTES;
  return minutes < LEAST_MINUTES && isBegunLate(startedAt);
}

function kindOf({ epochs, startedAt }: NightRecord, measuredMinutes: number, coverage: number): SessionKind {
  if (epochs.length * EPOCH_MINUTES < SHORTEST_NIGHT_MINUTES) return "short";
  if (measuredMinutes < SHORTEST_NIGHT_MINUTES) return "gaps";
  if (!/[lra]/.test(epochs.slice(HANDLING_EPOCHS, -HANDLING_EPOCHS))) return "unmoved";
  if (isNap(startedAt, epochs.length * EPOCH_MINUTES)) return "nap";
  return coverage < LEAST_COVERAGE ? "gaps" : "night";
}

/** All that the night's epochs tell. */
export function describeNight(night: NightRecord): SleepMonitorSession {
  const { id, startedAt, endedAt } = night;
  const epochs = epochsWithUse(night);
  const measured = epochs.replaceAll(UNMEASURED, "");
  const minutesOf = (stage: MonitorStage) => countOf(epochs, LETTERS[stage]) * EPOCH_MINUTES;
  const firstAsleep = measured.search(/[dlr]/);
  const lastAsleep = epochs.search(/[dlr][^dlr]*$/);
  const coverageRatio = epochs ? measured.length / epochs.length : 0;
  const wakeAt = Math.min(startedAt + (lastAsleep + 1) * EPOCH_MS, endedAt ?? Number.POSITIVE_INFINITY);
  const figures = {
    durationMinutes: Math.round(measured.length * EPOCH_MINUTES),
    deepSleepMinutes: minutesOf("deep"),
    lightSleepMinutes: minutesOf("light"),
    remMinutes: minutesOf("rem"),
    awakeMinutes: minutesOf("awake"),
    latencyMinutes: firstAsleep < 0 ? null : Math.round(firstAsleep * EPOCH_MINUTES),
  };
  const awakeAtEndMinutes = (/a*$/.exec(measured)?.[0].length ?? 0) * EPOCH_MINUTES;
  const isUnfinished = (night.isCutOff && awakeAtEndMinutes === 0) || isPiece(night);
  const kind = kindOf(night, measured.length * EPOCH_MINUTES, coverageRatio);
  const asleepMinutes = figures.deepSleepMinutes + minutesOf("light") + figures.remMinutes;
  return {
    id,
    startTime: new Date(startedAt).toISOString(),
    ...(endedAt !== null && { endTime: new Date(endedAt).toISOString() }),
    kind,
    isStill: isStillPhone(Math.round(figures.deepSleepMinutes), Math.round(asleepMinutes)),
    ...figures,
    stages: stagesOf(epochs),
    score: endedAt !== null && kind === "night" && !isUnfinished ? calcSleepScore(figures) : 0,
    awakenings: countAwakenings(measured),
    lastAsleepAt: lastAsleep < 0 ? null : new Date(wakeAt).toISOString(),
    awakeAtEndMinutes,
    coverageRatio,
    isUnfinished,
    snoreMinutes: night.sounds.snoreMinutes,
    hasListened: night.hasListened,
    isRewarded: night.isRewarded,
  };
}

/** Whole minutes, as everybody tells them, which add up to the whole sleep. */
export function wholeStages({ deepSleepMinutes, lightSleepMinutes, remMinutes, awakeMinutes }: SleepMonitorSession) {
  const [deep, rem] = [Math.round(deepSleepMinutes), Math.round(remMinutes)];
  const light = Math.round(deepSleepMinutes + lightSleepMinutes + remMinutes) - deep - rem;
  return {
    deepSleepMinutes: deep,
    lightSleepMinutes: Math.max(0, light),
    remMinutes: rem,
    awakeMinutes: Math.round(awakeMinutes),
  };
}

const LONG_AWAKE_MINUTES = 30;

/** Who woke at three and lay awake until morning woke once. */
export const timesAwake = ({ awakenings, awakeAtEndMinutes, lastAsleepAt }: SleepMonitorSession): number =>
  awakenings + (lastAsleepAt !== null && awakeAtEndMinutes >= LONG_AWAKE_MINUTES ? 1 : 0);

/** The epochs that lie between a night's end and its going on, awake unless the app was cut off. */
export const fillPause = ({ startedAt, epochs }: NightRecord, now: number, isCutOff: boolean): string =>
  epochs.padEnd(Math.floor((now - startedAt) / EPOCH_MS), isCutOff ? UNMEASURED : LETTERS.awake);

/** Who was up for a while and lies down again goes on with the same night; who hasn't slept yet begins it anew. */
export function isSameNight(night: NightRecord, now: number): boolean {
  if (night.endedAt === null) return false;
  const { kind, lastAsleepAt, deepSleepMinutes, lightSleepMinutes, remMinutes } = describeNight(night);
  const asleep = deepSleepMinutes + lightSleepMinutes + remMinutes;
  const pause = now - night.endedAt;
  if (pause < 0) return false;
  const { hour } = localClock(now);
  if (kind === "nap" && beginsInEvening(night.startedAt)) {
    return pause <= HOUR_MS || isAwakeAtMidnight(asleep, pause, hour);
  }
  const isOneDay = isOneDaySleep(localClock(night.startedAt).hour, asleep, pause, hour);
  if (kind === "nap") return isOneDay && !isNightMeasured(getNightDateFromDate(now));
  if (!["night", "gaps"].includes(kind)) return false;
  const isNight = hour < NAP_HOUR || hour >= EVENING;
  return pause <= HOUR_MS || isOneDay || (pause <= 4 * HOUR_MS && isNight && lastAsleepAt !== null);
}
