import { createEmitter } from "@/core/emitter";
import type { AudioMode, AudioPlayer, AudioStatus, LockScreenTexts } from "@/platform/audio.types";
import { type Media, SilentMedia } from "./media";

const EVENTS = ["loadedmetadata", "playing", "pause", "waiting", "timeupdate", "ended", "error"];
const hasLoudspeaker = typeof Audio !== "undefined" && !navigator.userAgent.includes("jsdom");

interface Focus {
  acquire(): Promise<boolean>;
  releaseFocus(): Promise<void>;
  addListener(event: string, listener: (change: unknown) => void): { remove(): void };
}

/** The phone's loudspeaker: knows what is playing, and can refuse as a phone does. */
export function createAudio(openAddress: (uri: string) => string) {
  const players = new Set<Media>();
  const settings = {
    /** How long a file is, in seconds; undefined for one that cannot be read. Only where nothing is heard. */
    lengthOf: (_address: string): number | undefined => 60,
    /** Called when a player is made; may throw. */
    onOpen: (_address: string): void => undefined,
    refusesModes: false,
    /** The focus for a whole night, a module of its own on some phones. */
    focus: null as Focus | null,
  };
  let mode: AudioMode | null = null;
  const holders = new Set<object>();
  let lockScreen: { media: Media; texts: LockScreenTexts } | null = null;

  return Object.assign(settings, {
    mode: () => mode,
    setMode(next: AudioMode) {
      if (settings.refusesModes) throw new Error("the phone refused the audio mode");
      mode = next;
    },
    lockScreen: () => lockScreen?.texts ?? null,
    /** Other apps' sounds wait until it is given back. */
    hold() {
      const holder = {};
      holders.add(holder);
      return () => void holders.delete(holder);
    },
    isHeld: () => holders.size > 0,
    /** Everything that sounds now. */
    sounding: () =>
      [...players]
        .filter(({ paused, ended }) => !paused && !ended)
        .map(({ src, volume, loop, currentTime }) => ({ src, volume, loop, currentTime })),
    players: () => [...players],

    open(address: string): Omit<AudioPlayer, "replace"> & { load(address: string): void } {
      settings.onOpen(address);
      const source = (uri: string) => (hasLoudspeaker ? openAddress(uri) : uri);
      const media: Media = hasLoudspeaker ? new Audio() : new SilentMedia((file) => settings.lengthOf(file));
      const changed = createEmitter<[AudioStatus]>();
      const status = (didJustFinish = false): AudioStatus => ({
        isLoaded: media.readyState >= 1,
        playing: !media.paused && !media.ended,
        isBuffering: !media.paused && media.readyState < 3,
        didJustFinish,
        playbackState: media.error ? "error" : media.ended ? "ended" : media.readyState >= 1 ? "ready" : "idle",
        duration: Number.isFinite(media.duration) ? media.duration : 0,
        currentTime: media.currentTime,
        error: media.error ? `media error ${media.error.code}` : null,
      });
      for (const event of EVENTS) media.addEventListener(event, () => changed.emit(status(event === "ended")));
      media.src = source(address);
      players.add(media);
      const leaveLockScreen = () => {
        if (lockScreen?.media === media) lockScreen = null;
      };

      return {
        get loop() {
          return media.loop;
        },
        set loop(loop) {
          media.loop = loop;
        },
        get volume() {
          return media.volume;
        },
        set volume(volume) {
          media.volume = volume;
        },
        status,
        subscribe: changed.subscribe,
        // A browser refuses to sound before the first touch; the player then simply does not play.
        play: () => void media.play().catch(() => changed.emit(status())),
        pause: () => media.pause(),
        async seekTo(seconds) {
          media.currentTime = seconds;
        },
        load(next) {
          media.src = source(next);
        },
        showOnLockScreen(texts) {
          lockScreen = { media, texts };
        },
        updateLockScreen(texts) {
          if (lockScreen?.media === media) lockScreen = { media, texts };
        },
        leaveLockScreen,
        remove() {
          leaveLockScreen();
          media.pause();
          media.src = "";
          players.delete(media);
        },
      };
    },
  });
}
