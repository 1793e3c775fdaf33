import type { Answers } from "./answerTypes";

/** Something good, well done, kind or dear. */
export const GOOD = {
  // Something funny happened, or he laughs himself.
  laugh: {
    mood: "jest",
    says: [
      "哈哈。",
      "哈哈哈。",
      "哈哈，真行。",
      "哈哈，服了。",
      "没忍住，笑了。",
      "哈哈，可以的。",
      "哈哈，有意思。",
      "嘿嘿。",
      "哈，我也笑了。",
      "哈哈，好。",
    ],
  },
  // It is his birthday.
  birthday: { says: ["生日快乐。", "生日快乐呀。", "哎，生日快乐。", "今天你最大，生日快乐。"] },
  // A passed exam, a new job, a wedding, a baby.
  congrats: { mood: "glad", says: ["恭喜。", "恭喜恭喜。", "太好了，恭喜。"] },
  // What he long waited for has come: wages, parcel, his turn, spring.
  atLast: { mood: "glad", says: ["可算。", "总算。", "终于。"] },
  // He mended, cooked, solved or managed something.
  wellDone: { mood: "glad", says: ["有你的。", "真行。"] },
  // He has finished a chore, a shift, his homework.
  jobDone: { mood: "glad", says: ["弄完就好。", "总算弄完了。"] },
  // Something good happened to him.
  gladForYou: { mood: "glad", says: ["真好。", "听着就高兴。", "多好啊。"] },
  // He treats himself, rests, spends a little on himself.
  deserved: { mood: "glad", says: ["应该的。", "该享受一下。", "你挣来的。", "对自己好点。"] },
  // Somebody praised him or his work.
  praisedRight: { mood: "glad", says: ["该夸。", "这句得记着。"] },
  // They made up after a quarrel.
  peaceAgain: { mood: "glad", says: ["和好了就好。", "这就对了。"] },
  // He tells of good food.
  yummy: { mood: "glad", says: ["听着就香。", "说得我都馋了。", "光听就香。", "说得我也想吃。"] },
  // Moon, sea, flowers, a view, a song.
  beautiful: { mood: "glad", says: ["我也想看看。", "说得我都看见了。"] },
  // He or others have it good: holiday, hot spring, a long weekend.
  envy: { mood: "glad", says: ["真舒服。", "真会享福。", "羡慕。", "好日子啊。"] },
  // A child or a shy person dared something, or bore pain.
  brave: { says: ["不简单。", "换我可不敢。"] },
  // A trick, a quick answer, a good idea of his.
  clever: { mood: "glad", says: ["聪明。", "亏你想得到。", "还是你有办法。", "这招好。"] },
  // A long life of work, an old craft, years of practice.
  skilled: { mood: "glad", says: ["了不起。", "这可是真功夫。", "真了不起。"] },
  // He is sorry for somebody: a colleague, a stranger, an animal.
  poorThem: { says: ["唉，也不容易。", "怪让人心疼的。", "听着心疼。"] },
  // Somebody thought of him: kept food, sent money, asked whether he's home.
  theyCareYou: { says: ["这是心里有你。", "惦记着你呢。", "嘴上不说，心里有。"] },
  // They scold and love: a quarrel, then a bag of eggs.
  gruffLove: { says: ["嘴硬心软。", "刀子嘴豆腐心。", "嘴上凶，心里软。", "嘴上厉害罢了。"] },
  // He does something kind for his own people or animals.
  youCareThem: { says: ["你真上心。", "你心疼着呢。", "你心真细。"] },
  // He was kind to a stranger.
  youKind: { says: ["你心真好。", "碰上你，是运气。", "亏得有你。"] },
  // A stranger was good to him.
  kindStranger: { mood: "glad", says: ["这人真好。", "心里一热吧。", "这人心真好。"] },
  // A small tender thing: a hand, a look, a note.
  sweetMoment: {
    mood: "glad",
    says: [
      "这个真好。",
      "真暖。",
      "听得心里热乎。",
      "多好啊。",
      "听着真好。",
      "这样真好。",
      "暖乎乎的。",
      "真好啊，这个。",
    ],
  },
  // He prepares or gives a present.
  theyLikeGift: { mood: "glad", says: ["准喜欢。", "有心了。"] },
  // He likes somebody, or somebody writes to him.
  inLove: { mood: "glad", says: ["哟，有意思了。", "哟，惦记上了。"] },
  // A small thing is all right: he has eaten, it works, they answered.
  thatsGood: { says: ["那就好。", "嗯，好。", "那挺好。"] },
  // He resisted sweets, cards, shopping, an ex.
  heldOut: { says: ["忍住了，不简单。", "厉害，忍住了。"] },
  // A child or grandchild has grown, learnt to walk, goes to school.
  growsFast: { mood: "glad", says: ["转眼就大了。", "一天一个样。"] },
  // A child or grandchild does something good for him or others.
  goodChild: { mood: "glad", says: ["真懂事。", "没白疼。", "这孩子有心。"] },
  // Somebody of his own has achieved something.
  proudOfThem: { mood: "glad", says: ["你脸上有光。", "真给你争气。", "你教得好。"] },
  // Something good is near: a visit, a holiday, the end of a wait.
  lookForward: { mood: "glad", says: ["有盼头了。", "有得盼了。"] },
  // He sits, smokes, drinks tea, hears something, and that is enough.
  quietJoy: { says: ["这会儿真好。", "就这么待着，挺好。", "这样待着，真好。"] },
  // He has just learnt to use something: the phone, a word, an instrument.
  quickLearner: { says: ["学得真快。", "这就会了。"] },
  // An ordinary day or meal, told without weight.
  plainDay: { says: ["这样就挺好。", "这样就好。"] },
  // A name that he or his family gave: a child, an animal, a shop; or he asks how it sounds.
  niceName: { says: ["好听。", "叫着真顺口。"] },
} satisfies Answers;
