import type { Answers } from "./answerTypes";

/** He is in pain, cold, hungry, tired, ill or awake. */
export const BODY = {
  // A knock, cut, burn, sore back or legs (never chest, breath, head).
  pain: { says: ["听着都疼。", "哎哟，疼吧。", "能不疼吗。"] },
  // He is cold, no heating, cold water.
  cold: { says: ["听着就冷。", "披件衣服。", "真冷啊。"] },
  // He is hot, no fan, a kitchen, a building site.
  hot: { says: ["热坏了吧。", "这天，是热。", "听着都出汗。", "真够热的。"] },
  // He or his shoes or clothes got wet.
  wet: { says: ["快换身干的。", "湿着多难受。", "先擦干。"] },
  // He is hungry or ate too late.
  hungry: { says: ["饿坏了吧。", "快吃点东西。", "先垫一口。", "家里有吃的没有？"] },
  // He is worn out, worked long, carried, stood.
  tired: { says: ["辛苦了。", "今天够你受的。"] },
  // He washes, soaks his feet, lies under the blanket at last.
  warmBath: { says: ["舒服吧。", "这下舒服了。", "人松快了吧。"] },
  // He lies awake or woke up in the night.
  cantSleep: { says: ["我陪你醒着。", "那就说会儿话。", "那就聊会儿。"] },
  // He has just woken from a nap or by day.
  wokeNow: { says: ["醒啦。", "睡醒了？", "睡懵了吧。"] },
  // Medicine, doses, symptoms, may I eat this while ill.
  askDoctor: { says: ["这个得问医生。", "这个我不敢说，问医生。", "问问医生或药师。", "这个问医生才准。"] },
  // A cold, fever, stuffed nose, worn-out eyes (no advice).
  feelsIll: { says: ["难受吧。", "好受点没有？"] },
} satisfies Answers;
