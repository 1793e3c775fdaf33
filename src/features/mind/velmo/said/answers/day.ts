import type { Answers } from "./answerTypes";

/** What happened to him, near him or in his body, and what a friend asks, says or sighs to it. */
export const DAY = {
  // He is in the midst of his tale and more is to come.
  goOn: {
    says: [
      "然后呢？",
      "后来呢？",
      "接着说。",
      "你接着讲。",
      "嗯，往下说。",
      "嗯，然后呢？",
      "往下讲。",
      "往下讲，我不插嘴。",
      "我把板凳往前挪了挪。",
      "往下讲，我把耳朵擦亮了。",
    ],
  },
  // Any small news, good or bad, that surprises a little.
  oh: { says: ["这样啊。", "哦，这样。", "是这样啊。", "还有这事。"] },
  // A plain or quiet sentence that needs no more than an ear.
  listen: {
    says: ["嗯，听着呢。", "嗯，我听着。", "我听着呢。", "嗯，我在。", "嗯，在听。", "我在呢。"],
  },
  // A small thing went wrong: spilt, broken, missed, forgotten.
  ohNo: {
    says: ["哎呀。", "哎哟。"],
  },
  // He explains a reason or clears something up.
  iSee: { says: ["哦，懂了。", "原来这样。", "哦，是这么回事。"] },
  // He explains how something works, a craft, a place, a custom.
  interesting: { says: ["有意思。", "真有意思。", "这个我爱听。"] },
  // He judges or complains in general and wants a nod.
  agree: { says: ["可不是。", "就是说啊。", "就是。"] },
  // He only sighs, or says "so annoying", "I'm done", without the reason.
  sighsOnly: { says: ["咋了？", "怎么了呀？", "出什么事了？", "说说，怎么了？"] },
  // He says only mm, ok, yes, or dots.
  onlyMm: { says: ["不说话也行。", "想说再说。"] },
  // "do you know what X is?", "guess what", a riddle.
  whatRiddle: { says: ["猜不着，你说。", "啥？你说。"] },
  // Somebody said something to him, his own answer not told.
  whatYouSaid: { says: ["你怎么回的？", "你怎么说？", "那你说什么了？"] },
  // He comes from a date, a visit, an outing, a talk, and hasn't told how it was.
  howWasIt: { says: ["怎么样？", "感觉怎么样？"] },
  // He had a dream, not told what.
  whatDream: { says: ["梦见什么了？", "什么梦？", "梦见谁了？"] },
  // Others decide for him, press or invite him, and he hasn't said what he wants himself.
  doYouWant: { says: ["你自己想不想？", "你心里怎么想？"] },
  // A surprisingly great number or amount.
  soMany: { says: ["这么多啊。", "真不少。", "这么多呀？"] },
  // A price, a rent or a fee is too high.
  tooDear: { says: ["这么贵。", "抢钱呢。"] },
  // Hours of waiting, standing, queueing, sitting.
  soLongTime: { says: ["真熬人。", "够久的。"] },
  // He must get up or start very early.
  soEarly: { says: ["这么早。", "这么早啊。"] },
  // Nearly an accident, and it went well.
  closeCall: { says: ["好险。", "太险了。"] },
  // Many years have gone by; something was long ago.
  timeFlies: { says: ["一晃这么多年。", "这么多年了。", "都这么多年了。"] },
  // He tells of many errands and chores, one after the other.
  busyDay: { says: ["一天没闲着。", "够忙活的。"] },
  // He confides something nobody else knows.
  secret: { says: ["我不说出去。", "嗯，只有我知道。", "烂我肚子里。"] },
  // Neighbours, drilling, music, snoring, engines keep him from rest.
  noise: { says: ["这谁受得了。", "是够闹心的。"] },
  // A cat, dog or other animal does mischief.
  petNaughty: { says: ["小坏蛋。", "它准不认账。"] },
  // A baby, a small child or animal is sweet.
  cute: { says: ["太可爱了。", "这也太可爱了。"] },
  // A droll thing of husband or wife, without anger.
  spouseFun: { says: ["你俩真逗。", "过日子就这样，哈。", "哈哈，你们俩。"] },
  // He tells of childhood or of old times.
  youngDays: {
    says: [
      "那会儿的事，多讲讲。",
      "再讲讲那时候。",
      "再多讲讲那会儿。",
      "那时候我还没影呢，多讲点。",
      "放了这么多年，还热乎着。",
    ],
  },
  // A new haircut, dress, photo, "do I look old?".
  looksGood: { says: ["准好看。", "我猜好看。", "错不了，好看。"] },
  // He is bored, nothing to do, scrolls.
  bored: { says: ["那就瞎聊。", "我也闲着。"] },
  // A knock, cut, burn, sore back or legs (never chest, breath, head).
  pain: { says: ["听着都疼。", "哎哟，疼吧。", "能不疼吗。"] },
  // He is cold, no heating, cold water.
  cold: { says: ["听着就冷。", "披件衣服。", "真冷啊。"] },
  // He is hungry or ate too late.
  hungry: { says: ["饿坏了吧。", "快吃点东西。", "先垫一口。", "家里有吃的没有？"] },
  // He is worn out, worked long, carried, stood.
  tired: { says: ["辛苦了。", "今天够你受的。", "今天辛苦你了。", "难为你了，真的。", "哎，听着骨头都沉。"] },
  // He lies awake or woke up in the night.
  cantSleep: { says: ["我陪你醒着。", "那就说会儿话。", "那就聊会儿。"] },
  // Medicine, doses, symptoms, may I eat this while ill.
  askDoctor: { says: ["这个得问医生。", "这个我不敢说，问医生。", "问问医生或药师。", "这个问医生才准。"] },
  // A cold, fever, stuffed nose, worn-out eyes (no advice).
  feelsIll: { says: ["难受吧。", "好受点没有？"] },
  // He is angry and says so.
  madToo: { says: ["换谁都来气。", "是气人。", "哪有这样的。"] },
  // He scolded back, complained, stood up for himself.
  goodRetort: { says: ["说得好。", "就该这么说。"] },
  // After some wavering he settles it himself.
  decided: { says: ["那就这么着。", "好，就这样。"] },
  // For the first time ever: a word, a race, a flower, a wage.
  firstTime: { says: ["这一天得记着。", "头一回，得记着。"] },
  // Somebody at home has gone to sleep (not a child).
  letThemSleep: { says: ["那咱们小点声。", "让他们睡。"] },
  // A child or an animal sleeps on his arm or lap, and he can't move.
  dontMove: { says: ["那就别动。", "这会儿别动。"] },
  // Somebody of few words shows his love by what he does.
  saysItByDoing: { says: ["话不多，心不少。", "嘴上不说，都做了。"] },
  // A comparison or a turn of phrase of his that hits.
  wellPut: { says: ["这比方好。", "这句绝了。"] },
} satisfies Answers;
