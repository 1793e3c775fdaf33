import { toSimplified } from "@/core/simplified";
import { getPlaybackPausedReason, hasActiveSoundScene, isMixOn } from "@/features/sound/sound";
import { isOwnLayer } from "@/features/talk/agent/sound/mixLayers";
import { hasPlayedTonight } from "@/features/talk/agent/sound/playedBefore";
import { aboutSound, readSoundReference } from "@/features/talk/agent/sound/soundFollowUps";
import { soundsNamedIn } from "@/features/talk/agent/sound/soundNames";
import { type SoundWish, wishesOfSoundAlone } from "@/features/talk/agent/sound/soundWishes";
import { readSoundWord, SOUND_REQUESTS } from "@/features/talk/agent/sound/soundWords";
import { questionIn } from "@/features/talk/consult/card";
import { getConsultSessionSync, getPausedConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";

/** What was said last was about the sound, and so is what follows. */
const isAboutSound = ({ agentResult: card }: Partial<ChatMessage>): boolean =>
  card?.kind === "sounds" || (card?.kind === "action" && card.action === "sound_adjust");

/** "A bit noisy" tells how it is where somebody sleeps, when that was the question. */
const DESCRIBES = /^(?!别|不要).*(?:吵|响|听不)/;

/** "It's shut", right after talk of the window; "it has stopped", after his crying. */
const TELLS_END = /^(?:都|已经|刚|终于|好像)*(?:关(?:掉|上|好)?|停|安静)了[。！!\s]*$/;
const ENDS_TOO =
  /窗|灯|门(?!诊)|电视|空调|电脑|煤气|燃气|炉灶|灶台|水龙头|热水器|暖气|电热毯|加湿器|闹钟|插座|哭|闹|外面|楼[上下]|隔壁|工地|装修|狗|打呼|咳/;

/** Whether a message tells that something else has ended: the one before it spoke of that. */
export function tellsOfOther(text: string): boolean {
  if (!TELLS_END.test(toSimplified(text))) return false;
  const messages = currentChatMessages();
  const before = messages.slice(
    0,
    messages.findLastIndex(({ role }) => role === "ai"),
  );
  return ENDS_TOO.test(toSimplified(before.findLast(({ role }) => role === "user")?.text ?? ""));
}

const lastReply = (): Partial<ChatMessage> => currentChatMessages().findLast(({ role }) => role === "ai") ?? {};

/** Whether a sound plays, or waits to go on. */
export const isSoundThere = (): boolean => isMixOn() || (getPlaybackPausedReason() === "user" && hasActiveSoundScene());

const LONGEST_WISH = 24;
/** Said of the sound, whatever plays: it was just talked of. */
const SAYS_SO = new RegExp(`^${aboutSound("")}`);
const IN_SILENCE: readonly SoundWish["do"][] = ["play", "timer"];

/**
 * "Take that thunder out", "the rain from before", "all night": words that say nothing but what one says to a sound are for
 * the one that plays, or played this night.
 */
export function changesWhatPlays(text: string): boolean {
  // What answers an open question is for the one who asked.
  if (text.length > LONGEST_WISH || questionIn(lastReply())) return false;
  const isSaidSo = SAYS_SO.test(text);
  const reference = readSoundReference(text);
  if (reference?.wish.do === "silence" || reference?.wish.do === "list") return true;
  // "Don't turn it off", in silence, is said of something else.
  if (reference?.wish.do === "keep" && !isSoundThere()) return isSaidSo;
  if (reference) return isSoundThere() || hasPlayedTonight() ? !reference.namesNothing : isSaidSo;
  return wishesOfSoundAlone(text).some((wish) => isMixOn() || (isSaidSo && IN_SILENCE.includes(wish.do)));
}

/**
 * While a sound plays, a bare "stop", "too loud" or "another one" is said to it, and not to Velmo or to a consultation.
 * Answers the request in full; null for all other talk.
 */
export function requestToSound(text: string): string | null {
  const said = isSoundThere() ? readSoundWord(text) : null;
  // "Off with the rain", while the sea plays beside it.
  const word = said === "stop" && soundsNamedIn(text).some(isOwnLayer) ? null : said;
  const last = lastReply();
  if (!word || tellsOfOther(text) || (questionIn(last) && DESCRIBES.test(text))) return null;
  const hasCase = getConsultSessionSync()?.status === "active" || getPausedConsultSessionSync() !== null;
  // A sound that plays needs no "go on"; a question that stands open does.
  const isMeant = isAboutSound(last) || (word === "goOn" ? !hasCase : isMixOn());
  return isMeant ? SOUND_REQUESTS[word] : null;
}
