import { plainText } from "@/core/plainText";
import { localClock } from "@/core/time";
import {
  buildWeekNarrativePresentation,
  buildZeroDataNarrativePresentation,
  type WeekSlot,
} from "@/features/mind/insights/rollingWeek";
import { hasNightDevice } from "@/features/nights/devices/userDevices";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNight, getLastNightDate, getTonightDate } from "@/features/nights/sleep/lastNight";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { currentNights, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { areAllAnswersForAi } from "@/features/user/profile/personaForAi";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import { openPage } from "@/ui/pages";
import type { AgentTool, AgentToolArgs, ToolAnswer } from "../agentTypes";
import { asksAfterTold } from "../memory/askedAfter";
import { both, LOOK, said, whole } from "../requests/phrases";
import { askWhatIsMeant, tellUnknownNight } from "./askedNights";
import type { NightFigure } from "./learnt/labels";
import { compareNights } from "./nightComparison";
import { nightsGoOn } from "./nightFollowUps";
import { asksOfNight, mayAskOfNight, readNightQuestion, SURE_BESIDE_A_CASE } from "./nightQuestion";
import { LOCAL, problem } from "./nightTables";
import { tellOneNight } from "./oneNight";
import { tellSeveralNights } from "./severalNights";
import { tellPhoneWatches } from "./sleepMonitor";
import { readSleepPeriod } from "./sleepPeriod";
import { isOfOthers, isOfVelmo } from "./whoseNight";

const DIARY = "睡眠连载日记";
const WEEK = 7;
const NUMBER = "(?:\\d+|[一二两三四五六七八九十几]+)";
const NIGHT = "昨晚|昨夜|昨天(?:晚上|夜里)?";
const NAMED = "(?:[上这]个?(?:周|星期|礼拜|月)|本[周月])";
const PERIOD = `(?:${NIGHT}|(?:最近|过去|这|近)\\s*${NUMBER}?\\s*(?:[晚天周]|个月)|最近|${NAMED})`;
const SLEEP = "睡眠(?:记录|评分|数据|趋势|情况|时长)?";
const HOW = "(?:怎么样|咋样|怎样|如何|多少分?|多久|几分|几个小时|好吗|好不好)\\s*[吗呢]?";

/** Both a night and a stretch of nights are asked for like this. */
const SLEEP_DATA = whole(
  `(?:我的?|我?${PERIOD}我?)的?(?:${SLEEP}|睡[得的]|睡了|入睡时间|深睡|评分)?${HOW}`,
  `(?:我的|${PERIOD}的?)(?:睡眠(?:记录|评分|数据|趋势|情况|时长)|深睡时长|评分)`,
  "睡眠(?:记录|评分|数据|趋势|情况)",
  `(?:(?:${LOOK}|打开|解读|分析)(?:一下)?)?我?(?:${NIGHT})的?(?:睡眠)?报告`,
  `我?(?:${NIGHT})我?(?:醒了几[次回]|几点睡(?:着的?|的))`,
  `(?:${LOOK}|调出|显示|汇总|统计|复盘|解读).*(?:${SLEEP}|睡得|入睡时间|深睡(?:时间|时长|比例)?|${NIGHT}|评分)(?:${HOW})?`,
);

export const findsLastNight = both(
  said("昨晚|昨夜|昨天晚上|昨天夜里|last\\s*night", "昨天 … 睡"),
  said("怎么样|咋样|怎样|如何|睡得|睡了|评分|情况|复盘|记录|数据|时长|深睡|睡眠|醒了几|几点睡|多少分|几分|报告"),
);

/** Which nights a message speaks of. "When did I fall asleep, when did I wake?" asks on beyond the clause that asks for the tool. */
const readNights = (text: string, message = text): AgentToolArgs => ({
  ...(message !== text && { message }),
  ...readSleepPeriod(message),
});

const ONLY_OWN = "别人的睡眠我看不到，我这儿只有你自己的记录。";
const NOON = 12;
/** What somebody who lies awake wants to know of this night, and not of the one before. */
const OF_NOW: readonly NightFigure[] = ["asleep", "slept", "awake", "times", "latency", "moments"];
const TONIGHT = /今[晚夜]/;

/** "How long have I slept?", asked at three, or "how did I sleep tonight?" */
function asksOfTonight(words: string): boolean {
  if (getTonightDate() === getLastNightDate()) return false;
  const { kind, figures } = readNightQuestion(words);
  const isAwake = localClock().hour < NOON && kind === "plain" && figures.some((figure) => OF_NOW.includes(figure));
  return isAwake || TONIGHT.test(words);
}

/** What needs no look at a night: whose it was, how nights become known, and one that isn't over. */
function answerBesides(message: string, isNamed: boolean): ToolAnswer | null {
  const words = plainText(message);
  if (isOfOthers(words)) return { summary: ONLY_OWN, payload: { kind: "text", markdown: "" } };
  const isOnItsWay = hasNightDevice() && !getLastNight();
  if (readNightQuestion(message).kind === "means" && !isOnItsWay) return tellPhoneWatches();
  return !isNamed && asksOfTonight(words) ? problem(...tellUnknownNight(getTonightDate())) : null;
}

/** The answer to all that is asked of nights; where no time is named, of last night or, for `days`, of so many. */
async function answer(
  { text = "", message = text, explainScores, unclear, against, ...asked }: AgentToolArgs,
  usual?: number,
) {
  // Who asks in the app's first second isn't told that he has no nights.
  await loadSleepNights();
  const isNamed = asked.endDate !== undefined || asked.days !== undefined;
  const besides = answerBesides(message, isNamed);
  if (besides) return besides;
  // Whoever has no nights at all needn't think of when that was.
  if (unclear && currentNights().length) return askWhatIsMeant(unclear);
  const last = getLastNightDate();
  const { days = usual, endDate = last, periodName } = asked;
  if (against) {
    const nights = { days: days ?? 1, endDate, periodName };
    const compared = compareNights(nights, against, LOCAL, readNightQuestion(message).figures);
    return Array.isArray(compared) ? problem(...compared) : compared;
  }
  if (days !== undefined && (periodName || !asked.endDate))
    return tellSeveralNights(message, { days, endDate: asked.endDate, periodName }, explainScores);
  if (endDate > last) return problem(...tellUnknownNight(endDate));
  return tellOneNight(message, endDate < last ? endDate : undefined);
}

export const sleepLastNightTool: AgentTool = {
  id: "sleep.last_night",
  request: { labels: ["last_night"], finds: findsLastNight, plainly: SLEEP_DATA, read: readNights },
  wording: "exact",
  isReadable: true,
  goesOn: nightsGoOn,
  run: (args) => answer(args),
};

export const findsNights = both(
  said(`最近|过去|近|这|${NAMED}|一周|7\\s*天|趋势|汇总|平均|睡眠情况|睡眠数据`),
  said("睡"),
);
const asksForNights = said(
  "^(?:最近|过去|近)\\s*(?:\\d+|[一二两三四五六七八九十]+)\\s*(?:[晚天周]|个月)(?:怎么样|怎样|如何)$",
  "^(?:(?:查[看询]?|查一下|看看?|看一下)\\s*)?我的睡眠(?:记录|评分|时长|数据|情况)?(?:怎么样|怎样|如何|多少|几分)?$",
  "^睡眠(?:记录|评分)$",
  "^我睡[得眠](?:怎么样|怎样|如何|好吗)",
);
const OF_MANY = /趋势|汇总|睡眠(?:情况|数据|记录)/;
/** Who sleeps badly of late is shown the last week. */
const complains = said("最近 … 老醒|醒多|睡不|深睡低");

/** In whatever words. */
/** "When is my check-up" asks after what he once told, and after no night. */
const asksPlainly = (text: string) => asksOfNight(text) >= SURE_BESIDE_A_CASE && !asksAfterTold(text);
/** "When I fell asleep" is a question, and none before "I'd rather not know". */
const isAsked = (text: string, message: string) =>
  SLEEP_DATA.test(text) || (mayAskOfNight(message) && !isOfVelmo(message));

export const sleepSummaryTool: AgentTool = {
  id: "sleep.summary",
  request: {
    labels: ["nights"],
    finds: (text, message = text) =>
      isAsked(text, message) && (findsNights(text) || asksForNights(text) || complains(text) || asksPlainly(text)),
    plainly: { test: (text) => SLEEP_DATA.test(text) || asksPlainly(text) },
    read(text, message) {
      const nights = readNights(text, message);
      if (nights.endDate) return nights;
      if (complains(text)) return { ...nights, days: WEEK };
      return asksForNights(text) || OF_MANY.test(text) ? { days: WEEK, ...nights } : nights;
    },
  },
  wording: "exact",
  isReadable: true,
  goesOn: nightsGoOn,
  run: (args) => answer(args, args.text ? undefined : WEEK),
};

const asksForChapter = said("连载进度|第几章", "归档 … 晚", "睡眠故事|合订本 … 进度", "写了 … 章", "几/7");
const asksForCheckIns = both(said("打卡|30秒|三十秒"), said("报告|连载|睡眠故事"));
/** The morning check-in is a page of that diary. */
const checksIn = said("^(?:30秒|三十秒|晨间)?打卡$");

/** A night that only a check-in tells of has neither a score nor a length. */
function tellSlot({ hasData, score, durationHours }: WeekSlot): string {
  if (!hasData) return "空白";
  if (score !== undefined) return `${score}分`;
  return durationHours === undefined ? "已打卡" : formatSleepDuration(durationHours);
}

export const sleepDiaryProgressTool: AgentTool = {
  id: "sleep.diary_progress",
  request: {
    finds: (text) => asksForChapter(text) || asksForCheckIns(text) || checksIn(text),
    plainly: whole(
      `(?:(?:${LOOK}|打开).*)?(?:睡眠连载进度|连载进度|(?:睡眠故事|合订本)(?:进度|第几章))[吗呢]?`,
      "(?:30秒|三十秒|晨间)?打卡",
    ),
  },
  wording: "rewritten",
  async run({ text = "" }) {
    const { allRecords } = buildConsumptionSleepState();
    const isCheckedIn = hasMorningCheckInToday();
    if (!isCheckedIn && checksIn(text)) {
      return {
        summary: "好，打卡打开了。点几下就好。",
        payload: { kind: "action", action: "open_check_in" },
        open: () => openPage("checkIn"),
      };
    }
    const checkIn = isCheckedIn ? "✅ 今日已晨间打卡" : "⏳ 今日尚未打卡，30 秒可补一格";
    const known = buildWeekNarrativePresentation(allRecords);
    if (!known && allRecords.length) {
      return {
        summary: "近 7 天没有记录。打一次卡，故事就接着写。",
        payload: { kind: "text", markdown: ["**睡眠故事**", "近 7 天没有记录", "", checkIn].join("\n"), source: DIARY },
        followUpChips: ["看睡眠报告", "30秒打卡"],
      };
    }
    // The prologue names several answers, and the AI tells it anew.
    const persona = areAllAnswersForAi() ? await loadSleepPersona() : null;
    const week = known ?? buildZeroDataNarrativePresentation(persona);
    const { dataNightCount, progressLabel, progressHint, narrative, timeline } = week;
    const chapter = dataNightCount ? `第 ${dataNightCount} 章` : "序章";
    const days = timeline.map((night) => `- ${night.weekday} ${night.date} · ${tellSlot(night)}`);
    // The programme withholds what the week's lengths show.
    const story = planBlocksNow("weeklyDurationNarrative") ? [] : [narrative.headline, narrative.body, ""];
    return {
      summary: `${progressLabel}。${progressHint}`,
      payload: {
        kind: "text",
        markdown: [
          `**睡眠故事 · ${chapter}**`,
          progressLabel,
          "",
          ...story,
          "近 7 日时间轴：",
          ...days,
          "",
          checkIn,
        ].join("\n"),
        source: DIARY,
      },
      followUpChips: ["看睡眠报告", "昨晚怎么样", ...(isCheckedIn ? [] : ["30秒打卡"])],
    };
  },
};
