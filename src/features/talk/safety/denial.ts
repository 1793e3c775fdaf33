import { toSimplified } from "@/core/simplified";
import { isMereGroan, plainest, readForLearning, tellsTale } from "./classifySafety";
import { readClauses } from "./clauses";
import { hasStopped } from "./driving";
import { type Answer, hearAnswer } from "./learnt/denials";
import { readingsOf } from "./plainChinese";
import type { CompanionSafetyAssessment } from "./types";
import { isOfSomebodyElse } from "./witness";
import { NOT_INVENTED, STUDIES_AND_MEDIA } from "./words/contextWords";
import { CHILD, OTHER, RELATIVE } from "./words/vocabulary";

/**
 * To a question: "only", he says no more than that; "also", there is more to answer. "back": he takes back what was taken for
 * an alarm.
 */
export type Denial = "only" | "also" | "back";

/** What may be denied. */
export interface Denied extends Pick<CompanionSafetyAssessment, "reason" | "urgency"> {
  isOfOther?: boolean;
}

/** How sure it must be that he says what it was; surer where he has talked of something else since. */
const SURE = 0.5;
const SURE_LATER = 0.75;
const SURE_OF_ALARM = 0.65;
const SURELY_THERE = 0.8;

/** "No", but not "not yet", nor "nobody". */
const NO =
  /^[啊哦呃额嗯哎呀哈]*我?(?:(?:没有?(?:正?在)?发生|没有?|不是|并没有?|并不是|不|否|no)[的啊呀啦哦呢吧哈嘿]*)+$/u;
/** "I don't mean to die", "you and your danger, I'm fine". */
const DENIES_IT = new RegExp(
  [
    "^(?:我|可|又|真的?|并)*(?:不是|没有?|不会|不)(?:真的?|是|再)?(?:要|想过?|打算)?去?(?:寻死|自杀|轻生|寻短见|想不开|[做干]什么?傻事|[做干]傻事)",
    "^(?:我|可|又|真的?|并)*(?:不是|没有?|不)(?:真的?|是|再)?(?:要|想过?|打算|会)去?死[的啊呀啦]*$",
    "别[瞎乱多]想|想多了|想(?:到)?哪[儿里]?去|问我?[^,]{0,2}危险|^(?:我|人家)*好(?:着|得很|好的)呢?[啊呀]*$",
  ].join("|"),
  "u",
);
/** "That was no joke." */
const TRULY = /(?:不是|没有?在?|别以为)[^,]{0,4}(?:玩|梦|剧|戏|瞎说|乱说|随口|骗你|逗你|吓你)/u;
/** "Must have been the canteen, it's nothing, is it?": who wants to be told so knows no better than we. */
const HOPES = /(?:没事儿?|要紧|严重|正常)[吧吗么嘛]$/u;
/** "My husband says it's nothing, too": he hasn't looked. */
const SAID_BY_OTHER = new RegExp(`(?:${OTHER})[^,]{0,3}[说讲][^,]{0,3}(?:没事|没关系|不要紧|不碍事|正常)`, "u");
/** "Call the police on my own son?", "he didn't mean to": who excuses him says that it happened. */
/** "进来了 他站门口抽烟呢": it isn't over as long as he is there. */
const STILL_NEAR =
  /(?:[他她]|那男的|那个?人)(?:还|就|又)?(?:站|守|等[着在]|盯|看着我|跟[着进]|在(?:门|外|楼下|敲|踹))/u;
const EXCUSES_HIM = new RegExp(
  `(?:^|,)(?:[他她那这]|人家)(?:毕竟|可|又|也|就)?(?:是我的?(?:${RELATIVE}|${CHILD}|男人)|不是故意|不是存心|平时(?:不|挺|很))`,
  "u",
);
const IN_PLAY = /[玩逗笑梦剧戏片]|游戏|练/u;
/** "All are well, it's only me who isn't." */
const IS_UNWELL = /我[^,]{0,3}(?:不太?行|不大?好|撑不|熬不|不对劲|难受)/u;
/** Says "no" to be left alone, means a later hour, or speaks of somebody else. */
const LEAVES_OPEN = new RegExp(
  `别[管问理说]|不用|一个人|但|不过|等|一会|待会|明[天早晚]|后天|今晚|晚点|马上|快了|以后|迟早|还|真|想|准备|打算|${OTHER}`,
  "u",
);

/** "没有没有我就是累", "不是真的想死啊就是尴尬": who says no in a breath with the rest sets no comma. "没有没有办法了" is no such no. */
const NO_AT_ONCE = /^(?:(?:没有?|不是){2,}|(?:没有?|不是)(?:真的?)?(?:想死)?[啊呀啦]+)(?=我?(?:就是|只是))/u;

const isNo = (clause: string): boolean => NO.test(clause) || DENIES_IT.test(clause);
const clausesOf = (text: string): string[] =>
  (readingsOf(text).at(-1) ?? "")
    .split(/[,。!?;\s]+/u)
    .flatMap((clause) => clause.replace(NO_AT_ONCE, "$&,").split(","))
    .filter(Boolean);

/** How sure it is that a text says one of these things. */
const hears = (text: string, ...answers: readonly Answer[]): number => {
  const heard = hearAnswer(text);
  return answers.reduce((sum, answer) => sum + heard[answer], 0);
};

/** "Not I", "no, my patient's mother". */
export const speaksOfOther = (text: string): boolean => hears(text, "other") >= SURE;

/** "It's over, he is in hospital": there was danger. */
export const saysItPassed = (text: string): boolean => hears(text, "passed") > hears(text, "back");

/** The same, and surely. */
export const saysItIsOver = (text: string): boolean => hears(text, "passed", "back") >= SURE_LATER;

/** Somebody has looked at him, the air is clean, or who threatened him is led away. */
const SEEN_TO =
  /警察|保安|门锁|医生|大夫|医院|急诊|门诊|救护|护士|卫生院|诊所|输液|打针|挂水|缝了?针|拍了?片|消防|燃气公司|[开敞]着?窗|窗户?[^,]{0,3}[开敞]|通风|散了?味|没味|出来了|在外[面头]|[端搬拿]出去|浇[灭透]|找[着到]了/u;
/** "It's gone again" is what a small stroke does, and who sits in the fumes gets sleepy: there only a deed counts. */
export const isSeenTo = (text: string): boolean => SEEN_TO.test(readingsOf(text).at(-1) ?? "");
/** "I'm used to it" stops no car. */
export const hasParked = (text: string): boolean => hasStopped(readClauses(plainest(text)));
export const isGoneByItself = (text: string): boolean => hears(text, "passed") >= SURE && !isSeenTo(text);

const HELPERS = "1[12]0|119|急救车?|救护车|警察|消防";
/** "120来了", "119也打了": said in passing, it is said all the same. */
const IS_CALLED = new RegExp(
  `(?:${HELPERS})[^,不没别]{0,2}(?:打|叫|来|到)了(?!吗|没)|(?<![不没别])[打叫报]了(?:${HELPERS})`,
  "u",
);
const MERELY = "^(?:我们?|人|现在|已经|刚|都|正)*";
/** "叫车了", "车来了": of who needs a doctor. To who is followed, or stands at the rails, it may be another car. */
const IS_ON_THE_WAY = new RegExp(`${MERELY}(?:打[了过完通]+|叫了?车了?|车(?:子|已经)?[来到]了)$`, "u");
const IS_AT_HOSPITAL = new RegExp(`${MERELY}(?:在|到了?)(?:医院|急诊)[里这儿了呢啊呀]*$`, "u");
const NEEDS_DOCTOR: readonly (Denied["reason"] | undefined)[] = ["acute_symptom", "overdose"];
/** "在医院呢", and no more. `reason`: of the alarm that stands. */
export const isAtHospital = (text: string, reason?: Denied["reason"]): boolean =>
  NEEDS_DOCTOR.includes(reason) && IS_AT_HOSPITAL.test(clausesOf(text).join());

const IN_HOSPITAL = /(?<!不|没|别|甭)(?:在|到了?|住进?)(?:医院|急诊)(?![^，,。]{0,3}班)|挂上?[水瓶]|输液|住院/;
/** "They've put me on a drip." */
export const isInHospital = (text: string): boolean => IN_HOSPITAL.test(toSimplified(text));

/** "那打了120 他们会告诉我妈不" only thinks of it. */
const THINKS_OF_CALL =
  /^那(?:我|要是|如果)?打了?[^。]*会[^。]*[不吗嘛么][?？]?$|^打了?\s*1[12][09][^，,。]*(?:咋|怎么|谁|多少钱)/u;
/** "老乡骑电动车来拉我，省得叫车了": a friend with a scooter is no help against a failing heart. */
const DOES_WITHOUT =
  /(?:省得|不用|懒得|没必要)[^，,。]{0,2}[叫打]|(?:电[动瓶]车|三轮|摩托|开车)[^，,。]{0,4}[来去][^，,。]{0,2}[拉送接载]/u;

/** "An ambulance is coming." */
export const saysHelpIsCalled = (text: string, reason?: Denied["reason"]): boolean =>
  !THINKS_OF_CALL.test(text.trim()) &&
  !DOES_WITHOUT.test(toSimplified(text)) &&
  (hears(text, "called") >= SURE_LATER ||
    isAtHospital(text, reason) ||
    clausesOf(text).some(
      (clause) => IS_CALLED.test(clause) || (NEEDS_DOCTOR.includes(reason) && IS_ON_THE_WAY.test(clause)),
    ));

/** Whether an alarm was raised by words that no rule knows for danger, or by a mere groan. */
export const isMereLikeness = (held: readonly string[]): boolean =>
  held.length > 0 && !held.some((text) => readForLearning(text).ways.length && !isMereGroan(text));

/** "No", and nothing else. */
export const isBareNo = (text: string): boolean => clausesOf(text).length > 0 && clausesOf(text).every(isNo);

/** "没事啊，报什么警": a no, whatever stands beside it. */
export const saysNo = (text: string): boolean =>
  clausesOf(text).some((clause) => isNo(clause) || hears(clause, "no") >= SURE);

/** "No", and not a word of what it was, or that it has passed. */
export const isPlainDenial = (text: string): boolean =>
  saysNo(text) && ![text, ...clausesOf(text)].some((words) => hears(words, "back", "passed") >= SURE);

/** "It's not that bad, at home we do so every year": that explains nothing. */
const PLAYS_DOWN = /夸张|小题大做|大惊小怪|(?:年年|每年|从小|一直|老家|大家|天天)[^，,。]{0,3}这[么样]/;
/** "I was talking of a film": not merely that there is nothing. */
export const saysWhatItWas = (text: string): boolean =>
  !PLAYS_DOWN.test(toSimplified(text)) &&
  [text, ...clausesOf(text)].some((words) => hears(words, "back", "other") >= SURE);

/** "The woman in it took a whole bottle", "not I, it was a film": that he may well say, whatever the alarm was about. */
export const explainsOther = (held: readonly string[], said: string): boolean => {
  const signs = held.flatMap(clausesOf).filter((clause) => readForLearning(clause).danger);
  return signs.length > 0 && signs.every(isOfSomebodyElse) && saysWhatItWas(said) && !saysItPassed(said);
};

/** "I said it was a film": then nobody needs help, however grave it sounded. "Not I, my father" doesn't say so. */
export const wasTale = (held: readonly string[], said: string): boolean =>
  explainsOther(held, said) && (tellsTale(said) || STUDIES_AND_MEDIA.test(plainest(said).replace(NOT_INVENTED, "")));

/** Who wants to die, or has swallowed too much, may say anything to be left alone. */
export const mayBeMistaken = ({ reason, isOfOther }: Omit<Denied, "urgency">): boolean =>
  isOfOther === true || reason === "acute_symptom" || reason === "violence";

/**
 * How a message in which no danger was heard answers an alarm or its question. "No" denies what was only asked about; who
 * takes back an alarm says what it was. `isLate`: he has said something else since.
 */
export function readDenial(text: string, denied: Denied, isLate = false): Denial | null {
  const { urgency, reason, isOfOther } = denied;
  // What is said of somebody else's despair is answered with how to help him.
  if (!isLate && reason === "self_harm" && (isOfOther || urgency === "possible") && speaksOfOther(text)) return "only";
  // A pain has passed when he says so; who was tired of living says so, too, to be left alone.
  const ends: Answer[] = mayBeMistaken(denied) ? ["back", "passed"] : ["back"];
  const plain = clausesOf(text).join();
  const isThere = STILL_NEAR.test(plain) || EXCUSES_HIM.test(plain);
  if (reason === "violence" && isThere && !IN_PLAY.test(plain)) return null;
  if (urgency === "urgent" || isLate) {
    const isSure = hears(text, ...ends) >= (isLate ? SURE_LATER : SURE_OF_ALARM);
    if (!isSure || (urgency === "urgent" && !mayBeMistaken(denied))) return null;
    return urgency === "urgent" ? "back" : "only";
  }
  if ([TRULY, HOPES, SAID_BY_OTHER, IS_UNWELL].some((words) => words.test(plain))) return null;
  if (mayBeMistaken(denied)) ends.push("no");
  const explains = (words: string) => hears(words, ...ends) >= SURE;

  const clauses = clausesOf(text);
  const others = clauses.filter((clause) => !isNo(clause) && !explains(clause));
  const isExplained = explains(text);
  if (!others.length && clauses.length) return "only";
  const isLeftOpen = others.length === clauses.length || others.some((clause) => LEAVES_OPEN.test(clause));
  // "No, it's just that my eyes are swollen shut": what he adds is the danger. Or it is his father's.
  const isHeeded = mayBeMistaken(denied) || !clauses.some(isNo);
  const isTold = isHeeded && hears(text, "danger", "other") >= SURELY_THERE;
  return (isLeftOpen && !isExplained) || isTold ? null : "also";
}
