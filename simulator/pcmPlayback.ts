import { wait } from "@/core/async";
import { base64ToBytes } from "@/platform/base64";
import type { PcmPlaybackEvent, VoicePcm } from "@/platform/voicePcm.types";
import type { Speaker } from "./speaker";

const RATE = 24_000;
/** Sound is taken in only so far ahead of what is heard. */
const LONGEST_AHEAD = 3;
const LEAD = 0.03;

interface Playback {
  startsAt: number;
  endsAt: number;
  silence: (() => void)[];
}

type PcmPlayback = Pick<VoicePcm, "beginPlayback" | "appendPlayback" | "finishPlayback" | "stopPlayback">;

/** Plays frames without a gap, as the phone's own module does. */
export function createPcmPlayback(speaker: Speaker, report: (event: PcmPlaybackEvent) => void) {
  const playbacks = new Map<string, Playback>();
  const isOn = (id: string, playback: Playback) => playbacks.get(id) === playback;
  const waitUntil = (moment: number) => wait(Math.max(0, moment - speaker.now()) * 1000);

  const module: PcmPlayback = {
    async beginPlayback(id) {
      const playback = { startsAt: 0, endsAt: 0, silence: [] };
      playbacks.set(id, playback);
      return (await speaker.open()) && isOn(id, playback);
    },
    async appendPlayback(id, audio) {
      const playback = playbacks.get(id);
      if (!playback) return false;
      const samples = new Int16Array(base64ToBytes(audio).buffer);
      const at = Math.max(speaker.now() + LEAD, playback.endsAt);
      playback.silence.push(speaker.play(samples, RATE, at));
      playback.endsAt = at + samples.length / RATE;
      if (!playback.startsAt) {
        playback.startsAt = at;
        void waitUntil(at).then(() => isOn(id, playback) && report({ id, status: "audible", audible: true }));
      }
      await waitUntil(playback.endsAt - LONGEST_AHEAD);
      return isOn(id, playback);
    },
    async finishPlayback(id) {
      const playback = playbacks.get(id);
      if (!playback) return;
      await waitUntil(playback.endsAt);
      if (isOn(id, playback)) report({ id, status: "completed", audible: true });
    },
    async stopPlayback(id) {
      const playback = playbacks.get(id);
      playbacks.delete(id);
      for (const silence of playback?.silence ?? []) silence();
      return Boolean(playback?.startsAt && playback.startsAt <= speaker.now());
    },
  };
  return { module, isSounding: () => playbacks.size > 0 };
}
