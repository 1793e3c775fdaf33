import { getRecentAttributions } from "@/features/mind/memory/facts/attributionStore";
import { nightForAi } from "@/features/mind/memory/facts/nightForAi";
import {
  type AttributionCorrelation,
  computeCorrelations,
  correlateAnswers,
  getDisplayInsights,
} from "@/features/mind/memory/facts/tagCorrelations";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import type { AgentTool } from "../agentTypes";
import { both, said, whole } from "../requests/phrases";
import { findsLastNight, findsNights } from "./sleepTools";

const HABITS = "咖啡|茶|运动|加班|手机|焦虑";
const comparesHabits = both(
  both(said("^(?:查|看|分析|比较|对照|用|拿|结合)"), said("我的|我最近|个人|本机|日记")),
  both(said(HABITS), said("关联|影响|关系|对比|比较|有没有区别")),
);
const findsCause = both(said(`${HABITS}|影响|规律|深睡`), said("是不是|有没有|影响|关系"));

/** The causes that are clear, those asked about first: that one makes no difference is an answer too. */
function choose(causes: readonly AttributionCorrelation[], question: string): readonly AttributionCorrelation[] {
  const sure = causes.filter(({ confidence }) => confidence !== "low");
  const words = `${HABITS}|午睡`.split("|").filter((word) => question.includes(word));
  const asked = sure.filter(({ tagLabel }) => words.some((word) => tagLabel.includes(word)));
  const telling = [...new Set([...asked, ...getDisplayInsights(sure)])];
  return telling.length ? telling : sure;
}

export const sleepCorrelationTool: AgentTool = {
  id: "sleep.correlation",
  request: {
    // "Has my deep sleep got better lately" asks for the nights, not for what is behind them.
    finds: (text) => comparesHabits(text) || (findsCause(text) && !findsLastNight(text) && !findsNights(text)),
    plainly: whole(
      "(?:查|看|分析|比较|对照|用|拿|结合).*(?:我[的最过近]|个人|本机|日记).*(?:记录|数据|评分|趋势|打卡|那几晚).*",
      "喝咖啡影响深睡吗",
    ),
  },
  wording: "rewritten",
  async run({ text = "" }) {
    const { allRecords, recentNights } = buildConsumptionSleepState();
    const marked = computeCorrelations(allRecords.slice(-14), await getRecentAttributions(14));
    const insights = choose([...marked, ...correlateAnswers(recentNights.map(nightForAi))], text);
    const [first] = insights;
    if (!first) {
      return {
        summary: "数据还不够多，没法可靠判断规律。早上多打几次卡，Velmo会帮你找关联。",
        payload: {
          kind: "text",
          markdown: "再多积累几晚测到的睡眠，并在晨间打卡里答一答午睡和咖啡因，我就能告诉你它们有没有影响睡眠。",
          source: "归因关联分析",
        },
      };
    }
    return {
      summary: first.text,
      payload: {
        kind: "text",
        markdown: ["近期发现：", ...insights.map(({ text }) => `· ${text}`)].join("\n"),
        source: "归因标签 × 睡眠评分",
      },
      followUpChips: ["最近7天怎么样", "今晚帮我安排"],
    };
  },
};
