import { toSimplified } from "@/core/simplified";

/** Words that ask to keep something, and words that may stand around them. */
export const KEEP =
  "(?:记(?:[住牢着得下来低死上录好起]|清楚|一[下笔条记]|到起?|在?心[里上])+(?:[点些]儿?)?|(?:别|莫|唔好|甭|不[要许能])(?:再|[让叫]我)?(?:忘[了记掉]?|漏[了哒]?)|保?存(?:[下来上好着到]|一下|档|你那[里儿]?)+|留(?:[下着好]|个底儿?)|备[注忘]录?(?:一下)?|敲黑板|划重点|写(?:下来?|上)|放在?心[里上头]+|有个?数(?:就[行好])?|刻(?:上|在?脑子里头?)|更新一?下你?的?(?:记忆|脑子)|知道就[行好]|得知道|晓得(?:冇|就行))";
export const AROUND =
  "velmo|请|麻烦|劳烦|辛苦|拜托|[你您侬恁]|帮[我忙]?|[替给]我|给俺|给(?=[记存留写备])|[给跟]你(?:[说讲港]|港)一?[声下]?(?:个事)?|可|要|得|能|望|一定|务必|千万|都|先|就|也|再|把|往后|以后|小本本|脑子里头?|[心肚][里头]+|提醒你|有[个件]?事(?:儿|情)?|(?:别|不要)[搞弄记]错|[这那](?:个事?|事儿?|件事|桩事体?|条|点|句)?|下来?|[了啦哦喔呀啊哈嘛咯哟吧呗噢喽哇唦嘞欸诶哎昂咗吗没]|好(?:不好)?|行吗|可以吗|谢谢|对不起|不好意思|抱歉";
const SOFT = "[你了啦哦呀啊哈嘛咯吧]";
const PIECE = /([\s，,。；;！!？?：:、～~…]*)([^\s，,。；;！!？?：:、～~…]+)/g;

interface Matter {
  /** What asks to keep the matter, and the words that only stand around that. */
  keep: string;
  around: string;
  /** Pieces that say why, or what else would happen. */
  aside: RegExp;
  /** What a piece of its own must hold to be a request at all, and no part of the tale. */
  turnsTo?: RegExp;
  /** What stands before and behind the matter. */
  start: string;
  end: RegExp;
}

/**
 * Reads what a message that asks to keep something tells, in the words and characters of its writer: of "allergic to nuts, keep
 * that in mind will you" the allergy. "" when it only asks.
 */
export function keptReader({ keep, around, aside, turnsTo, start, end }: Matter): (message: string) => string {
  const asks = new RegExp(keep);
  const asking = new RegExp(`(?:${keep}|${around})*`, "iuy");
  const isEmpty = new RegExp(`^(?:${around}|[\\s\\p{P}])*$`, "iu");
  const starts = new RegExp(`^[\\s\\p{P}]*(?:${start}|(?:${around})*${keep}${SOFT}*)?[\\s\\p{P}]*`, "iu");

  /** Whether the text does nothing but ask, from there to its end. */
  function onlyAsks(text: string, from = 0): boolean {
    asking.lastIndex = from;
    return asking.exec(text)?.[0].length === text.length - from && asks.test(text.slice(from));
  }

  function endOf(words: string): number {
    const last = words.search(end);
    const told = words.slice(0, last);
    let at = 0;
    // "Nobody at home remembers" tells.
    while (at < last && !(onlyAsks(told, at) && told[at - 1] !== "人")) at += 1;
    return at;
  }

  return (message) => {
    const plain = toSimplified(message);
    const isRequest = (piece: string) => onlyAsks(piece) && turnsTo?.test(piece) !== false;
    const told = [...plain.matchAll(PIECE)].filter(([, , piece = ""]) => !aside.test(piece) && !isRequest(piece));
    const join = (text: string) => told.map(({ 0: { length }, index }) => text.slice(index, index + length)).join("");
    const words = join(plain);
    const from = starts.exec(words)?.[0].length ?? 0;
    const to = from + endOf(words.slice(from));
    return isEmpty.test(words.slice(from, to))
      ? ""
      : join(message)
          .slice(from, to)
          .replace(/[\s，,、]+$/, "");
  };
}

const readFact = keptReader({
  keep: KEEP,
  around: AROUND,
  aside:
    /^(?:省得|免得|不然|后面|之后会|以后会|下[次回](?:别|不要|考)|(?:[别莫]|不要)(?:给我)?(?:再弄|搞|又|老问|记成|以为)|那个$|[给跟]你[说讲港](?:一?声|个事|哦)?$|懂$)/,
  start: "那个|记[:：]|[给跟]你[说讲港]一声",
  end: /(?:就(?:[好行中得照]|是了|可以)?[了啦吧]*|[吗吧]|哈哈+)?[\p{P}\p{S}\s]*$/u,
});

/** "Chen's birthday is tomorrow, remind yourself for me: a cake" asks in the midst of what it tells. */
const ASKS_BETWEEN = /(?<=[，,。；;\s])(?:你|请|麻烦)*[帮替给]我记(?:一下|住|着|下来?|上)[：:，,\s]*/g;

/** What Velmo is to remember. */
export const readKeptFact = (message: string): string => readFact(message).replace(ASKS_BETWEEN, "");
