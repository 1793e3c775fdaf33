import { clausesOf, findClauses } from "@/core/plainText";
import { asWritten, toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { versionTime } from "./memoryEntry";
import { findMemoriesToForget } from "./memoryOperations";
import { getMemoriesSync } from "./memoryState";
import { PLACES } from "./places";
import { A_WORD, aboutTheSame } from "./sameMatter";
import type { MemoryEntry } from "./types";

export interface Rewording {
  /** All that the words fit, at least one. Only a single one may be changed without a question. */
  memories: readonly MemoryEntry[];
  change: string;
  /** It isn't certain that this is to change: nothing does without a question. */
  isDoubtful?: boolean;
}

/** "Make the one about the pills half past eight". */
const REWORD = /^(要不要)?把(?:「([\s\S]+)」|([^「」]{1,12}?)[这那]条)改[成为到][：:\s]*(\S[\s\S]*?)[。！!\s]*$/;
/** "Put it shorter, just …", "too long, write …". Who begins with "简单点说" only tells something in short. */
const SHORTER =
  /^(?:(?:[你您再就这那]|帮我|给我|能不能|可以|把?(?:它|[这那][条个件]事?)|[说讲记写改弄整搞][得成]?)*(?:简单|简[短洁化]|精简|缩?短)(?:一?[点些下])[记写吧啊嘛]*|(?:[这那]|记得|写得)*太(?:长|啰嗦|复杂)了?)(?:[\s，,。：:！!]+|(?=就|改成))(?:[你就只成]|改成|[说写记留](?!得)|[\s，,：:])*(\S.*?)(?:就(?:行|好|可以)了?)?[。！!\s]*$/;
/** How a change begins that is told in a sentence of its own: "she has a new number, it's …". */
export const TOLD_LATER = "后来说：";
/** How words begin that go on with a memory: "and it has to be fasting". */
export const TOLD_BESIDE = "还有：";
/** How a memory gets new words altogether, or those back that it had before. */
export const AS_A_WHOLE = "整条：";
/**
 * What stands before the words that a change may have made untrue. The newest come first: who hears "in the morning" before "no,
 * in the evening now" may take his pill twice.
 */
const SAID_BEFORE = "，之前说的是：";

const IS_NOT = "(?:不是|不叫|不在|唔系|唔叫|勿是|哪是|哪里是)";
const IS = "(?:其实|应该)*(?:是|叫|在|系)";
/** "It isn't me, it's my mother" puts no word in another's place. */
const OLD = "(?![我你他她它](?:[\\s，,]|$))([^\\s，,。]{1,10}?)";
const NEW = "([^\\s，,。！!]{1,12}?)[的了啦呀啊]?";
const PAUSE = "[\\s，,。！!]";
const NOT_THAT = new RegExp(`${IS_NOT}[^\\s，,。]+`, "g");
/** "Not nuts, shrimps", "shrimps, not nuts", "the nuts were wrong, it's shrimps": what stood there, and what is to. */
const INSTEAD: [RegExp, old: number, now: number][] = [
  [new RegExp(`${IS_NOT}${OLD}${PAUSE}*${IS}${NEW}(?:${PAUSE}|$)`), 1, 2],
  [new RegExp(`(?<!不)${IS}${NEW}${PAUSE}+${IS_NOT}${OLD}(?:${PAUSE}|$)`), 2, 1],
  [new RegExp(`^(?=.{2})${OLD}(?:[这那][条个])?[说记写打]?错了?${PAUSE}*${IS}${NEW}(?:${PAUSE}|$)`), 1, 2],
];

/** Which words of a text somebody calls wrong, with what they should be; null where these don't stand there, or twice. */
export function readInstead(text: string, message: string): { from: string; to: string } | null {
  const [plain, said] = [toSimplified(text), toSimplified(message)];
  for (const [pattern, old, now] of INSTEAD) {
    const found = pattern.exec(said);
    const [from = "", to = ""] = [found?.[old], found?.[now]];
    if (from && to && plain.includes(from) && plain.indexOf(from) === plain.lastIndexOf(from))
      return { from, to: asWritten(message, to) };
  }
  return null;
}

/** What says only that something has changed. */
const ONLY_CHANGED =
  /[\s\p{P}我你他她它俺咱现在已经应该其实是就才又另新改换成到为了的吧啊呀哦哎呢啦喇咗涨降升提前推迟延后期调挪移搬记说讲写打听看算数弄搞错反不对正系而家号码这那个条件事去来名]+|医生|大夫/u;

/** "The head teacher says Thursday". */
const SOMEBODY_SAYS = /^[^\s\p{P}]{1,4}[说讲](?:的?是|给我|以后都?)?/u;

/** Puts figures in the place of their likes, in order, where there are as many of them; null where there aren't. */
function putInOrder(text: string, said: readonly string[], kept: string): string | null {
  // "The third floor, yes, the third" names one.
  const next = new Set(said).size === 1 ? said.slice(0, 1) : said;
  const old = [...toSimplified(text).matchAll(new RegExp(kept, "g"))];
  // "On Wednesday she comes, Wednesday at two": both are Thursday then.
  const isOne = next.length === 1 && new Set(old.map(([words]) => words)).size === 1;
  // "The last three are 931" is no whole number.
  const isPart = next.some((words, at) => words.length * 2 < (old[at]?.[0].length ?? 0) && /^\d+$/.test(words));
  if (!next.length || isPart || (old.length !== next.length && !isOne)) return null;
  return old.reduceRight(
    (all, { 0: words, index }, place) =>
      all.slice(0, index) + next[isOne ? 0 : place] + all.slice(index + words.length),
    text,
  );
}

/** The memory with all of a change in its place; null where it isn't plain which that is, or where more is said than fits there. */
function putAllInPlace(text: string, change: string): string | null {
  const instead = readInstead(text, change);
  if (instead) {
    const at = toSimplified(text).indexOf(instead.from);
    return text.slice(0, at) + instead.to + text.slice(at + instead.from.length);
  }
  let changed = text;
  let isPlaced = false;
  // "Not July, August".
  let rest = toSimplified(change).replace(NOT_THAT, "").replace(SOMEBODY_SAYS, "");
  for (const { said, kept } of PLACES) {
    const next = rest.match(new RegExp(said, "g")) ?? [];
    const placed = putInOrder(
      changed,
      next.map((words) => asWritten(change, words)),
      kept,
    );
    if (placed === null) continue;
    changed = placed;
    isPlaced = true;
    rest = rest.replace(new RegExp(said, "g"), "，");
  }
  const isAll = rest.split(ONLY_CHANGED).every((words) => toSimplified(text).includes(words));
  return isAll && isPlaced ? changed : null;
}

/** The same, where a reason follows, which joins it: "half past nine, the hospital wants us early". */
function putInPlace(text: string, change: string): string | null {
  const all = putAllInPlace(text, change);
  const ends = all === null ? findClauses(change).slice(1).reverse() : [];
  for (const { at } of ends) {
    const changed = putAllInPlace(text, change.slice(0, at));
    if (changed === null || changed === text) continue;
    const reason = change.slice(at);
    // "Nine, no, ten": which of them holds isn't plain.
    const isReason = findClauses(reason).every(({ words }) => (putAllInPlace(changed, words) ?? changed) === changed);
    return isReason ? `${changed}，${reason}` : null;
  }
  return all;
}

/** A memory in its newest words, and what was said before them. */
function partAtChange(text: string): [now: string, before: string] {
  const at = text.indexOf(SAID_BEFORE);
  return at < 0 ? [text, ""] : [text.slice(0, at), text.slice(at)];
}

/** "No, I misread that: …" says only that the last words were a slip. */
const SLIP =
  /^(?:[\s\p{P}啊哎呀唉欸诶哦噢喔]|等等|等一下|对了)*(?:(?:我|刚[才刚]?|昨天|跟你)*[看睇说讲写打念算记搞弄听](?:[错岔差反漏][了啦咗咯]*|错字[了啦]*)(?!话|人|怪)|(?:不对|错[了啦咯]|唔啱)+(?![劲称头付]|[啊呀][\s\p{P}]))[\s\p{P}]*/u;
const SLIP_AFTER_ALL = /^不是[^\s，,。]+[\s，,。]+是|[看说讲写打念算记搞弄听][错岔差反]了?[吧呀啦\s\p{P}]*$/u;
export function tellsOfSlip(message: string): boolean {
  const words = toSimplified(message.trim());
  return SLIP.test(words) || SLIP_AFTER_ALL.test(words);
}
function withoutOpening(change: string): string {
  if (!change.startsWith(TOLD_LATER)) return change;
  const words = change.slice(TOLD_LATER.length);
  const [slip = ""] = SLIP.exec(toSimplified(words)) ?? [];
  return words.slice(slip.length).trim() || words;
}

/** Figures change places where it is plain which; all else comes first, in the user's own words, and nothing gets lost. */
export function reword(text: string, change: string): string {
  if (change.startsWith(AS_A_WHOLE)) return change.slice(AS_A_WHOLE.length);
  const [now, before] = partAtChange(text);
  if (change.startsWith(TOLD_BESIDE)) return `${now}，${change.slice(TOLD_BESIDE.length)}${before}`;
  const words = withoutOpening(change);
  const changed = putInPlace(now, words);
  if (changed !== null) return changed + before;
  return (words === change ? `改成${change}` : words) + SAID_BEFORE + text;
}

/** Whether a change takes the place of something that the memory says. */
export function hasPlaceFor(text: string, change: string): boolean {
  if (change.startsWith(AS_A_WHOLE)) return true;
  const [now] = partAtChange(text);
  const changed = putInPlace(now, withoutOpening(change));
  return changed !== null && changed !== now;
}

/** Whether both name a day, an hour or the like, and which of them: the same one, or another. */
export function compareLikes(text: string, change: string): "same" | "other" | null {
  const found = (words: string, pattern: string) =>
    [...new Set(toSimplified(words).match(new RegExp(pattern, "g")))].join();
  const pairs = PLACES.map(({ said, kept }) => [found(change, said), found(text, kept)]);
  const both = pairs.filter(([next, old]) => next && old);
  if (!both.length) return null;
  return both.some(([next, old]) => next === old) ? "same" : "other";
}

/** "Half past nine or ten?" */
const OR = "还是";
/** "What time is it?", "when do you sleep?" */
const ASKS_OTHER = /现在|几\S{1,2}了|^你(?![记说])/;
/** "What time was it?" asks for what another time would take the place of. */
const asAnswered = (words: string): string =>
  words
    .replace(/[明后]天(?=.{0,3}几点)|来着|到底|[呢吗]/g, "")
    .replace(/(?<=周|星期|礼拜)几/, "末")
    .replace("几", "0");

/** Whether somebody asks for a day, an hour or the like that the memory tells. */
export function asksForPlace(text: string, question: string): boolean {
  const [now] = partAtChange(text);
  return clausesOf(question).some((clause) => {
    const asks = clause.includes(OR) || (clause.includes("几") && !ASKS_OTHER.test(clause));
    return asks && clause.split(OR).every((words) => putAllInPlace(now, asAnswered(words)) !== null);
  });
}

/** What a change says beside the figures that it brings: "the car is", of "the car is on level three". */
export const matterOfChange = (change: string): string =>
  PLACES.reduce((rest, { said }) => rest.replace(new RegExp(said, "g"), "，"), toSimplified(change));

/** "The one about when I take my pills". */
const AROUND_MATTER = /^(?:关于|我的?)+|(?:的?(?:时间|事儿?|事情))?的?$/g;

/** So long after it was noted or changed it is plain that a memory is meant. */
const JUST_NOTED_MS = 10 * MINUTE_MS;
/** The memory that is to be said in fewer words, which tell which it is. */
function parseShorter(message: string): Rewording | null {
  const [, words = ""] = SHORTER.exec(toSimplified(message.trim())) ?? [];
  const own = words ? getMemoriesSync().filter(({ source, pending }) => source === "user" && !pending) : [];
  const [memory] = aboutTheSame(words, own, A_WORD);
  if (!memory || words.length >= memory.text.length) return null;
  const isDoubtful = Date.now() - versionTime(memory) > JUST_NOTED_MS;
  return { memories: [memory], change: AS_A_WHOLE + asWritten(message, words), isDoubtful };
}

/** A message that changes what Velmo keeps; null when it names nothing that she does. */
export function parseRewording(message: string): Rewording | null {
  const [, isDoubtful, quoted, matter = "", change] = REWORD.exec(toSimplified(message.trim())) ?? [];
  if (!change) return parseShorter(message);
  const memories = quoted
    ? findMemoriesToForget(quoted)
    : findMemoriesToForget(matter.replace(AROUND_MATTER, "")).filter(({ source }) => source === "user");
  return memories.length
    ? { memories, change: asWritten(message, change), isDoubtful: isDoubtful !== undefined }
    : null;
}
