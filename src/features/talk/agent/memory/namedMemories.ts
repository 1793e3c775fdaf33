import { clausesOf, plainText } from "@/core/plainText";
import { A_WORD, aboutTheSame, findNearest } from "@/features/mind/memory/sameMatter";
import type { MemoryEntry } from "@/features/mind/memory/types";

/** A clause with one of these may ask for something to go. */
const MAY_ASK = /[忘删抹擦扔丢撤消销划记留存]|作废|清[掉空除理了]|清出|不要了|[拿去]掉|去了/;
/** What such a clause is made of when it only asks, or points at what was said last. What else it holds names the matter. */
const ONLY_ASKS =
  /儿(?![子女媳童])|脑子|已经|以[后前]|赶紧|拜托|麻烦|千万|帮忙|单子|玩意|事体|[我你妳您俺恁咱侬它呢嘛啦喇咯哦哎唉嗯的嘅嘢了吧呗啊呀伐把给帮请别甭莫不唔勿覅好要用必想需许准使再还都也就先可以能行算是这那嗰个条件段茬事情刚才句话现在之前上面忘记得掉删除去抹擦清扔丢拿撤回销消取划存留住着下来提说讲作废没些破当从有到起为替咗佢脱啥什么一干净彻底快点里头只往心让叫吗过跟和\s\p{P}]/gu;

/** "That matter of my husband's, forget it, will you": it was named before. */
const NAMES_BEFORE = /的事|[这那][条个件]/;

/** What somebody names who wants it forgotten: "the exam", of "no need to note that exam any more". "" when he only points. */
export function readMatterToForget(message: string): string {
  const clauses = clausesOf(message);
  const asking = clauses.findLast((clause) => MAY_ASK.test(clause)) ?? plainText(message);
  const before = clauses.find((clause) => clause !== asking && NAMES_BEFORE.test(clause)) ?? "";
  return asking.replace(ONLY_ASKS, "") || before.replace(ONLY_ASKS, "");
}

/** "The car" is a matter, "past" is none: both are one character. */
const TELLS_SOMETHING = 0.1;

/** The memories that somebody names who wants one forgotten or changed, the likeliest first. */
export function findNamed(message: string, memories: readonly MemoryEntry[]): MemoryEntry[] {
  const matter = readMatterToForget(message);
  const holding = findNearest(matter, memories, matter.length > 1 ? 0 : TELLS_SOMETHING)
    .map(({ item }) => item)
    .filter(({ text }) => matter !== "" && plainText(text).includes(matter));
  if (holding.length) return holding;
  const near = aboutTheSame(matter, memories);
  return near.length ? near : aboutTheSame(message, memories, A_WORD);
}
