import type { SleepRecord } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { buildSleepPeriodStats, type SleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import { hasCompletedQuestionnaire, loadSleepPersona } from "@/features/user/profile/personaStore";
import { SLEEP_TYPE_OPTIONS, type SleepPersona } from "@/features/user/profile/types";
import type { AgentTool, ReportSection } from "../agentTypes";
import { safetyOf } from "./sleepReport";
import { nightCells, percent, problem } from "./sleepTools";

type Labels = Record<string, string>;

const CONCERNS: Labels = {
  racing_mind: "脑子停不下来",
  onset: "入睡困难",
  maintenance: "睡浅易醒",
  early_wake: "早醒",
  irregular: "作息不规律",
};
const MOODS: Labels = {
  anxious: "睡前焦虑",
  empty_tired: "累但空空的",
  revenge_bedtime: "报复性熬夜",
  calm: "相对平静",
};
const STYLES: Labels = { listen: "倾听为主", comfort: "温柔安慰", guide: "讲解方法", quiet: "安静陪伴" };
const TONES: Labels = { gentle: "温柔细腻", rational: "理性务实", playful: "活泼可爱", reserved: "内敛慢热" };
const ADVICE: Labels = {
  racing_mind: "脑子停不下来时：睡前写三行「明天再想的清单」，给大脑一个收工信号。",
  onset: "入睡困难：固定上床时间比早睡一小时更有效，别在床上刷手机。",
  maintenance: "睡浅易醒：保持卧室偏凉偏暗，夜醒后尽量少开强光。",
  early_wake: "早醒：下午少午睡，早晨固定起床时间，即使昨晚没睡好也先起来。",
  irregular: "作息不规律：先固定起床时间 7 天，比强行早睡更容易稳住生物钟。",
};

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1);

/** The type that the nights speak for, whatever the user thinks. */
export function inferSleepTypeFromRecords(records: SleepRecord[]): string {
  if (!records.length) return "待观察型";
  const latency = mean(records.map((record) => record.latency ?? 30));
  const deep = mean(records.map(({ deepRatio }) => deepRatio));
  const awakenings = mean(records.map((record) => record.awakenings ?? 1));
  const minutes = mean(records.map(({ duration }) => duration * 60));
  const scores = records.map(({ score }) => score);
  const range = Math.max(...scores) - Math.min(...scores);
  if (latency > 45 && awakenings < 2.5) return "入睡困难型";
  if (awakenings >= 3 || (deep < 0.22 && awakenings >= 2)) return "碎片化型";
  if (awakenings >= 2 && deep < 0.25) return "浅睡易醒型";
  if (minutes >= 420 && deep >= 0.28 && latency <= 25 && range <= 12) return "深睡稳定型";
  if (latency > 30 && deep < 0.26) return "浅睡易醒型";
  return range > 15 ? "碎片化型" : "浅睡易醒型";
}

function labelsOf({ mainConcern, bedtimeMood, companionStyle, personalityTone }: SleepPersona) {
  return {
    concern: CONCERNS[mainConcern ?? ""] ?? "睡眠困扰",
    mood: MOODS[bedtimeMood ?? ""] ?? "说不清",
    style: STYLES[companionStyle ?? ""] ?? "安静陪伴",
    tone: TONES[personalityTone ?? ""] ?? "温柔细腻",
  };
}

interface Comparison {
  persona: SleepPersona;
  stats: SleepPeriodStats;
  inferred: string;
  safety: ReturnType<typeof safetyOf>;
  agrees: boolean;
}

function analyse({ persona, stats, inferred, safety, agrees }: Comparison): string {
  const { nickname, sleepType } = persona;
  const { concern, mood, style } = labelsOf(persona);
  const nights = stats.records.length;
  const opening = `${nickname ? `${nickname}，` : ""}你在问卷里把自己放在「${sleepType}」——主要困扰是${concern}，睡前常常是${mood}的状态。`;
  if (!nights) {
    return `${opening}目前本地睡眠记录还不多，我先按你的自我描述来理解你；多记录几晚后，我能对照数据帮你看偏差。`;
  }
  if (safety.healthAdequacy !== "adequate") {
    const hours = (Math.round(safety.averageDurationMinutes / 6) / 10).toFixed(1);
    const reading =
      safety.statisticalStability === "stable"
        ? "记录虽然波动小，但这是稳定地不足，不能据此归为深睡稳定或健康充足。"
        : "当前先把总时长作为首要线索，再继续观察类型。";
    return `${opening}近 ${nights} 晚平均睡眠 ${hours} 小时，健康充足性仍然不足。${reading}`;
  }
  const reading = agrees
    ? `近 ${nights} 晚的客观数据也指向「${inferred}」：你的身体和感受在同一条叙事里，这不是坏事——说明你很了解自己的节律。`
    : `不过近 ${nights} 晚的数据更像「${inferred}」，和自评的「${sleepType}」有一点出入。很多人会在压力大的一两周里「感觉像 A 型、睡起来像 B 型」，这不代表你填错了，只是身体在临时换剧本。`;
  return `${opening}${reading}你希望我${style}——我会按这个方式陪你看报告、给建议。`;
}

function dataRows({ stats, inferred, agrees }: Comparison): string[][] {
  if (!stats.records.length) return [["数据推断", "睡眠记录不足，暂以问卷为准"]];
  return [
    ["数据推断类型", inferred],
    ["近均分", String(stats.avgScore)],
    ["近均时长", formatSleepDuration(stats.avgDuration)],
    ["近均深睡", percent(stats.avgDeepRatio)],
    ["与自评一致", agrees ? "是" : `否（数据更像${inferred}）`],
  ];
}

function summarise({ persona, stats, inferred, safety, agrees }: Comparison): string {
  const nights = stats.records.length;
  if (nights && safety.healthAdequacy !== "adequate") {
    return `近 ${nights} 晚平均时长不足，画像先标记为观察中，不把波动小解读为睡眠良好。`;
  }
  return agrees
    ? `你是「${persona.sleepType}」，近一周数据也这么说。`
    : `问卷里你是「${persona.sleepType}」，但近一周数据更像「${inferred}」。`;
}

export function buildPersonaAnalysisSections(persona: SleepPersona, days = 7) {
  const stats = buildSleepPeriodStats(days);
  const { records } = stats;
  const inferred = inferSleepTypeFromRecords(records);
  const safety = safetyOf(records);
  const agrees = persona.sleepType === inferred && safety.healthAdequacy === "adequate";
  const comparison: Comparison = { persona, stats, inferred, safety, agrees };
  const { concern, mood, style, tone } = labelsOf(persona);
  const advice = [
    ADVICE[persona.mainConcern ?? ""],
    (inferred === "碎片化型" || inferred === "浅睡易醒型") && "近一周深睡或觉醒波动明显，可试试助眠音律或呼吸练习。",
    stats.avgScore < 75 && records.length >= 3 && "均分偏低时，可以问我「今晚帮我安排」或「有什么助眠好物」。",
  ].filter((line) => typeof line === "string");
  const heading = (text: string): ReportSection => ({ type: "heading", text });
  const nights: ReportSection[] = [
    heading("近一周睡眠轨迹"),
    {
      type: "table",
      columns: ["日期", "评分", "时长", "深睡", "入睡"],
      rows: records.map((record) => [
        ...nightCells(record),
        record.latency === undefined ? "—" : `${record.latency}分`,
      ]),
    },
  ];
  const sections: ReportSection[] = [
    heading("你的睡眠画像（问卷）"),
    {
      type: "table",
      columns: ["维度", "你的选择"],
      rows: [
        ["睡眠自评", persona.sleepType],
        ["主要困扰", concern],
        ["睡前状态", mood],
        ["期待陪伴", style],
        ["性格偏好", tone],
      ],
    },
    heading("近一周数据对照"),
    { type: "table", columns: ["项目", "结果"], rows: dataRows(comparison) },
    ...(records.length ? nights : []),
    heading("Velmo分析"),
    { type: "paragraph", text: analyse(comparison) },
    heading("针对你的建议"),
    { type: "bullets", items: advice },
  ];
  return { sections, inferredType: inferred, stats, templateSummary: summarise(comparison) };
}

export function buildPersonaFactsBlock(persona: SleepPersona, inferred: string, stats: SleepPeriodStats): string {
  const { concern, mood, style } = labelsOf(persona);
  const nights = stats.records.length;
  return [
    safetyOf(stats.records).factsDisclosure,
    `昵称: ${persona.nickname || "未填"}`,
    `自评类型: ${persona.sleepType}`,
    `数据推断: ${inferred}`,
    `困扰: ${concern}`,
    `睡前: ${mood}`,
    `陪伴偏好: ${style}`,
    nights ? `近${nights}晚均分${stats.avgScore}, 深睡${percent(stats.avgDeepRatio)}` : "无足够睡眠记录",
    `可选类型: ${SLEEP_TYPE_OPTIONS.join("、")}`,
  ].join("\n");
}

export const personaAnalyzeTool: AgentTool = {
  id: "persona.analyze",
  description: "分析用户睡眠类型（问卷+数据对照）",
  triggers: ["睡眠类型", "睡眠画像", "我是什么型"],
  async run() {
    const persona = await loadSleepPersona();
    if (!persona || !hasCompletedQuestionnaire(persona)) {
      return problem(
        "persona.analyze",
        "还没完成睡眠小问卷，我先没法准确判断你的睡眠类型。",
        "尚未完成 3 分钟睡眠问卷",
        "去首页点「3分钟问卷」填一下，填完再来问我",
        ["昨晚怎么样", "睡眠报告"],
      );
    }
    const { sections, stats, templateSummary } = buildPersonaAnalysisSections(persona);
    return {
      toolId: "persona.analyze",
      summary: templateSummary,
      payload: {
        kind: "report",
        title: `${persona.nickname ? `${persona.nickname} · ` : ""}睡眠类型解读`,
        sections,
        source: stats.records.length ? "睡眠问卷 + 近一周本地记录" : "睡眠问卷",
      },
      followUpChips: ["睡眠报告", "今晚帮我安排", "有什么助眠好物"],
    };
  },
};
