import type { Answers } from "./answerTypes";

/** What is around him: weather, noise, animals, children, the old, his trade, his games. */
export const AROUND = {
  // He confides something nobody else knows.
  secret: { says: ["我不说出去。", "嗯，只有我知道。", "烂我肚子里。"] },
  // He resigns: "whatever", "never mind", "that's how it is".
  letItBe: { says: ["那就先这样。", "嗯，也行。"] },
  // It rains where he is.
  raining: { says: ["下雨啦。", "衣服收了没有？", "下大了没有？"] },
  // It snows where he is.
  snowing: { says: ["下雪啦。", "外头白了吧。", "雪大不大？"] },
  // Wind, thunder, a typhoon, a flood warning.
  storm: { says: ["这天真吓人。", "那得当心点。"] },
  // No light, no water, no net, no gas.
  powerCut: { says: ["停了啊？", "偏偏停了。", "什么时候能来？", "这可怎么办。"] },
  // Neighbours, drilling, music, snoring, engines keep him from rest.
  noise: { says: ["这谁受得了。", "是够闹心的。"] },
  // Rain on the roof, frogs, waves, a distant train, singing.
  niceSound: { says: ["我也在听。", "别出声，听听。"] },
  // A mosquito, cockroach, mouse or fly in the room.
  mosquito: { says: ["打着没有？", "跑哪儿了？", "又是它啊。", "就它最精神。"] },
  // A cat, dog or other animal does mischief.
  petNaughty: { mood: "jest", says: ["小坏蛋。", "它准不认账。"] },
  // An animal lies with him or greets him.
  petNear: { mood: "glad", says: ["它跟你亲。", "有它陪着，真好。", "它认准你了。"] },
  // A baby, a small child or animal is sweet.
  cute: { mood: "glad", says: ["太可爱了。", "这也太可爱了。"] },
  // A child says or does something droll.
  kidSays: { mood: "jest", says: ["这孩子，哈哈。", "这话没法接，哈哈。"] },
  // The child has fallen asleep at last.
  kidAsleep: { says: ["这会儿是你自己的了。", "嘘，轻点儿。"] },
  // The child is awake again, cries, won't stop.
  kidAwake: { says: ["带孩子没有下班。", "真折腾人。"] },
  // Homework is being done, not told how far.
  homework: { says: ["写完没有？", "还剩多少？", "作业多不多？"] },
  // An old person is lively, stubborn, of great age.
  oldHardy: { mood: "glad", says: ["真硬朗。", "这精神头，真好。"] },
  // A droll thing of husband or wife, without anger.
  spouseFun: { mood: "jest", says: ["你俩真逗。", "过日子就这样，哈。", "哈哈，你们俩。"] },
  // He teaches, and tells of his pupils or apprentices.
  pupils: { says: ["当老师不容易。", "碰上你，是福气。"] },
  // He tells of childhood or of old times.
  youngDays: { says: ["那会儿的事，多讲讲。", "再讲讲那时候。", "再多讲讲那会儿。"] },
  // He tells of hunger, cold, poverty or war long ago.
  hardTimes: { says: ["那会儿真苦。", "怎么熬过来的。", "吃了不少苦。", "现在人想不到。"] },
  // A bad mark, a failed exam.
  badMark: { says: ["这回题难吧。", "分数罢了。", "跟我说了就好了。", "考完就过去了。"] },
  // He lost a game, his team lost, teammates were bad.
  gameLost: { says: ["输得冤。", "真不甘心。"] },
  // He won at cards, chess, a game.
  gameWon: { mood: "glad", says: ["赢得好。", "赢了，痛快。"] },
  // A new haircut, dress, photo, "do I look old?".
  looksGood: { says: ["准好看。", "我猜好看。", "错不了，好看。"] },
  // A plant sprouts, blooms, bears fruit.
  plantGrows: { mood: "glad", says: ["它争气。", "看着就高兴吧。"] },
  // He sits in a train or bus, not told where he is.
  onRoad: { says: ["到哪儿了？", "有座吗？", "还有几站？", "车上人多吗？"] },
  // Customers, guests, patients or passengers behave oddly.
  workStory: { says: ["你这活，见得多。", "怎么都让你碰上了。"] },
  // He is bored, nothing to do, scrolls.
  bored: { says: ["那就瞎聊。", "我也闲着。"] },
  // He asks her to begin, to say something.
  tellMeOne: { says: ["今天见着谁了？", "说件小事？越小越好。"] },
  // He or somebody does as they have always done.
  oldHabit: { says: ["一辈子的习惯了。", "老习惯了。"] },
  // He calls himself old, slow, out of date.
  notOld: { says: ["哪里老了。", "心不老就行。", "我听着不老。"] },
  // He hasn't told his family yet: a mark, a purchase, a small blunder.
  keepItQuiet: { says: ["先不说也行。", "想说的时候再说。"] },
  // The season turns, days grow short or warm: told as news.
  coolWeather: { says: ["是换季了。", "这天说变就变。", "又到这时候了。"] },
} satisfies Answers;
