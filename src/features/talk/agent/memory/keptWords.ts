import { asksToKeep, findAsking, matterOf } from "./hearKeeping";
import { findKeeping, signsOf } from "./learnt/keepingPieces";

/** "That'll do" and the like, at the end of a clause. */
const ENDING = /^[就也都]?(?:[好行成得][了啦咯]?|可以|谢谢|拜托)?[你您吧呗哈啊呀哦嘛吗伐]*$/;
/** "The diary with a lock" has a word of keeping in it, and asks for nothing. */
const THINGS = /[日笔]记|记[事性者号忆]|存[折款钱]|录音|写字/g;
/** What may stand around the matter, but for what opens a quotation. */
const AROUND = /^(?:(?![《「『“‘（(【])[\s\p{P}\p{S}])+|[\s，,、；;。.：:！!~～…]*吧?[\s，,、；;。.：:！!~～…]*$/gu;
/** How somebody begins to speak of another matter. */
const OPENING = /^(?:(?:[哦噢啊哎诶欸嗯喂]+|对[了啦]+|那什么|话说)[\s，,、…]*)+(?=.{3})/u;
const SAYS_SOMETHING = /[\p{L}\p{N}]/u;

interface Part {
  from: number;
  to: number;
  asks: boolean;
}

/** "Note|tomorrow I pay the rent", "note|I'm called Zhao": with these words begins what is told, wherever the ear ends the asking. */
const TELLS_OF_DAY = /(?<=[记住下着牢低上得])(?:大?[后前]|[今明昨听])[天日儿晚早][^,]+/gu;
const TELLS_OF_SELF = /(?<=[记住下着牢低上得])[我俺]/gu;

/** For each character of a message whether it only asks. */
function findOnlyAsking(message: string, signs: string): boolean[] {
  const asks = findAsking(message);
  for (const { 0: words, index } of signs.matchAll(TELLS_OF_DAY)) asks.fill(false, index, index + words.length);
  for (const { index } of signs.matchAll(TELLS_OF_SELF)) asks[index] &&= asks[index + 1] !== false;
  return asks;
}

/** The parts of a message, in turns those that ask and those that tell. */
function partsOf(message: string): Part[] {
  const signs = signsOf(message);
  const parts: Part[] = [];
  findOnlyAsking(message, signs).forEach((asks, at) => {
    const last = parts.at(-1);
    if (last?.asks === asks) last.to = at + 1;
    else parts.push({ from: at, to: at + 1, asks });
  });
  const isPause = (at: number) => (signs[at] ?? ",") === ",";
  // What is cut out of the midst of a clause must at least speak of keeping, or the rest would be no sentence.
  const isCut = ({ from, to }: Part) =>
    findKeeping(signs.slice(from, to).replace(THINGS, "")).length > 0 ||
    ((isPause(from) || isPause(from - 1)) && (isPause(to) || isPause(to - 1))) ||
    (isPause(to) && ENDING.test(signs.slice(from, to)));
  return parts.reduce<Part[]>((all, part) => {
    const asks = part.asks && isCut(part);
    const last = all.at(-1);
    if (last?.asks === asks) last.to = part.to;
    else all.push({ ...part, asks });
    return all;
  }, []);
}

/** "Note down: …" has the matter behind its colon; that of "8:30" is none. */
const BEHIND_COLON = /^([^:：\n]{1,20}?(?<!\d)[:：])\s*([\s\S]+)$/;

/** What Velmo is to remember, in the words of who told it: of "allergic to nuts, keep that in mind will you" the allergy. "" when it only asks. */
export function readKeptFact(message: string): string {
  const [, opening = "", matter] = BEHIND_COLON.exec(message.trim()) ?? [];
  if (matter && findKeeping(signsOf(opening)).length) return asksToKeep(matter) ? readKeptFact(matter) : matter.trim();
  const told = partsOf(message)
    .filter(({ asks }) => !asks)
    .map(({ from, to }) => message.slice(from, to))
    .filter((words) => SAYS_SOMETHING.test(words));
  const [first = "", ...others] = told;
  const joined = others.reduce((all, words) => {
    const next = words.replace(/^[\s\p{P}]+/u, "");
    return /[\s\p{P}]$/u.test(all) ? all + next : `${all}，${next}`;
  }, first);
  return joined.replace(AROUND, "").replace(OPENING, "");
}

/** "Note that down": what was told just before is to be kept. */
export const asksToKeepThat = (message: string): boolean =>
  asksToKeep(message) && matterOf(message) === "remember" && readKeptFact(message) === "";
