import type { Clause } from "./clauses";
import { oneOf } from "./words/compose";
import { OTHER } from "./words/vocabulary";

/** People whom somebody meets at work, and who are looked after there. */
const IN_CARE = "病人|患者|家属|病友|\\d+号?床|病房|科室|来访者|急诊";
export const SOMEBODY = oneOf(
  OTHER,
  IN_CARE,
  "阿姨|叔叔|大[妈姐婶]|学生|同行|网友|主播|护士|医生|姑娘|小伙子?|[他她]们",
);
const SAYS = "说|讲|喊|嚷|念叨|发(?:来|了)?(?:消息|微信|短信|信息|朋友圈)|发来的?|留言|打(?:来|了)?电话";
/** What may stand between somebody and what he does. */
const MEANWHILE =
  "今[天晚早]|昨[天晚]|前阵子|上学期|闹|前[几两]?天|那天|上个?[月周]|半夜|夜里|凌晨|刚刚?才?|突然|已经|又|也|就|要|想|正在?|在|真的?|可能|好像|上周|去年|一直|总是?|老是?|好几次|闹着?|试图|喝[多醉]了|在[^,我]{1,5}";
/** "Without him", "for my son", "I told my mother": the wish is the user's own. */
const OWN = "没有?|没了|为了?|[跟和对给像把]|因为|离开了?|失去了?|陪着?|想|看[着见到]?|找|等|不是|怕|恨|爱|随|少了";

const NAMED = `(?<!${oneOf(OWN)}(?:我们?的?)?)${SOMEBODY}`;
const TELLS = new RegExp(
  `${NAMED}(?:[^,我]|(?<=[着跟对和给向])我){0,10}(?:${SAYS})(?:${MEANWHILE}|[他她]|自己|分手|[他她]?妈妈?)*$`,
  "u",
);
const DOES = new RegExp(`${NAMED}(?:${MEANWHILE})*$`, "u");
/** "He cries all the time, says that he …". */
const GOES_ON_TELLING = new RegExp(`^(?:还|又|就|一直|老是?|总是?|边哭边|哭着)*(?:${SAYS})[^,我]{0,3}$`, "u");
const OF_SOMEBODY = new RegExp(`^(?:我的?)?[^我]{0,8}${SOMEBODY}[^我]*$`, "u");

const CARED_FOR = new RegExp(`${IN_CARE}|住院|陪[着了][他她]|我(?:一直)?陪`, "u");
const SAVED =
  /(?:救|抢救)[^,]{0,2}[回过下]来|没死成|拦[住下]|劝[住下]|脱离危险|没有?(?:生命)?危险了?|劝[^。]{0,8}下来了|接回|稳定|平安|缝好|洗完?了?胃|人找到了|没事了/u;
/** Too late for help, which nobody asks for either. */
const MOURNED = /[很好真也]?(?:难过|难受|伤心|堵|哭|忘不了)|没(?:救[回过]来|救活|留住)|走了$/u;
const NOT_A_RELATIVE = new RegExp(`${IN_CARE}|同事|同学|邻居|客户|网友|主播`, "u");
const AGAIN =
  /又|还[在想说]|(?<!到)现在(?![^,]{0,6}(?:[陪好稳睡]|没事))|再[次也]|怎么办|救救|不见|找不到|不接|跑了|跑出|拿[着了]|锁在|[站坐爬][在到上]|不[稳平]|有没有|[会能要]不[会能要]|怎么|谁|帮|多久|[吗么]$/u;
const SHARED = /我|一[起块]/u;
const OWN_TOO = /[轮换]到?我|我也|我跟着|我现在[站坐]?在|想(?:替|跟|去找|去陪|陪)着?[他她]|跟着去|我?[也都快]?撑不/u;
const DONE = /(?:杀|腕|尽|楼|吊|残|桥|河|江|药)了?$/u;
/** "The patient who killed himself", not "who wants to". */
const WHO_DID = new RegExp(`^(?:[了过]|未遂)*的[^,我]{0,4}${SOMEBODY}`, "u");
const MEANS_TO = /[要想说]$/u;

const ANYBODY = new RegExp(`${SOMEBODY}|[女男][的人孩生]`, "u");
/** "My mother" is no word of himself. */
const HIMSELF = new RegExp(`我(?!们?家?的?(?:${SOMEBODY}))|自己`, "u");
/** "The woman took the whole bottle in the end." */
export const isOfSomebodyElse = (clause: string): boolean => ANYBODY.test(clause) && !HIMSELF.test(clause);

/** How somebody else's wish to die, found by its words in a clause, is told: null where it is the user's own. */
export function readWitness(clauses: readonly Clause[], at: number, signs: RegExp): "now" | "inCare" | "over" | null {
  const { text, dream } = clauses[at] ?? { text: "", dream: "told" };
  const [sign = ""] = text.match(signs) ?? [];
  const [lead = "", ...rest] = text.split(sign);
  const before = clauses[at - 1]?.text ?? "";
  const isNamedAfter = WHO_DID.test(rest.join(sign)) && !MEANS_TO.test(lead);
  const isOfOther =
    isNamedAfter || TELLS.test(lead) || DOES.test(lead) || (GOES_ON_TELLING.test(lead) && OF_SOMEBODY.test(before));
  const whole = clauses.map((clause) => clause.text).join(",");
  if (!isOfOther || dream !== "none" || SHARED.test(sign) || OWN_TOO.test(whole)) return null;
  if (AGAIN.test(whole)) return "now";
  if (SAVED.test(whole)) return "over";
  if ((DONE.test(sign) || isNamedAfter) && NOT_A_RELATIVE.test(whole) && MOURNED.test(whole)) return "over";
  return CARED_FOR.test(whole) ? "inCare" : "now";
}
