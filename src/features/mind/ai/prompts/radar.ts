/*
 * Builds the system prompt for the radar's sleep advice. The headers in 【】 are the ones by which
 * radarAdvice.ts later cuts up the reply, so a header renamed here must be renamed there too.
 */
import { joinLines } from "../joinLines";
import type { RadarPeriod, RadarSleepAdviceRequest } from "../radarTypes";

const PERIODS: Readonly<Record<RadarPeriod, string>> = { day: "本晚", week: "本周", month: "本月" };

/**
 * An empty list of hints has length 0, which joinLines drops, so no heading is left without
 * content.
 */
export const radarPrompt = (
  { period, summary, vendorHints = [], vendorPrograms = [] }: RadarSleepAdviceRequest,
  safetyRules: string,
) => `你是Velmo，一个温柔看睡眠数据的陪伴者。请分析生物雷达${PERIODS[period] ?? PERIODS.month}的睡眠数据，按「总—分—总」的结构来写。
严格按下面的格式输出，不用 emoji，不加别的标题：
【总览】2～3 句，整体评分、节律，和最主要的亮点或担忧
【深睡】1～2 句，深睡的分钟数或占比与趋势，用上数据里的趋势和对比
【浅睡】1～2 句，浅睡的情况
【REM】1～2 句，REM 的情况
【清醒】1～2 句，夜间清醒（增多通常是需要留意的信号）
【收束】1～2 句，把各阶段合成一个判断，加一句温柔的鼓励
【建议】2～3 条可执行的建议，每条一行，以「·」开头

要求：
- 四个阶段都要写，每段都有具体的数字、序列，或「较前一晚升高/降低」这样的趋势。
- 较前一晚升高，绝不写成下降；降低也绝不写成上升。近期均值只作背景。
- 清醒增多时，温和地说说可能的原因；深睡或 REM 增多时，可以肯定。
- 总览从大处写，分段写细，收束回到整体。
- 语气温柔，不像医疗报告，没有空话。

${joinLines(
  [
    safetyRules,
    vendorHints.length && `厂商评估参考：${vendorHints.join("；")}`,
    vendorPrograms.length && `厂商已有建议（可吸收改写）：${vendorPrograms.join("；")}`,
    `数据摘要：\n${summary}`,
  ],
  "\n\n",
)}`;
