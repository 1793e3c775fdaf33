import type { Answers } from "./answerTypes";

/** Somebody wronged him or was a nuisance: she takes his side. */
export const WRONGS = {
  // Somebody was unjust, rude or mean to him.
  tooMuch: {
    mood: "side",
    says: ["凭什么呀。", "哪有这样的。"],
  },
  // He is angry and says so.
  madToo: { mood: "side", says: ["换谁都来气。", "是气人。"] },
  // False weight, a swindler, withheld wages, a deposit kept.
  cheated: { mood: "side", says: ["太坏了。", "一分都不该少。"] },
  // Somebody took, used or ate what is his without asking.
  tookMine: { mood: "side", says: ["问都不问一声。", "那是你的呀。", "说拿就拿啊。"] },
  // Somebody doesn't answer, pay back, turn up or thank.
  theyForgot: { mood: "side", says: ["这人，忘了吧。", "怎么晾着你呢。", "也不说一声。", "太没谱了。"] },
  // Boss, client or office make absurd demands.
  bossTalk: { mood: "side", says: ["活都是你干的。", "真会使唤人。"] },
  // Parents-in-law or relatives interfere.
  inLaws: { mood: "side", says: ["这话真噎人。", "又不是他们过日子。"] },
  // Parents or aunts press: marry, children, a proper job.
  nagging: { mood: "side", says: ["又来这一套。", "耳朵起茧了吧。", "他们急他们的。"] },
  // Husband or wife takes the other's side or doesn't help.
  notYourSide: { mood: "side", says: ["该向着你呀。", "这时候该帮你。"] },
  // He scolded back, complained, stood up for himself.
  goodRetort: { mood: "side", says: ["说得好。", "就该这么说。"] },
  // Somebody who wronged him has bad luck.
  serveRight: { mood: "side", says: ["活该。", "该。", "叫他们神气。", "这叫报应。"] },
  // He swears at a thing or at the world.
  cursing: { says: ["骂两句也行。", "骂吧，我听着。", "骂出来痛快。", "接着骂，我不外传。"] },
} satisfies Answers;
