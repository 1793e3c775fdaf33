import { speakText, warmupSpeechCache } from "./speechOrchestrator";
import { textDigestForTts } from "./speechPlan";
import type { SpeechResult } from "./speechTypes";

/** Names a line of a lesson or of the evening ritual by where it stands there. */
export const nightSchoolSpeechKey = (text: string, playbackKey: string, slot = "line"): string =>
  `ns_${playbackKey}_${slot.replace(/[^\w-]/g, "_")}_${textDigestForTts(text.trim())}`;

/** Velmo guides through something: in place of whatever is being said. */
export async function speakNightSchool(
  text: string,
  playbackKey: string,
  slot?: string,
): Promise<SpeechResult | undefined> {
  const cacheKey = nightSchoolSpeechKey(text, playbackKey, slot);
  return text.trim() ? speakText(text.trim(), { scene: "classroom", interrupt: true, cacheKey }) : undefined;
}

/** What will be said in one go, and where it stands. */
export interface SpeechBlock {
  text: string;
  slot?: string;
}

const AHEAD = 2;

/** Has the sound of what comes next made ahead, under the keys by which it will be asked for. */
export function warmupNightSchoolScript(playbackKey: string, blocks: readonly SpeechBlock[]): void {
  for (const { text, slot } of blocks.slice(0, AHEAD)) {
    if (text.trim()) warmupSpeechCache(text.trim(), nightSchoolSpeechKey(text, playbackKey, slot), "classroom");
  }
}
