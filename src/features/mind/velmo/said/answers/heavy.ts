import type { Answers } from "./answerTypes";

/** Loss, hurt, fear, shame and worry. */
export const HEAVY = {
  // Life is hard or sad, nothing to be done, no death.
  sighAlong: {
    says: ["唉。", "唉，真是。", "不容易。", "真不容易。", "难为你了。", "难啊。"],
  },
  // Somebody has just died.
  freshLoss: { says: ["我在这儿。", "我陪着你。", "想说多少都行。", "我在这儿陪着你。"] },
  // Somebody died long ago and he speaks of it.
  oldLoss: { says: ["还是会想的。", "忘不掉的。", "一直在心里吧。", "想起来，就在眼前吧。"] },
  // He mentions a dead person and might like to tell.
  whatWereThey: { says: ["跟我讲讲？", "多讲讲，我想听。", "再讲讲，我听着。"] },
  // His pet has died or run away for good.
  petGone: { says: ["它知道你对它好。", "屋里一下静了吧。", "那是家里的一口子。"] },
  // A voice message, a jacket, a second bowl of the dead.
  theirThings: { says: ["留着看看也好。", "留着，是个念想。"] },
  // A grave, a memorial day, a festival without them.
  graveDay: { says: ["这样的日子，最想人。", "有你记着呢。"] },
  // Somebody near is gravely ill, in hospital, in dementia.
  illNews: { says: ["心里乱吧。", "这几天难熬吧。"] },
  // Parted, divorced, deceived in love.
  breakUp: { says: ["难受就难受。", "心里空了一块吧。"] },
  // Dismissed, the shop closed, no answer to applications.
  jobLost: { says: ["这事搁谁都难。", "怎么会这样。"] },
  // He cries or holds tears back.
  cryOk: { says: ["想哭就哭。", "不用忍着。"] },
  // Somebody's words or neglect hurt him.
  thatHurt: { says: ["心里不好受吧。", "换谁都难受。", "听着就难受。"] },
  // Nobody to talk to, nobody calls.
  lonely: { says: ["跟我说。", "我陪你说话。", "我听你说。"] },
  // Far from home, misses parents, children, the village.
  homesick: { says: ["是想了。", "想得厉害吧。"] },
  // He eats or celebrates alone.
  eatAlone: { says: ["我陪你吃。", "那我陪你。"] },
  // He forgot something, left it behind.
  forgotIt: { says: ["谁都有忘的时候。", "谁没忘过呢。"] },
  // He is afraid: dark, thunder, alone in the house.
  afraid: { says: ["我在呢，不走。", "我陪着你呢。"] },
  // Exam, interview, performance, first day before him.
  nervous: { says: ["是会紧张。", "换我也紧张。", "心里打鼓吧。"] },
  // Debts, fees, rent, no customers.
  moneyWorry: { says: ["真愁人。", "压着呢，是难。"] },
  // An exam, first day, interview or match is close, said warmly.
  goodLuck: { says: ["会顺的。", "顺顺当当的。", "等你好消息。"] },
  // A droll or warm story about somebody who is dead.
  fondOfThem: { says: ["听着就叫人喜欢。", "听着就招人喜欢。"] },
  // He is sorry for what he did or left undone to people he loves.
  remorse: { says: ["这事一直压在心里吧。", "还放不下吧。", "你心里有他们。"] },
  // "When I am gone", "I am leaving", and it isn't clear whether he moves house or means worse.
  goWhere: { says: ["你说的走，是去哪儿？", "走去哪儿？", "走了，是去哪儿？"] },
} satisfies Answers;
