/** A file among the app's own: a number on phones, an address in a browser. */
export interface BundledSound {
  resource: number | string;
}

/** A file on the phone, an address, or one of the app's own files. */
export type AudioSource = string | BundledSound;

export interface AudioPlayerOptions {
  /** Leaves the phone's audio session open when this player pauses. */
  keepsSession?: boolean;
  downloadFirst?: boolean;
  /** In seconds. */
  forwardBuffer?: number;
}

export interface AudioStatus {
  isLoaded: boolean;
  playing: boolean;
  isBuffering: boolean;
  didJustFinish: boolean;
  playbackState: string;
  /** In seconds. */
  duration: number;
  currentTime: number;
  error: string | null;
}

export interface LockScreenTexts {
  title: string;
  artist: string;
  albumTitle?: string;
}

export interface AudioPlayer {
  loop: boolean;
  /** 0 to 1. */
  volume: number;
  status(): AudioStatus;
  subscribe(listener: (status: AudioStatus) => void): () => void;
  play(): void;
  pause(): void;
  seekTo(seconds: number): Promise<void>;
  replace(source: AudioSource): void;
  /** An endless sound has no place to seek to. */
  showOnLockScreen(texts: LockScreenTexts, options?: { isEndless?: boolean }): void;
  updateLockScreen(texts: LockScreenTexts): void;
  leaveLockScreen(): void;
  remove(): void;
}

/** How the phone's one audio session behaves towards the microphone, other apps and the background. */
export interface AudioMode {
  allowsRecording: boolean;
  interruption: "duckOthers" | "doNotMix" | "mixWithOthers";
  playsInBackground: boolean;
}
