import { useEffect, useRef, useState } from "react";
import { type PlayedRecording, playRecording } from "@/features/sound/sleepMonitor";
import { showToast } from "@/ui";
import type { SoundStretch } from "./soundStretches";

/** Resolves when the sound is over; false when it can't be played. */
const playToEnd = (uri: string, onStart: (sound: PlayedRecording) => void) =>
  new Promise<boolean>((resolve) => {
    void playRecording(uri, () => resolve(true)).then((sound) => (sound ? onStart(sound) : resolve(false)));
  });

/** Plays one stretch of the night at a time, from its first sound to its last; it ends with the page. */
export function usePlayedSounds(isShown: boolean) {
  const [playingId, setPlayingId] = useState<string | null>(null);
  const newest = useRef(0);
  const played = useRef<PlayedRecording | null>(null);

  function stop() {
    newest.current += 1;
    played.current?.stop();
    played.current = null;
    setPlayingId(null);
  }

  async function press({ id, recordings }: SoundStretch): Promise<void> {
    stop();
    if (playingId === id) return;
    const mine = newest.current;
    setPlayingId(id);
    for (const { uri } of recordings.filter((recording) => recording.uri)) {
      const isPlayed = await playToEnd(uri, (sound) => {
        if (newest.current === mine) played.current = sound;
        else sound.stop();
      });
      if (newest.current !== mine) return;
      if (isPlayed) continue;
      showToast("这段录音现在放不了");
      break;
    }
    stop();
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the page goes
  useEffect(() => {
    if (isShown) return stop;
  }, [isShown]);
  return { playingId, press };
}
