export interface PcmCaptureFrame {
  id: string;
  /** One frame of captured sound in Base64. */
  audio?: string;
  /** In decibels, as the phone's recorder meters it. */
  level?: number | null;
}

export interface PcmPlaybackEvent {
  id: string;
  /** "audible" while it sounds, "completed" at its natural end; anything else is a failure. */
  status: string;
  /** Something of it has been heard. */
  audible: boolean;
}

export interface PcmClip {
  uri: string;
  durationMs: number;
}

export interface PcmEvents {
  VelmoPcmCaptureFrame: PcmCaptureFrame;
  VelmoPcmPlayback: PcmPlaybackEvent;
}

/**
 * Microphone and loudspeaker frame by frame. What is played is mono, 16 bit, 24,000 samples a second, in Base64. Each
 * capture and each playback has an id of its own, so that what an old one still says reaches no new one.
 */
export interface VoicePcm {
  beginCapture(id: string): Promise<boolean>;
  /** Ends a capture and answers its clip, unless that is discarded or there is none. */
  endCapture(id: string, discard: boolean): Promise<PcmClip | null>;
  beginPlayback(id: string): Promise<boolean>;
  /** Answers only when there is room for more: at most a few seconds wait to be heard. False ends the stream. */
  appendPlayback(id: string, audio: string): Promise<boolean>;
  /** Nothing more comes: what is there is played out. */
  finishPlayback(id: string): Promise<unknown>;
  /** Silence at once; answers whether something was heard. */
  stopPlayback(id: string): Promise<boolean>;
  addListener<Name extends keyof PcmEvents>(name: Name, listener: (event: PcmEvents[Name]) => void): { remove(): void };
}
