import { isAccountDataResetting } from "@/core/accountReset";
import { singleFlight } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { HOUR_MS } from "@/core/time";
import { classifyStage, createMotionMeter } from "@/features/nights/sleep/phoneMotion";
import { getPlaybackPausedReason } from "@/features/sound/sound/mixState";
import { pauseMix } from "@/features/sound/sound/mixTransport";
import { ensureMicPermission } from "@/features/sound/voice/hear/micAccess";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseMicrophoneSnore, canUseSleepMonitoring } from "@/features/user/consent/gates";
import { askForAccelerometer, subscribeAccelerometer } from "@/platform/accelerometer";
import { subscribeTouches } from "@/ui/touches";
import { NO_CLIPS } from "./clipClassifier";
import { clearSleepAudioClips, saveClips } from "./clipStore";
import { findForgottenDay, forgetTheDay } from "./forgottenDay";
import { handOverNight } from "./handOver";
import { holdScreen } from "./heldScreen";
import {
  describeNight,
  EPOCH_MS,
  elapsedMinutes,
  fillPause,
  isSameNight,
  letterOf,
  type NightRecord,
  stageOf,
  UNMEASURED,
} from "./measuredNight";
import { nightRecords, withEnded } from "./nightRecords";
import {
  hearTheRoom,
  isSleepAudioRecording,
  sleepAudioStats,
  startSleepAudioMonitor,
  stopSleepAudioMonitor,
} from "./sleepAudioMonitor";
import type { MonitoringState, MonitorStage, SleepMonitorSession } from "./types";

const SAMPLING_MS = 1000;
const SAVED_EVERY_EPOCHS = 10;
/** Nobody sleeps longer: the monitor was forgotten. */
const LONGEST_MS = 12 * HOUR_MS;

interface Run {
  night: NightRecord;
  /** When the monitor was switched on; a night that goes on was begun earlier. */
  begunAt: number;
  motion: ReturnType<typeof createMotionMeter>;
  motionAvg: number | null;
  /** The night is stored; false on a full phone. */
  isSaved: boolean;
  release(): void;
}

let run: Run | null = null;

export interface MonitorEpoch {
  stage: MonitorStage;
  motionAvg: number;
}

const epochs = createEmitter<[MonitorEpoch]>();
/** Called with every half minute that was measured. */
export const subscribeMonitorEpochs = epochs.subscribe;
const starts = createEmitter();
export const subscribeMonitorStarts = starts.subscribe;
const ends = createEmitter<[SleepMonitorSession]>();
/** Called with every finished session, whatever it is worth. */
export const subscribeFinishedSessions = ends.subscribe;
const changes = createEmitter();
/** Called with every new half minute, at start and at stop, and when the microphone comes or goes. */
export const subscribeMonitoring = changes.subscribe;
nightRecords.subscribe(() => changes.emit());

/** A locked phone takes the sensor, the clock and the microphone away: a night holds the screen on. */
function changed(): void {
  holdScreen(run !== null);
  changes.emit();
}

/** Writes down the half minutes that are over. Those in which the phone told nothing stay empty. */
function closeEpochs(mine: Run, until: number): void {
  const { night, motion } = mine;
  if (until <= night.epochs.length) return;
  const level = motion.take();
  mine.motionAvg = level;
  const stage = level === null ? null : classifyStage(level);
  const letter = stage ? letterOf(stage) : UNMEASURED;
  mine.night = { ...night, epochs: (night.epochs + letter).padEnd(until, UNMEASURED) };
  if (stage && level !== null) epochs.emit({ stage, motionAvg: level });
  if (mine.night.epochs.length % SAVED_EVERY_EPOCHS === 0) void saveNight(mine);
  changed();
}

/** A phone that is ended at four o'clock still has the night up to then. */
async function saveNight(mine: Run): Promise<void> {
  const running = { ...mine.night, sounds: sleepAudioStats() ?? mine.night.sounds };
  const isSaved = await nightRecords.change((records) => (run === mine ? { ...records, running } : records));
  if (isSaved !== mine.isSaved) {
    mine.isSaved = isSaved;
    changes.emit();
  }
  await saveClips({ push: false });
}

/** Keeps the night's time: with every reading, and every half minute for a phone that tells none. */
function keepTime(mine: Run): void {
  const now = Date.now();
  if (run !== mine) return;
  if (now - mine.begunAt >= LONGEST_MS) return void endOnce(mine.begunAt + LONGEST_MS, true);
  closeEpochs(mine, Math.floor((now - mine.night.startedAt) / EPOCH_MS));
  hearTheRoom();
}

/** Who writes to Velmo at three, asks for a story or looks at the time is awake, however still the phone lies. */
subscribeTouches(() => {
  if (!run || ending) return;
  const { night } = run;
  const used = Math.floor((Date.now() - night.startedAt) / EPOCH_MS);
  if (night.usedIn.at(-1) !== used) run.night = { ...night, usedIn: [...night.usedIn, used] };
});

/** Opens the microphone. Whoever ends the night ends the listening, too. */
async function listen(mine: Run): Promise<void> {
  const isWanted = () => run === mine && !ending;
  const isAllowed = canUseMicrophoneSnore() && (await ensureMicPermission()) === "granted";
  if (isAllowed && isWanted()) {
    const context = () => ({ stage: stageOf(mine.night.epochs.at(-1)), motionAvg: mine.motionAvg });
    const hasListened = await startSleepAudioMonitor(mine.night.id, context, mine.night.sounds);
    if (hasListened) mine.night = { ...mine.night, hasListened };
  }
  if (isWanted()) changed();
}

function openNight(now: number): NightRecord {
  const { last } = nightRecords.get();
  if (last && isSameNight(last, now)) {
    return {
      ...last,
      epochs: fillPause(last, now, last.isCutOff),
      endedAt: null,
      isCutOff: false,
      isHandedOver: false,
    };
  }
  return {
    id: `sleep_${now}`,
    startedAt: now,
    endedAt: null,
    epochs: "",
    usedIn: [],
    sounds: NO_CLIPS,
    hasListened: false,
    isCutOff: false,
    isHandedOver: false,
    isRewarded: false,
  };
}

function begin(): void {
  const now = Date.now();
  const motion = createMotionMeter();
  const mine: Run = {
    night: openNight(now),
    begunAt: now,
    motion,
    motionAvg: null,
    isSaved: true,
    release: () => undefined,
  };
  run = mine;
  const unsubscribe = subscribeAccelerometer(SAMPLING_MS, (reading) => {
    keepTime(mine);
    motion.feel(reading);
  });
  const timer = setInterval(() => keepTime(mine), EPOCH_MS);
  mine.release = () => {
    unsubscribe();
    clearInterval(timer);
  };
  void saveNight(mine);
  void listen(mine);
  changed();
  starts.emit();
}

/**
 * Begins a night, or goes on with the one that was ended an hour ago. False while the user doesn't allow it, or the phone
 * refuses its accelerometer.
 */
export const startSleepMonitoring = singleFlight(async (): Promise<boolean> => {
  await ending;
  if (run) return true;
  await loadPrivacyConsent();
  if (!canUseSleepMonitoring() || !(await askForAccelerometer().catch(() => false))) return false;
  await recoverNight();
  if (isAccountDataResetting() || !canUseSleepMonitoring()) return false;
  begin();
  return true;
});

let ending: Promise<SleepMonitorSession | null> | null = null;

/** What is left of a half minute counts as one. */
function closeLastEpoch(mine: Run, at: number): void {
  closeEpochs(mine, Math.floor((at - mine.night.startedAt) / EPOCH_MS));
  const level = mine.motion.take();
  if (level !== null) mine.night = { ...mine.night, epochs: mine.night.epochs + letterOf(classifyStage(level)) };
}

async function end(at: number, endsItself = false): Promise<SleepMonitorSession | null> {
  const mine = run;
  if (!mine) return null;
  mine.release();
  closeLastEpoch(mine, at);
  const epochs = endsItself ? mine.night.epochs : findForgottenDay(mine.night, at);
  // Music that gave way to Velmo's last words would come back in the morning.
  if (isSleepAudioRecording() && getPlaybackPausedReason() === "session") pauseMix();
  const sounds = (await stopSleepAudioMonitor({ discard: epochs !== null })) ?? mine.night.sounds;
  const night = { ...mine.night, sounds, endedAt: at };
  const last = epochs === null ? night : await forgetTheDay({ ...night, epochs });
  if (run !== mine) return null;
  run = null;
  await nightRecords.change((records) => withEnded(records, last));
  await saveClips({ push: true });
  await handOverNight();
  changed();
  const session = describeNight(last);
  ends.emit(session);
  return session;
}

function endOnce(at: number, endsItself?: boolean): Promise<SleepMonitorSession | null> {
  ending ??= end(at, endsItself).finally(() => {
    ending = null;
  });
  return ending;
}

/** The finished session; null when none runs. Whoever asks while it ends gets the same answer. */
export const stopSleepMonitoring = (): Promise<SleepMonitorSession | null> => endOnce(Date.now());

/** Another account takes over the phone: the night was not his. */
export async function abandonNight(): Promise<void> {
  await ending;
  run?.release();
  run = null;
  await stopSleepAudioMonitor({ discard: true });
  changed();
}

/** At the start: a night that the app's end cut off ends with its last half minute. */
export async function recoverNight(): Promise<void> {
  const { running } = await nightRecords.load();
  if (run) return;
  if (running) {
    const endedAt = running.startedAt + running.epochs.length * EPOCH_MS;
    const last = { ...running, endedAt, isCutOff: true };
    await nightRecords.change((records) => (running.epochs ? withEnded(records, last) : { ...records, running: null }));
    await saveClips({ push: true });
  }
  await handOverNight();
}

/** The app leaves the foreground, and the phone may end it. */
export const keepNight = async (): Promise<void> => void (run && (await saveNight(run)));

/** The user takes the microphone back: what it heard goes. */
export async function forgetSounds(): Promise<void> {
  await stopSleepAudioMonitor({ discard: true });
  if (run) run.night = { ...run.night, sounds: NO_CLIPS, hasListened: false };
  await clearSleepAudioClips();
  changed();
}

export function getMonitoringState(): MonitoringState {
  const night = run?.night;
  return {
    isMonitoring: run !== null,
    startTime: night ? new Date(night.startedAt).toISOString() : null,
    currentStage: stageOf(night?.epochs.at(-1)),
    elapsedMinutes: night ? elapsedMinutes(night) : 0,
    isRecording: isSleepAudioRecording(),
    isSaved: run?.isSaved ?? true,
  };
}

const described = new WeakMap<NightRecord, SleepMonitorSession>();
function describe(night: NightRecord | null | undefined): SleepMonitorSession | null {
  if (!night) return null;
  const session = described.get(night) ?? describeNight(night);
  described.set(night, session);
  return session;
}

export const getCurrentSession = (): SleepMonitorSession | null => describe(run?.night);
/** The newest finished session, also after a restart. */
export const getLastSession = (): SleepMonitorSession | null => describe(nightRecords.get().last);
