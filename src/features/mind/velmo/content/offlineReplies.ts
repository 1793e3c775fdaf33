import { clausesOf } from "@/core/plainText";
import { pickOther } from "@/core/random";
import { toSimplified } from "@/core/simplified";
import { clockText, localClock } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { isEarlyBedRequest, PLAN_NAP_REASON, planEarlyBedReply } from "@/features/user/planMode/planText";
import type { UserProfile } from "@/features/user/profile/types";
import { keepCompany, tellsNewsAwake } from "../said/company";
import { hearQuestions } from "../said/hearTalk";
import { asksWhatSheCan } from "../said/listen";
import { isMereTalk, likenessToTalk } from "../said/moment";
import { pickFresh } from "../said/pickAnswer";
import { asksForTime, ordersInVain } from "./askedOfHer";
import { SLEEP_QUESTIONS, type SleepQuestion } from "./healthNames";
import {
  ABILITIES,
  aiKnowledge,
  CATCH_UP_TOPIC,
  defaultReplies,
  FOLLOW_UP_CHIPS,
  LIES_AWAKE,
  NAP_TOPIC,
  notUnderstoodReplies,
  OTHER_TIPS,
  SCHEDULE_TOPIC,
  SLEEPLESS,
  STILL_UNKNOWN,
  TOPICS,
  UNKNOWN,
} from "./knowledgeReplies";
import { answerNamedTrifle } from "./namedTrifles";
import { getRecentRecords } from "./sharedLists";
import { asksSomething, findTopic, mentions, tellsOfLoss, wantsAnEar, wantsWayOut } from "./whatIsMeant";

const MOST_CHIPS = 5;
/** "她问我，你是谁家的呀": a mother who no longer knows her child. */
const ASKS_WHO = /^(?!.*(?:问[我俺咱]|[^你]说(?!说))).*(?:你是男|你是女|男的还是女|女的还是男|性别|你是谁(?!家))/s;
/** Of his sleep, or in so few words that it can be nothing else: teachers and pupils ask for other marks. */
const ASKS_SCORE =
  /^(?=.*(?:睡|昨[晚夜]|评分)|.{1,7}$)(?!.*(?:考|比|成绩|[他她]|同学|闺蜜|分贝|分钟|给)).*(?:(?:评分|分数).{0,6}(?:多少|几|呢|吗|怎么样|[?？]|$)|多少分)/;
/** "How is the score in the report worked out?" */
const ASKS_HOW_SCORED =
  /^(?=.*(?:睡|报告|评分)).*(?:评分|分数?)[^，,。]{0,6}(?:(?:怎么?|咋|如何|点样?|凭什么|凭啥)[^，,。]{0,3}[算来得打出评]|(?:什么|啥子?|咩)意思)/;
const HOW_SCORED =
  "评分看三样：深睡占了多少，REM 占了多少，还有睡够没有。不到七个小时，分数会封顶。有的设备自己打分，那就照它的。";
const ASKS_WHAT_DEEP_IS =
  /(?:什么|啥)(?:是|叫做?)深度?睡|深度?睡(?:眠|觉)?(?:是|叫)个?(?:什么|啥)(?:意思|东西)?[啊呀呢]?[\s。?？]*$/;
const DEEP_IS = "深睡是一夜里睡得最沉的那几段，多在前半夜，身体趁这时候修补自己。设备给的是估算，看几晚的趋势就好。";
/** The report lies before him, and only a model could go through it. */
const ASKS_ABOUT_REPORT =
  /^(?!.*(?:老板|领导|老师|导师|客户|同事|体检|医院|写)).*报告.*(?:看不懂|讲讲|讲给|解释|(?:怎么|咋)算|意思)/;
const IDENTITY = "我是Velmo，没有性别。跟月光差不多，夜里才上班，说话小声。";

/** What the six-week plan says in place of the usual advice. */
const PLAN_REPLIES: Readonly<Record<string, string>> = {
  [NAP_TOPIC]: PLAN_NAP_REASON,
  [CATCH_UP_TOPIC]: PLAN_NAP_REASON,
  [SCHEDULE_TOPIC]:
    "计划期间，每天都在同一个时间起床，周末也一样；上床时间按计划卡上的来，有困意了再躺下；起床后多晒晒自然光，帮身体记住这个节律。",
};

function scoreReply(): string {
  // Who lies awake at midnight has begun another night.
  const last = getLastNightDate();
  const night = getRecentRecords().findLast(({ nightDate }) => !(nightDate > last));
  if (!night) return "目前还没有可用的睡眠记录。你可以连接设备同步，或先完成一次晨间打卡。";
  if (!night.score) return "最近一晚没有评分。可以先看看总时长，再留意这几晚的变化。";
  const suffix = night.note?.includes("晨间打卡") ? "（主观估算）" : "";
  const about = night.comparisonSource?.startsWith("user_self_report") ? "约" : " ";
  return `最近一晚的睡眠评分是${about}${night.score} 分${suffix}。评分只是参考，还要结合总时长与连续趋势一起看。`;
}

/** "How long should a nap be?", "is melatonin any use?": asked like this, and of nobody in particular, they have tips of their own. */
const HAS_TIPS =
  /^(?:中午|午|小)睡?(?:觉|一觉)?[^，,。]{0,4}(?:多久|多长|几分钟|多少分钟)[^，,。]{0,4}[?？]?$|^(?:吃)?褪黑素[^，,。]{0,3}(?:有用|管用|有效|安全)[吗么不没]?[?？]?$/;

/** Whether it is one of the questions that Velmo offers herself, or as good as one. */
export const isSuggested = (question: string): boolean =>
  Object.values(FOLLOW_UP_CHIPS).includes(question.trim()) || HAS_TIPS.test(toSimplified(question.trim()));

/** What a word of the report means, to who asks outright. */
function explainWord(message: string, last?: string): string | null {
  if (last !== HOW_SCORED && ASKS_HOW_SCORED.test(toSimplified(message))) return HOW_SCORED;
  return last !== DEEP_IS && ASKS_WHAT_DEEP_IS.test(toSimplified(message)) ? DEEP_IS : null;
}

/** `isAsked`: the first reply of a topic answers its plainest question. */
function tipsOn(topic: string, isAsked: boolean, last?: string): string {
  const replies = aiKnowledge[topic] ?? [];
  return (
    (currentPlanMode().level === "on" && PLAN_REPLIES[topic]) ||
    pickOther(isAsked ? replies.slice(0, 1) : replies, last)
  );
}

/** The tips for what a message asks or complains of; null for all that wants none. */
export function getSleepTips(message: string, last?: string): string | null {
  const explained = explainWord(message, last);
  if (explained) return explained;
  const topic = findTopic(toSimplified(message).toLowerCase());
  return topic ? tipsOn(topic, isSuggested(message), last) : null;
}

/** So likely it must be one of these questions: of ten thousand lines of ordinary evenings eight are. */
const SURELY_ASKED = 0.25;
const sumOf = (shares: readonly number[]): number => shares.reduce((sum, share) => sum + share, 0);
const mostOf = (shares: readonly number[]): number => Math.max(...shares);

const hearEach = (message: string): number[][] => [message, ...clausesOf(message)].map(hearQuestions);

const OWN_SLEEP =
  /睡[得不]|睡了[^，,。]{0,4}(?:小时|钟头)|(?<!还)没睡|睡眠|失眠|熬夜|没合眼|[总老又]是?醒(?!了?一个)|醒了.{0,2}[次回]/;
/** Nobody says these of anything else. */
const TERM_OF_SLEEP = /\brem\b|快速眼动/i;
const PERHAPS_ASKED = 0.1;
const LIKE_TALK = 0.2;
/** Whether a word of sleep in a question may be what he asks about: "你们城里人喝茶放不放糖" wants no tips against tea. */
const mayAskOfSleep = (message: string, talk: number): boolean =>
  talk < LIKE_TALK ||
  isSuggested(message) ||
  OWN_SLEEP.test(message) ||
  TERM_OF_SLEEP.test(message) ||
  hearEach(message).some((shares) => sumOf(shares) >= PERHAPS_ASKED);

/**
 * The plain question about sleep, or about a trifle, that he asks in whatever mood and words. It may stand among other things that he tells,
 * but is surer than that he only tells them (`talk`).
 */
function hearQuestion(message: string, talk = 0): SleepQuestion | undefined {
  const least = Math.max(SURELY_ASKED, talk);
  const heard = hearEach(message).filter((shares) => sumOf(shares) >= least);
  const shares = heard.toSorted((one, other) => mostOf(other) - mostOf(one))[0];
  return shares && !isSuggested(message) ? SLEEP_QUESTIONS[shares.indexOf(mostOf(shares))] : undefined;
}

/** "明天九点的高铁，我几点起": he counts back from one morning, and wants no lesson on his rhythm. */
const OF_ONE_MORNING =
  /^(?=.*几点[^，,。]{0,2}(?:起|出门|出发|走)).*(?:明[天早儿]|后天|[\d一二两三四五六七八九十]点|高铁|火车|飞机|赶|面试|考试|路上)/;

/** "有没有更好的办法", "能改过来吗": of what, only what he said before it tells. */
const NAMES_NOTHING =
  /^(?:那|还|你|这|我|该|有没有|有没|有啥|有什么|有|什么|啥|更好的|好|别的|其他|能)*(?:[办方]法|法子|[妙高绝]?招|窍门|诀窍|怎么办|咋办|咋整|改过来)(?:[吗么没不呢啊呀]|没有)*$/;

/** The tips for what he asks about sleep: "咋躺着得劲", "睡前泡脚有没有用"; null for all else, trifles too. */
function answerSleepQuestion(message: string, talk: number, last?: string): string | null {
  const question = NAMES_NOTHING.test(toSimplified(message).trim()) ? undefined : hearQuestion(message, talk);
  if (question && TRIFLES.includes(question)) return null;
  if (question === "schedule" && OF_ONE_MORNING.test(toSimplified(message))) return null;
  // "He won't eat, how do I coax him?"
  if (question === "children" && !/[睡觉醒夜梦]/.test(message)) return null;
  const topic = Object.entries(TOPICS).find(([name]) => name === question)?.[1];
  const tips = topic ? tipsOn(topic, true, last) : question && OTHER_TIPS[question];
  return tips && tips !== last ? tips : null;
}

/** "冰敷还是热敷" is asked of a bump, where nothing else is named. */
const COLD_OR_WARM = /[冰冷热]敷.{0,4}[冰冷热]敷/;
/** Where cold and warmth do something else: cramps of the month, a fever, an eye, a tooth. */
const NO_BUMP = /肚|腹|胃|姨妈|痛经|月经|经期|眼|烧|额头|牙/;
const TRIFLES: readonly SleepQuestion[] = ["bruise", "cramp", "nose", "itch", "cough", "hiccups"];

/**
 * What helps against a bump, a cramp or a cold, to who asks. It names the signs that are worse, so he may hear it whatever else he has told;
 * null for all other questions.
 */
export function answerTrifle(message: string, last?: string): string | null {
  const words = toSimplified(message);
  const named = answerNamedTrifle(words, last);
  if (named) return named;
  const question = COLD_OR_WARM.test(words) ? "bruise" : hearQuestion(message, likenessToTalk([message]));
  if (!question || !TRIFLES.includes(question) || (question === "bruise" && NO_BUMP.test(words))) return null;
  const tips = OTHER_TIPS[question];
  return tips && tips !== last ? tips : null;
}

const LOOKS_BACK = 6;
/** To who wants help to sleep, or a way out of what he has just complained of: "can't sleep", "what now?" */
export function helpToSleep(talk: readonly string[], last?: string): string | null {
  const said = talk.slice(-LOOKS_BACK).map((text) => toSimplified(text.trim()).toLowerCase());
  const trouble = wantsWayOut(said.at(-1) ?? "", said.slice(0, -1));
  return trouble ? getSleepTips(trouble, last) : null;
}

/** "Awake again at four", "slept five hours": whoever says more than that names a cause, too. */
const LONGEST_SIGH = 10;

/** To who only tells how he sleeps company comes first; null once he has heard all that there is for him. */
function answerSigh(words: string, said: readonly string[], isTalk: boolean): string | null {
  const topic = findTopic(words);
  if (topic && !LIES_AWAKE.includes(topic)) return isTalk ? null : getSleepTips(words, said.at(-1));
  const texts = topic ? SLEEPLESS : defaultReplies;
  return texts.every((text) => said.includes(text)) ? null : pickFresh(texts, said);
}

function tellTime(): string {
  const time = `现在 ${clockText(Date.now())}。`;
  return localClock().hour < 6 ? `${time}看过就算了，不用算还能睡多久。` : time;
}

/** "I have no hobbies to speak of" asks for none. */
const HAS_NONE = /(?<!有)没有?(?:什么|啥)/g;

const DRANK = /喝[了过完点]*[^，,。\s]{0,4}(?:[酒多]|[杯瓶两](?![^，,。]{0,4}[水茶奶汤啡乐料]))|酒后/;
const MAY_DRIVE =
  /(?:开车|骑车|开回|骑回|自己开)(?:[^，,。]{0,6}还是|[^，,。]{0,4}[行能]不|[^，,。]{0,4}[吗么?？])|(?:能不能|要不要|可不可以|还是)(?:自己)?[开骑]/;
const NEVER_AFTER_DRINK = "喝了酒就别开，骑车也别。叫代驾，或者让人来接。";

/** Velmo's answer without a server. `told` is what the user has said this evening before it, `said` all that she has said of late. */
export function getAIReply(
  message: string,
  _profile: UserProfile,
  said: readonly string[] = [],
  told: readonly string[] = [],
): string {
  const plan = currentPlanMode();
  if (plan.level !== "off" && isEarlyBedRequest(message)) return planEarlyBedReply(plan);
  const talk = [...told, message];
  const last = said.at(-1);
  const help = helpToSleep(talk, last);
  if (help) return help;
  const words = toSimplified(message.trim()).toLowerCase();
  const isTalk = isMereTalk(talk);
  const likeness = likenessToTalk(talk);
  const isSigh =
    !tellsNewsAwake(words) && !asksSomething(words) && words.length <= LONGEST_SIGH && OWN_SLEEP.test(words);
  const wantsLesson = !isSigh && !wantsAnEar(words) && !tellsOfLoss(words);
  const isAsked = wantsLesson && asksSomething(words.replace(HAS_NONE, "")) && !isTalk;
  const tips =
    explainWord(message, last) ??
    answerTrifle(message, last) ??
    (wantsLesson ? answerSleepQuestion(message, likeness, last) : null) ??
    (isAsked && mayAskOfSleep(message, likeness) ? getSleepTips(message, last) : null);
  if (tips) return tips;
  if (DRANK.test(words) && MAY_DRIVE.test(words)) return NEVER_AFTER_DRINK;
  if (ASKS_WHO.test(words)) return IDENTITY;
  if (ASKS_SCORE.test(words)) return scoreReply();
  if (asksForTime(words)) return tellTime();
  if (asksWhatSheCan(talk)) return ABILITIES;
  if (ASKS_ABOUT_REPORT.test(words)) return last === UNKNOWN ? STILL_UNKNOWN : UNKNOWN;
  if (ordersInVain(words) && !isTalk) return pickFresh(notUnderstoodReplies, said);
  return (isSigh && answerSigh(words, said, isTalk)) || keepCompany(talk, said);
}

/** Nothing keeps up whoever she sends to sleep. */
const SAYS_GOODNIGHT = /晚安|睡吧|好梦/;

/** The questions that a reply suggests. */
export const getFollowUpChips = (text: string): string[] =>
  Object.entries(FOLLOW_UP_CHIPS)
    .filter(([topic]) => !SAYS_GOODNIGHT.test(text) && mentions(text, topic))
    .map(([, chip]) => chip)
    .slice(0, MOST_CHIPS);
