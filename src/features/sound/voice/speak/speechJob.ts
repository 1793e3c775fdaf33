import type { ApiVoiceSession } from "@/features/user/account/captures";
import type { AudioPlayer } from "@/platform/audio.types";
import type { VoiceTask } from "../voiceTask";
import type {
  SpeakOptions,
  SpeechBookmark,
  SpeechEngine,
  SpeechPhase,
  SpeechScene,
  SpeechStatus,
  StorySpeechOptions,
  TtsRenderProfile,
} from "./speechTypes";

/** One speech, queued or running. */
export interface SpeechJob {
  /** The playback id; a resumed speech keeps it. */
  id: string;
  task: VoiceTask;
  /** What its phase is watched by; empty when nobody watches. */
  key: string;
  texts: readonly string[];
  contentVersion: string;
  scene: SpeechScene;
  options: SpeakOptions;
  /** Only for a story. */
  story?: StorySpeechOptions;
  background: boolean;
  queuedAt: number;
  phase: Exclude<SpeechPhase, "idle">;
  bookmark?: SpeechBookmark;
  cancelReason?: "user_stopped" | "app_background" | "audio_preempted";
  /** Plays all files of the speech, one after another. */
  player?: AudioPlayer;
  /** The engine that spoke last. */
  engine?: SpeechEngine;
  profile?: TtsRenderProfile;
  /** From queueing to the first sound; undefined while nothing was heard. */
  firstAudioMs?: number;
  /** What became of a streamed voice, for the server's statistics. */
  streamNote?: "mimo_pcm_stream" | "mimo_pcm_to_mp3";
  /** The session with which the outcome is reported. */
  reportSession?: ApiVoiceSession | null;
}

/** How a speech ends. */
export interface SpeechEnd {
  status: SpeechStatus;
  reason?: string;
}

export const CANCELLED: SpeechEnd = { status: "cancelled" };
