import { toSimplified } from "@/core/simplified";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { openPage } from "@/ui/pages";
import type { AgentTool, ToolAnswer } from "../agentTypes";
import { parseReportDays } from "../requests/numbers";
import { LOOK, said, whole } from "../requests/phrases";
import { nightsGoOn } from "./nightFollowUps";
import { problem } from "./nightTables";
import { buildSleepReportFactsBlock, buildSleepReportSections } from "./reportSections";
import { readSleepPeriod } from "./sleepPeriod";
import { findsLastNight } from "./sleepTools";

const countNights = () => buildConsumptionSleepState().allRecords.length;
export const hasSleepReportData = (): boolean => countNights() >= 2;

const READ = `(?:${LOOK}|打开|解读|分析|生成)(?:一下)?`;
const PERIOD = "[\\s\\d一二两三四五六七八九十天周月个星期我这本上最近过去的]*";
const speaksOfReport = said(
  "睡眠报告|我的报告|周报|睡眠故事",
  "看|解读|分析 … 报告",
  "报告 … 解读",
  "详细 … 睡眠",
  "睡眠 … 详细",
  "全面 … 分析 … 睡",
);

/** "What's that red line", "how is the score worked out": the report is shown, and Velmo explains it. */
const ASKS_MEANING =
  /意思|人话|翻译|解释|讲解|说明|说道|掰扯|(?:什么|啥子?|咩|嘛|么子?)(?:个)?(?:东西|玩意|名堂|来的)|[是叫]个?(?:什么|啥|咩|么|嘛)|(?:什么|啥|么)叫|(?:怎么?|咋|点|如何|怎样)[^，,。]{0,3}[算看]|算出来|看不[太大]?[懂明来]|没看懂|及格|分母|权重|好还是|还是低|凭(?:什么|嘛|啥)|是说我/;
/** Who has it read to him doesn't look at a page. */
const ALOUD = /[念读讲]/;

/** Opens the page that the user knows from the morning. */
function openReport(): ToolAnswer {
  const isMissing = buildConsumptionSleepState().targetNightState === "missing";
  return {
    summary: `好，打开睡眠报告了。${isMissing ? "昨夜的还没有，能看的是之前的。" : ""}`,
    payload: { kind: "action", action: "open_report" },
    open: () => openPage("report"),
  };
}

export const sleepReportTool: AgentTool = {
  id: "sleep.report",
  request: {
    labels: ["report"],
    finds: (text) => speaksOfReport(text) && !findsLastNight(text),
    plainly: whole(
      `(?:${READ}.*|${PERIOD})(?:睡眠报告|睡眠周报|我的报告|[这本]周睡眠故事|周报)(?:[吗呢]|${PERIOD})`,
      `${READ}${PERIOD}报告`,
    ),
    // "This week" is the last seven days, and not seven nights of last spring.
    read(text) {
      const last = getLastNightDate();
      const { days, endDate, periodName } = readSleepPeriod(text);
      const question = ASKS_MEANING.test(toSimplified(text)) ? text : undefined;
      if (periodName && endDate && endDate < last) return { days, endDate, periodName, question };
      return {
        question,
        days: parseReportDays(text),
        ...(/[这本]个?(?:周|星期|礼拜)|周报/.test(text) && { endDate: last }),
      };
    },
  },
  wording: "rewritten",
  explain: {
    heading: "Velmo解读",
    facts({ days, endDate }) {
      const { stats, narrative } = buildSleepReportSections(days, endDate);
      // Of nights that nothing measured there is nothing to explain.
      return narrative?.sampleCounts.duration ? buildSleepReportFactsBlock(stats, narrative) : null;
    },
  },
  isReadable: true,
  goesOn: nightsGoOn,
  revisit: "睡眠报告：",
  async run({ days = 7, endDate, periodName, heardAs, question, text = "" }) {
    await loadSleepNights();
    if (!hasSleepReportData()) {
      // A ring's first night is a beginning too.
      const [summary, suggest] =
        countNights() || hasMorningCheckInToday()
          ? ["连载才刚开始，再记几晚我就能写完整周报。", "继续每天晨间打卡，3 晚后趋势会更清楚"]
          : ["睡眠故事还没开篇——先完成一次 30 秒晨间打卡，或连接戒指同步。", "说「帮我打卡」或「连接设备」开始第一格"];
      const chips = ["睡眠连载进度", "昨晚怎么样", "帮我连接设备"];
      return problem(summary, "数据不足，无法生成睡眠报告", suggest, chips);
    }
    const wantsPage = heardAs && !question && !endDate && !/[周月]|\d天/.test(text) && !ALOUD.test(toSimplified(text));
    if (wantsPage) return openReport();
    const { sections, stats, narrative, templateSummary } = buildSleepReportSections(days, endDate);
    if (!narrative && endDate)
      return problem(`${periodName ?? `近 ${days} 天`}没有记录。`, "暂无足够记录", "说「睡眠报告」可以看更早的几晚");
    if (!narrative) return problem(templateSummary, "暂无足够记录", "多记录几晚后再来看报告");
    return {
      summary: periodName ? templateSummary.replace(/近 \d+ 晚/, periodName) : templateSummary,
      payload: {
        kind: "report",
        title: `睡眠报告 · ${periodName ?? `近 ${stats.records.length} 晚`}`,
        sections,
        source: "本地睡眠记录 + 周报引擎",
      },
      followUpChips: ["睡眠连载进度", "我是什么睡眠类型", "最近7天怎么样", "今晚帮我安排"],
    };
  },
};
