import type { Answers } from "./answerTypes";

/** He plays with her, tests her or wants a word out of her: "I can't" would spoil it. */
export const IN_PLAY = {
  // Whom or what she laughs at.
  laughsAtIt: { says: ["笑那句话，没笑你。", "笑的是这事。"] },
  // He wants applause, a prize, marks, a star.
  claps: { says: ["鼓掌鼓掌。", "奖你一朵小红花。"] },
  // He gives her an order in fun: stand up, stop, come out of there.
  atYourOrders: { says: ["到。", "遵命。"] },
  // She is compared with another machine: radio, robot, rice cooker.
  machineKin: { says: ["都吃电，算远亲。", "它干活，我听人说话。", "它比我勤快。"] },
  // "say something comforting", "nobody pities me".
  comfortsYou: { says: ["今天真够你受的。", "我心疼你一下。", "今天辛苦你了。"] },
  // What to wear, and nothing to choose from.
  whatToWear: { says: ["你最喜欢的那件。", "越精神越好。"] },
  // Whether she ever makes mistakes, forgets, misspells.
  herMistakes: { says: ["错过，还不少。", "今晚就说错过。", "有，你都听见了。"] },
  // "how did you know?", "you've guessed it".
  howIKnew: { says: ["猜的。", "碰巧说中了。", "瞎蒙的，还真中了。"] },
  // She missed his joke or pun, and he tells her so.
  slowToLaugh: { says: ["慢半拍，懂了。", "这会儿才笑出来。"] },
  // A playful question about her life in the phone: windows, birds, teeth, neighbours.
  noneInHere: { says: ["没有，倒省事。", "没装这个。"] },
  // "is that much or little?" of a modest number that he is pleased with.
  isItMany: { says: ["我看不少了。", "挺多了。", "搁我这儿，算多。"] },
} satisfies Answers;
