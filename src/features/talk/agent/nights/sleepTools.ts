import { toSimplified } from "@/core/simplified";
import {
  buildWeekNarrativePresentation,
  buildZeroDataNarrativePresentation,
  type WeekSlot,
} from "@/features/mind/insights/rollingWeek";
import { nightForAi } from "@/features/mind/memory/facts/nightForAi";
import { hasNightDevice } from "@/features/nights/devices/userDevices";
import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { getSleepNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { checkInAnswers, countMoods, tellCheckIn } from "@/features/nights/sleepWording/checkInAnswers";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import {
  buildLastNightSummary,
  buildSleepPeriodStats,
  buildSleepSummaryText,
} from "@/features/nights/sleepWording/sleepSummary";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { areAllAnswersForAi } from "@/features/user/profile/personaForAi";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import { openPage } from "@/ui/pages";
import type { AgentTool, ToolAnswer } from "../agentTypes";
import { both, LOOK, said, whole } from "../requests/phrases";
import { nameUnknown, tellAskedFigures, tellAskedMeans } from "./askedFigures";
import { LAY_STILL, nightOf, tellUnclear, tellUnknownNight, tellWhichNight } from "./askedNights";
import { sortNights, tellAskedOfNights } from "./askedOfNights";
import { compareNights } from "./nightComparison";
import { readNightFigures } from "./nightFigures";
import { asksOfNights, nightsGoOn } from "./nightFollowUps";
import { readSleepPeriod } from "./sleepPeriod";

const LOCAL = "本地睡眠记录";
const DIARY = "睡眠连载日记";
const MISSING = "—";
const MOST_ROWS = 31;
/** So far back it is looked when something began. */
const MOST_KNOWN = 120;
const NEXT = ["最近7天怎么样", "今晚帮我安排", "有什么助眠好物"];
const percent = (ratio: number): string => `${Math.round(ratio * 100)}%`;

/** What was not measured is a dash, never a zero. */
export const nightCells = ({ date, score, duration, deepRatio, metricAvailability: has }: SleepRecord): string[] => [
  date,
  has.score ? String(Math.round(score)) : MISSING,
  has.duration ? formatSleepDuration(duration) : MISSING,
  has.deepRatio ? percent(deepRatio) : MISSING,
];

/** A table without the columns in which no night has a value. */
export function withoutGaps(columns: string[], rows: string[][]): { columns: string[]; rows: string[][] } {
  const known = (cells: string[]) => cells.filter((_, index) => rows.some((row) => row[index] !== MISSING));
  return { columns: known(columns), rows: rows.map(known) };
}

export const problem = (summary: string, message: string, suggest: string, followUpChips?: string[]): ToolAnswer => ({
  summary,
  payload: { kind: "error", message, suggest },
  followUpChips,
});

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

/** "I didn't sleep at all last night", and neither badly nor too little. */
const SAYS_AWAKE = /没睡(?=$|[，,。？?！!\s啊呀呢的]|觉)/;

/** "When did I fall asleep, when did I wake?" asks on beyond the clause that asks for the tool. */
const around = (text: string, message = text) => (message === text ? {} : { message });

export const sleepLastNightTool: AgentTool = {
  id: "sleep.last_night",
  request: {
    labels: ["last_night"],
    finds: findsLastNight,
    plainly: SLEEP_DATA,
    // The ear may take the night before last for the last one.
    read(text, message) {
      const { days, endDate, periodName } = readSleepPeriod(text);
      const isEarlier = days === 1 && !periodName && endDate !== undefined && endDate < getLastNightDate();
      return { ...around(text, message), ...(isEarlier && { endDate }) };
    },
  },
  wording: "exact",
  isReadable: true,
  goesOn: nightsGoOn,
  /** Tells of last night, or of an earlier one when `endDate` says which. */
  async run({ endDate, text = "", message = text }) {
    await loadSleepNights();
    const state = buildConsumptionSleepState(endDate);
    const { lastNight, targetNightDate, targetNightState, isSubjectiveEstimated } = state;
    const { record, headline, oneLiner, tableRows } = buildLastNightSummary(state);
    const name = nightOf(targetNightDate);
    const [cells = []] = tableRows;
    const isMeasured = cells.slice(1).some((cell) => cell !== MISSING);
    const answers = checkInAnswers(lastNight);
    // The card is the user's alone, its words stay in the conversation that the AI reads.
    const openNight = lastNight && nightForAi(lastNight);
    const told = tellCheckIn(openNight);
    if (!record || lastNight?.nightDate !== targetNightDate || !(isMeasured || answers.length)) {
      if (endDate) return problem(...tellUnknownNight(endDate, targetNightState));
      const [summary, suggest] = hasNightDevice()
        ? [
            "还没有收到昨夜的睡眠：可能没同步，也可能没测到。同步过来以后，我就能帮你看。",
            "在设备页点「同步数据」，或先做晨间打卡",
          ]
        : targetNightState === "fragment"
          ? ["昨夜只记到一半，后来睡得怎样我就不猜了。", "做个晨间打卡，告诉我睡得怎样"]
          : ["还没有昨夜睡眠数据。连接戒指或开启监测，明早我就能帮你看。", "试试说「帮我连接设备」或今晚开启睡眠监测"];
      return problem(summary, "暂无昨夜睡眠记录", suggest);
    }
    if (!isMeasured) {
      const unknown = (openNight && nameUnknown(message, openNight)) || "时长和评分";
      return {
        summary: `${name}你打过卡${told && `：${told}`}。没有设备记录，${unknown}我就不猜了。`,
        payload: {
          kind: "table",
          title: `${name} · 你的打卡`,
          columns: ["项目", "你的回答"],
          rows: answers,
          source: "晨间打卡",
        },
        followUpChips: NEXT,
      };
    }
    const others = [told && `你打卡时说${told}`, cells.includes(MISSING) && "部分睡眠指标缺测，表格用横线标记"];
    const summary = [oneLiner, ...others].filter(Boolean).join("。");
    const doubt = SAYS_AWAKE.test(toSimplified(message)) ? `${name}有记录：${LAY_STILL}。` : "";
    const answer = doubt + (openNight ? tellAskedFigures(message, openNight, name) : "");
    const lead = endDate ? headline.replace(/^(.*·)?/, `${name}：`) : headline;
    const [, weather] = /·(.+)/.exec(headline) ?? [];
    // The line on the night begins with its length: who asked for that has heard it.
    const line = !readNightFigures(message).includes("duration") && oneLiner;
    return {
      summary: answer ? answer + [weather, line, ...others].filter(Boolean).join("。") : `${lead}。${summary}`,
      payload: {
        kind: "table",
        title: headline.replace(/^(.*·)?/, `${name} · `),
        columns: ["日期", "评分", "时长", "深睡", "入睡", "觉醒"],
        rows: tableRows,
        summary,
        source: isSubjectiveEstimated ? `${LOCAL} · 主观估算` : LOCAL,
      },
      followUpChips: NEXT,
    };
  },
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
/** Who sleeps badly of late is shown the last week. */
const complains = said("最近 … 老醒|醒多|睡不|深睡低");

export const sleepSummaryTool: AgentTool = {
  id: "sleep.summary",
  request: {
    labels: ["nights"],
    finds: (text) => findsNights(text) || asksForNights(text) || complains(text) || asksOfNights(text),
    plainly: { test: (text) => SLEEP_DATA.test(text) || asksOfNights(text) },
    read(text, message) {
      const nights = readSleepPeriod(text);
      return { ...around(text, message), ...(complains(text) && !nights.endDate ? { days: 7 } : nights) };
    },
  },
  wording: "exact",
  isReadable: true,
  goesOn: nightsGoOn,
  async run({ explainScores, against, unclear, ...asked }, assertActive) {
    const { days = 7, endDate, periodName = `过去 ${days} 天` } = asked;
    // Who asks in the app's first second isn't told that he has no nights.
    await loadSleepNights();
    if (unclear) return problem(...tellUnclear(unclear));
    if (against) {
      const compared = compareNights({ ...asked, days, endDate: endDate ?? getLastNightDate() }, against, LOCAL);
      return Array.isArray(compared) ? problem(...compared) : compared;
    }
    if (endDate && !asked.periodName) {
      if (endDate > getLastNightDate()) return problem(...tellUnknownNight(endDate));
      const { text, message } = asked;
      return sleepLastNightTool.run({ text, message, ...(endDate < getLastNightDate() && { endDate }) }, assertActive);
    }
    const stats = buildSleepPeriodStats(days, { calendarWindow: true, endDate, name: periodName });
    const { records } = stats;
    if (!records.length) {
      return problem(
        `${periodName}没有可用的睡眠记录。`,
        `${periodName}暂无可用记录`,
        "先积累几晚监测数据，再来问我趋势",
      );
    }
    const nightsOf = (rows: readonly SleepRecord[]) => rows.flatMap(({ nightDate }) => getSleepNight(nightDate) ?? []);
    const nights = nightsOf(records);
    const known = () => nightsOf(buildSleepPeriodStats(MOST_KNOWN, { calendarWindow: true, endDate }).records);
    const moods = countMoods(nights.map(nightForAi));
    const { text = "", message = text } = asked;
    const question = toSimplified(text);
    const which =
      tellAskedOfNights(question, { nights, known, name: periodName }) ||
      tellAskedMeans(message, nights, periodName) ||
      tellWhichNight(question, stats);
    const summary = which + buildSleepSummaryText(stats, { explainScores }) + (moods && `你打卡时的感受：${moods}。`);
    const moodOf = ({ nightDate }: SleepRecord) => {
      const mood = nights.find((night) => night.nightDate === nightDate)?.subjectiveMood;
      return mood === undefined ? MISSING : formatMoodLabel(mood);
    };
    return {
      summary,
      payload: {
        kind: "table",
        title: `${periodName} · ${records.length} 晚有记录${records.length > MOST_ROWS ? `，这里是最近 ${MOST_ROWS} 晚` : ""}`,
        ...withoutGaps(
          ["日期", "评分", "时长", "深睡", "感受"],
          sortNights(question, records.slice(-MOST_ROWS)).map((record) => [...nightCells(record), moodOf(record)]),
        ),
        summary,
        source: LOCAL,
      },
      followUpChips: ["睡眠连载进度", "昨晚怎么样", "喝咖啡影响深睡吗", "这周睡眠故事"],
    };
  },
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
