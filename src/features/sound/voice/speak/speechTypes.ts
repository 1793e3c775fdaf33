import type { EffectiveVoiceConfig } from "./voiceStyles";

export type SpeechScene = "chat" | "bedtime" | "classroom";
/** The cloud's voice or the phone's own. */
export type SpeechEngine = "neural" | "native";
export type SpeechPhase = "idle" | "preparing" | "playing" | "paused";
export type SpeechStatus = "completed" | "failed" | "cancelled" | "timed_out" | "blocked";

/** How the server renders the cloud voice now. */
export interface TtsRenderProfile {
  version: string;
  provider?: string;
  model?: string;
  available: boolean;
}

/** Where to go on; plain data that may be stored as JSON. */
export interface SpeechBookmark {
  /** The version of the texts: another one starts from its beginning. */
  contentVersion: string;
  playbackId: string;
  segmentIndex: number;
  chunkIndex: number;
  seconds: number;
  engine: SpeechEngine;
  voice: EffectiveVoiceConfig;
  profile?: TtsRenderProfile;
}

export interface SpeechResult {
  status: SpeechStatus;
  reason?: string;
  engine?: SpeechEngine;
  playbackId: string;
  bookmark?: SpeechBookmark;
}

export interface SpeakOptions {
  /** Default "chat". */
  scene?: SpeechScene;
  /** What is spoken: its phase can be watched, and its sound is kept. */
  cacheKey?: string;
  /** Stops everything else first. */
  interrupt?: boolean;
  resume?: SpeechBookmark;
  /** Goes on when the app is left; default for "bedtime" only. */
  background?: boolean;
  /** The user pressed read-aloud on a chat message. */
  manualChat?: boolean;
  /** The title on the lock screen. */
  title?: string;
  /** The speed of the phone's own voice, in place of the voice style's. */
  rate?: number;
  pitch?: number;
  onSynthesizing?: () => void;
  onPlaying?: () => void;
  onDone?: () => void;
  onError?: (failure: Error) => void;
  onEngine?: (engine: SpeechEngine) => void;
  onBookmark?: (bookmark: SpeechBookmark) => void;
}

export interface StorySpeechOptions extends Omit<SpeakOptions, "scene" | "interrupt" | "onSynthesizing"> {
  startSegmentIndex?: number;
  /** Silence between two segments. */
  pauseMs?: number;
  onSynthesizing?: (segmentIndex: number) => void;
  onSegmentStart?: (segmentIndex: number) => void;
  onSegmentEnd?: (segmentIndex: number) => void;
}
