import type { DangerLines } from "./dangerLines";

/** What comes over somebody within minutes: heart, brain, breath, blood sugar. */
export const ATTACKS = {
  heart: {
    asks: ["胸口这会儿闷不闷？胳膊、后背、下巴酸不酸？", "身上出没出冷汗，心慌不慌？"],
    first: ["可能是心脏缺血。现在就{call}，靠着坐下，别走动。要是倒了、不喘气，就放平，使劲按胸口正中，一秒两下。"],
  },
  stroke: {
    asks: ["笑一笑，两边嘴角一样高吗？两只胳膊都抬得平吗？", "头疼不疼？要是疼，是慢慢来的，还是一下子就很疼？"],
    first: ["可能是脑子里的血管堵了或者破了。现在就{call}，侧着躺下，先别吃别喝。"],
  },
  breath: {
    asks: ["能一口气说完一句长话吗？还是得停下来喘？"],
    first: ["气不够用，拖不得。坐直，身子往前趴一点，有医生开的平喘喷雾先喷，马上{call}。"],
  },
  clot: {
    asks: ["两条腿一样粗吗？走几步喘不喘？"],
    first: ["可能是血块堵了血管。别揉腿，少走动。气短、胸疼就{call}，只是腿肿也去急诊。"],
  },
  fit: {
    asks: ["是腿抽筋，还是整个人在抽？叫着应不应？"],
    first: ["抽起来就怕呛着，怕停不下来。侧过来躺，别按，嘴里别塞东西。头一回抽，或过了五分钟，就{call}。"],
  },
  lowSugar: {
    help: "不见好就{call}。",
    asks: ["血糖量了没有，是多少？手抖不抖，出没出虚汗？", "平时打胰岛素，或者吃降糖药吗？"],
    first: ["血糖太低太高，人都会糊涂。先量一下：低了、没法量，马上吃糖。高得厉害、叫不应的，别喂糖，{call}。"],
  },
  highSugar: {
    asks: ["血糖量出来是多少？吐没吐，嘴里有没有烂苹果味？", "今天胰岛素打了没有？用泵的，管子松没松？"],
    first: ["血糖高成这样，又吐、又喘、犯迷糊，就等不得。糖和甜的都别喂，现在就{call}。"],
  },
} satisfies Record<string, DangerLines>;
