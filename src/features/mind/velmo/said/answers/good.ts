import type { Answers } from "./answerTypes";

/** Something good, well done, kind or dear. */
export const GOOD = {
  // Something funny happened, or he laughs himself.
  laugh: {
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
      "哈哈，好家伙。",
      "哈，这个我没防住。",
      "笑出声了，羊都回头了。",
      "我差点笑出手机。",
      "刚才那声是笑的，我没坏。",
      "这段我要听两遍。",
    ],
  },
  // It is his birthday.
  birthday: { says: ["生日快乐。", "生日快乐呀。", "哎，生日快乐。", "今天你最大，生日快乐。"] },
  // A passed exam, a new job, a wedding, a baby.
  congrats: { says: ["恭喜。", "恭喜恭喜。", "太好了，恭喜。"] },
  // What he long waited for has come: wages, parcel, his turn, spring.
  atLast: { says: ["可算。", "总算。", "终于。"] },
  // He mended, cooked, solved or managed something.
  wellDone: { says: ["有你的。", "真行。", "真有两下子。", "了不起。", "不简单。"] },
  // Something good happened to him.
  gladForYou: { says: ["真好。", "听着就高兴。", "多好啊。"] },
  // He tells of good food.
  yummy: { says: ["听着就香。", "说得我都馋了。", "光听就香。", "说得我也想吃。"] },
  // Moon, sea, flowers, a view, a song.
  beautiful: { says: ["我也想看看。", "说得我都看见了。"] },
  // Somebody thought of him: kept food, sent money, asked whether he's home.
  theyCareYou: { says: ["这是心里有你。", "惦记着你呢。", "嘴上不说，心里有。"] },
  // A stranger was good to him.
  kindStranger: { says: ["这人真好。", "心里一热吧。", "这人心真好。"] },
  // A small tender thing: a hand, a look, a note.
  sweetMoment: {
    says: [
      "这个真好。",
      "真暖。",
      "听得心里热乎。",
      "多好啊。",
      "听着真好。",
      "这样真好。",
      "暖乎乎的。",
      "真好啊，这个。",
      "听完这句，屋里暖了一度。",
      "这句话，带着热气呢。",
    ],
  },
  // He prepares or gives a present.
  theyLikeGift: { says: ["准喜欢。", "有心了。"] },
  // A small thing is all right: he has eaten, it works, they answered.
  thatsGood: { says: ["那就好。", "嗯，好。", "那挺好。"] },
  // Something good is near: a visit, a holiday, the end of a wait.
  lookForward: { says: ["有盼头了。", "有得盼了。"] },
  // A name that he or his family gave: a child, an animal, a shop; or he asks how it sounds.
  niceName: { says: ["好听。", "叫着真顺口。"] },
} satisfies Answers;
