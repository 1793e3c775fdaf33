import { createSerialQueue } from "@/core/async";
import type { AudioMode } from "@/platform/audio.types";
import { applyAudioMode } from "@/platform/audioMode";
import { holdLoudspeaker } from "@/platform/audioPlayer";

export type AudioSessionOwner = "sleep_monitor" | "voice_input" | "tts";

export interface AudioSessionLease {
  id: number;
  owner: AudioSessionOwner;
  isActive(): boolean;
  /** Answers whether this call ended the lease. Rejects, after cleaning up, when the phone refuses to go back. */
  release(): Promise<boolean>;
}

export type AudioSessionAcquireResult =
  { ok: true; lease: AudioSessionLease } | { ok: false; blockedBy: AudioSessionOwner | "audio_mode_error" };

export interface AudioSessionAcquireOptions {
  /** Called when a stronger owner takes over. Must not wait for another lease: it would wait for itself. */
  onPreempt?: () => void | Promise<void>;
  /** Whether the owner was silenced from outside, and holds the session for nothing: background sound then ends him. */
  isResting?: () => boolean;
  /** Speech that goes on while the app is in the background. */
  background?: boolean;
}

/** `pause` answers whether something was playing and is paused now. */
export interface BgmSessionHooks {
  pause(): boolean;
  resume(): void;
}

interface Lease {
  id: number;
  owner: AudioSessionOwner;
  onPreempt?: AudioSessionAcquireOptions["onPreempt"];
  isResting?: AudioSessionAcquireOptions["isResting"];
  /** Gives the loudspeaker back to other apps. */
  letGo?: () => void;
}

const PRIORITY: Record<AudioSessionOwner, number> = { sleep_monitor: 3, voice_input: 2, tts: 1 };

const MODES = {
  recording: {
    allowsRecording: true,
    interruption: "duckOthers",
    playsInBackground: false,
  },
  sleep_recording: {
    allowsRecording: true,
    interruption: "duckOthers",
    playsInBackground: true,
  },
  tts_playback: {
    allowsRecording: false,
    interruption: "doNotMix",
    playsInBackground: false,
  },
  tts_background: {
    allowsRecording: false,
    interruption: "doNotMix",
    playsInBackground: true,
  },
  bgm_playback: {
    allowsRecording: false,
    interruption: "mixWithOthers",
    playsInBackground: true,
  },
} as const satisfies Record<string, AudioMode>;

const BLOCKED_MESSAGES: Record<AudioSessionOwner, string> = {
  sleep_monitor: "睡眠声音监测正在使用麦克风，请先结束监测再按住说话",
  voice_input: "麦克风正在使用中",
  tts: "正在停止朗读，请稍后再按住说话",
};

const steps = createSerialQueue();
let current: Lease | null = null;
let nextId = 1;
let hooks: BgmSessionHooks | null = null;
let isBgmPaused = false;
let duckRequests = 0;

function modeFor(owner: AudioSessionOwner, background: boolean): AudioMode {
  if (owner === "sleep_monitor") return MODES.sleep_recording;
  if (owner === "voice_input") return MODES.recording;
  if (background) return MODES.tts_background;
  return duckRequests > 0 ? { ...MODES.tts_playback, interruption: "duckOthers" } : MODES.tts_playback;
}

function resumeBgm() {
  if (!isBgmPaused) return;
  isBgmPaused = false;
  hooks?.resume();
}

async function preempt({ onPreempt }: Lease) {
  try {
    await onPreempt?.();
  } catch {
    // The stronger owner takes over all the same.
  }
}

async function grant(
  owner: AudioSessionOwner,
  { onPreempt, isResting, background = false }: AudioSessionAcquireOptions,
): Promise<AudioSessionAcquireResult> {
  const mixesWithBgm = owner === "tts" && duckRequests > 0;
  if (current && PRIORITY[owner] <= PRIORITY[current.owner]) return { ok: false, blockedBy: current.owner };
  const weaker = current;
  const lease: Lease = { id: nextId++, owner, onPreempt, isResting };
  // The session counts as taken from here on: sound that was just paused must not come back during the change.
  current = lease;
  if (weaker) await preempt(weaker);
  else if (!isBgmPaused && !mixesWithBgm) isBgmPaused = hooks?.pause() ?? false;
  try {
    await applyAudioMode(modeFor(owner, background));
    // A whole night long nobody else's sound is lowered.
    if (owner !== "sleep_monitor") lease.letGo = holdLoudspeaker();
    // Not before: an iPhone that is let go for a moment would silence the microphone that has just been opened.
    weaker?.letGo?.();
  } catch {
    current = null;
    weaker?.letGo?.();
    resumeBgm();
    return { ok: false, blockedBy: "audio_mode_error" };
  }
  const { id } = lease;
  return {
    ok: true,
    lease: { id, owner, isActive: () => current === lease, release: () => steps.run(() => release(lease)) },
  };
}

async function release(lease: Lease): Promise<boolean> {
  if (current !== lease) return false;
  current = null;
  try {
    await applyAudioMode(MODES.bgm_playback);
  } finally {
    resumeBgm();
    lease.letGo?.();
  }
  return true;
}

/** One owner at a time has the phone's audio session; the night's recording goes before the voice, the voice before speech. */
export const acquireAudioSession = (
  owner: AudioSessionOwner,
  options: AudioSessionAcquireOptions = {},
): Promise<AudioSessionAcquireResult> => steps.run(() => grant(owner, options));

/** Background sound asks before it starts; false while somebody has the session. */
export const prepareBgmAudioSession = (): Promise<boolean> =>
  steps.run(async () => {
    if (current) return false;
    try {
      await applyAudioMode(MODES.bgm_playback);
      return true;
    } catch {
      return false;
    }
  });

/** Background sound that comes while somebody has the session is resumed with it; false when the session is free. */
export function resumeBgmAtRelease(): boolean {
  if (!current) return false;
  isBgmPaused = true;
  if (current.isResting?.()) void preempt(current);
  return true;
}

export function registerBgmSessionHooks(next: BgmSessionHooks): () => void {
  hooks = next;
  return () => {
    if (hooks === next) hooks = null;
  };
}

export const getActiveAudioSessionOwner = (): AudioSessionOwner | null => current?.owner ?? null;
export const isAudioSessionOwnerActive = (owner: AudioSessionOwner): boolean => current?.owner === owner;

/** While anybody wants it, speech lowers the background sound instead of pausing it. Call it on changes only. */
export function setTtsShouldDuckOthers(flag: boolean): void {
  duckRequests = Math.max(0, duckRequests + (flag ? 1 : -1));
}

/** Why Velmo can't be heard just now. */
export const speechBlockedMessage = (): string =>
  current?.owner === "sleep_monitor" ? "手机正在记今晚的声音，Velmo先不说话" : "这会儿说不出声，稍后再试";

export const voiceInputBlockedMessage = (blockedBy: string): string =>
  BLOCKED_MESSAGES[blockedBy as AudioSessionOwner] ?? "暂时无法切换麦克风模式，请稍后重试";
