import { coalesced, singleFlight } from "@/core/async";
import { energyDay, eveningDay } from "@/core/days";
import { createLog } from "@/core/log";
import { civilDaysBetween, HOUR_MS, localClock } from "@/core/time";
import { getCbtiStateSync, loadCbtiState } from "@/features/mind/cbti/store/planStore";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { getLastNight, getLastNightDate } from "@/features/nights/sleep/lastNight";
import { getLastSleepNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { resolveRingSyncToastNightDate } from "@/features/nights/sleep/ringSleepDate";
import {
  getCurrentSession,
  getLastSession,
  getMonitoringState,
  type SleepMonitorSession,
} from "@/features/sound/sleepMonitor";
import { getTodaySoundPlaySeconds } from "@/features/sound/sound/playTracking";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { getEnergyAccount, loadEnergyState } from "@/features/user/energy/energyStore";
import { checkIn } from "@/features/user/energy/taskRewards";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { applyChainDeviceStep, applyChainFromTaskEvidence } from "./evidenceChain";
import { validateEvidenceSubmission } from "./evidenceGuard";
import { entryOf, proofDay, proofsToday, withEntry } from "./runtimeRules";
import { changeRuntime, limitOf, sameAccount, todaysRuntime } from "./taskRuntime";
import { type HomeTaskId, isHomeTaskId, type TaskEvidence, type TaskRuntimeState } from "./types";

const log = createLog("taskEngine");

/** How long sleep sounds must play on one day. */
export const SOUND_PLAY_TARGET_SECONDS = 600;
const NIGHT_COUNTS_MS = 36 * HOUR_MS;
const EVENING = 18;
const LATE = 23;

/** What was done, and when. */
interface Deed {
  at: number;
  /** The night that the deed proves, as nothing else does. */
  night?: string;
}

/** A night that was begun in the evening, before eleven; a try of some minutes is no night. */
function isEarlyNight({ startTime, endTime, kind }: SleepMonitorSession): boolean {
  const { hour } = localClock(Date.parse(startTime));
  const since = endTime === undefined ? 0 : Date.now() - Date.parse(endTime);
  const isNight = kind === "night" || kind === "gaps";
  return isNight && since >= 0 && since <= NIGHT_COUNTS_MS && hour >= EVENING && hour < LATE;
}

function earlyNight(): Deed | null {
  if (planBlocksNow("earlyBedAchievements")) return null;
  const session = [getLastSession(), getCurrentSession()].findLast((night) => night && isEarlyNight(night));
  const at = Date.parse(session?.startTime ?? "");
  // Whoever begins in the evening sleeps into the next day.
  return session ? { at, night: localClock(at + 6 * HOUR_MS).date } : null;
}

function morningCheckIn(): Deed | null {
  const night = getLastNight();
  return night?.checkInAt ? { at: Date.parse(night.checkInAt), night: night.nightDate } : null;
}

function ringSleep(): Deed | null {
  const { connected, snapshot } = currentLiveSensor();
  if (!connected || !canIngestDeviceHealth()) return null;
  const night = resolveRingSyncToastNightDate(snapshot, getLastSleepNight());
  return night ? { at: Date.now(), night } : null;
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
      return type === "dream_saved" ? done : null;
    case "sound_listen":
      return type === "sound_play" && checkSoundPlayEvidence(evidence.seconds) ? done : null;
    case "night_school_complete":
      // A class belongs to its evening, on either side of midnight.
      return type === "night_school_ceremony" ? { ...done, night: eveningDay() } : null;
  }
}

/**
 * A night proves once, on whatever day it is heard of; all else up to the day's limit. What waits from earlier days doesn't
 * count: who is paid for it this morning can prove this evening's too.
 */
function isWanted(state: TaskRuntimeState, taskId: HomeTaskId, deed: Deed | null): boolean {
  if (deed?.night) {
    const ahead = civilDaysBetween(deed.night, state.provenBy[taskId] ?? "");
    // A night far ahead was proved under a clock that stood wrong.
    return !(ahead >= 0 && ahead <= 2);
  }
  return proofsToday(state, taskId) < limitOf(taskId);
}

function accept(state: TaskRuntimeState, taskId: HomeTaskId, evidence: TaskEvidence, deed: Deed): TaskRuntimeState {
  if (!isWanted(state, taskId, deed)) return state;
  const { waiting } = entryOf(state, taskId);
  // The time also tells one proof from another.
  const at = Math.max(deed.at, (waiting.at(-1)?.at ?? 0) + 1);
  const next = withEntry(state, taskId, {
    evidenceCount: proofsToday(state, taskId) + 1,
    provedOn: proofDay(taskId),
    inProgress: false,
    waiting: [...waiting, { evidence, at }],
    ...(evidence.type === "sound_play" && { soundSeconds: evidence.seconds }),
  });
  return {
    ...next,
    provenBy: deed.night ? { ...next.provenBy, [taskId]: deed.night } : next.provenBy,
    evidenceChain: applyChainFromTaskEvidence(next.evidenceChain, taskId),
  };
}

/** Takes in what the user has done, from whoever has seen it. */
export async function submitTaskEvidence(taskId: string, evidence: TaskEvidence): Promise<void> {
  const isSameAccount = sameAccount();
  if (!isHomeTaskId(taskId) || !isWanted(await todaysRuntime(), taskId, deedOf(taskId, evidence))) return;
  const { ok, reason } = await validateEvidenceSubmission(taskId, evidence);
  if (!ok) {
    if (reason) log.warn("evidence rejected:", reason);
    return;
  }
  const deed = deedOf(taskId, evidence);
  if (deed && isSameAccount()) await changeRuntime((state) => accept(state, taskId, evidence, deed));
}

/** The day's seconds of sleep sounds. Stored by the minute: they come every few seconds, all night. */
export async function reportSoundPlaySeconds(seconds: number): Promise<void> {
  const state = await todaysRuntime();
  if (!isWanted(state, "sound_listen", null)) return;
  const { soundSeconds } = entryOf(state, "sound_listen");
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

/** When the user told of last night: in a check-in or, in the programme, in its diary, which stands for one. */
function timesTold(): string[] {
  const lastNight = getLastNightDate();
  const written = getCbtiStateSync().diary.find(({ nightDate, isRefused }) => nightDate === lastNight && !isRefused);
  return [getLastNight()?.checkInAt, written?.clientUpdatedAt].filter((time) => time !== undefined);
}

/** What was saved offline still keeps the streak, when the server hears of it on the same day. */
export const keepStreak = singleFlight(async (): Promise<void> => {
  await Promise.all([loadEnergyState(), loadCbtiState()]);
  const today = energyDay();
  const isToday = timesTold().some((time) => energyDay(Date.parse(time)) === today);
  if (isToday && getEnergyAccount().lastCheckIn !== today) await checkIn();
});

/** Whatever can be seen without the feature that did it telling of it. */
export const refreshAutoChecks = coalesced(async (): Promise<void> => {
  await Promise.all([todaysRuntime(), loadSleepNights()]);
  if (currentLiveSensor().connected || getMonitoringState().isMonitoring) await markEvidenceChainDeviceStep();
  if (checkEarlySleepEvidence()) await submitTaskEvidence("early_sleep", { type: "early_sleep" });
  if (checkMorningCheckInEvidence()) await submitTaskEvidence("morning_report_checkin", { type: "morning_checkin" });
  if (checkRingSyncEvidence()) await submitTaskEvidence("ring_sync", { type: "ring_sync" });
  await reportSoundPlaySeconds(getTodaySoundPlaySeconds());
  // Nobody waits for the server here.
  keepStreak().catch((failure: unknown) => log.warn("check-in not sent", failure));
});

export const hydrateTaskEngine = refreshAutoChecks;
