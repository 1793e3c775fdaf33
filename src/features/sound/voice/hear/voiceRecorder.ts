import { singleFlight, wait } from "@/core/async";
import {
  captureMemoryScope,
  isMemoryScopeCurrent,
  subscribeMemoryScopeInvalidated,
} from "@/features/mind/memory/memoryScope";
import { type AudioSessionLease, acquireAudioSession, voiceInputBlockedMessage } from "../audioSession";
import { deleteTemporaryClip } from "../voiceFiles";
import { ensureMicPermission } from "./micAccess";
import { captureLog, errorName, openFileCapture, openPcmCapture, type VoiceCapture } from "./voiceCaptures";
import type { VoiceClip } from "./voiceClip";

export interface VoiceCaptureOptions {
  /** The caller has asked for the microphone already. */
  permissionGranted?: boolean;
  /** Names a live recognition that wants the sound frame by frame. */
  pcmId?: string;
}

export type VoiceCaptureStart =
  | { ok: true /** The sound is there frame by frame. */; pcm?: boolean }
  | {
      ok: false;
      reason: "busy" | "permission" | "sleep_monitor_active" | "audio_mode" | "recorder";
      message: string;
    };

const SHORTEST_CLIP_MS = 240;
const TRIES = 2;
const RETRY_PAUSE_MS = 160;

const SUPERSEDED: VoiceCaptureStart = { ok: false, reason: "busy", message: "录音已取消，请重新按住说话" };

/** The one capture of the app. Whoever takes the capture or the lease out of here ends it. */
let active: VoiceCapture | undefined;
let lease: AudioSessionLease | undefined;
let opening: Promise<unknown> | undefined;
/** Raised by everything that ends a capture, so that what still waits finds itself superseded. */
let generation = 0;

function captureMoment(): () => boolean {
  const now = generation;
  const scope = captureMemoryScope();
  return () => generation === now && isMemoryScopeCurrent(scope);
}

const discardActive = singleFlight(async () => {
  const capture = active;
  active = undefined;
  await capture?.discard();
});

/** Ends every recording. A recorder that comes up after this was called closes itself, which is waited for. */
async function stopEverything() {
  generation += 1;
  await discardActive();
  await opening;
}

/** Resolves when the microphone is free and nothing of the recording is left. */
export async function cancelVoiceCapture(): Promise<void> {
  const held = lease;
  lease = undefined;
  await stopEverything();
  await held?.release();
}

/**
 * Ends the recording for a stronger owner of the phone's sound. The session is gone already: it must not be given back,
 * and nothing here may wait for it.
 */
function yieldToStrongerOwner(): Promise<void> {
  lease = undefined;
  return stopEverything();
}

/** Opens the microphone; one that is no longer wanted is closed again. */
function bringUp(open: () => Promise<VoiceCapture | null>, isWanted: () => boolean): Promise<boolean> {
  const work = async () => {
    const capture = await open();
    if (capture && isWanted()) {
      active = capture;
      return true;
    }
    await capture?.discard();
    return false;
  };
  const result = work();
  opening = result.catch(() => undefined);
  return result;
}

async function record(isWanted: () => boolean, pcmId?: string): Promise<VoiceCaptureStart> {
  if (pcmId && (await bringUp(() => openPcmCapture(pcmId), isWanted))) {
    return isWanted() ? { ok: true, pcm: true } : SUPERSEDED;
  }
  for (let tries = 1; tries <= TRIES; tries++) {
    if (!isWanted()) return SUPERSEDED;
    try {
      const isUp = await bringUp(() => openFileCapture(isWanted), isWanted);
      return isUp && isWanted() ? { ok: true } : SUPERSEDED;
    } catch (failure) {
      captureLog.warn("begin failed", { attempt: tries, name: errorName(failure) });
      await wait(RETRY_PAUSE_MS);
    }
  }
  return { ok: false, reason: "recorder", message: "录音启动失败，请稍后重试" };
}

/** Starts the one recording; the newest start wins. Rejects when the phone refuses to give the audio session back. */
export async function beginVoiceClipDetailed(options: VoiceCaptureOptions = {}): Promise<VoiceCaptureStart> {
  const cancelled = cancelVoiceCapture();
  const isCurrent = captureMoment();
  await cancelled;
  if (!isCurrent()) return SUPERSEDED;

  const permission = options.permissionGranted ? "granted" : await ensureMicPermission();
  if (!isCurrent()) return SUPERSEDED;
  if (permission !== "granted") return { ok: false, reason: "permission", message: "需要麦克风权限" };

  const session = await acquireAudioSession("voice_input", { onPreempt: yieldToStrongerOwner });
  if (!isCurrent()) {
    if (session.ok) await session.lease.release();
    return SUPERSEDED;
  }
  if (!session.ok) {
    const { blockedBy } = session;
    const reasons = { sleep_monitor: "sleep_monitor_active", audio_mode_error: "audio_mode" } as const;
    const reason = blockedBy in reasons ? reasons[blockedBy as keyof typeof reasons] : "busy";
    return { ok: false, reason, message: voiceInputBlockedMessage(blockedBy) };
  }

  const mine = session.lease;
  lease = mine;
  const started = await record(() => isCurrent() && mine.isActive(), options.pcmId);
  if (!started.ok && lease === mine) {
    lease = undefined;
    await mine.release();
  }
  return started;
}

/**
 * The finished clip; null when there is none, or none worth keeping. What is spoken is spoken: from here on no cancel
 * takes it away, only another account.
 */
export async function endVoiceClip(fallbackDurationMs = 0): Promise<VoiceClip | null> {
  const capture = active;
  const held = lease;
  active = undefined;
  lease = undefined;
  const scope = captureMemoryScope();
  const clip = (await capture?.end(fallbackDurationMs)) ?? null;
  await held?.release().catch((failure) => captureLog.warn("session not given back", { name: errorName(failure) }));
  if (!clip || (clip.durationMs >= SHORTEST_CLIP_MS && isMemoryScopeCurrent(scope))) return clip;
  await deleteTemporaryClip(clip.uri);
  return null;
}

export function getVoiceInputMetering(): number | null {
  try {
    return active?.level() ?? null;
  } catch {
    return null;
  }
}

// The next account hears nothing of this one.
subscribeMemoryScopeInvalidated(() => {
  cancelVoiceCapture().catch((failure) => captureLog.warn("not cancelled", { name: errorName(failure) }));
});
