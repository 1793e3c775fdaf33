import { Asset } from "expo-asset";
import { createAudioPlayer as createNative } from "expo-audio";
import { once } from "@/core/async";
import type { AudioPlayer, AudioPlayerOptions, AudioSource, BundledSound } from "./audio.types";
import { makeNotificationChannel } from "./notifications";

const native = (source: AudioSource) => (typeof source === "string" ? source : source.resource);

/** The library's own channel for the controls, which bears its id for a name in the phone's settings. */
const nameControls = once(() =>
  makeNotificationChannel({ id: "expo_audio_channel", name: "播放控制", importance: "low" }),
);

export function createAudioPlayer(source: AudioSource, options: AudioPlayerOptions = {}): AudioPlayer {
  const player = createNative(native(source), {
    updateInterval: 250,
    keepAudioSessionActive: options.keepsSession,
    downloadFirst: options.downloadFirst,
    preferredForwardBufferDuration: options.forwardBuffer,
  });
  return {
    get loop() {
      return player.loop;
    },
    set loop(loop) {
      player.loop = loop;
    },
    get volume() {
      return player.volume;
    },
    set volume(volume) {
      player.volume = volume;
    },
    status: () => player.currentStatus,
    subscribe(listener) {
      const subscription = player.addListener("playbackStatusUpdate", listener);
      return () => subscription.remove();
    },
    play: () => player.play(),
    pause: () => player.pause(),
    seekTo: (seconds) => player.seekTo(seconds),
    replace: (next) => player.replace(native(next)),
    showOnLockScreen(texts, { isEndless = false } = {}) {
      nameControls().catch(() => undefined);
      player.setActiveForLockScreen(true, texts, {
        showSeekForward: !isEndless,
        showSeekBackward: !isEndless,
        isLiveStream: isEndless,
      });
    },
    updateLockScreen: (texts) => player.updateLockScreenMetadata(texts),
    // To set it inactive would take the controls from whoever has them by now.
    leaveLockScreen: () => player.clearLockScreenControls(),
    remove: () => player.remove(),
  };
}

/**
 * Takes the loudspeaker for sound that no player makes, and answers how to give it back: other apps pause theirs, and go on
 * after it. A player without a sound does so, since the library gives back only what its players have taken.
 */
export function holdLoudspeaker(): () => void {
  const player = createNative(null, { keepAudioSessionActive: true });
  player.play();
  return () => {
    try {
      player.remove();
    } catch {
      // A broken player holds nothing.
    }
  };
}

/** The address at which one of the app's own sounds can be opened; nothing when there is none. */
export async function bundledAddress({ resource }: BundledSound): Promise<string | undefined> {
  const asset = Asset.fromModule(resource);
  if (!asset.localUri && asset.uri) await asset.downloadAsync();
  return asset.localUri || asset.uri || undefined;
}
