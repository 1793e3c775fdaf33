import { endsOf, plainText } from "@/core/plainText";
import type { AgentToolMatch } from "@/features/talk/agent/registry";
import { ASKS, type HeardForSound, hearSound, SURE } from "@/features/talk/agent/sound/hearSound";
import { readCommand } from "@/features/talk/agent/sound/plainWishes";
import { soundsNamedIn } from "@/features/talk/agent/sound/soundNames";
import { meansHerVoice, type SoundWish } from "@/features/talk/agent/sound/soundWish";
import { isSilent } from "@/features/talk/agent/sound/whatPlays";
import { questionIn } from "@/features/talk/consult/card";
import { getConsultSessionSync, getPausedConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { CHILD, RELATIVE } from "@/features/talk/safety/words/vocabulary";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { currentDanger } from "../routing/dangerEar";
import { FRESH_MS } from "./goingOn";

/** What was said last was about the sound, and so is what follows. */
const isAboutSound = ({ agentResult: card }: Partial<ChatMessage>): boolean =>
  card?.kind === "sounds" || (card?.kind === "action" && card.action === "sound_adjust");

/** "A bit noisy" tells how it is where somebody sleeps, when that was the question. */
const DESCRIBES = /^(?!别|不要).*(?:吵|响|听不)/;

const NAMES_SOUND = /[声音雨海浪风火水虫雷点]/;

/** "It's shut", right after talk of the window; "it has stopped", after his crying. */
const TELLS_END = /^(?:都|已经|刚|终于|好像)*(?:关(?:掉|上|好)?|停|安静)了[。！!\s]*$/;
/** The rain outside, too: the one that plays is still heard. */
const RAIN_ENDS = /^(?:外[面头边]的?)?[雨风雷雪](?:都|已经|刚|终于|总算|好像)*停了[。！!\s]*$/;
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
const tellsOfOther = (text: string): boolean =>
  RAIN_ENDS.test(plainText(text)) || (TELLS_END.test(plainText(text)) && ENDS_TOO.test(plainText(lastTold())));

/** "Asleep", right after talk of the baby: whoever says so of himself is off to bed. */
const SLEEPS = /^(?:都|已经|刚|终于|总算|可算|好像)*睡(?:着|熟)?[了啦][。！!\s]*$/;
const SLEEPERS = new RegExp(`${RELATIVE}|${CHILD}|他(?!妈)|她`);
export const tellsOfSleeper = (text: string): boolean =>
  SLEEPS.test(plainText(text)) && SLEEPERS.test(plainText(lastTold()));

/** "Terribly loud", and not a word of what: after "he's gaming again" that is loud, if both in one breath would be talk. */
function goesOnTelling(text: string): boolean {
  const before = lastTold();
  const isBare = DESCRIBES.test(plainText(text)) && !NAMES_SOUND.test(plainText(text));
  return (
    isBare && before !== "" && hearSound(before) === null && (hearSound(`${before}，${text}`)?.sureness ?? 0) < ASKS
  );
}

/** Whether a sound plays, or waits to go on. */
export const isSoundThere = (): boolean => !isSilent();

/** Words by which somebody asks for a sound, and doesn't only name one. */
const ASKS_TO_HEAR =
  /[放播给帮唱整搞弄换盖压挡陪]|听(?![见到说他她])|来[点个段首些一]|[想要]|有(?:没有|冇|啲)|有.*[吗么没]|睡不|吵|随便|[声噪]音?[吧呗\s\p{P}]*$/u;
const BEGINS: readonly SoundWish["do"][] = ["any", "play", "add", "only", "list"];
const asksForSound = (text: string, { wishes }: HeardForSound): boolean =>
  ASKS_TO_HEAR.test(plainText(text)) && wishes.some((wish) => BEGINS.includes(wish.do));
/** "Shall I play the rain, or the sea?" is answered by a name. */
const asksWhichSound = ({ text = "" }: Partial<ChatMessage>): boolean =>
  /[放听]/.test(text) && soundsNamedIn(plainText(text)).length > 0;
/** So much of what was told before is read with the name of a sound. */
const JUST_BEFORE = 12;

/**
 * In silence a mere name may be a wish: "the sea". Amid talk it mostly goes on with that: after "the washing is still outside",
 * "rain" asks for none. Both are read in one breath then.
 */
function inTalkOfSilence(text: string, heard: HeardForSound, last: Partial<ChatMessage>): HeardForSound {
  const isAsked = isAboutSound(last) || asksWhichSound(last) || asksForSound(text, heard);
  const before = isSoundThere() || isAsked ? "" : lastTold();
  if (!before || hearSound(before)) return heard;
  const together = hearSound(`${before.slice(-JUST_BEFORE)}，${text}`)?.sureness ?? 0;
  return { ...heard, sureness: Math.min(heard.sureness, together) };
}

const CHANGES_NOTHING: readonly SoundWish["do"][] = ["keep", "goOn", "tell"];

/** What a message wants of the sound, in view of what was talked of; null for whatever is said to somebody else. */
export function hearInTalk(text: string): HeardForSound | null {
  const heard = hearSound(text);
  if (!heard || tellsOfOther(text)) return null;
  // "Don't show me that" is said to the card about danger.
  if (currentDanger() && heard.wishes.every((wish) => CHANGES_NOTHING.includes(wish.do))) return null;
  const last = currentChatMessages().findLast(({ role }) => role === "ai") ?? {};
  if (questionIn(last) && DESCRIBES.test(plainText(text))) return null;
  if (!isSoundThere() && !isAboutSound(last) && meansHerVoice(text, heard.wishes)) return null;
  if (!isAboutSound(last) && goesOnTelling(text)) return null;
  // A sound that plays needs no "go on"; a consultation that waits does.
  const isBareGoOn = heard.wishes.every((wish) => wish.do === "goOn");
  const hasCase = getConsultSessionSync()?.status === "active" || getPausedConsultSessionSync() !== null;
  return isBareGoOn && hasCase && !isAboutSound(last) ? null : inTalkOfSilence(text, heard, last);
}

/** "打车打不到 雨太大": the end of a tale says how it was, and only "turn it down" wants anything. */
const MERELY_TELLS = /[太好真很][大小吵响轻][了啊呀]*[。！!\s]*$/;
/** The ends of a message that may be for the sound, whatever stands before them. */
export const endsForSound = (text: string): string[] =>
  endsOf(text).filter((end) => !MERELY_TELLS.test(plainText(end)));

export const isSaidToSound = (text: string): boolean => (hearInTalk(text)?.sureness ?? 0) >= SURE;

/** "Keep your voice down, the warden is in the corridor" sounds like an order for the rain, and none is there. */
export function isSaidToHer({ args: { text = "", message } }: AgentToolMatch): boolean {
  const wish = readCommand(text);
  const { agentResult } = currentChatMessages().findLast(({ role }) => role === "ai") ?? {};
  return (
    message !== undefined &&
    wish !== undefined &&
    !isSoundThere() &&
    !isAboutSound({ agentResult }) &&
    meansHerVoice(text, [wish])
  );
}
