import { clausesOf, plainText } from "@/core/plainText";
import { rollCivilDays } from "@/core/time";
import type { GoesOn, LastAnswer, NightPeriod } from "../agentTypes";
import { askedWhen } from "./askedNights";
import { FURTHEST, SORTS, TOGETHER } from "./askedOfNights";
import type { NightFigure, QuestionKind } from "./learnt/labels";
import { FIGURE_NAMES } from "./nightFigures";
import { asksOfNight, goesOnOfNight, readNightQuestion, SURE_BESIDE_A_CASE, SURE_OF_NIGHTS } from "./nightQuestion";
import {
  isOneNight,
  lastNightIn,
  lastNights,
  nameNights,
  oneNight,
  readMeantNights,
  shownNights,
  shownPair,
  shownPeriod,
} from "./shownNights";
import { readSleepPeriod } from "./sleepPeriod";

/** A request in full words, which the tools read as they read all others. */
const askFor = (nights: string, figures: readonly NightFigure[]): string =>
  `我${nights}${figures.map(askForFigure).join("，") || "睡得怎么样"}`;
const askForFigure = (figure: NightFigure): string =>
  /[几多]/.test(FIGURE_NAMES[figure]) ? FIGURE_NAMES[figure] : `${FIGURE_NAMES[figure]}多少`;

/** "And you?", "how much?", "what is deep sleep?" */
const IS_TALK = /^那?你呢|^多少$|是(?:什么|啥|咩)(?:意思)?[啊呀呢]*$/;
/** "Without a ring, then?" speaks of what measures; a bare "what shall I do" doesn't. */
const NAMES_MEANS = /戴|手机|手环|手表|戒指|设备|数据|记录|测|看到|知道/;
const LEAST_SURE_OF_MEANS = 0.1;
const BY_WHAT_MEANS = "没有手环怎么看我昨晚睡得怎么样";

/** How it is asked whether a night was as it should be, why, and whether that is true. */
const JUDGED: Readonly<Partial<Record<QuestionKind, string>>> = {
  norm: "，正常吗",
  why: "，为什么会这样",
  trust: "，准吗",
};
const NAMES_SCORE = /分|成绩/;

/** "Is that normal?", "why?": asked of what was told before, unless it names a figure itself. */
function askOnAbout(text: string, nights: string, last: LastAnswer): string | null {
  const { figures, kind } = readNightQuestion(text);
  const judged = JUDGED[kind];
  if (!judged) return null;
  // "Is that high?" names none, though a score is what is mostly high.
  const isNamed = figures.length > 0 && (figures.join() !== "score" || NAMES_SCORE.test(text));
  const asked = isNamed ? figures : kind === "trust" ? [] : readNightQuestion(last.asked).figures;
  return kind === "norm" && !asked.length ? `我${nights}睡得正常吗` : askFor(nights, asked) + judged;
}

const compare = ([one, other]: readonly NightPeriod[], [figure]: readonly NightFigure[] = []) =>
  one && other ? `我${nameNights(one)}和${nameNights(other)}比${figure ? FIGURE_NAMES[figure] : "睡得"}哪个好` : null;

/** "And how much more than on the worst one?" */
const THAN_FURTHEST = /[比跟和]最(?:(好)|差)的?(?:那?一?[天晚])?/;
/** "The lowest", "which share of it". */
const NARROWS = /最(?!近)|占|比例|百分|几成/;
/** "Less than usually?" */
const USUAL = /平[时日常]|往常/;
const WEEK = 7;
/** "Which of these two?" */
const PAIR = /[这它][俩两][天晚个]?哪/;

const BARE_SCALE = /^[那的是呢啊哪一天晚个号几]*最[多少高低长短快慢][那的是呢啊哪一天晚个号几]*$/;

const HOW = /[睡觉]|怎么?样|咋样|如何/;
const NAMES_LENGTH = /时长|时间|小时|分钟/;

const AGAIN = /^(?:刚才那个)?再(?:给我)?看(?:看|一?[下眼遍])$/;
const DASH = /横线|横杠|[—-]{1,2}/;

/** "But I didn't sleep last night", "did the ring get it wrong?" */
const DOUBTS =
  /^(?:可是?|但是?)?我?(?:昨[天晚夜儿]晚?上?|那[天晚])我?(?:根本|压根|其实|都)*没睡觉?[啊呀呢的]*$|没睡觉?怎么.{0,3}有.{0,4}(?:记录|数据)$|^(?:是不是|会不会)?(?:戒指|手环|手机|设备|你)?(?:是不是|会不会)?[记测算弄搞]错了?[吗吧啊呀]*$/;
const MENDS =
  /^(?:那|这个?)*(?:[要该能]*(?:怎么|咋|如何|在?哪里?|能不能|可以))[^，]{0,2}(?:改|删|更正)[一下掉呢啊吗]*$/;

/** "That's wrong", said once other things were spoken of, may be about those. */
const NAMES_RECORD = /睡|戒指|手环|手机|设备|记录|数据/;

/** Behind these "that night" is the one that was shown: "tell me of that night", "the worst one". */
const POINTS_BACK =
  "[我你妳您她他看查问说讲比和跟给在从]|刚才?|[上前]面|最[^，,。]{1,4}|分|第.|怎么|为[什啥]么?|还有|就是|是不是|所以|但是|可是|不过|然后|对了|请问|其实|到底|究竟|知道|奇怪";
/** "That night in Tokyo", "the days away": whatever was shown, it wasn't asked for. */
const OF_HIS_OWN = new RegExp(
  `(?<=\\p{Script=Han}{2})(?<!(?:${POINTS_BACK})的?个?)那(?:[几些两俩三四五六七段阵次趟周]|个?(?:月|星期|礼拜)|一?[天晚夜宿])`,
  "u",
);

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
  plainText(message)
    .replace(/(\d{1,2})-(\d{1,2})/g, "$1月$2日")
    .replace(/[\s，,。.！!？?、~…]+/g, "")
    .replace(/昨天[和跟与]今天|今天[和跟与]昨天/, "昨天比");

/** The nights that are compared: both named, or what was shown with the one that is. */
function comparedNights(text: string, nights: readonly NightPeriod[], last: LastAnswer): readonly NightPeriod[] {
  if (PAIR.test(text)) return shownPair(last);
  const [one, other] = nights;
  const shown = shownNights(last);
  if (!one && USUAL.test(text)) return [shown, lastNights(WEEK, lastNightIn(last))];
  if (!one || other) return one ? nights : shownTwo(last);
  if (one.periodName) return [];
  const base = isOneNight(shown) ? shown : oneNight(lastNightIn(last));
  return [base, base.endDate === one.endDate ? oneNight(rollCivilDays(one.endDate, -1)) : one];
}

/** "My sleep", "the trend": of all his nights, whichever one was shown. */
const OF_ALL =
  /^(?:(?:帮我|给我)?[看查][看询一下]*)?(?:我的?睡眠(?:记录|数据|情况|趋势|评分|怎么?样|如何|咋样)|睡眠(?:记录|数据|情况|趋势))/;

const FORGOT = /^(?!.*算了).*(?:记不|不记得|想不起|忘|不知道|不清楚)/;

/** The question again, once Velmo has asked when that was: with the time that he names, or of the last nights if he names none. */
function askAgain(message: string, last: LastAnswer): string | null {
  const asked = askedWhen(last.payload);
  const isNewQuestion = asksOfNight(message) >= SURE_BESIDE_A_CASE;
  if (!asked || isNewQuestion) return null;
  const { figures } = readNightQuestion(last.asked);
  const { days, endDate = lastNightIn(last) } = readSleepPeriod(message, lastNightIn(last));
  if (days === undefined) return FORGOT.test(plainText(message)) ? askFor("最近7天", figures) : null;
  if (asked === "time") return `${message}${last.asked}`.replace(/[，,]/g, "");
  const since = nameNights(oneNight(rollCivilDays(endDate, 1 - days)));
  return `我${since}以来跟之前比${FIGURE_NAMES[figures[0] ?? "score"]}哪个好`;
}

/** Reads what somebody says right after he was shown a night, or several, in the words of a full request. */
export const nightsGoOn: GoesOn = (message, last) => {
  // She may have said something about his headache after her question.
  const again = last.isLatest || !last.since?.length ? askAgain(message, last) : null;
  if (again) return again;
  const text = plain(message);
  const shown = shownNights(last);
  const isMeant = last.isLatest || NAMES_RECORD.test(text);
  const askedBefore = readNightQuestion(last.asked).figures;
  if (last.isLatest && AGAIN.test(text))
    return isOneNight(shown) && !shown.against ? askFor(nameNights(shown), askedBefore) : last.asked;
  if (isOneNight(shown) && isMeant && DOUBTS.test(text))
    return `${nameNights(shown)}的睡眠记录${text.includes("没睡") ? "不对" : "有没有错"}`;
  if (isOneNight(shown) && last.isLatest && MENDS.test(text)) return `${nameNights(shown)}的睡眠记录怎么改`;
  if (OF_HIS_OWN.test(text) && readSleepPeriod(message, lastNightIn(last)).unclear)
    return last.isLatest && text.endsWith("呢") ? `我${text.slice(0, -1)}睡得怎么样` : null;
  const { figures, kind } = readNightQuestion(message);
  if (last.isLatest && DASH.test(text) && figures.length) return askFor(nameNights(shown), figures);
  // "心率呢，戒指有测吧": the question comes first. Where nothing was told, "what ring? I have none" asks for nothing.
  const [first = message] = last.payload?.kind === "error" ? [] : clausesOf(message);
  const sureness = Math.max(goesOnOfNight(message), goesOnOfNight(first));
  if (IS_TALK.test(text) || OF_ALL.test(text)) return null;
  if (kind === "means") {
    // "哦，没记录啊，那怎么才能有记录": what he asks needn't come first.
    const isAsked =
      sureness >= LEAST_SURE_OF_MEANS || clausesOf(message).some((clause) => goesOnOfNight(clause) >= SURE_OF_NIGHTS);
    return last.isLatest && isAsked && NAMES_MEANS.test(text) ? BY_WHAT_MEANS : null;
  }
  const isName = last.isLatest && Object.values(FIGURE_NAMES).includes(text);
  if (sureness < SURE_OF_NIGHTS && !isName) return null;
  const { nights, rest } = readMeantNights(text, last);
  // Once other things were spoken of, "那前天呢" is still about the nights, and "前天" may be about anything.
  const isStillMeant = nights.length > 0 && /[呢吗嘛么]$/.test(text);
  if (!last.isLatest && !isStillMeant && asksOfNight(message) < SURE_OF_NIGHTS) return null;
  const than = THAN_FURTHEST.exec(text);
  if (than) return compare(foundAndFurthest(last, than[1] !== undefined));
  // "More than usually?", after the times awake were told, asks for them, though more is mostly said of sleep.
  const namesNone = !HOW.test(text) && (!figures.length || (figures.join() === "slept" && !NAMES_LENGTH.test(text)));
  const scales = namesNone && askedBefore.length ? askedBefore : figures;
  if (kind === "two") return compare(comparedNights(text, nights, last), scales);
  const [one] = nights;
  // What names its nights itself says more than any words that are put in its place.
  const isWhole = one && readSleepPeriod(message, lastNightIn(last)).endDate === one.endDate;
  if (isWhole && asksOfNight(message) >= SURE_OF_NIGHTS) return null;
  // "Why was the worst one so bad?" looks for that one.
  const [furthest] = (kind === "why" && FURTHEST.exec(rest)) || [];
  if (furthest) return `我${nameNights(shownPeriod(last))}${furthest}那天${JUDGED.why}`;
  const askedOn = askOnAbout(message, nameNights(one ?? shown), last);
  if (askedOn) return askedOn;
  const isOfSeveral = kind !== "plain" || SORTS.test(rest) || (!isOneNight(one ?? shown) && TOGETHER.test(rest));
  if (isOfSeveral) {
    // "Which day was highest?", after the pulse was told, asks for the pulse.
    const [scale] = BARE_SCALE.test(rest) ? askedBefore : [];
    return `我${nameNights(one?.periodName ? one : shownPeriod(last))}${scale ? FIGURE_NAMES[scale] : ""}${rest}`;
  }
  // "And the day before?" asks for the same again, "how did I sleep the day before?" doesn't.
  const asked = figures.length || HOW.test(rest) ? figures : askedBefore;
  // "The lowest pulse", "its share": his own words say more, where they are understood.
  const own = `我${nameNights(one ?? shown)}${rest}`;
  const isOwn = figures.length > 0 && NARROWS.test(rest) && asksOfNight(own) >= SURE_OF_NIGHTS;
  return isOwn ? own : askFor(nameNights(one ?? shown), asked);
};
