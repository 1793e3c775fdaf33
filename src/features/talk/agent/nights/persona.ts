/*
 * Sets the sleep type a user gave himself in the questionnaire beside the type his recent nights
 * point to. The week's records are narrowed to those with both length and deep sleep, a type is
 * inferred from them, and a safety check on their length decides whether that type may be
 * confirmed at all. The results travel together in one comparison object, from which the table
 * rows, the paragraph and the one-line summary are worded. The tool at the end loads the answers
 * first and goes no further without a completed questionnaire; its direct reply and its facts for
 * the AI rest on the same calculation.
 */
import { mean } from "@/core/mean";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { buildSleepSafetyContextFromRecords, type SleepSafetyContext } from "@/features/nights/sleepSafety/sleepSafety";
import { averageText, buildSleepPeriodStats, type SleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import { type PersonaForAi, personaForAi } from "@/features/user/profile/personaForAi";
import { LABELS } from "@/features/user/profile/personaOptions";
import { hasCompletedQuestionnaire, loadSleepPersona } from "@/features/user/profile/personaStore";
import { type MainConcern, SLEEP_TYPE_OPTIONS } from "@/features/user/profile/types";
import type { AgentTool, ReportSection } from "../agentTypes";
import { said, whole } from "../requests/phrases";
import { nightCells, problem } from "./nightTables";
import { usual } from "./usual";

/**
 * The key type covers the whole union, so a new concern does not compile until it has its advice
 * here.
 */
const ADVICE: Record<MainConcern, string> = {
  racing_mind: "脑子停不下来时：睡前写三行「明天再想的清单」，给大脑一个收工信号。",
  onset: "入睡困难：固定上床时间比早睡一小时更有效，别在床上刷手机。",
  maintenance: "睡浅易醒：保持卧室偏凉偏暗，夜醒后尽量少开强光。",
  early_wake: "早醒：下午少午睡，早晨固定起床时间，即使昨晚没睡好也先起来。",
  irregular: "作息不规律：先固定起床时间 7 天，比强行早睡更容易稳住生物钟。",
};

/** A check-in, or a length typed in by hand, says nothing of the kind of sleep. */
const speaksOfType = ({ metricAvailability: has }: SleepRecord): boolean => has.duration && has.deepRatio;

/** The type that the nights speak for, whatever the user thinks; what was not measured speaks for none. */
export function inferSleepTypeFromRecords(nights: SleepRecord[]): string {
  const records = nights.filter(speaksOfType);
  // Leaves before any average is taken of an empty list.
  if (!records.length) return "待观察型";
  // Missing values are dropped but a measured 0 stays. The count of all records goes along, so
  // that `usual` can tell a value seen on one night from one seen on most.
  const latency = usual(
    records.flatMap((record) => record.latency ?? []),
    records.length,
  );
  const deep = mean(records.map(({ deepRatio }) => deepRatio));
  const awakenings = usual(
    records.flatMap((record) => record.awakenings ?? []),
    records.length,
  );
  // Durations are in hours: 7 becomes the 420 minutes tested below.
  const minutes = mean(records.map(({ duration }) => duration * 60));
  const scores = records.filter(({ metricAvailability: has }) => has.score).map(({ score }) => score);
  // With no score, or just one, the range is 0 and so counts as even.
  const range = scores.length ? Math.max(...scores) - Math.min(...scores) : 0;
  // The first match wins, so the order of these tests matters. A latency of 50 with 1 awakening is
  // 入睡困难型, but with 3 awakenings it skips this line and becomes 碎片化型.
  if (latency > 45 && awakenings < 2.5) return "入睡困难型";
  if (awakenings >= 3 || (deep < 0.22 && awakenings >= 2)) return "碎片化型";
  if (awakenings >= 2 && deep < 0.25) return "浅睡易醒型";
  // All four must hold. With 450 minutes, deep 0.3, latency 20, 1 awakening and a range of 14,
  // only the range fails, and the night ends up as 浅睡易醒型 in the last line.
  if (minutes >= 420 && deep >= 0.28 && latency <= 25 && range <= 12) return "深睡稳定型";
  if (latency > 30 && deep < 0.26) return "浅睡易醒型";
  return range > 15 ? "碎片化型" : "浅睡易醒型";
}

/**
 * An unanswered question stays undefined instead of getting a label, and the callers leave its row
 * or phrase out.
 */
const labelsOf = ({ mainConcern, bedtimeMood, companionStyle, personalityTone }: PersonaForAi) => ({
  concern: mainConcern && LABELS.mainConcern[mainConcern],
  mood: bedtimeMood && LABELS.bedtimeMood[bedtimeMood],
  style: companionStyle && LABELS.companionStyle[companionStyle],
  tone: personalityTone && LABELS.personalityTone[personalityTone],
});

/**
 * `stats.records` holds just the nights that speak of a type, while the other figures in `stats`,
 * such as `avgScore`, still cover the whole period.
 */
interface Comparison {
  persona: PersonaForAi;
  stats: SleepPeriodStats;
  inferred: string;
  safety: SleepSafetyContext;
  agrees: boolean;
  /** There are nights, but the user told them all himself: more of them say no more. */
  isToldOnly: boolean;
}

/**
 * Gives an empty string when neither type, concern nor mood was answered, so a nickname is never
 * left standing alone. The mood loses a leading 睡前 because the sentence already says it.
 */
function tellAnswers(persona: PersonaForAi): string {
  const { nickname, sleepType } = persona;
  const { concern, mood } = labelsOf(persona);
  const state = [concern && `主要困扰是${concern}`, mood && `睡前常常是${mood.replace(/^睡前/, "")}的状态`]
    .filter(Boolean)
    .join("，");
  const told = [sleepType && `你在问卷里把自己放在「${sleepType}」`, state].filter(Boolean).join("——");
  return told && `${nickname ? `${nickname}，` : ""}${told}。`;
}

function analyse({ persona, stats, inferred, safety, agrees, isToldOnly }: Comparison): string {
  const { sleepType } = persona;
  const { style } = labelsOf(persona);
  const nights = stats.records.length;
  const opening = tellAnswers(persona);
  // Must come before the test for no nights: the list is empty in both cases, and this flag alone
  // tells self-reported nights from none.
  if (isToldOnly) {
    return `${opening}你的夜晚是自己记下来的，分不出睡得深浅，我先按你的自我描述来理解你；有设备测到几晚后，我能对照数据帮你看偏差。`;
  }
  if (!nights) {
    return `${opening}目前本地睡眠记录还不多，我先按你的自我描述来理解你；多记录几晚后，我能对照数据帮你看偏差。`;
  }
  if (safety.healthAdequacy !== "adequate") {
    // Rounds to a tenth of an hour: 400 minutes / 6 is 66.7, rounded to 67, which reads 6.7.
    // `toFixed` keeps the zero in 6.0.
    const hours = (Math.round(safety.averageDurationMinutes / 6) / 10).toFixed(1);
    const reading =
      safety.statisticalStability === "stable"
        ? "记录虽然波动小，但这是稳定地不足，不能据此归为深睡稳定或健康充足。"
        : "当前先把总时长作为首要线索，再继续观察类型。";
    return `${opening}近 ${nights} 晚平均睡眠 ${hours} 小时，健康充足性仍然不足。${reading}`;
  }
  // The nights are long enough by now, so when `agrees` is false the self-rated type either is
  // missing or really differs.
  const reading = agrees
    ? `近 ${nights} 晚的客观数据也指向「${inferred}」：你的身体和感受在同一条叙事里，这不是坏事——说明你很了解自己的节律。`
    : !sleepType
      ? `近 ${nights} 晚的数据更像「${inferred}」。`
      : `不过近 ${nights} 晚的数据更像「${inferred}」，和自评的「${sleepType}」有一点出入。很多人会在压力大的一两周里「感觉像 A 型、睡起来像 B 型」，这不代表你填错了，只是身体在临时换剧本。`;
  return `${opening}${reading}${style ? `你希望我${style}——我会按这个方式陪你看报告、给建议。` : ""}`;
}

function dataRows({ persona, stats, inferred, agrees, isToldOnly }: Comparison): string[][] {
  if (isToldOnly) return [["数据推断", "没有设备测到的夜晚，暂以问卷为准"]];
  if (!stats.records.length) return [["数据推断", "睡眠记录不足，暂以问卷为准"]];
  // Nights that are too short confirm no type, and don't speak against it either.
  const isOpen = persona.sleepType === inferred;
  return [
    ["数据推断类型", inferred],
    ["近均分", averageText(stats.records, "score") ?? "—"],
    ["近均时长", averageText(stats.records, "duration") ?? "—"],
    ["近均深睡", averageText(stats.records, "deepRatio") ?? "—"],
    ...(persona.sleepType ? [["与自评一致", agrees ? "是" : isOpen ? "观察中" : `否（数据更像${inferred}）`]] : []),
  ];
}

/**
 * Short nights are reported before any type is named, as in the longer analysis, so that the
 * summary can't contradict it.
 */
function summarise({ persona, stats, inferred, safety, agrees }: Comparison): string {
  const nights = stats.records.length;
  const { sleepType } = persona;
  const fromAnswers = sleepType ? `问卷里你是「${sleepType}」` : "";
  if (!nights) return `${fromAnswers && `${fromAnswers}。`}近一周还没有测到完整的夜晚，暂时以问卷为准。`;
  if (safety.healthAdequacy !== "adequate") {
    return `近 ${nights} 晚平均时长不足，画像先标记为观察中，不把波动小解读为睡眠良好。`;
  }
  // `agrees` implies a self-rated type, because it was found equal to the inferred one; the first
  // sentence can name it without a check.
  return agrees
    ? `你是「${sleepType}」，近一周数据也这么说。`
    : `${fromAnswers && `${fromAnswers}，但`}近一周数据更像「${inferred}」。`;
}

export function buildPersonaAnalysisSections(persona: PersonaForAi, days = 7) {
  // The window is counted in calendar days, so older nights are not pulled in to fill up the week.
  const week = buildSleepPeriodStats(days, { calendarWindow: true });
  const records = week.records.filter(speaksOfType);
  const stats = { ...week, records };
  const inferred = inferSleepTypeFromRecords(records);
  const safety = buildSleepSafetyContextFromRecords(records);
  // The same type on too little sleep is not agreement. The table then says 观察中 rather than 是.
  const agrees = persona.sleepType === inferred && safety.healthAdequacy === "adequate";
  const isToldOnly = week.records.length > 0 && !records.length;
  const comparison: Comparison = { persona, stats, inferred, safety, agrees, isToldOnly };
  const { concern, mood, style, tone } = labelsOf(persona);
  // Conditions that fail leave false or undefined in the list, which the filter at the end
  // removes. An average score of 0 brings no advice.
  const advice = [
    persona.mainConcern && ADVICE[persona.mainConcern],
    records.length > 1 &&
      (inferred === "碎片化型" || inferred === "浅睡易醒型") &&
      "近一周深睡或觉醒波动明显，可试试助眠音律或呼吸练习。",
    stats.avgScore > 0 &&
      stats.avgScore < 75 &&
      records.length >= 3 &&
      "均分偏低时，可以问我「今晚帮我安排」或「有什么助眠好物」。",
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
  // Drops the questions without an answer, and narrows the type so that the table gets strings
  // only.
  const answers = [
    ["睡眠自评", persona.sleepType],
    ["主要困扰", concern],
    ["睡前状态", mood],
    ["期待陪伴", style],
    ["性格偏好", tone],
  ].filter((row): row is [string, string] => row[1] !== undefined);
  const sections: ReportSection[] = [
    heading("你的睡眠画像（问卷）"),
    { type: "table", columns: ["维度", "你的选择"], rows: answers },
    heading("近一周数据对照"),
    { type: "table", columns: ["项目", "结果"], rows: dataRows(comparison) },
    ...(records.length ? nights : []),
    heading("Velmo分析"),
    { type: "paragraph", text: analyse(comparison) },
    heading("针对你的建议"),
    { type: "bullets", items: advice },
  ];
  // Returns the narrowed `stats`, so whoever goes on to build the facts counts the same nights as
  // the sections do.
  return { sections, inferredType: inferred, stats, templateSummary: summarise(comparison) };
}

/**
 * One fact per line, unanswered ones left out. The allowed types are listed at the end for the
 * model to keep to. Only undefined is filtered, so each conditional line must yield undefined, not
 * false, when it doesn't apply.
 */
export function buildPersonaFactsBlock(persona: PersonaForAi, inferred: string, stats: SleepPeriodStats): string {
  const { concern, mood, style } = labelsOf(persona);
  const nights = stats.records.length;
  return [
    buildSleepSafetyContextFromRecords(stats.records).factsDisclosure,
    `昵称: ${persona.nickname || "未填"}`,
    persona.sleepType && `自评类型: ${persona.sleepType}`,
    `数据推断: ${inferred}`,
    concern && `困扰: ${concern}`,
    mood && `睡前: ${mood}`,
    style && `陪伴偏好: ${style}`,
    nights
      ? `近${nights}晚均分${averageText(stats.records, "score") ?? "未测得"}, 深睡${averageText(stats.records, "deepRatio")}`
      : "无足够睡眠记录",
    `可选类型: ${SLEEP_TYPE_OPTIONS.join("、")}`,
  ]
    .filter((line) => line !== undefined)
    .join("\n");
}

/** What is said of the answers stands in Velmo's later prompts too: it knows only those that the AI may use. */
async function loadAnswers(): Promise<PersonaForAi | null> {
  // Completeness is checked on the full persona, before it is cut down to what the AI may use;
  // afterwards a withheld answer could look like a missing one. Null stands for both no persona
  // and an unfinished questionnaire.
  const persona = await loadSleepPersona();
  return persona && hasCompletedQuestionnaire(persona) ? personaForAi(persona) : null;
}

export const personaAnalyzeTool: AgentTool = {
  id: "persona.analyze",
  request: {
    finds: said(
      "睡眠类型|睡眠画像|睡眠人格|睡眠分型|哪种睡眠|我是什么型",
      "什么 … 睡眠 … 型",
      "我是 … 哪 … 型",
      "问卷 … 结果",
    ),
    plainly: whole(
      "(?:分析|查看|看看|看一下|解读)(?:一下)?(?:我的)?(?:睡眠画像|睡眠类型|睡眠人格|问卷结果)\\s*[吗呢]?",
      "我的睡眠(?:画像|类型|人格)(?:是什么)?\\s*[吗呢]?",
      "我是(?:什么|哪种|哪一种)睡眠(?:人格)?(?:类型|型)\\s*[吗呢]?",
    ),
  },
  wording: "rewritten",
  explain: {
    heading: "Velmo分析",
    // Calculates the sections anew just for the inferred type and the stats. Null means that there
    // are no answers to explain.
    async facts() {
      const persona = await loadAnswers();
      if (!persona) return null;
      const { inferredType, stats } = buildPersonaAnalysisSections(persona);
      return buildPersonaFactsBlock(persona, inferredType, stats);
    },
  },
  revisit: "睡眠类型解读：",
  async run() {
    const persona = await loadAnswers();
    if (!persona) {
      return problem(
        "还没完成睡眠小问卷，我先没法准确判断你的睡眠类型。",
        "尚未完成 3 分钟睡眠问卷",
        "到「设置 → Velmo与记忆 → Velmo对我的了解」点最上面的卡片，填完再来问我",
        ["昨晚怎么样", "睡眠报告"],
      );
    }
    const { sections, stats, templateSummary } = buildPersonaAnalysisSections(persona);
    // The source mentions local records only if at least one night had both length and deep sleep.
    return {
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
