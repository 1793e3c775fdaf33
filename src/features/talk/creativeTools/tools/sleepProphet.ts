/*
 * Foretells the coming days from recent nights. The run takes scores and durations out of the
 * sleep state, drops the unmeasured ones, and gives the last seven of each to the generator with
 * the choice and its stock text.
 */
import { generateSleepProphet } from "@/features/mind/ai/creativeTexts";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { textFor } from "../textFor";
import type { CreativeTool } from "../toolTypes";

const NIGHTS = 7;

export const sleepProphetOutputs = {
  health: `🔮 健康预测

• 作息稳住的那几天，白天的精神多半也会跟着稳
• 换季时喉咙容易干，睡前记得在床边放杯水
• 肩颈可能先喊累，久坐以后记得站起来走走

未来几天像多云转晴，不用急着赶路，照顾好今晚这一晚就行。`,
  mood: `🔮 情绪预测

• 这几天的心情像潮水，有退的时候，也会自己涨回来
• 傍晚最容易觉得闷，出门走一小段会好些
• 有一句想说的话，可能会在周末找到合适的人

接下来几天风不大，适合把心事拿出来晒一晒，晒完再收。`,
  dream: `🔮 梦境预判

• 最近的梦里，可能会出现一扇门，或一条走过的路
• 白天没来得及想的事，也许会换个样子来找你
• 清晨的梦最清楚，醒来先别动，留住最后一幕

今晚的梦大概率有风，记不住也没关系，它会换个故事再来。`,
  energy: `🔮 精力周期预测

• 上午的你最清醒，把要动脑的事放在前面
• 午后会有一小段低谷，站起来晒晒太阳就能过去
• 傍晚可能又精神起来，别急着把它全用完

这几天的精力像月亮，有圆也有缺，缺的那天，就少做一件事。`,
} as const;

export const sleepProphet: CreativeTool = {
  id: "sleep_prophet",
  name: "睡眠预言家",
  shortName: "睡眠预言",
  desc: "AI读梦预测你的健康趋势",
  triggers: ["睡眠预言", "预言家", "预测健康", "读梦预测", "睡眠预测"],
  guides: [
    "🔮 想先看哪一面？身体健康 / 情绪走向 / 梦境预判 / 精力周期",
    "我不算命，只是像看天色一样，猜猜接下来几天。",
  ],
  tier: "fun",
  glyph: "Sparkles",
  form: {
    submit: "开始预测",
    options: [
      { key: "health", label: "健康" },
      { key: "mood", label: "情绪" },
      { key: "dream", label: "梦境" },
      { key: "energy", label: "精力" },
    ],
  },
  run({ choice = "health" }) {
    const { recentRecords, recentNights } = buildConsumptionSleepState();
    // A night that nothing measured has neither: 0 would be told as a bad one.
    const isMeasured = (value: number) => value > 0;
    // The filter runs before the cut to seven, so unmeasured nights take no place: 80, 0, 75
    // leaves 80 and 75.
    const scores = recentRecords.map(({ score }) => score).filter(isMeasured);
    // A missing duration becomes 0 and falls to the same filter.
    const minutes = recentNights.map(({ durationMinutes = 0 }) => durationMinutes).filter(isMeasured);
    // The two lists are filtered apart, so equal positions need not mean the same night. Either
    // may be shorter than seven, or empty.
    return generateSleepProphet(
      choice,
      scores.slice(-NIGHTS),
      textFor(choice, sleepProphetOutputs),
      minutes.slice(-NIGHTS),
    );
  },
};
