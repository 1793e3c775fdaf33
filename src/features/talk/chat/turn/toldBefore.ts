import { plainText } from "@/core/plainText";
import { MINUTE_MS } from "@/core/time";
import { hasPlaceFor, reword, TOLD_LATER } from "@/features/mind/memory/rewordMemory";
import { matterOf } from "@/features/talk/agent/memory/hearKeeping";
import { asksToKeepThat } from "@/features/talk/agent/memory/keptWords";
import { askedToKeep } from "@/features/talk/agent/memory/memoryGoesOn";
import { chatMessageTimestamp } from "../model/chatMessage";
import { isChatMessageAvailableForContext } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { hearsRequest } from "./heardRequests";

const JUST_NOW_MS = 10 * MINUTE_MS;
const THAT_DREAM = "把刚才那个梦记下来";
const OF_DREAM = /梦(?:[到见着]|里|中)|[做作发]了?一?[个场]?[^，,。\s]{0,6}梦|[这那]个?梦/;
const TELLS_NOTHING =
  /^.{0,3}$|^(?:没[有事]?|我|随口|开玩笑|说说?|[的而已啦了，,。\s])+$|[?？吗呢]$|什么|怎么|多少|来着|啥|咋|好不好|[是有能会][不没][是有能会]/;
const REMINDS = /(?:[你请]|到[点點时時]候?[儿兒]?|[记記]得|[帮幫]我)*提醒(?:我|一下)+(?:一[声聲])?[，,\s]*/;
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

/** "Note that down": what the user told just before, as if he asked for it in one sentence. */
export function keepThat(text: string, history: readonly ChatMessage[]): string | null {
  if (!asksToKeepThat(text)) return null;
  const [last, ...earlier] = history.filter(({ role }) => role === "user").reverse();
  if (!last || !isChatMessageAvailableForContext(last)) return null;
  if (Date.now() - (chatMessageTimestamp(last) ?? 0) > JUST_NOW_MS) return null;
  const said = withCorrection(last.text, earlier[0]?.text);
  const plain = plainText(said);
  const isOfDream = OF_DREAM.test(plain) || (SHE.test(plain) && OF_DREAM.test(plainText(earlier[0]?.text ?? "")));
  if (isOfDream) return THAT_DREAM;
  const asked = `${said}，帮我记一下`;
  if (matterOf(asked) === "enter_sleep") return asked;
  const isTold = ["remember", "wake", undefined].includes(hearsRequest(said)?.label);
  const told = said.replace(REMINDS, "").trim();
  if (!isTold || !told || TELLS_NOTHING.test(plain)) return null;
  const [who] = (SHE.test(told) && OWN_PEOPLE.exec(plainText(earlier[0]?.text ?? ""))) || [];
  return askedToKeep(who ? `${who}，${told}` : told);
}
