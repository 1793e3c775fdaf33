import { plainText } from "@/core/plainText";
import { MINUTE_MS } from "@/core/time";
import { hasPlaceFor, reword, TOLD_LATER } from "@/features/mind/memory/rewordMemory";
import { matterOf } from "@/features/talk/agent/memory/hearKeeping";
import { asksToKeepThat } from "@/features/talk/agent/memory/keptWords";
import { askedToKeep } from "@/features/talk/agent/memory/memoryGoesOn";
import { isAskedToKeep } from "@/features/talk/agent/memory/wishToKeep";
import { withToldHours } from "@/features/talk/agent/nights/toldHours";
import { chatMessageTimestamp } from "../model/chatMessage";
import { isChatMessageAvailableForContext } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { findRequest } from "./heardRequests";

const JUST_NOW_MS = 10 * MINUTE_MS;
const THAT_DREAM = "把刚才那个梦记下来";
const OF_DREAM = /梦(?:[到见着]|里|中)|[做作发]了?一?[个场]?[^，,。\s]{0,6}梦|[这那]个?梦/;
const TELLS_NOTHING =
  /^.{0,3}$|^(?:没[有事]?|我|随口|开玩笑|说说?|[的而已啦了，,。\s])+$|[?？吗呢]$|什么|怎么|多少|几点|来着|啥|咋|好不好|[是有能会][不没][是有能会]/;
const REMINDS =
  /(?:[你请能会會]|可以|到[点點时時]候?[儿兒]?|[记記]得|[帮幫]我)*提醒(?:我|一下)+(?:一[声聲])?(?![啊呀吗嗎呢吧])[，,\s]*/;
const ENDS_ASKING = /(?:[吗嗎嘛不]|[行好]不[行好]|可以)+[\s?？]*$/;
/** "沙沙声也行。对了，明天…": what stands before it is another matter. */
const BEFORE_MATTER = /^.*(?:^|[\s，,。！!？?])哦?[对對]了[\s，,]*/s;
/** "明天能提醒我带伞吗" tells what is to be kept, "几点提醒我啊" only asks after that. */
function matterIn(said: string): string {
  const told = said.replace(BEFORE_MATTER, "");
  return REMINDS.test(told) ? told.replace(REMINDS, "").replace(ENDS_ASKING, "") : told;
}
/** Who is meant by "she" was said just before. */
const SHE = /^[她他它]/;
const OWN_PEOPLE =
  /我(?:家|的)?(?:老伴儿?|老[公婆]|[爸妈哥姐弟妹]{1,2}|爷爷|奶奶|外[公婆]|姥[姥爷]|闺女|女儿|儿子|孙[子女]|媳妇|丈夫|妻子|[男女]朋?友|[猫狗])/;

const CORRECTS = /^(?:我|刚才?)*(?:[说讲打写]错了?|不对)/;
/** "Wrong, Friday" is nothing by itself: it takes its place in what was said before it. */
function withCorrection(said: string, before = ""): string {
  const change = TOLD_LATER + said;
  return CORRECTS.test(plainText(said)) && hasPlaceFor(before, change) ? reword(before, change) : said;
}

/** "And then she laughed" goes on with what was told before it. */
const GOES_ON = /^(?:然后|后来|结果|而且|我|就|[，,。\s])*(?:[她他它]|还|也|又)/;
const MOST_TOLD = 4;
/** What was told last, with the messages before it that it only goes on with. */
function toldTogether(messages: readonly ChatMessage[]): string {
  const end = messages.findIndex(
    (message, at) =>
      !GOES_ON.test(plainText(message.text)) ||
      at + 1 >= MOST_TOLD ||
      !isToldNow(messages[at + 1]) ||
      findRequest(messages[at + 1]?.text ?? "") !== null,
  );
  return messages
    .slice(0, end + 1)
    .reverse()
    .map(({ text }) => text)
    .join("，");
}
const isToldNow = (message?: ChatMessage): boolean =>
  message !== undefined &&
  isChatMessageAvailableForContext(message) &&
  Date.now() - (chatMessageTimestamp(message) ?? 0) <= JUST_NOW_MS;

const tellsNothing = (said: string): boolean => TELLS_NOTHING.test(plainText(matterIn(said)));

/** What he said before, the newest first. Where she has just offered 「记下来」 he may have asked on, and still means what he told. */
function toldBefore(history: readonly ChatMessage[]): readonly ChatMessage[] {
  const told = history.filter(({ role }) => role === "user").reverse();
  const isOffered = history.findLast(({ role }) => role === "ai")?.text.includes("「记下来」");
  const at = isOffered ? told.findIndex(({ text }) => !tellsNothing(text)) : 0;
  return at > 0 ? told.slice(at) : told;
}

/** "Note that down": what the user told just before, as if he asked for it in one sentence. */
export function keepThat(text: string, history: readonly ChatMessage[]): string | null {
  const [last, ...earlier] = toldBefore(history);
  if (!last || !isToldNow(last)) return null;
  const hours = withToldHours(text, last.text);
  // "给你留个插座" only borrows the words.
  if (hours || !asksToKeepThat(text) || !isAskedToKeep(text)) return hours;
  const corrected = withCorrection(last.text, earlier[0]?.text);
  const said = corrected === last.text ? toldTogether([last, ...earlier]) : corrected;
  const plain = plainText(said);
  const isOfDream = OF_DREAM.test(plain) || (SHE.test(plain) && OF_DREAM.test(plainText(earlier[0]?.text ?? "")));
  if (isOfDream) return THAT_DREAM;
  const asked = `${said}，帮我记一下`;
  if (matterOf(asked) === "enter_sleep") return asked;
  const told = matterIn(said).trim();
  const isTold = ["remember", "wake", undefined].includes(findRequest(told)?.label);
  if (!isTold || !told || tellsNothing(said)) return null;
  const [who] = (SHE.test(told) && OWN_PEOPLE.exec(plainText(earlier[0]?.text ?? ""))) || [];
  return askedToKeep(who ? `${who}，${told}` : told);
}
