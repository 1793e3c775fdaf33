import { plainText } from "@/core/plainText";
import { asksToKeep } from "@/features/talk/agent/memory/hearKeeping";
import { asksToKeepThat, readKeptFact } from "@/features/talk/agent/memory/keptWords";

/** A dream that is yet to be told. */
const ANNOUNCED =
  /(?:要?[说讲摆]|有|要)[个只一]*梦|梦.{0,9}(?:要[说讲录存]|口述|等[我歇会]|慢慢)|[说讲]你[写记录]|我.{0,2}[说讲]得慢/;
const TOLD = /梦[到见着]|梦里|梦[^:：]{0,12}[:：]/;
/** "The one that I told you", "that long one". */
const ONLY_NAMED = /^(?:刚才?|昨[晚夜]|我)*(?:跟你)?(?:做|[说讲])的[^\s，,。]*$|^昨[晚夜天]的梦境?$|梦.{0,4}不好意思/;

/** "Last night I dreamt of": whoever reads a diary of dreams knows that. */
const OPENING =
  /^(?:[^\s，,。]{0,6}?(?:我|俺|又|刚才?|昨[晚夜宿]|夜里))?(?:梦[到见着]了?|梦里|[做发]了?一?[个只]?[^\s，,。]{0,6}梦|梦[:：])[，,：:\s]*(?=.{2})/;
/** "…my wife, she was calling me": without "I dreamt of" it would begin in the midst. */
const MEETS = /^\S{1,6}了[\s，,。]|^(?:[她他]们?|我?\S{0,3}[爸妈爷奶姥姨姑舅叔伯哥姐弟妹伴公婆]儿?)了$/;
const LAUGHS = /[\s，,]*哈{2,}$/;

/** What was dreamt, out of the words that tell and keep it. */
function keptDream(told: string): string {
  const words = readKeptFact(told).replace(LAUGHS, "");
  const [opening = ""] = OPENING.exec(plainText(words)) ?? [];
  const dream = words.slice(opening.length);
  return opening && MEETS.test(dream) ? `梦见${dream}` : dream;
}

/** The dream in a message that asks to note one; "" when it only asks, or announces it. All of it counts, however many lines it has. */
export const findDreamText = (message: string): string => {
  const plain = plainText(message);
  const text = ANNOUNCED.test(plain) && !TOLD.test(plain) ? "" : keptDream(message);
  return ONLY_NAMED.test(plainText(text)) ? "" : text;
};

/** "Keep that dream", "no, the one of my mother kneading dough". */
const NAMES_ONE = /[这那]个?梦|刚[才刚]|[到进]梦里/;
const NAMES_IT_LAST = /^(?:不是|不对|错了).*那个梦?[\s。]*$/;
const LAST_FEW = 8;
/** "I dreamt of my wife", and also "I had a dream", with which it only begins. */
const BEGINS =
  /(?:梦(?:[到见着]+了?|里头?|中)|[做作发]了?一?[个场]?[^，,。\s]{0,6}梦)[，,：:\s]*(?!\S{0,3}(?:什么|啥|谁|哪|几|多少|来着))(?=$|.{2})/;
/** "I had a dream, dreamt of …", "dreamt another one, …". */
const STILL_BEGINS = /^(?:了[，,：:\s]*)?(?:[梦夢][到见見着][了]?)?(?:一?[个個场場][，,：:\s]+)?/;
/** A question, a word to Velmo or one of today ends the tale. */
const ENDS_TALE = /[吗呢？?]\s*$|^(?:你|谢|晚安|好[的累困烦])|[这那]个?梦|今[天晚儿]|明[天早儿]|睡不着|^.{0,3}$/;

/** The dream that was told last, in one message or several; `told` begins with the newest. "" when there is none. */
export function findToldDream(told: readonly string[]): string {
  const texts = told.slice(0, LAST_FEW);
  const at = texts.findIndex((text) => BEGINS.test(plainText(text)));
  const first = texts[at] ?? "";
  const found = BEGINS.exec(plainText(first));
  if (!found) return "";
  const later = texts.slice(0, at).reverse();
  const end = later.findIndex((text) => ENDS_TALE.test(plainText(text)) || asksToKeepThat(text));
  const begun = first.slice(found.index + found[0].length).replace(STILL_BEGINS, "");
  const dream = [asksToKeep(first) ? keptDream(begun) : begun, ...(end < 0 ? later : later.slice(0, end))]
    .map((piece) => piece.trim().replace(LAUGHS, ""))
    .filter(Boolean)
    .join("，");
  return MEETS.test(dream) ? `梦见${dream}` : dream;
}

/** The dream that was told before a message which asks to keep it, and tells none itself. */
export function findDreamBefore(message: string, told: readonly string[]): string {
  const plain = plainText(message);
  const isMeant =
    asksToKeepThat(message) || NAMES_IT_LAST.test(plain) || (NAMES_ONE.test(plain) && !findDreamText(message));
  return isMeant && !ANNOUNCED.test(plain) ? findToldDream(told) : "";
}

const QUESTION =
  /[，,。\s]*(?:[这那]?(?:个梦)?(?:你|能不能|可不可以|能|可以)?(?:是|系|有|算|代表|说明|意味|预示|怎么|咋|[给帮]我?|你给?|请)?(?:着)?(?:什么|啥|咩|何|个?解|分析|说法|讲究|预兆|意思|含义|好不好|吉|凶|道理|寓意).*|(?:[这那]?个?梦)?(?:怎么|咋)(?:讲|说|回事).*|是不是(?:要|说|有|代表|预示|意味).*|是?好[事兆]?\S{0,2}还是(?:坏|不好|凶).*|解梦.*)$/;

/** "What does this dream mean, I fell from the sky": what follows is the dream. */
const ASKED_FIRST =
  /^(?=[^，,。：:\s]*(?:[解析看讲说聊]|掰扯|什么|啥|咩))[^，,。：:\s]*梦[^，,。：:\s]{0,8}[，,。：:\s]+(?=.{4})/;

/** The dream in a question about its meaning; "" when none is told. */
export function findAskedDream(message: string): string {
  const plain = plainText(message);
  const told = /梦(?:[到见着]+了?|里|中)[，,：:\s]*/.exec(plain) ?? ASKED_FIRST.exec(plain);
  if (!told) return "";
  const from = told.index + told[0].length;
  const end = plain.slice(from).search(QUESTION);
  return message.slice(from, end < 0 ? undefined : from + end).trim();
}
