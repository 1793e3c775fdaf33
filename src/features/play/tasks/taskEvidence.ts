import { singleFlight } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS, localClock } from "@/core/time";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { getLastSleepNight } from "@/features/nights/sleep/nightStore";
import { resolveRingSyncToastNightDate } from "@/features/nights/sleep/ringSleepDate";
import {
  getCurrentSession,
  getLastSession,
  getMonitoringState,
  type SleepMonitorSession,
} from "@/features/sound/sleepMonitor";
import { getTodaySoundPlaySeconds } from "@/features/sound/sound/playTracking";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { applyChainDeviceStep, applyChainFromTaskEvidence } from "./evidenceChain";
import { validateEvidenceSubmission } from "./evidenceGuard";
import { entryOf, withEntry } from "./runtimeRules";
import { changeRuntime, limitOf, todaysRuntime } from "./taskRuntime";
import { type HomeTaskId, isHomeTaskId, type TaskEvidence, type TaskRuntimeState } from "./types";

const log = createLog("taskEngine");

/** Of sleep sounds, on one day. */
export const SOUND_PLAY_TARGET_SECONDS = 600;
const NIGHT_COUNTS_MS = 36 * HOUR_MS;
const EARLY_UNTIL_MINUTE = 23 * 60;

/** What was done, and when. `key` names what can prove only once: a night, a check-in, a dream. */
interface Deed {
  at: number;
  key?: string;
}

/** A night that was begun before eleven; a try of some minutes is no night. */
function isEarlyNight({ startTime, endTime, kind }: SleepMonitorSession): boolean {
  const { hour, minute } = localClock(Date.parse(startTime));
  const since = endTime === undefined ? 0 : Date.now() - Date.parse(endTime);
  const isNight = (hour >= 18 || hour < 12) && (kind === "night" || kind === "gaps");
  return isNight && since >= 0 && since <= NIGHT_COUNTS_MS && hour * 60 + minute < EARLY_UNTIL_MINUTE;
}

function earlyNight(): Deed | null {
  if (planBlocksNow("earlyBedAchievements")) return null;
  const night = [getLastSession(), getCurrentSession()].findLast((session) => session && isEarlyNight(session));
  return night ? { at: Date.parse(night.startTime), key: night.id } : null;
}

function morningCheckIn(): Deed | null {
  const night = getLastNight();
  return night?.checkInAt ? { at: Date.parse(night.checkInAt), key: night.nightDate } : null;
}

function ringSleep(): Deed | null {
  const { connected, snapshot } = currentLiveSensor();
  const night = connected && resolveRingSyncToastNightDate(snapshot, getLastSleepNight());
  return night ? { at: Date.now(), key: night } : null;
}

export const checkEarlySleepEvidence = (): boolean => earlyNight() !== null;
export const checkMorningCheckInEvidence = (): boolean => morningCheckIn() !== null;
export const checkRingSyncEvidence = (): boolean => ringSleep() !== null;
export const checkSoundPlayEvidence = (seconds: number): boolean => seconds >= SOUND_PLAY_TARGET_SECONDS;

/** Null when the evidence doesn't prove this task. */
function deedOf(taskId: HomeTaskId, evidence: TaskEvidence): Deed | null {
  const { type } = evidence;
  const done = { at: Date.now() };
  switch (taskId) {
    case "early_sleep":
      return type === "early_sleep" ? earlyNight() : null;
    case "ring_sync":
      return type === "ring_sync" ? ringSleep() : null;
    case "morning_report_checkin":
      return type === "morning_checkin" ? morningCheckIn() : null;
    case "breathing":
      return type === "breathing_478" || (type === "meditation" && evidence.mode === "478") ? done : null;
    case "meditation":
      return type === "meditation" ? done : null;
    case "dream_record":
      return type === "dream_saved" ? { ...done, key: evidence.entryId } : null;
    case "sound_listen":
      return type === "sound_play" && checkSoundPlayEvidence(evidence.seconds) ? done : null;
    case "night_school_complete":
      return type === "night_school_ceremony" ? done : null;
  }
}

const isNew = (state: TaskRuntimeState, taskId: HomeTaskId, { key }: Deed): boolean =>
  key === undefined || state.provenBy[taskId] !== key;
/** Proofs of earlier days don't count: who is paid for them this morning can prove this evening's too. */
const hasRoom = (state: TaskRuntimeState, taskId: HomeTaskId): boolean =>
  entryOf(state, taskId).evidenceCount < limitOf(taskId);

function accept(state: TaskRuntimeState, taskId: HomeTaskId, evidence: TaskEvidence, deed: Deed): TaskRuntimeState {
  if (!isNew(state, taskId, deed) || !hasRoom(state, taskId)) return state;
  const { evidenceCount, waiting } = entryOf(state, taskId);
  // The time also tells one proof from another.
  const at = Math.max(deed.at, (waiting.at(-1)?.at ?? 0) + 1);
  const next = withEntry(state, taskId, {
    evidenceCount: evidenceCount + 1,
    inProgress: false,
    waiting: [...waiting, { evidence, at }],
    ...(evidence.type === "sound_play" && { soundSeconds: evidence.seconds }),
  });
  return {
    ...next,
    provenBy: deed.key === undefined ? next.provenBy : { ...next.provenBy, [taskId]: deed.key },
    evidenceChain: applyChainFromTaskEvidence(next.evidenceChain, taskId),
  };
}

/** From whoever has seen the user do it. What counts for nothing more is dropped before the guard hears of it. */
export async function submitTaskEvidence(taskId: string, evidence: TaskEvidence): Promise<void> {
  if (!isHomeTaskId(taskId)) return;
  const state = await todaysRuntime();
  const known = deedOf(taskId, evidence);
  if (!hasRoom(state, taskId) || (known && !isNew(state, taskId, known))) return;
  const { ok, reason } = await validateEvidenceSubmission(taskId, evidence);
  if (!ok) {
    if (reason) log.warn("evidence rejected:", reason);
    return;
  }
  const deed = deedOf(taskId, evidence);
  if (deed) await changeRuntime((current) => accept(current, taskId, evidence, deed));
}

/** The day's seconds of sleep sounds. Stored by the minute: they come every few seconds, all night. */
export async function reportSoundPlaySeconds(seconds: number): Promise<void> {
  const state = await todaysRuntime();
  const { soundSeconds } = entryOf(state, "sound_listen");
  if (!hasRoom(state, "sound_listen")) return;
  const played = Math.max(soundSeconds, seconds);
  if (Math.floor(played / 60) > Math.floor(soundSeconds / 60)) {
    await changeRuntime((current) => withEntry(current, "sound_listen", { soundSeconds: played }));
  }
  if (checkSoundPlayEvidence(played)) {
    await submitTaskEvidence("sound_listen", { type: "sound_play", seconds: played });
  }
}

export async function markEvidenceChainDeviceStep(): Promise<void> {
  await todaysRuntime();
  await changeRuntime((state) => {
    const evidenceChain = applyChainDeviceStep(state.evidenceChain);
    return evidenceChain === state.evidenceChain ? state : { ...state, evidenceChain };
  });
}

/** Whatever can be seen without the feature that did it telling of it. */
export const refreshAutoChecks = singleFlight(async (): Promise<void> => {
  if (currentLiveSensor().connected || getMonitoringState().isMonitoring) await markEvidenceChainDeviceStep();
  await submitTaskEvidence("early_sleep", { type: "early_sleep" });
  await submitTaskEvidence("morning_report_checkin", { type: "morning_checkin" });
  await submitTaskEvidence("ring_sync", { type: "ring_sync" });
  await reportSoundPlaySeconds(getTodaySoundPlaySeconds());
});
