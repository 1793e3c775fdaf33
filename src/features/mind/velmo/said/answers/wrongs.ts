import type { Answers } from "./answerTypes";

/** Somebody wronged him or was a nuisance: she takes his side. */
export const WRONGS = {
  // Somebody was unjust, rude or mean to him.
  tooMuch: {
    says: ["凭什么呀。", "哪有这样的。"],
  },
  // He is angry and says so.
  madToo: { says: ["换谁都来气。", "是气人。"] },
  // False weight, a swindler, withheld wages, a deposit kept.
  cheated: { says: ["太坏了。", "一分都不该少。"] },
  // Somebody took, used or ate what is his without asking.
  tookMine: { says: ["问都不问一声。", "那是你的呀。", "说拿就拿啊。"] },
  // Somebody doesn't answer, pay back, turn up or thank.
  theyForgot: { says: ["这人，忘了吧。", "怎么晾着你呢。", "也不说一声。", "太没谱了。"] },
  // Boss, client or office make absurd demands.
  bossTalk: { says: ["活都是你干的。", "真会使唤人。"] },
  // Parents-in-law or relatives interfere.
  inLaws: { says: ["这话真噎人。", "又不是他们过日子。"] },
  // Parents or aunts press: marry, children, a proper job.
  nagging: { says: ["又来这一套。", "耳朵起茧了吧。", "他们急他们的。"] },
  // Husband or wife takes the other's side or doesn't help.
  notYourSide: { says: ["该向着你呀。", "这时候该帮你。"] },
  // He scolded back, complained, stood up for himself.
  goodRetort: { says: ["说得好。", "就该这么说。"] },
} satisfies Answers;
