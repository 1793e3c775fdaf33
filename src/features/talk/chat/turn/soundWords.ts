import { toSimplified } from "@/core/simplified";
import { getPlaybackPausedReason, hasActiveSoundScene, isMixOn } from "@/features/sound/sound";
import { readSoundWishes, type SoundWish } from "@/features/talk/agent/requests/soundWishes";
import { readSoundWord, SOUND_REQUESTS } from "@/features/talk/agent/requests/soundWords";
import { isHeardNow } from "@/features/talk/agent/tools/mixLayers";
import { questionIn } from "@/features/talk/consult/card";
import { getConsultSessionSync, getPausedConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";

/** What was said last was about the sound, and so is what follows. */
const isAboutSound = ({ agentResult: card }: Partial<ChatMessage>): boolean =>
  card?.kind === "sounds" || (card?.kind === "action" && card.action === "sound_adjust");

/** "A bit noisy" tells how it is where somebody sleeps, when that was the question. */
const DESCRIBES = /^(?!别|不要).*(?:吵|响|听不)/;

/** Whether a sound plays, or waits to go on. */
export const isSoundThere = (): boolean => isMixOn() || (getPlaybackPausedReason() === "user" && hasActiveSoundScene());

const TAKES_OUT = /[去拿撤抽摘剔][掉了走脱除]|不要了?[吧啦]?$|别放|不想听/;
const LONGEST_WISH = 20;

const SWAPS = /换成\S{1,8}(?:的|[声音叫]|那[种个])[吧呗啊呀]*$/;
/** "Add some water" may be said of a soup. */
const ADDS = /[声音]也?[加放]进[来去]|^(?:里面|再|给我|帮我)*加[点个上](?!水$)\S{1,4}$/;
const TIMES = /^(?:给我|帮我|设个?)*(?:定时|倒计时)/;

/**
 * "Take that thunder out", while there is thunder, "the one like a train", or "the rain as well": what plays makes plain what
 * the words alone leave open.
 */
export function changesWhatPlays(text: string): boolean {
  if (text.length > LONGEST_WISH || !isMixOn()) return false;
  const words = toSimplified(text);
  const asked: Partial<Record<SoundWish["do"], RegExp>> = { remove: TAKES_OUT, play: SWAPS, add: ADDS, timer: TIMES };
  return readSoundWishes(text).some(
    (wish) => asked[wish.do]?.test(words) && (wish.do !== "remove" || isHeardNow(wish.sound)),
  );
}

/**
 * While a sound plays, a bare "stop", "too loud" or "another one" is said to it, and not to Velmo or to a consultation.
 * Answers the request in full; null for all other talk.
 */
export function requestToSound(text: string): string | null {
  const word = isSoundThere() ? readSoundWord(text) : null;
  const last: Partial<ChatMessage> = currentChatMessages().findLast(({ role }) => role === "ai") ?? {};
  if (!word || (questionIn(last) && DESCRIBES.test(text))) return null;
  const hasCase = getConsultSessionSync()?.status === "active" || getPausedConsultSessionSync() !== null;
  // A sound that plays needs no "go on"; a question that stands open does.
  const isMeant = isAboutSound(last) || (word === "goOn" ? !hasCase : isMixOn());
  return isMeant ? SOUND_REQUESTS[word] : null;
}
