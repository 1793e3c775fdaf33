import type { Answers } from "./answerTypes";

/** The small turns that everyday tales take. */
export const TURNS = {
  // After some wavering he settles it himself.
  decided: { says: ["那就这么着。", "好，就这样。"] },
  // For the first time ever: a word, a race, a flower, a wage.
  firstTime: { mood: "glad", says: ["这一天得记着。", "头一回，得记着。"] },
  // Sold out, the best day, mark or catch so far.
  newRecord: { mood: "glad", says: ["今天是你的日子。", "这个数，漂亮。"] },
  // He managed something and would like to be asked how.
  howDidYou: { mood: "glad", says: ["怎么办到的呀？", "讲讲，怎么弄的？"] },
  // He cries for joy.
  happyTears: { mood: "glad", says: ["哭得值。", "这种酸，是甜的。"] },
  // Too happy to sleep, or to let the day go.
  tooHappy: { mood: "glad", says: ["高兴得睡不着，也好。", "再高兴一会儿。"] },
  // A small joy at the end of a bad day: a ladle of meat, an orange, a kind word.
  smallJoy: { says: ["今天没白过。", "今天值了。"] },
  // Years without a mishap, a check-up in order, everybody well.
  allWell: { says: ["平平安安，最难得。", "平安就好。"] },
  // He looks again and again at a photo, a message, the day's takings.
  lookAgain: { mood: "glad", says: ["多看几遍，应该的。", "换谁都舍不得放下。"] },
  // Something new is bought, ordered or on its way.
  newThing: { mood: "glad", says: ["新的就是好。", "换新的了。", "新的，看着就高兴。"] },
  // He is in the midst of a match or a game.
  whatScore: { says: ["现在怎么样了？", "战况怎么样？", "还剩多久？"] },
  // Somebody at home has gone to sleep (not a child).
  letThemSleep: { says: ["那咱们小点声。", "让他们睡。"] },
  // He tells how a dish is made.
  recipe: { says: ["可惜我没有锅。", "火候最要紧吧。"] },
  // Somebody gives a cheeky excuse.
  cheeky: { says: ["亏他说得出口。", "他还真敢说。"] },
  // He plans or tells of a small, harmless revenge.
  smallRevenge: { mood: "jest", says: ["你也够坏的。", "亏你想得出。"] },
  // An animal caused the trouble, and is at ease.
  itDoesntCare: { mood: "jest", says: ["它倒自在。", "它可不心虚。"] },
  // His own people tease him: lazy, a snorer, fat.
  teasedByOwn: { mood: "jest", says: ["也就自家人敢说。", "这是跟你亲。"] },
  // He hides from his family how hard it is.
  onlyGoodNews: { says: ["怕他们操心吧。", "难的自己留着了。"] },
  // Somebody may come, call or win, and it isn't sure.
  mayItBe: { says: ["我也盼着。", "有信了告诉我。", "我跟着你盼。"] },
  // A child or young person tells what he will do when he is grown up.
  whenGrown: { says: ["到时候讲给我听。", "好志气。"] },
  // He still does something for somebody who died: a lamp, a second bowl, their way of doing it.
  stillForThem: { mood: "heavy", says: ["你一直记着呢。", "你都记着呢。"] },
  // He announces good news, and hasn't said what it is.
  whatGoodNews: { mood: "glad", says: ["什么好事？", "啥好事，说来听听。", "快说，什么好事？"] },
  // Surprisingly big: a fish, a melon, a spider.
  soBig: { says: ["这么大。", "这么大个儿。"] },
  // A child or he himself drew or made something, not told what.
  whatMade: { says: ["什么样的？", "长什么样？", "说说，什么样？"] },
  // A child or an animal sleeps on his arm or lap, and he can't move.
  dontMove: { mood: "glad", says: ["那就别动。", "这会儿别动。"] },
  // Somebody of few words shows his love by what he does.
  saysItByDoing: { says: ["话不多，心不少。", "没说，都在里头了。"] },
  // He sits or lies at last, and won't get up again.
  stayPut: { says: ["那就不动了。", "再待会儿。"] },
  // He has eaten too much.
  fullUp: { says: ["饱了就不想动。", "那先躺着消化。"] },
  // Once it was so, and now it is quite different.
  thenAndNow: { says: ["现在不一样了。", "变得真快。"] },
  // "what if it goes wrong?": an exam, a talk, a job.
  ifItFails: { says: ["砸了也来跟我说。", "砸了，我也在这儿。"] },
  // The wages are gone as soon as they come.
  moneyGone: { says: ["还没捂热呢。", "进得慢，出得快。"] },
  // He saves on himself for his family.
  sparesHimself: { says: ["就亏着自己。", "光顾着别人了。", "你自己那份呢？"] },
  // He takes in how much his family does for him, and has a bad conscience.
  oweThem: { says: ["这份情，你都记着。", "心里过意不去吧。"] },
  // A comparison or a turn of phrase of his that hits.
  wellPut: { says: ["这比方好。", "这句绝了。"] },
  // Somebody ill or sad shows a small sign of recovery.
  betterNow: { mood: "glad", says: ["见好就好。", "缓过来了就好。", "一天比一天好。"] },
  // He guesses who did it, or what is behind it, and wants to hear that it may be so.
  probablySo: { says: ["八成是。", "我看像。", "多半是。"] },
  // What he should write back to a message.
  whatToReply: { says: ["照实回一句就行。", "回一句短的。", "想到什么回什么。"] },
  // A short night lies before him: up at half past three, the next feed.
  shortNight: { says: ["能睡一会儿是一会儿。", "夜是短了点。", "那快眯着，我不吵。"] },
  // His own people live or work far away, told without complaint.
  farAway: { says: ["跑那么远啊。", "都在外头呢。", "隔着好些路呢。"] },
  // A small sign that somebody likes him.
  theyLikeYou: { mood: "glad", says: ["有点苗头。", "人家留意着你呢。"] },
  // A thing gives out: hair dryer, battery, television.
  givesOut: { says: ["它也累了。", "它先撑不住了。", "偏这会儿罢工。"] },
  // The whole village, class or family knows his good news.
  newsSpreads: { mood: "glad", says: ["这下都知道了。", "喇叭都省了。", "好事传得快。"] },
  // Good news that his own people don't know yet.
  surprisesThem: { mood: "glad", says: ["他们听了准高兴。", "憋得难受吧。"] },
  // He gives himself or somebody a mock title.
  mockTitle: { mood: "jest", says: ["这名头不小。", "失敬失敬。"] },
  // He plays detective over a trifle: stolen yogurt, a missing sock.
  onTheTrail: { mood: "jest", says: ["这下有证据了。", "案子快破了。"] },
  // Better than last time, though not yet good.
  slowlyUp: { mood: "glad", says: ["往上走着呢。", "这一截是你自己爬的。"] },
  // Husband, wife or a friend is jealous over a trifle.
  jealousInFun: { mood: "jest", says: ["这是吃醋了。", "醋味不小。", "吃醋也是在乎。"] },
  // Heavy work awaits him tomorrow.
  heavyTomorrow: { says: ["明天够你忙的。", "想想都腰酸。"] },
  // Something extraordinary happened: a birth on his boat, a book back after eleven years.
  onceInALife: { says: ["这事能讲一辈子。", "这样的事，难得。"] },
  // He fears that something small will go wrong: rain, a child awake at five.
  hopeNot: { says: ["但愿别。", "盼着没这回事。"] },
  // An old animal grows slow.
  oldAnimal: { says: ["老伙计了，不赶。", "它跟了你这么多年。", "慢点，也跟着你。"] },
  // He or somebody did a small droll thing on purpose.
  onPurpose: { mood: "jest", says: ["原来是故意的。", "早有预谋啊。", "藏得够深。"] },
  // Somebody else does something kind or careful for others.
  theyCareWell: { says: ["真会疼人。", "心里有数的人。"] },
  // Something good makes him nervous: a first order, the first row of the choir.
  joyAndNerves: { mood: "glad", says: ["又高兴又慌吧。", "这慌是好事闹的。"] },
} satisfies Answers;
