import { speakText } from "./speechOrchestrator";
import { textDigestForTts } from "./speechPlan";

/** Names a line of a lesson or of the evening ritual by where it stands there. */
export const nightSchoolSpeechKey = (text: string, playbackKey: string, slot: string): string =>
  `ns_${playbackKey}_${slot.replace(/[^\w-]/g, "_")}_${textDigestForTts(text.trim())}`;

/** Velmo guides through something: in place of whatever is being said. */
export async function speakNightSchool(text: string, playbackKey: string, slot: string): Promise<void> {
  const cacheKey = nightSchoolSpeechKey(text, playbackKey, slot);
  if (text.trim()) await speakText(text.trim(), { scene: "classroom", interrupt: true, cacheKey });
}
