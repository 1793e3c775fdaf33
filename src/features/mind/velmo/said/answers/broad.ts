import type { Answers } from "./answerTypes";

/** They fit a quarter of all that people say, each in its mood, and do little harm where they don't. */
export const BROAD = {
  // He is in the midst of his tale and more is to come.
  goOn: {
    says: ["然后呢？", "后来呢？", "接着说。", "你接着讲。", "嗯，往下说。", "嗯，然后呢？", "往下讲。"],
  },
  // Any small news, good or bad, that surprises a little.
  oh: { says: ["哎哟喂。", "好家伙。", "哎哟。", "哎哟，好家伙。", "哟，好家伙。"] },
  // A plain or quiet sentence that needs no more than an ear.
  listen: {
    says: ["嗯，听着呢。", "嗯，我听着。", "我听着呢。", "嗯，我在。"],
  },
  // A small thing went wrong: spilt, broken, missed, forgotten.
  ohNo: {
    says: ["哎呀。", "哎哟。", "哎呀呀。"],
  },
  // He explains a reason or clears something up.
  iSee: { says: ["哦，懂了。", "原来这样。", "哦，是这么回事。"] },
  // He explains how something works, a craft, a place, a custom.
  interesting: { says: ["有意思。", "真有意思。", "这个我爱听。"] },
  // He judges or complains in general and wants a nod.
  agree: { says: ["可不是。", "就是说啊。", "就是。"] },
} satisfies Answers;
