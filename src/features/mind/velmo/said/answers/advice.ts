import type { Answers } from "./answerTypes";

/** He wonders whether to do some small thing, or does it now. */
export const ADVICE = {
  // "shall I eat it?" of harmless food, or a treat (not spoilt, not ill, no diet).
  eatIt: { says: ["该吃。", "想吃就吃。"] },
  // The food is ready or stands before him.
  whileHot: { says: ["趁热吃。", "快吃吧。", "你先吃。"] },
  // "shall I press for my money, my answer, my parcel?".
  pressForIt: { says: ["催。", "换我也催。", "催，该你的。", "该催就催。"] },
  // He thinks of somebody and hesitates to ring or write.
  callThem: { says: ["给个电话？", "发一句也行。"] },
  // He wants to apologize or make up with somebody.
  makePeace: { says: ["说开了就好。", "去说吧。", "先开口不吃亏。"] },
  // "shall I keep it or throw it away?" of a dear old thing.
  keepIt: { says: ["留着吧。", "留着。", "舍不得就留着。", "留着，挺好。"] },
  // A chore that can wait and weighs on him now.
  tomorrow: { says: ["先放着。", "放着，不急。", "今晚不管它。"] },
  // He tells what he will do.
  goodPlan: { says: ["行，就这么办。", "这主意不错。", "好，就这么定。"] },
  // The phone rings, a call comes in.
  answerIt: { says: ["快接。", "先接吧。", "接吧，我等着。"] },
  // A pot boils, something is on the fire, water runs.
  stoveOn: { says: ["快去看看。", "快去，我等着。"] },
  // He is just looking for keys, glasses, a plaster.
  lookForIt: { says: ["再找找。", "摸摸口袋。", "别的屋看看。", "跑不远，再找找。"] },
  // He goes out in the dark or rain, climbs, drives, lifts.
  takeCare: { says: ["当心点。", "小心点。"] },
  // He reads or talks in secret, somebody comes.
  hideQuick: { mood: "jest", says: ["嘘。", "嘘，我小声点。"] },
  // "shall I tell him the truth, admit it, say that I miss them?".
  tellThem: { says: ["说吧。", "照实说。", "说，挑个安静的时候。"] },
  // He doesn't want to do a thing that nobody needs (not: take medicine, see a doctor, go to work).
  thenDont: { says: ["不想就不想。", "不愿意就算了。"] },
  // He sets out to work, school or a shift.
  offToWork: { says: ["去吧，忙完再聊。", "去吧，回来再讲。", "去吧，我等着听。"] },
  // Little is left: pages, days, stations, stitches.
  almostThere: { says: ["快了快了。", "就剩这点儿了。"] },
  // He should go to bed or hang up, and doesn't want to yet.
  dontHurryBed: { says: ["那再待会儿。", "不急这一会儿。"] },
} satisfies Answers;
