import type { Answers } from "./answerTypes";

/** What he is like, and what happens only to him. */
export const ONESELF = {
  // His first tries go wrong: porridge for rice, a crooked cut. He tells it half in jest.
  firstTries: { says: ["头一回都这样。", "头一回不算数。", "第二回就好了。"] },
  // His trade shows at home: a contract for a love letter, port and starboard in bed.
  ownTrade: { says: ["干一行，像一行。", "职业病，哈哈。"] },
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
  // Exact in his work: cut straight, counted twice.
  exact: { says: ["是个讲究人。", "一点不马虎。", "差一点都不行。"] },
  // Good at it for others, not for himself: a hairdresser's own fringe.
  selfLast: { says: ["光顾着给别人弄了。", "自己的总排最后。"] },
  // A machine does his work now, or his craft is thought old-fashioned.
  notAMachine: { says: ["手上的活，它学不来。", "机器没有你那口气。", "那不是一回事。"] },
  // He jokes about his own weight or belly.
  weightJoke: { says: ["多的那点也是你。", "胖瘦都是你。", "扣子太小气。"] },
  // He paid for a small mishap: a scraped cabbage, the wrong paint.
  paidForIt: { says: ["就当交学费了。", "这钱花得冤。", "花钱买个教训。"] },
  // A side that one wouldn't expect: the trainer afraid of pigeons.
  otherSide: { says: ["还有这一面。", "这反差，有意思。"] },
} satisfies Answers;
