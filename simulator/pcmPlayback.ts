/*
 * Plays pieces of 16-bit sound back to back through the speaker, reports each one that has run
 * out, and silences the rest on close.
 */
import { type OpenPcmOutput, PLAYBACK_RATE } from "@/platform/voicePcmPlayback";
import type { Speaker } from "./speaker";

const LEAD = 0.03;

/** A loudspeaker for sound that comes piece by piece. */
export function createPcmOutput(speaker: Speaker) {
  const open = new Set<object>();
  const openOutput: OpenPcmOutput = async (onPlayed) => {
    if (!(await speaker.open())) throw new Error("the browser keeps the page silent");
    let endsAt = 0;
    const stops = new Set<() => void>();
    const output = {
      queue(samples: Int16Array) {
        // A piece follows the one before, or starts LEAD from now if that has ended: at 5.0,
        // endsAt 5.2 gives 5.2, while endsAt 4.0 gives 5.03.
        const at = Math.max(speaker.now() + LEAD, endsAt);
        endsAt = at + samples.length / PLAYBACK_RATE;
        const silence = speaker.play(samples, PLAYBACK_RATE, at);
        const timer = setTimeout(
          () => {
            stops.delete(stop);
            onPlayed();
          },
          (endsAt - speaker.now()) * 1000,
        );
        const stop = () => {
          clearTimeout(timer);
          silence();
        };
        stops.add(stop);
      },
      close() {
        // Pieces cut off here never reach onPlayed, since their timers are cleared.
        for (const stop of stops) stop();
        open.delete(output);
      },
    };
    open.add(output);
    return output;
  };
  return { openOutput, isSounding: () => open.size > 0 };
}
