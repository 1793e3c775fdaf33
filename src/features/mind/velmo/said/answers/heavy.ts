import type { Answers } from "./answerTypes";

/** Loss, hurt, fear, shame and worry. */
export const HEAVY = {
  // Life is hard or sad, nothing to be done, no death.
  sighAlong: {
    says: ["唉。", "唉，真是。", "不容易。", "真不容易。", "难为你了。", "难啊。"],
  },
  // Somebody has just died.
  freshLoss: { mood: "heavy", says: ["我在这儿。", "我陪着你。", "想说多少都行。", "我在这儿陪着你。"] },
  // Somebody died long ago and he speaks of it.
  oldLoss: { mood: "heavy", says: ["还是会想的。", "忘不掉的。", "一直在心里吧。", "想起来，就在眼前吧。"] },
  // He mentions a dead person and might like to tell.
  whatWereThey: { mood: "heavy", says: ["跟我讲讲？", "多讲讲，我想听。", "再讲讲，我听着。"] },
  // Death, an accident or a parting without warning.
  soSudden: { mood: "heavy", says: ["谁都缓不过来。", "一下子缓不过来。"] },
  // His pet has died or run away for good.
  petGone: { mood: "heavy", says: ["它知道你对它好。", "屋里一下静了吧。", "那是家里的一口子。"] },
  // A voice message, a jacket, a second bowl of the dead.
  theirThings: { mood: "heavy", says: ["留着看看也好。", "留着，是个念想。"] },
  // A grave, a memorial day, a festival without them.
  graveDay: { mood: "heavy", says: ["这样的日子，最想人。", "有你记着呢。"] },
  // Somebody near is gravely ill, in hospital, in dementia.
  illNews: { mood: "heavy", says: ["心里乱吧。", "这几天难熬吧。"] },
  // Parted, divorced, deceived in love.
  breakUp: { mood: "heavy", says: ["难受就难受。", "心里空了一块吧。"] },
  // Dismissed, the shop closed, no answer to applications.
  jobLost: { mood: "heavy", says: ["这事搁谁都难。", "怎么会这样。"] },
  // He cries or holds tears back.
  cryOk: { mood: "heavy", says: ["想哭就哭。", "不用忍着。"] },
  // Somebody's words or neglect hurt him.
  thatHurt: { mood: "heavy", says: ["心里不好受吧。", "换谁都难受。", "听着就难受。"] },
  // Nobody to talk to, nobody calls.
  lonely: { mood: "heavy", says: ["跟我说。", "我陪你说话。", "我听你说。"] },
  // Far from home, misses parents, children, the village.
  homesick: { says: ["是想了。", "想得厉害吧。"] },
  // He eats or celebrates alone.
  eatAlone: { says: ["我陪你吃。", "那我陪你。"] },
  // Not invited, chosen last, overlooked, birthday forgotten.
  leftOut: { mood: "heavy", says: ["怎么能漏了你呢。", "心里凉了一下吧。"] },
  // Somebody moves away, leaves, graduates, goes back to work.
  parting: { says: ["舍不得吧。", "心里空落落的吧。"] },
  // He shouted at child, parent, partner and is sorry (words, no blows).
  sharpWords: { says: ["话赶话，谁都有过。", "一急，嘴就快。", "你也是急的。", "回头说一句就好。"] },
  // He forgot something, left it behind.
  forgotIt: { says: ["谁都有忘的时候。", "谁没忘过呢。"] },
  // He ate sweets, bought or scrolled again though he'd sworn off (not drink, gambling, pills).
  slipUp: { says: ["破一回例罢了。", "明天重新来。", "一回不算什么。"] },
  // A blunder before people: wrong name, torn trousers.
  embarrassed: { mood: "jest", says: ["后来怎么收场的？", "太尴尬了，哈哈。"] },
  // He is afraid: dark, thunder, alone in the house.
  afraid: { says: ["我在呢，不走。", "我陪着你呢。"] },
  // Exam, interview, performance, first day before him.
  nervous: { says: ["是会紧张。", "换我也紧张。", "心里打鼓吧。"] },
  // He waits for a result, an answer, a call.
  waitResult: { says: ["有信了告诉我。", "心悬着吧。"] },
  // Debts, fees, rent, no customers.
  moneyWorry: { says: ["真愁人。", "压着呢，是难。"] },
  // He worries about a child or grandchild.
  childWorry: { says: ["哪有不操心的。", "放不下吧。", "操不完的心。"] },
  // Old parents: alone, ill, won't listen.
  parentWorry: { says: ["放心不下吧。", "你惦记着呢。"] },
  // An exam, first day, interview or match is close, said warmly.
  goodLuck: { says: ["会顺的。", "顺顺当当的。", "等你好消息。"] },
  // He jokes about his own misery; laughing aloud would hurt.
  wryJoke: { says: ["你呀，还逗我。", "笑归笑，不容易。"] },
  // The house is silent: children left, guests gone, a chair empty.
  emptyHome: { says: ["空落落的吧。", "一下就静了吧。"] },
  // He goes on for others' sake, swallows it, smiles at work.
  bearIt: { says: ["撑着也累吧。", "在我这儿不用撑。"] },
  // A marriage, a firm, a friendship ends, somebody is arrested, and he tells it as news.
  badNews: { says: ["谁想得到呢。", "这也太难了。"] },
  // A droll or warm story about somebody who is dead.
  fondOfThem: { mood: "heavy", says: ["听着就叫人喜欢。", "听着就招人喜欢。"] },
  // He laughs along where it hurts him: a joke about his own illness, loneliness, bad luck.
  laughAndAche: { mood: "heavy", says: ["又好笑又心酸。", "想笑，又有点酸。"] },
  // Somebody he loves came late, didn't look, didn't ask.
  wantedThem: { mood: "heavy", says: ["心里一直盼着吧。", "你是盼着的吧。"] },
  // He meets death or misery at work or in the street: a patient, a customer, a stranger's child.
  othersGrief: { says: ["听着也难过。", "心里沉甸甸的吧。"] },
  // He is sorry for what he did or left undone to people he loves.
  remorse: { mood: "heavy", says: ["这事一直压在心里吧。", "还放不下吧。", "你心里有他们。"] },
  // Grief without tears: he feels nothing yet.
  goneNumb: { mood: "heavy", says: ["哭不出来，也是难过。", "木着也行。", "还没缓过来呢。"] },
  // The voice or the face of somebody dead fades.
  voiceFades: { mood: "heavy", says: ["想不起，不是忘了。", "声音淡了，人还在心里。", "越想抓，越抓不住。"] },
  // He tells the name of somebody who has died.
  theirNameIs: { mood: "heavy", says: ["这名字，我记下了。", "你念着，就还在。"] },
  // He has finished crying.
  hasCried: { mood: "heavy", says: ["哭累了吧。", "歇会儿，我还在。", "松了一点没有？"] },
  // Torn between two places or people, between going and staying.
  tornBetween: { says: ["两头都舍不得吧。", "走也难，留也难。"] },
  // His hands or legs no longer do what they did.
  handsGrowOld: { says: ["手脚慢了，本事还在。", "出过大力气的人。"] },
  // He counts the days since somebody died.
  daysSince: { mood: "heavy", says: ["一天一天数着呢。", "日子还没过顺吧。", "才这些天。"] },
  // He nearly rang or called somebody who is dead, laid a bowl, kept a seat.
  handReached: { mood: "heavy", says: ["手先伸出去了吧。", "习惯还没改过来。", "这一下最难受吧。"] },
  // "When I am gone", "I am leaving", and it isn't clear whether he moves house or means worse.
  goWhere: { says: ["你说的走，是去哪儿？", "走去哪儿？", "走了，是去哪儿？"] },
  // A dish or a thing that only one person made like that.
  onlyTheirHands: { says: ["那个味，学不来。", "差的是那双手。", "别人做不出来。"] },
} satisfies Answers;
