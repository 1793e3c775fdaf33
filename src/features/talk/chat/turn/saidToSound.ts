import { clausesOf, plainText } from "@/core/plainText";
import type { AgentToolMatch } from "@/features/talk/agent/registry";
import { ASKS, type HeardForSound, hearSound, SURE, wishesFor } from "@/features/talk/agent/sound/hearSound";
import { meansHerVoice, type SoundWish } from "@/features/talk/agent/sound/soundWish";
import { isSilent } from "@/features/talk/agent/sound/whatPlays";
import { getConsultSessionSync, getPausedConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { CHILD, RELATIVE } from "@/features/talk/safety/words/vocabulary";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { currentDanger } from "../routing/alarmCard";
import { FRESH_MS } from "./goingOn";

/** What was said last was about the sound, and so is what follows. */
const isAboutSound = ({ agentResult: card }: Partial<ChatMessage>): boolean =>
  card?.kind === "sounds" || (card?.kind === "action" && card.action === "sound_adjust");

/** "It's shut", right after talk of the window; "it has stopped", after his crying. */
const TELLS_END = /^(?:都|已经|刚|终于|好像)*(?:关(?:掉|上|好)?|停|安静)了[。！!\s]*$/;
const ENDS_TOO =
  /窗|灯|门(?!诊)|电视|空调|电脑|煤气|燃气|炉灶|灶台|水龙头|热水器|暖气|电热毯|加湿器|闹钟|插座|哭|闹|外面|楼[上下]|隔壁|工地|装修|狗|打呼|咳/;

/** What the user said before Velmo's last answer, a moment ago. */
function lastTold(): string {
  const messages = currentChatMessages();
  const before = messages.slice(
    0,
    messages.findLastIndex(({ role }) => role === "ai"),
  );
  const told = before.findLast(({ role }) => role === "user");
  return told && Date.now() - (chatMessageTimestamp(told) ?? 0) <= FRESH_MS ? told.text : "";
}

/** Whether a message tells that something else has ended: the one before it spoke of that. */
const tellsOfOther = (text: string): boolean => TELLS_END.test(plainText(text)) && ENDS_TOO.test(plainText(lastTold()));

/** "Asleep", right after talk of the baby: whoever says so of himself is off to bed. */
const SLEEPS = /^(?:都|已经|刚|终于|总算|可算|好像)*睡(?:着|熟)?[了啦][。！!\s]*$/;
const SLEEPERS = new RegExp(`${RELATIVE}|${CHILD}|他(?!妈)|她`);
export const tellsOfSleeper = (text: string): boolean =>
  SLEEPS.test(plainText(text)) && SLEEPERS.test(plainText(lastTold()));

/** "Terribly loud", and not a word of what. */
const DESCRIBES = /^(?!别|不要).*(?:吵|响|听不)/;
const NAMES_SOUND = /[声音雨海浪风火水虫雷点]/;
/** After "he's gaming again" that is loud, and no sound that helps against it, if both in one breath would be talk. */
function goesOnTelling(text: string): boolean {
  const before = lastTold();
  const isBare = DESCRIBES.test(plainText(text)) && !NAMES_SOUND.test(plainText(text));
  return isBare && before !== "" && !hearSound(before) && (hearSound(`${before}，${text}`)?.sureness ?? 0) < ASKS;
}

/** Whether a sound plays, or waits to go on. */
export const isSoundThere = (): boolean => !isSilent();

const CHANGES_NOTHING: readonly SoundWish["do"][] = ["keep", "goOn", "tell"];

/** What a message wants of the sound, in view of what was talked of; null for whatever is said to somebody else. */
export function hearInTalk(text: string): HeardForSound | null {
  const heard = hearSound(text);
  if (!heard || tellsOfOther(text)) return null;
  // "Don't show me that" is said to the card about danger.
  if (currentDanger() && heard.wishes.every((wish) => CHANGES_NOTHING.includes(wish.do))) return null;
  const last = currentChatMessages().findLast(({ role }) => role === "ai") ?? {};
  if (!isSoundThere() && !isAboutSound(last) && meansHerVoice(text, heard.wishes)) return null;
  if (!isAboutSound(last) && goesOnTelling(text)) return null;
  // A sound that plays needs no "go on"; a consultation that waits does.
  const isBareGoOn = heard.wishes.every((wish) => wish.do === "goOn");
  const hasCase = getConsultSessionSync()?.status === "active" || getPausedConsultSessionSync() !== null;
  return isBareGoOn && hasCase && !isAboutSound(last) ? null : heard;
}

/** "小声点。你哄哄我呗": where nothing plays, that is no word to the sound, and the rest is what he wants. */
export const wantsHerSofter = ({ args: { text = "", message = text } }: AgentToolMatch): boolean =>
  !isSoundThere() && message !== text && meansHerVoice(text, wishesFor(text));

export const isSaidToSound = (text: string): boolean => (hearInTalk(text)?.sureness ?? 0) >= SURE;

/** "雨声有点大，小一点", "自己会停吧？别放没电了": he says not a word of anything else. */
export const isAllForSound = (text: string): boolean =>
  clausesOf(text).every(isSaidToSound) || hearInTalk(text)?.wishes.every((wish) => wish.do === "tell") === true;
