import { toSimplified } from "@/core/simplified";
import { rollCivilDays } from "@/core/time";
import type { GoesOn, LastAnswer, NightPeriod } from "../agentTypes";
import { NUMBER } from "../requests/numbers";
import { FIGURE_NAMES, type NightFigure, readNightFigures, takeNightFigures } from "./nightFigures";
import {
  isOneNight,
  lastNightIn,
  nameNights,
  oneNight,
  readMeantNights,
  shownNights,
  shownPair,
  shownPeriod,
} from "./shownNights";

const show = (nights: string, what = "") => `看看${nights}${what}的睡眠数据`;
const nameFigures = (figures: readonly NightFigure[]) => figures.map((figure) => FIGURE_NAMES[figure]).join("、");
const compare = ([one, other]: readonly NightPeriod[]) =>
  one && other ? show(`${nameNights(one)}和${nameNights(other)}`, "哪个好") : null;

/** A message in which any other word stands tells something, or asks for something else. */
const WORDS = new RegExp(
  [
    "从[高多长好]到[低少短差]|从[低少短差]到[高多长好]|排[一个]*[下序名]",
    "加起来|加一起|[一总拢]共|合计|平均",
    "那一?[天晚夜宿]|一[天晚夜]|[有是]没[有是]|是不是|还是|哪[一几]?[天晚夜宿个]|第一名|几[天晚夜]",
    "越来越|一[天晚夜]比一[天晚夜]|开始|连续|在?[往下]?[掉降涨]|变",
    `(?:超过|[低高多少]于|[不没]到|到|够|过)?了?${NUMBER}(?:个半|个)?(?:小时|钟头?|分)(?:以[上下])?`,
    "怎么样|咋样|怎样|如何|多少|多久|好不好|一?点|最?[好坏强差多少高低长短早晚]",
    "[这它][俩两][天晚个]?",
    "躺|睡眠|睡[得的了]?|觉|记录|数据|情况|表格?|时[长间]|小时|钟头|分钟",
    "不是|我?[说问点]的|我?想?[要只再]*看[看下一眼]*|给我|换[成个]?|详细|具体|(?:戒指|手环)|有?测",
    "[那就再也都还的得了呢啊呀吗嘛么吧呗哈哦没有是从里中和跟比我差这]",
  ].join("|"),
  "g",
);
const ASKS =
  /呢|[吗嘛么]$|[说问点]的|没$|哪|几|多少|多久|怎样|如何|怎么样|咋样|还是|[有是]没[有是]|是不是|好不好|第一名|看看|看一|想看|只看|要看|详细|排/;
/** A name alone asks only right after an answer: "大前天", "那血氧". */
const BARE = /^[那再就也的]*$/;
/** "Every day", or "snoring", may as well be told. */
const MAY_TELL = /^每|^打/;
const OF_SEVERAL =
  /哪|最[^近]|第一名|越来越|比一[天晚夜]|连续|变|[掉降涨]|加起来|加一起|[一总拢]共|合计|平均|几[天晚]|从.到/;
const COMPARES = /比(?!一[天晚])|差多少|[跟和]/;
const PAIR = /^[这它][俩两][天晚个]?哪/;
/** Whoever asks when to sleep doesn't ask when he slept. */
const IS_PAST = /[了的着过比]|时长|哪|[一总拢]共|加起来/;
const HOURS: readonly NightFigure[] = ["asleep", "wokenUp", "duration"];

/** "How much is that?", of two that were shown. */
const DIFFERENCE =
  /^(?:那|到底|一共|具体)*(?:相?差了?|[多少]睡了?|[多少]了?)(?:多少|多久|几)(?:个?小时|个?钟头?|分钟)?[啊呢]*$/;
/** "And how much more than on the worst one?" */
const THAN_FURTHEST =
  /^(?:那|它|这|一?[天晚])*[比跟和]最(?:(好)|差)的?(?:那?一?[天晚])?(?:[差多少]睡?了?)(?:多少|多久|几)(?:个?小时|分钟)?[啊呢]*$/;

/** A question of its own: not only how often he woke this week, after that was asked of last night. */
const HOW_SLEPT = /睡[得的]?(?:怎么?样|咋样|如何|好)/;

const LONGEST = 24;

const AGAIN = /^(?:那|一共|总共|有)*几[天晚][啊呢了]*$|^(?:刚才那个)?再(?:给我)?看(?:看|一?[下眼遍])$/;
const DASH = /横线|横杠|[—-]{1,2}/;

/** "But I didn't sleep last night", "did the ring get it wrong?" */
const DOUBTS =
  /^(?:可是?|但是?)?我?(?:昨[天晚夜儿]晚?上?|那[天晚])我?(?:根本|压根|其实|都)*没睡觉?[啊呀呢的]*$|没睡觉?怎么.{0,3}有.{0,4}(?:记录|数据)$|^(?:是不是|会不会)?(?:戒指|手环|手机|设备|你)?(?:是不是|会不会)?[记测算弄搞]错了?[吗吧啊呀]*$/;
const MENDS =
  /^(?:那|这个?)*(?:[要该能]*(?:怎么|咋|如何|在?哪里?|能不能|可以))[^，]{0,2}(?:改|删|更正)[一下掉呢啊吗]*$/;

/** "That's wrong", or "which day was best", said once other things were spoken of may be about those. */
const NAMES_RECORD = /睡|戒指|手环|手机|设备|记录|数据/;

/** "哪天最多" of whatever was spoken of: the deep sleep, the pulse, or else how long he slept. */
function nameScale(what: string, figures: readonly NightFigure[], last: LastAnswer): string {
  if (figures.length || !/最[多少高低长短早晚]/.test(what) || /睡/.test(what)) return what;
  const [asked] = readNightFigures(last.asked).filter((figure) => !HOURS.includes(figure));
  const name = asked ? FIGURE_NAMES[asked] : /最[多少长短早晚]/.test(what) ? "睡得" : "";
  return what.replace("最", `${name}最`);
}

/** Two nights, or two weeks, that were shown beside or after each other. */
function shownTwo(last: LastAnswer): NightPeriod[] {
  const { against, ...shown } = shownNights(last);
  const other = against ?? (last.before?.toolId.startsWith("sleep.") && shownNights(last.before));
  const areAlike = other && isOneNight(other) === isOneNight(shown) && nameNights(other) !== nameNights(shown);
  return areAlike ? [shown, other] : [];
}

/** The night that an answer has found, and the best or the worst one of its table. */
function foundAndFurthest(last: LastAnswer, isBest: boolean): NightPeriod[] {
  const { payload } = last;
  const rows = payload?.kind === "table" && payload.columns[1] === "评分" ? payload.rows : [];
  const scores = rows.map(([, score]) => Number(score)).filter(Number.isFinite);
  if (scores.length < 2) return [];
  const furthest = isBest ? Math.max(...scores) : Math.min(...scores);
  const pair = ["那天", `评分${furthest}那天`].flatMap((words) => readMeantNights(words, last).nights);
  return pair[0]?.endDate === pair[1]?.endDate ? [] : pair;
}

const plain = (message: string): string =>
  toSimplified(message.normalize("NFKC"))
    .replace(/(\d{1,2})-(\d{1,2})/g, "$1月$2日")
    .replace(/[\s，,。.！!？?、~…]+/g, "")
    .replace(/昨天[和跟与]今天|今天[和跟与]昨天/, "昨天比");

const saysMore = (left: string, text: string, figures: readonly NightFigure[]): boolean =>
  left.replace(WORDS, "") !== "" || (figures.some((figure) => HOURS.includes(figure)) && !IS_PAST.test(text));

/** Whether a message names nights, asks how they were, and says nothing else: "昨晚几点睡的几点醒的". */
export function asksOfNights(message: string): boolean {
  const text = plain(message);
  if (text.length > LONGEST || !ASKS.test(text)) return false;
  const { nights, rest } = readMeantNights(text, { toolId: "", asked: "" });
  const { figures, rest: left } = takeNightFigures(rest);
  const isOfSleep = figures.length > 0 || /睡|觉/.test(rest) || /^看[看一]/.test(text);
  return nights.length > 0 && isOfSleep && !saysMore(left.replaceAll("，", ""), text, figures);
}

/** Reads what somebody says right after he was shown a night, or several, in the words of a full request. */
export const nightsGoOn: GoesOn = (message, last) => {
  const text = plain(message);
  const shown = shownNights(last);
  const isMeant = last.isLatest || NAMES_RECORD.test(text);
  const askedBefore = readNightFigures(last.asked);
  if (last.isLatest && AGAIN.test(text))
    return isOneNight(shown) && !shown.against ? show(nameNights(shown), nameFigures(askedBefore)) : last.asked;
  if (isOneNight(shown) && isMeant && DOUBTS.test(text))
    return `${nameNights(shown)}的睡眠记录${text.includes("没睡") ? "不对" : "有没有错"}`;
  if (isOneNight(shown) && last.isLatest && MENDS.test(text)) return `${nameNights(shown)}的睡眠记录怎么改`;
  if (DIFFERENCE.test(text)) return compare(shownTwo(last));
  const than = THAN_FURTHEST.exec(text);
  if (than) return compare(foundAndFurthest(last, than[1] !== undefined));

  const { nights, rest } = readMeantNights(text, last);
  const { figures, rest: others } = takeNightFigures(rest);
  if (DASH.test(text) && figures.length) {
    const [figure = "awakenings"] = figures;
    return show(nameNights(shown), FIGURE_NAMES[figure]);
  }
  const left = others.replaceAll("，", "");
  const isOfSeveral = OF_SEVERAL.test(left);
  if (!nights.length && !figures.length && !(isOfSeveral && isMeant)) return null;
  if (saysMore(left, text, figures)) return null;
  if (!ASKS.test(text) && !(last.isLatest && BARE.test(left) && !MAY_TELL.test(text))) return null;

  const [one] = nights;
  const pair = PAIR.test(text) ? shownPair(last) : nights;
  if (pair.length > 1) return compare(pair);
  if (/哪个/.test(text)) return null;
  if (one && COMPARES.test(left)) {
    if (one.periodName) return null;
    const base = isOneNight(shown) ? shown : oneNight(lastNightIn(last));
    return compare([base, base.endDate === one.endDate ? oneNight(rollCivilDays(one.endDate, -1)) : one]);
  }
  const what = rest.replace(
    /(?<!是)不是|我?[说问点]的(?=是|$)|我?想?[要只再]*看[看下一眼]*|给我|换[成个]?|详细|具体|[那呢啊呀吧]/g,
    "",
  );
  if (isOfSeveral && (!one || one.periodName)) {
    return show(nameNights(one ?? shownPeriod(last)), nameScale(what.replace("第一名", "最好"), figures, last));
  }
  const asked = figures.length || HOW_SLEPT.test(text) ? figures : askedBefore;
  return show(nameNights(one ?? shown), nameFigures(asked));
};
