import type { Answers } from "./answerTypes";

/** A friend asks for what hasn't been told. */
export const QUESTIONS = {
  // The sentence breaks off: "and then she…", "it's just that…".
  halfSaid: { says: ["怎么着？", "嗯，怎么呢？"] },
  // He only sighs, or says "so annoying", "I'm done", without the reason.
  sighsOnly: { says: ["咋了？", "怎么了呀？", "出什么事了？", "说说，怎么了？"] },
  // He says only mm, ok, yes, or dots.
  onlyMm: { says: ["嗯，我在。", "不说话也行。", "想说再说。"] },
  // "do you know what X is?", "guess what", a riddle.
  whatRiddle: { says: ["猜不着，你说。", "啥？你说。"] },
  // He bought, sold, lost or must pay, price not told.
  howMuch: { says: ["多少钱？", "花了多少？", "要多少钱？", "贵不贵？"] },
  // Many or several of something, number not told.
  howMany: { says: ["几个？", "有多少？", "一共几个？", "多不多？"] },
  // A child, pet or old person comes up, age not told.
  howOld: { says: ["几岁了？", "多大了？", "今年多大？"] },
  // A match, a game, cards or a quarrel, result not told.
  whoWon: { says: ["谁赢了？", "赢了没有？", "最后谁赢了？"] },
  // Somebody rings, knocks, writes or comes, not told who.
  whoIsIt: { says: ["谁呀？", "谁啊？"] },
  // Somebody or an animal should be there and isn't.
  whereAreThey: { says: ["人呢？", "跑哪儿去了？", "上哪儿去了？", "哪儿去了？"] },
  // He told or asked somebody something, their answer not told.
  whatTheySaid: { says: ["那边怎么说？", "人家怎么说？", "怎么回你的？", "对方怎么说？"] },
  // Somebody said something to him, his own answer not told.
  whatYouSaid: { says: ["你怎么回的？", "你怎么说？", "那你说什么了？"] },
  // He comes from a date, a visit, an outing, a talk, and hasn't told how it was.
  howWasIt: { says: ["怎么样？", "感觉怎么样？"] },
  // Somebody new: a date, a flatmate, a new boss.
  whatTheyLike: { says: ["人怎么样？", "什么样的人呀？"] },
  // Something is broken or he is at mending it, end not told.
  fixedIt: { says: ["弄好了吗？", "现在好了没有？"] },
  // Something was lost, end not told.
  foundIt: { says: ["找着没有？", "找到了吗？"] },
  // A new pet, a baby, a plant he is fond of.
  itsName: { mood: "glad", says: ["叫什么名字？", "起名字了没有？"] },
  // He cooks or tries a dish and hasn't said how it tastes.
  tasteHow: { says: ["好吃吗？", "香不香？", "咸淡怎么样？"] },
  // He ate or cooks, not told what.
  whatFood: { says: ["什么好吃的？", "吃的啥？", "有什么菜？"] },
  // A film, series, book or song, not told which.
  whatWatch: { says: ["看的什么？", "哪一部？", "讲什么的？"] },
  // He sets out or travels, not told where to.
  whereTo: { says: ["去哪儿？", "往哪边走？"] },
  // A wait or a job, not told how long it still takes.
  howLong: { says: ["还要多久？", "还得多久？", "快了吗？"] },
  // Somebody does something odd, reason not told.
  whyThat: { says: ["为什么呀？", "为啥呀？", "怎么想的？"] },
  // He had a dream, not told what.
  whatDream: { says: ["梦见什么了？", "什么梦？", "梦见谁了？"] },
  // He hurt himself earlier, or an old ache (never chest, breath, head).
  stillHurts: { says: ["疼不疼？", "现在还疼吗？"] },
  // A note, message or letter came, contents not told.
  whatWritten: { says: ["写的什么？", "说什么了？", "上面写啥了？"] },
  // He names a dish, a custom, a thing, a word that few people know.
  whatIsThat: { says: ["那是什么呀？", "没听过，是啥？"] },
  // He speaks of somebody by name, and hasn't said who that is.
  whoAreThey: { says: ["这是谁呀？", "是你什么人？", "这位是谁呀？"] },
  // Something is going to be, not told when.
  whenIsIt: { says: ["哪天呀？", "什么时候？", "定在哪天？"] },
  // He goes, eats, plays or travels, not told with whom.
  withWhom: { says: ["跟谁一块儿？", "几个人呀？"] },
  // Something has been so for a while, not told how long.
  sinceWhen: { says: ["多久了？", "什么时候开始的？", "有些日子了吧？"] },
  // Others decide for him, press or invite him, and he hasn't said what he wants himself.
  doYouWant: { says: ["你自己想不想？", "你心里怎么想？"] },
  // An animal of his is ill or hurt.
  petIll: { says: ["它好点没有？", "看兽医了没有？", "它肯吃东西吗？"] },
  // He laughs, cries out or swears, and hasn't told what about.
  whatWhy: { says: ["什么事呀？", "快说，什么事？"] },
  // Somebody said, sang, swore or shouted something, and the words aren't told.
  whatWords: { says: ["原话怎么说的？", "说的什么呀？", "学一句我听听。"] },
} satisfies Answers;
