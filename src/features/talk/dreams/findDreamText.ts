import { toSimplified } from "@/core/simplified";
import { asksToKeepThat } from "@/features/talk/agent/memory/keepThat";
import { AROUND, KEEP, keptReader } from "@/features/talk/agent/memory/keptWords";

const DREAM_BOOK = "(?:做?梦(?:的|境)?)?(?:那个)?(?:日记|本子|本本|本儿|本|簿|log)+(?:里头?|上)?";
/** A dream that is yet to be told. */
const ANNOUNCED = /(?:要?[说讲摆]|有|要)[个只一]*梦|梦.{0,9}(?:要[说讲录存]|口述|等[我歇会]|慢慢)|[说讲]你[写记录]/;
const TOLD = /梦[到见着]|梦里|梦[^:：]{0,12}[:：]/;

/** "The one that I told you", "that long one". */
const ONLY_NAMED = /^(?:刚才?|昨[晚夜]|我)*(?:跟你)?(?:做|[说讲])的[^\s，,。]*$|梦.{0,4}不好意思/;

const keptDream = keptReader({
  keep: `(?:[记录存写留][录低下]?(?:[一呢]?[个条只]|一?下)?的?梦境?|${KEEP}|(?:保?存|记|留|收|写|录|归|登|搁|放|加|划拉)(?:[入进到往在上下来去起好牢低着住]|个?底|个?档|一[条下笔]|${DREAM_BOOK})*|入库|收藏)`,
  around: `${AROUND}|${DREAM_BOOK}|我|俺|想|快|赶紧|必须|全部|刚[才刚]?|早[起上]|昨[晚夜宿]|今[早儿]|夜里|新|的?梦(?:里的?事情|来的)?|做的|[里进入到往在上]|一[条下]|[只场]|\\+1|给`,
  aside:
    /^(?:趁.{0,8}$|快快快?$|刚醒$|刚被\S{1,6}醒了?$|\S{0,3}做了?一半$|(?:醒了就|我?(?:怕|要|一会儿?|等会儿?)).{0,5}忘[^\s]{0,3}$|笑死$|绷不住了?$|太(?:好笑|离谱|搞笑)[了哒]$|好好笑$|哈哈+$|有病吧$|(?:别|省得|免得|要不).{0,8}忘.{0,3}$|留个念想$|(?:明天|回家|以后|回头).{0,3}[讲说给].{0,6}[听看翻]$|那个$|谢谢你?$|[别覅]写错$)|^.{0,8}梦.{0,4}(?:精彩|好笑|有意思)/,
  turnsTo:
    /^(?!我[^想要怕]).*(?:[帮替请你侬恁您]|给[我俺]|梦|日记|log|本|一下|档|笔|底|快|[记存写留][低下好起着住上]?来?[了啦吧]*$)/,
  start:
    "(?:[^\\s，,。]{0,6}?(?:我|俺|又|刚才?|昨[晚夜宿]|夜里))?(?:梦[到见着]了?|梦里|[做发]了?一?[个只]?[^\\s，,。]{0,6}梦|梦[:：])|就是|(?:给我)?记[到进]梦里头?",
  end: /(?:哈哈+|(?:我?怕|一会儿?|等会儿?)(?:我|天亮|就|会)*忘了?|那个梦?|在?梦里)?[\p{P}\p{S}\s]*$/u,
});

/** The dream in a message that asks to note one; "" when it only asks, or announces it. All of it counts, however many lines it has. */
export const findDreamText = (message: string): string => {
  const plain = toSimplified(message);
  const text = ANNOUNCED.test(plain) && !TOLD.test(plain) ? "" : keptDream(message);
  return ONLY_NAMED.test(toSimplified(text)) ? "" : text;
};

/** "Keep that dream", "no, the one of my mother kneading dough". */
const NAMES_ONE = /[这那]个?梦|刚[才刚]/;
const NAMES_IT_LAST = /^(?:不是|不对|错了).*那个梦?[\s。]*$/;
const LAST_FEW = 8;
const TELLING =
  /(?:梦(?:[到见着]+了?|里头?|中)|[做作发]了?一?[个场]?[^，,。\s]{0,6}梦)[，,：:\s]*(?!\S{0,3}(?:什么|啥|谁|哪|几|多少|来着))(?=.{2})/;
/** "…my wife, she was calling me": without "I dreamt of" it would begin in the midst. */
const MEETS = /^\S{1,6}了[\s，,。]/;
const ASKS = /[吗呢？?]\s*$|^你说|[这那]个?梦/;
/** "I dreamt of my wife" is only how it begins. */
const BEGINNING = /^(?:[她他]们?|我?\S{0,3}[爸妈爷奶姥姨姑舅叔伯哥姐弟妹伴公婆]儿?)了?$/;

/** The dream that was told last, on its own or in two messages; `told` begins with the newest. "" when there is none. */
export function findToldDream(told: readonly string[]): string {
  const texts = told.slice(0, LAST_FEW);
  const at = texts.findIndex((text) => TELLING.test(toSimplified(text)) && !asksToKeepThat(text));
  const message = texts[at] ?? "";
  const found = TELLING.exec(toSimplified(message));
  if (!found) return "";
  const dream = keptDream(message.slice(found.index + found[0].length));
  const next = texts[at - 1] ?? "";
  const isWhole =
    !BEGINNING.test(toSimplified(dream)) || !next || asksToKeepThat(next) || ASKS.test(toSimplified(next));
  const all = isWhole ? dream : `${dream}，${next}`;
  return MEETS.test(all) ? `梦见${all}` : all;
}

/** The dream that was told before a message which asks to keep it, and tells none itself. */
export function findDreamBefore(message: string, told: readonly string[]): string {
  const plain = toSimplified(message);
  const isMeant =
    asksToKeepThat(message) !== null || NAMES_IT_LAST.test(plain) || (NAMES_ONE.test(plain) && !findDreamText(message));
  return isMeant && !ANNOUNCED.test(plain) ? findToldDream(told) : "";
}

const QUESTION =
  /[，,。\s]*(?:[这那]?(?:个梦)?(?:你|能不能|可不可以|能|可以)?(?:是|系|有|算|代表|说明|意味|预示|怎么|咋|[给帮]我?|你给?|请)?(?:着)?(?:什么|啥|咩|何|个?解|分析|说法|讲究|预兆|意思|含义|好不好|吉|凶|道理|寓意).*|(?:[这那]?个?梦)?(?:怎么|咋)(?:讲|说|回事).*|是不是(?:要|说|有|代表|预示|意味).*|是?好[事兆]?\S{0,2}还是(?:坏|不好|凶).*|解梦.*)$/;

/** "What does this dream mean, I fell from the sky": what follows is the dream. */
const ASKED_FIRST =
  /^(?=[^，,。：:\s]*(?:[解析看讲说聊]|掰扯|什么|啥|咩))[^，,。：:\s]*梦[^，,。：:\s]{0,8}[，,。：:\s]+(?=.{4})/;

/** The dream in a question about its meaning; "" when none is told. */
export function findAskedDream(message: string): string {
  const plain = toSimplified(message);
  const told = /梦(?:[到见着]+了?|里|中)[，,：:\s]*/.exec(plain) ?? ASKED_FIRST.exec(plain);
  if (!told) return "";
  const from = told.index + told[0].length;
  const end = plain.slice(from).search(QUESTION);
  return message.slice(from, end < 0 ? undefined : from + end).trim();
}
