import { clausesOf, plainText } from "@/core/plainText";

/** What may be taken up out of somebody's own words. Each is found only where it surely works. */

const NUMBER = "[一二两三四五六七八九十百千万半几多\\d]";
const MEASURE =
  "(?:个?半?(?:小时|钟头|钟)|个半?月|年|天|宿|夜|分钟|遍|[次趟]|回(?![去来家])|块(?:钱|(?=[\\s，,。！!？?]|$))|元|箱|斤|公里|步|页|桌|单|盘|层楼|岁半?|厘米|张|条|份|户)";
/** "四十分钟", "三千八": how much or how long, where that is a lot. Hours of the clock, dates and ages aren't. */
const FIGURE = new RegExp(
  `(?<![第周期拜零点号月初\\d一二两三四五六七八九十百千万])((?:${NUMBER}{2,}|[三四五六七八九十\\d])${MEASURE}|[一二两三四五六七八九\\d]{1,2}[百千万][一二三四五六七八九]?(?=[\\s，,。！!？?…]|块|元|$))(?![前后级季代岁点号内以之一二三四五六七八九\\d])`,
  "g",
);
const SMALL =
  /^[一两1-2][^百千万十\d]|^[三四五六七八九3-9](?:块|元|张|条|份|单|页)|^[一二]十?[天次回]|^(?:19|20)\d\d年|^[五六七八九零][几零一二三四五六七八九]年/;

function findFigure(words: string): string | null {
  const found = [...words.matchAll(FIGURE)].map(([, figure = ""]) => figure).filter((figure) => !SMALL.test(figure));
  // Of several it isn't known which one counts.
  return found.length === 1 ? (found[0] ?? null) : null;
}

/** What somebody else said, at the end of the tale: "她说还是你手轻". */
const QUOTE =
  /(?:^|[^你我听小不没再别老据话来胡想])(?:说|问我?|喊|写着|来了?一句)(?:了一?句|我)?[\s，,：:"“「]*([^\s，,。.！!？?；;：:"“”「」…]{4,12})["”」。！!～~\s]*$/;
/** "I told them …": that is for him to repeat. */
const OWN_WORDS = /[我俺](?:就|又|也|还)?(?:[跟和对给同向][^，,。\s]{0,4})?$/;
const NO_QUOTE = /^(?:[得了着过完话是要他她我它们的不说有没到起明]|这个|那个|什么|怎么)|[吗呢么]$|哈哈|说$/;

function findQuote(words: string): string | null {
  const found = QUOTE.exec(words);
  const quote = found?.[1];
  return quote && !NO_QUOTE.test(quote) && !OWN_WORDS.test(words.slice(0, found.index + 1)) ? quote : null;
}

/** So much of a message must be left unsaid. */
const LEAST_LEFT = 4;
const FEWEST = 2;
const MOST = 7;
/** Such words say nothing that could be said back, or are for him alone. */
const NOT_TAKEN = new RegExp(
  [
    "[—你您侬他她它佢伊我俺咱这那吗呢么啥哪谁几咋乜嗯哈唉哎喂操哭死]|什么|怎么|是不是|自己|[妈他]的|[得的地]$|拜拜|晚安|谢|[说讲问喊]$",
    "^(?:说|讲|问|但|可|因为|不过|其实|好|真|太|很|最|再|别|算|无所谓|没事|笑|气|服|行|对|是|等|来|去|给|把|跟|睡|嘿|完|反正|随便|离谱)",
    "^[a-z\\d\\s]+$|^(.)\\1",
  ].join("|"),
  "i",
);
/** What stands before the matter itself: "还是吃了", "我写完了". */
const BEFORE_MATTER =
  /^(?:(?:然后|后来|结果|今[天儿]|昨天|刚才?|还是?(?!有)|也|又|就|都|才)+|(?:我们?|俺|咱)(?=.{2,}[了到过]$))(?=..)/;

/** A number is what one remembers, and then the longer clause. */
const tellsMore = (clause: string): number =>
  clause.length + (/[\d一二两三四五六七八九十百千万]/.test(clause) ? MOST : 0);

/** The most telling of his clauses that are short enough to be said back to him: "胡辣汤都凉透了". */
function findClause(words: string): string | null {
  const clauses = clausesOf(words);
  const fewest = clauses.length > 1 ? FEWEST + 1 : FEWEST;
  return clauses
    .map((clause) =>
      clause
        .replace(/[啊呀呢吧嘛哦喔啦咯嘞\p{S}\p{P}\s]+$/u, "")
        .replace(BEFORE_MATTER, "")
        .replace(BEFORE_MATTER, ""),
    )
    .filter((plain) => plain.length >= fewest && plain.length <= MOST && !NOT_TAKEN.test(plain))
    .reduce<string | null>((best, plain) => (tellsMore(plain) >= tellsMore(best ?? "") ? plain : best), null);
}

const LATELY = 3;

/** Whether she has just said something back to him: now and then it shows that she listens, and often it is a parrot's. */
export const hasTakenUp = (told: readonly string[], said: readonly string[]): boolean =>
  said.slice(-LATELY).some((text) => {
    const taken = text.replace(/[「」]|啊?。$/g, "");
    return taken.length > 1 && told.slice(-LATELY).some((message) => message.includes(taken));
  });

/** What is found in his message, as he wrote it, but never all of it. */
function take(message: string, find: (words: string) => string | null): string | null {
  const words = plainText(message);
  const found = find(words);
  if (!found || words.length !== message.length || found.length > words.length - LEAST_LEFT) return null;
  const at = words.lastIndexOf(found);
  return message.slice(at, at + found.length);
}

/** A telling figure, or what somebody said in his tale: "十一年。", "「还是你手轻」。" */
export function takeUpTelling(message: string): string | null {
  const figure = take(message, findFigure);
  if (figure) return `${figure}。`;
  const quote = take(message, findQuote);
  return quote && `「${quote}」。`;
}

/** A clause of his: "掺了沙子啊。" */
export function takeUpClause(message: string): string | null {
  const clause = take(message, findClause);
  return clause && `${clause}啊。`;
}
