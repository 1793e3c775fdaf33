import { plainText } from "@/core/plainText";
import { getPlaybackPausedReason, hasActiveSoundScene, isMixOn } from "@/features/sound/sound";
import { type HeardForSound, hearSound, SURE } from "@/features/talk/agent/sound/hearSound";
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
function tellsOfOther(text: string): boolean {
  if (!TELLS_END.test(plainText(text))) return false;
  const messages = currentChatMessages();
  const before = messages.slice(
    0,
    messages.findLastIndex(({ role }) => role === "ai"),
  );
  return ENDS_TOO.test(plainText(before.findLast(({ role }) => role === "user")?.text ?? ""));
}

/** Whether a sound plays, or waits to go on. */
export const isSoundThere = (): boolean => isMixOn() || (getPlaybackPausedReason() === "user" && hasActiveSoundScene());

/** What a message wants of the sound, in view of what was talked of; null for whatever is said to somebody else. */
export function hearInTalk(text: string): HeardForSound | null {
  const heard = hearSound(text);
  if (!heard || tellsOfOther(text)) return null;
  const last = currentChatMessages().findLast(({ role }) => role === "ai") ?? {};
  if (questionIn(last) && DESCRIBES.test(plainText(text))) return null;
  // A sound that plays needs no "go on"; a consultation that waits does.
  const isBareGoOn = heard.wishes.every((wish) => wish.do === "goOn");
  const hasCase = getConsultSessionSync()?.status === "active" || getPausedConsultSessionSync() !== null;
  return isBareGoOn && hasCase && !isAboutSound(last) ? null : heard;
}

export const isSaidToSound = (text: string): boolean => (hearInTalk(text)?.sureness ?? 0) >= SURE;
