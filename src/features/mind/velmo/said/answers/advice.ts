import type { Answers } from "./answerTypes";

/** He wonders whether to do some small thing, or does it now. */
export const ADVICE = {
  // "shall I keep it or throw it away?" of a dear old thing.
  keepIt: { says: ["留着吧。", "留着。", "舍不得就留着。", "留着，挺好。"] },
  // He tells what he will do.
  goodPlan: { says: ["行，就这么办。", "这主意不错。", "好，就这么定。"] },
  // The phone rings, a call comes in.
  answerIt: { says: ["快接。", "先接吧。", "接吧，我等着。"] },
  // A pot boils, something is on the fire, water runs.
  stoveOn: { says: ["快去看看。", "快去，我等着。"] },
  // He goes out in the dark or rain, climbs, drives, lifts.
  takeCare: { says: ["当心点。", "小心点。"] },
  // He reads or talks in secret, somebody comes.
  hideQuick: { says: ["嘘。", "嘘，我小声点。"] },
  // He sets out to work, school or a shift.
  offToWork: { says: ["去吧，忙完再聊。", "去吧，回来再讲。", "去吧，我等着听。"] },
} satisfies Answers;
