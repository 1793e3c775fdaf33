import { createLog, failureText } from "@/core/log";
import { getNightDateFromIso } from "@/features/nights/sleep/nightDate";
import { type AudioSessionLease, acquireAudioSession } from "@/features/sound/voice/audioSession";
import { openFileCapture, type VoiceCapture } from "@/features/sound/voice/hear/voiceCaptures";
import type { VoiceClip } from "@/features/sound/voice/hear/voiceClip";
import { deleteTemporaryClip } from "@/features/sound/voice/voiceFiles";
import { canUseMicrophoneSnore } from "@/features/user/consent/gates";
import { type ClipStats, classifySleepClip, NO_CLIPS, recordingTypeOf } from "./clipClassifier";
import { keepClip } from "./clipStore";
import { type ClipSound, createRoomHush, type RoomHush } from "./roomHush";
import type { MonitorStage } from "./types";

const log = createLog("SleepMonitor");

const CLIP_MS = 30_000;
/** The last clip of a night ends with the hand that reaches for the phone. */
const SHORTEST_LAST_CLIP_MS = 10_000;

export interface SleepAudioContext {
  stage: MonitorStage | null;
  motionAvg: number | null;
}

interface Watch {
  sessionId: string;
  context(): SleepAudioContext;
  /** Held all night, so that nobody takes the microphone between two clips. */
  lease: AudioSessionLease;
  capture: VoiceCapture | null;
  clipStartedAt: number;
  hush: RoomHush;
  hadRecentSnore: boolean;
  stats: ClipStats;
  /** The change of clips under way. */
  turning: Promise<void> | null;
  ending: Promise<ClipStats> | null;
}

let watch: Watch | null = null;
/** A watch that waits for the phone's sound: whoever ends the night meanwhile has to end it, too. */
let opening: Promise<boolean> | null = null;

/** Whether the night is recorded, also while one clip gives way to the next. */
export const isSleepAudioRecording = (): boolean => Boolean(watch?.capture || watch?.turning);

/** What has been heard so far; null while nothing listens. */
export const sleepAudioStats = (): ClipStats | null => watch?.stats ?? null;

async function openClip(mine: Watch): Promise<void> {
  const isWanted = () => !mine.ending && canUseMicrophoneSnore();
  mine.clipStartedAt = Date.now();
  if (!isWanted()) return;
  try {
    mine.capture = await openFileCapture(isWanted);
  } catch (failure) {
    log.warn("录音失败:", failureText(failure));
  }
}

async function judge(mine: Watch, clip: VoiceClip | null, sound: ClipSound, lengthMs: number): Promise<void> {
  const isKept = canUseMicrophoneSnore() && sound.isLoud;
  const { isRhythmic } = sound;
  const { hadRecentSnore } = mine;
  const verdict = classifySleepClip({ durationMs: lengthMs, ...mine.context(), hadRecentSnore, isRhythmic });
  if (!isKept || verdict.kind === "silent") {
    if (clip) await deleteTemporaryClip(clip.uri);
    return;
  }
  const now = Date.now();
  const id = `rec_${now}`;
  const timestamp = new Date(now).toISOString();
  const { kind, confidence, snoreMinutes = 0 } = verdict;
  mine.hadRecentSnore = kind === "snore";
  const { stats } = mine;
  if (kind === "snore") {
    mine.stats = {
      ...stats,
      snoreEvents: stats.snoreEvents + 1,
      snoreMinutes: Math.round((stats.snoreMinutes + snoreMinutes) * 100) / 100,
    };
  }
  if (kind === "breath_event") {
    mine.stats = { ...stats, breathEvents: [...stats.breathEvents, { observedAt: timestamp, clipId: id, confidence }] };
  }
  // A full phone heard the sound all the same, but has nothing to play.
  if (!clip) return;
  const type = recordingTypeOf(kind);
  const recording = { id, uri: clip.uri, timestamp, durationMillis: lengthMs, type, confidence };
  await keepClip({ ...recording, sessionId: mine.sessionId }, getNightDateFromIso(timestamp));
}

/** Ends a clip, begins the next at once, and only then looks at what the first one holds. */
async function turnClip(mine: Watch): Promise<void> {
  const { capture } = mine;
  mine.capture = null;
  const lengthMs = Date.now() - mine.clipStartedAt;
  const clip = (await capture?.end(lengthMs)) ?? null;
  const sound = mine.hush.endClip();
  await openClip(mine);
  if (capture) await judge(mine, clip, sound, clip?.durationMs ?? lengthMs);
}

/** Hears how loud the room is; called once a second by whoever keeps the night's time. */
export function hearTheRoom(): void {
  const mine = watch;
  if (!mine || mine.ending || mine.turning) return;
  try {
    const level = mine.capture?.level();
    if (level != null) mine.hush.hear(level);
  } catch {
    // A recorder that broke is replaced with the next clip.
  }
  if (Date.now() - mine.clipStartedAt < CLIP_MS) return;
  if (!canUseMicrophoneSnore()) return void stopSleepAudioMonitor({ discard: true });
  mine.turning = turnClip(mine)
    .catch((failure) => log.warn("停止录音失败:", failureText(failure)))
    .finally(() => {
      mine.turning = null;
    });
}

async function open(sessionId: string, context: Watch["context"], stats: ClipStats): Promise<boolean> {
  const session = await acquireAudioSession("sleep_monitor");
  if (!session.ok) return false;
  const mine: Watch = {
    sessionId,
    context,
    lease: session.lease,
    capture: null,
    clipStartedAt: 0,
    hush: createRoomHush(),
    hadRecentSnore: false,
    stats,
    turning: null,
    ending: null,
  };
  watch = mine;
  mine.turning = openClip(mine);
  await mine.turning;
  mine.turning = null;
  if (mine.capture) return true;
  await close(mine, { discard: true });
  return false;
}

/** Holds the microphone from here on; answers whether it records. Never rejects. */
export async function startSleepAudioMonitor(
  sessionId: string,
  context: Watch["context"],
  stats: ClipStats = NO_CLIPS,
): Promise<boolean> {
  if (watch) return isSleepAudioRecording();
  opening ??= open(sessionId, context, stats).finally(() => {
    opening = null;
  });
  return opening;
}

interface StopOptions {
  /** Nothing of the running clip is kept. */
  discard?: boolean;
}

async function end(mine: Watch, { discard = false }: StopOptions): Promise<ClipStats> {
  await mine.turning;
  const { capture } = mine;
  mine.capture = null;
  try {
    const lengthMs = Date.now() - mine.clipStartedAt;
    if (discard || lengthMs < SHORTEST_LAST_CLIP_MS) await capture?.discard();
    else if (capture) await judge(mine, await capture.end(lengthMs), mine.hush.endClip(), lengthMs);
  } finally {
    watch = null;
    await mine.lease.release().catch((failure) => log.warn("session not given back", failureText(failure)));
  }
  return mine.stats;
}

function close(mine: Watch, options: StopOptions): Promise<ClipStats> {
  mine.ending ??= end(mine, options);
  return mine.ending;
}

/** Frees the microphone and answers what the night sounded like; null when nothing listened. */
export async function stopSleepAudioMonitor(options: StopOptions = {}): Promise<ClipStats | null> {
  if (!watch) await opening;
  return watch && close(watch, options);
}
