import type { Answers } from "./answerTypes";

/** Somebody wronged him or was a nuisance: she takes his side. */
export const WRONGS = {
  // Somebody was unjust, rude or mean to him.
  tooMuch: {
    mood: "side",
    says: ["什么人呀。", "凭什么呀。", "怎么能这样。", "太不像话了。", "哪有这样的。"],
  },
  // He is angry and says so.
  madToo: { mood: "side", says: ["换我也火。", "换谁都来气。", "听着就来气。", "气人。", "是气人。"] },
  // False weight, a swindler, withheld wages, a deposit kept.
  cheated: { mood: "side", says: ["太坏了。", "这也太欺负人了。", "一分都不该少。"] },
  // Somebody took, used or ate what is his without asking.
  tookMine: { mood: "side", says: ["问都不问一声。", "那是你的呀。", "说拿就拿啊。", "怎么乱动别人的。"] },
  // Somebody doesn't answer, pay back, turn up or thank.
  theyForgot: { mood: "side", says: ["这人，忘了吧。", "怎么晾着你呢。", "也不说一声。", "太没谱了。"] },
  // Boss, client or office make absurd demands.
  bossTalk: { mood: "side", says: ["站着说话不腰疼。", "让他们自己干去。", "活都是你干的。", "真会使唤人。"] },
  // Parents-in-law or relatives interfere.
  inLaws: { mood: "side", says: ["管得真宽。", "这话真噎人。", "又不是他们过日子。"] },
  // Parents or aunts press: marry, children, a proper job.
  nagging: { mood: "side", says: ["又来这一套。", "耳朵起茧了吧。", "他们急他们的。"] },
  // Husband or wife takes the other's side or doesn't help.
  notYourSide: { mood: "side", says: ["怎么不帮你呢。", "该向着你呀。", "这时候该帮你。"] },
  // He scolded back, complained, stood up for himself.
  goodRetort: { mood: "side", says: ["说得好。", "该说。", "就该这么说。"] },
  // Somebody who wronged him has bad luck.
  serveRight: { mood: "side", says: ["活该。", "该。", "叫他们神气。", "这叫报应。"] },
  // He swears at a thing or at the world.
  cursing: { says: ["骂两句也行。", "骂吧，我听着。", "骂出来痛快。", "接着骂，我不外传。"] },
} satisfies Answers;
