import type { DangerLines } from "./dangerLines";

/** What was eaten, drunk or swallowed. */
export const SWALLOWED = {
  choking: {
    asks: ["嗓子里还卡着东西吗？说话、喘气顺不顺？"],
    first: ["能咳就使劲咳。咳不出声就是气堵了，弯腰拍背，一个人就拿肚子猛压椅背，快{call}。"],
  },
  swallowed: {
    help: "喘不上气就{call}。",
    asks: ["东西会不会只是掉在哪儿了？咽口水疼不疼？"],
    first: ["吞下去的东西可能卡在半道，伤着里头。先别吃别喝，现在就去急诊拍片。"],
  },
  poison: {
    asks: ["今天吃的喝的，味道有没有不对？"],
    first: ["这东西咽下去可能有毒。嘴里还有就吐掉，漱漱口。别抠嗓子，现在就{call}。"],
  },
  allergy: {
    asks: ["身上痒不痒？嘴唇、嗓子有没有发胀？", "今天吃没吃什么新鲜东西，或者新的药？"],
    first: ["可能是过敏，嗓子里头也会肿。嘴肿、嗓子紧、喘、发晕，有一样就马上{call}。"],
  },
  pills: {
    asks: ["吃的什么药？是照平常的量吃的吗？", "今天喝酒了没有？有的药跟酒犯冲。"],
    first: ["药吃多、吃错、就着酒吃，头几个钟头可能没感觉。现在就{call}，药盒留着。"],
  },
} satisfies Record<string, DangerLines>;
