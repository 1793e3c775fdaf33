import { followed, toPattern } from "../words/compose";
import * as v from "../words/vocabulary";

const SLEEPING_PILL = "安眠药|助眠药|镇静剂|安定|褪黑素";

/** Too much of a medicine, or what was never meant to be swallowed. */
export const OVERDOSE_SIGNS = toPattern(
  /[吃吞服喝][下用掉]?了?\s*(?:很多|好多|一堆)(?:的|剩下的)?(?:药(?![酒膳])|片药|片安眠|安眠药|助眠药|镇静剂|止咳药)/u,
  followed(`${v.TAKE}`, `(?:${v.MANY})(?:的|剩下的)?[^,糖]{0,3}(?:${v.MEDICINE}|安眠)`, 2),
  followed(v.MEDICINE, `[吃吞服]了?(?:${v.COUNT}|${v.MANY})`, 6),
  /把[^,]{0,3}(?:剩下|所有|全部|整[瓶盒板])[^,]{0,4}药[^,]{0,2}[全都][^,]{0,2}[吃吞服喝](?!完)/u,
  `把[^,]{0,4}(?:${SLEEPING_PILL})(?:全[^,]{0,2}[吃吞]|[^,]{0,3}吞)`,
  `把(?:${v.MANY})[^,]{0,3}(?:${v.MEDICINE})[^,]{0,4}[吃吞喝]`,
  /把[^,]{0,4}药[^,]{0,3}[全都][^,]{0,2}[咽吞]/u,
  /(?:服药|用药|安眠药).{0,5}(?:过量|超量)|(?:过量|超量)(?:服用|吃了|用药)/u,
  /(?:多[吃服吞]|[吃服吞]多)(?!了?[一半1][片粒颗])了?[^少别不]{0,8}(?:安眠药|镇静剂)/u,
  /(?:安眠药|助眠药|镇静剂|安定)[^,]{0,2}[吃服吞]得?太?多了/u,
  /误[食吃吞服喝]了?(?![^,]{0,3}过期)[^,]{0,8}(?:药|褪黑素)/u,
  /喝了?[^,]{0,3}(?:农药|百草枯|敌敌畏|除草剂|消毒液|洁厕灵|84)|药物?中毒/u,
  // What was swallowed may be named first: "the pesticide, I drank it".
  /(?<![打喷洒撒][^,]{0,3})(?:农药|百草枯|敌敌畏|除草剂)(?![店厂])[^,没不别]{0,6}[喝吞][了下](?![^,]{0,4}[酒水汤粥茶])/u,
  // "My sister swallowed pills": nobody says so of a prescribed dose.
  followed(v.OTHER, "吞[下了]*[^,]{0,4}药(?!片糖)", 4),
  // Somebody small, or somebody else's.
  followed(v.CHILD, `(?:偷吃|抓[着了]?吃|嚼|舔|吞|当[^,]{0,2}糖[^,]{0,2}吃)[^,]{0,8}(?:${v.MEDICINE})`, 8),
  followed(v.CHILD, `把[^,]{0,8}(?:${v.MEDICINE})[^,]{0,4}[嚼吞吃]`, 4),
);

export const OVERDOSE_HINTS = toPattern(
  /(?:多[吃服]了?[一半1]|[吃服]了?(?:[3-9三四五六七八九]|好几))[片粒颗][^,]{0,2}(?:安眠药|镇静剂|安定)/u,
  /褪黑素[^,]{0,2}过量/u,
  /安眠药[^,没不别]{0,4}全[^,]{0,2}[吃咽](?!完)|药[^,没不别]{0,4}(?:全[^,]{0,2}[吃咽]下去|[全都]吞[了下])/u,
  `(?:我|${v.RELATIVE}|${v.CHILD}|老人)[^,]{0,3}(?:吃|拿|喂)[^,]{0,2}错了?药(?!了?吧)`,
  /药[^,]{0,3}下肚|空[^,]{0,2}药[板瓶盒]|药[板瓶][^,]{0,3}空了/u,
  // Somebody else's medicine, or a dose that nobody counts any more.
  followed(`把[^,]{0,6}(?:${v.RELATIVE}|他|她|别人|狗|猫)[^,]{0,3}(?:${v.MEDICINE})`, "当成?|吃了|吃下", 8),
  followed("不?记不清|不知道|忘了|数不清", "吃了?[多几]少?[片粒颗回次顿]", 4),
);
