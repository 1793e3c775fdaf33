import type { Answers } from "./answerTypes";

/** What he is like, and what happens only to him. */
export const ONESELF = {
  // He closes his own shop or gives up his trade after many years.
  closesShop: { says: ["开了这么多年。", "街坊也舍不得吧。"] },
  // A tiny part in a play, a film, a choir: a tree, one line.
  smallPart: { says: ["戏不在多。", "一句也是台词。", "少了你还真不行。"] },
  // His name is misread, misspelt or forgotten.
  namedWrong: { says: ["名字得叫对。", "该叫对的。", "这个字，我记下了。"] },
  // Everybody laughs or talks, and he doesn't understand them: a dialect, a new class.
  outOfTheJoke: { says: ["坐在里头，像在外头。", "听不懂，最闷。", "笑不到一块儿吧。"] },
  // Two things want him at the same time.
  tornByDuties: { says: ["一个人当两个使。", "哪头都叫你。", "分不出身了。"] },
  // He dreads being seen again after years: fatter, older, a class reunion.
  seenAgain: { says: ["谁还是当年那样。", "他们也过了这些年。", "去了还是老同学。"] },
  // Good at it for others, not for himself: a hairdresser's own fringe.
  selfLast: { says: ["光顾着给别人弄了。", "自己的总排最后。"] },
  // A machine does his work now, or his craft is thought old-fashioned.
  notAMachine: { says: ["手上的活，它学不来。", "机器没有你那口气。", "那不是一回事。"] },
  // "am I too old, is it too late to learn it?".
  notTooLate: { says: ["不晚。", "哪有晚不晚的。"] },
} satisfies Answers;
