import type { ClassFeedItem } from "@/features/play/nightSchool/feedTypes";
import {
  type SpeechBlock,
  speakNightSchool,
  warmupNightSchoolScript,
} from "@/features/sound/voice/speak/speakNightSchool";
import { stopSpeaking } from "@/features/sound/voice/speak/speechOrchestrator";
import { voicePrefs } from "@/features/sound/voice/voicePrefs";
import { isAppActive, subscribeAppState } from "@/platform/appState";

export const joinNightSchoolSpeechLines = (lines: readonly string[]): string =>
  lines
    .map((line) => line.trim())
    .filter(Boolean)
    .join("。");

/** What Velmo says without a pause: the lines of one segment that stand together, or a card of the lesson. */
export function extractTeacherSpeechBlocks(items: readonly ClassFeedItem[]): SpeechBlock[] {
  const blocks: SpeechBlock[] = [];
  let open: { phase: string; lines: string[] } | undefined;
  const close = () => {
    if (open) blocks.push({ text: joinNightSchoolSpeechLines(open.lines), slot: `block_${open.phase}` });
    open = undefined;
  };
  for (const item of items) {
    if (item.kind === "teacher" && item.speak && item.text.trim()) {
      if (open?.phase !== item.phase) close();
      open ??= { phase: item.phase, lines: [] };
      open.lines.push(item.text);
      continue;
    }
    close();
    if (item.kind !== "lesson_card") continue;
    const text = joinNightSchoolSpeechLines([item.title, ...item.bodyLines]);
    blocks.push({ text, slot: `lesson_${item.cardIndex}` });
  }
  close();
  return blocks;
}

export interface ClassVoice {
  /** Resolves when the speech has ended, however it ended. */
  speak(text: string, slot?: string): Promise<void>;
  /** Makes the voice ready for what comes first. */
  warmUp(items: readonly ClassFeedItem[]): void;
  stop(): void;
}

const untilReturn = () =>
  new Promise<void>((resolve) => {
    if (isAppActive()) return resolve();
    const leave = subscribeAppState((isActive) => {
      if (!isActive) return;
      leave();
      resolve();
    });
  });

/** The voice is heard only where Velmo reads its replies, too: somebody may sleep beside the user. */
export function createClassVoice(playbackKey: string): ClassVoice {
  let turn = 0;
  let next: readonly SpeechBlock[] = [];
  const makeReady = () => warmupNightSchoolScript(playbackKey, next);
  return {
    async speak(text, slot) {
      turn += 1;
      const mine = turn;
      const { autoPlayTts } = await voicePrefs.load();
      while (autoPlayTts && mine === turn) {
        const speech = speakNightSchool(text, playbackKey, slot);
        // As the speech began, it ended what was being made ready.
        makeReady();
        if ((await speech)?.reason !== "app_background") return;
        // After a phone call the speech goes on where it stopped.
        await untilReturn();
      }
    },
    warmUp(items) {
      next = voicePrefs.get().autoPlayTts ? extractTeacherSpeechBlocks(items) : [];
      makeReady();
    },
    stop() {
      turn += 1;
      stopSpeaking();
    },
  };
}
