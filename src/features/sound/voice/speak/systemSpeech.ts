/*
 * Speaks a chunk in the phone's own voice, piece after piece, and stops at the first piece that
 * does not complete. Each piece turns the voice's callbacks, a time limit and the task's abort
 * signal into one outcome, whichever comes first.
 */
import { startSystemVoice, stopSystemVoice } from "@/platform/systemVoice";
import type { VoiceTask } from "../voiceTask";
import type { ChunkOutcome } from "./filePlayback";
import { splitForNativeSpeech } from "./speechText";
import type { SpeechScene } from "./speechTypes";
import type { EffectiveVoiceConfig } from "./voiceStyles";

const SHORTEST_LIMIT_MS = 15_000;
const LIMIT_PER_CHAR_MS = 700;
/** Before sleep everything is said a little slower and deeper. */
const BEDTIME = { rate: 0.92, pitch: 0.98 };

interface Manner {
  rate: number;
  pitch: number;
}

function speakPiece(text: string, manner: Manner, task: VoiceTask, onStart: () => void): Promise<ChunkOutcome> {
  return new Promise((resolve) => {
    let isSettled = false;
    function settle(outcome: ChunkOutcome) {
      if (isSettled) return;
      isSettled = true;
      clearTimeout(timer);
      task.signal.removeEventListener("abort", cancel);
      resolve(outcome);
    }
    function giveUp(outcome: ChunkOutcome) {
      // Settling comes before stopping: the stop may itself report onStopped, which would
      // otherwise turn "timed_out" into "cancelled".
      settle(outcome);
      stopSystemVoice().catch(() => undefined);
    }
    const cancel = () => giveUp("cancelled");
    // Up to 21 characters get the 15 s minimum; a full piece of 180 gets 126 s.
    const timer = setTimeout(() => giveUp("timed_out"), Math.max(SHORTEST_LIMIT_MS, text.length * LIMIT_PER_CHAR_MS));
    task.signal.addEventListener("abort", cancel);
    try {
      startSystemVoice(text, {
        ...manner,
        onStart: () => {
          if (!isSettled && task.isCurrent()) onStart();
        },
        onDone: () => settle(task.isCurrent() ? "completed" : "cancelled"),
        onStopped: () => settle("cancelled"),
        onError: () => settle("failed"),
      });
    } catch {
      settle("failed");
    }
  });
}

/** Speaks one chunk in the phone's own voice, which takes only short pieces. */
export async function playSystemChunk(
  text: string,
  voice: EffectiveVoiceConfig,
  scene: SpeechScene,
  task: VoiceTask,
  onStart: () => void,
  options: Partial<Manner>,
): Promise<ChunkOutcome> {
  const slower = scene === "bedtime" ? BEDTIME : { rate: 1, pitch: 1 };
  // The bedtime factor also applies to a speed given by the caller: a rate of 1 becomes 0.92.
  const manner = {
    rate: (options.rate ?? voice.nativeRate) * slower.rate,
    pitch: (options.pitch ?? voice.nativePitch) * slower.pitch,
  };
  for (const piece of splitForNativeSpeech(text)) {
    if (!task.isCurrent()) return "cancelled";
    // onStart is handed to each piece, so it can run several times for one chunk.
    const outcome = await speakPiece(piece, manner, task, onStart);
    if (outcome !== "completed") return outcome;
  }
  return "completed";
}
