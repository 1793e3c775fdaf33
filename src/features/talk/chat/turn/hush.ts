import { plainText } from "@/core/plainText";
import { MINUTE_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { bare, whole, withoutReason } from "@/features/talk/agent/requests/phrases";
import { hearSound, SURE } from "@/features/talk/agent/sound/hearSound";
import type { SoundWish } from "@/features/talk/agent/sound/soundWish";
import { isSilent } from "@/features/talk/agent/sound/whatPlays";
import type { Turn } from "./turnTypes";

/** Whoever says no more than this, and no sound takes it, says it to her voice. */
const TO_HER = whole(
  "(?:velmo|你)*(?:停(?:停停|下来?)?|(?:安静|静音)(?:一?[点下]|一?会儿?)?|闭嘴|住[口嘴]|嘘+)",
  "(?:velmo|你)*(?:别|不要|不用)再?(?:吵|出声|[说讲]话?|朗?读|念)(?:出来|出声)?了?",
);
export const isSaidToHer = (text: string): boolean => TO_HER.test(bare(withoutReason(text)));

/** "Stop" ends what she reads just now; "quiet" is meant for what comes, too. */
type Silence = "now" | "lasting";
/** "Off" alone may be said of the lamp. */
const NAMES_SOUND = /[声音]/;
const QUIETENS: readonly SoundWish["do"][] = ["stop", "silence", "pause", "softer"];

/** What would end or soften a sound that plays is said to her voice when that is all there is to hear. */
function wantedSilence(text: string): Silence | null {
  const heard = hearSound(text, { state: "on", sceneIds: [] });
  const deeds = heard && heard.sureness >= SURE ? heard.wishes.map((wish) => wish.do) : [];
  const isOff = NAMES_SOUND.test(plainText(text)) && (deeds.includes("stop") || deeds.includes("silence"));
  if (isOff || (isSaidToHer(text) && !deeds.includes("pause"))) return "lasting";
  return deeds.some((deed) => QUIETENS.includes(deed)) ? "now" : null;
}

const LASTS_MS = 30 * MINUTE_MS;
const silence = createScopedValue<{ kind: Silence; at: number } | null>(null);

/** Whether this answer is only written. */
export const isHushed = (): boolean => Date.now() - (silence.get()?.at ?? 0) < LASTS_MS;
/** Whether the next ones will be, too: until he speaks aloud himself, switches her voice on, or half an hour has passed. */
export const staysHushed = (): boolean => isHushed() && silence.get()?.kind === "lasting";
export const endHush = (): void => silence.set(null);

export function heedSilence({ text, options }: Turn): void {
  const kind = isSilent() ? wantedSilence(text) : null;
  if (kind) silence.set({ kind, at: Date.now() });
  else if (options.replaceMessageId) endHush();
}
