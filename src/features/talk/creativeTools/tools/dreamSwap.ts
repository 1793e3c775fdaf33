/*
 * Offers an exchange of dreams with a simulated friend; the run takes no input and answers with
 * the first stored text.
 */
import type { CreativeTool } from "../toolTypes";

export const dreamSwapOutputs = [
  `🔄 梦境交换成功！

模拟好友「半糖月亮」寄来一场梦：她坐上一辆没有终点站的公交车，乘客都是小时候丢掉的玩具。每到一站就有一个下车，回头朝她挥挥手。

附言：「坐到最后，司机把方向盘送给了我。这场梦借你，今晚换你开。」`,
] as const;

export const dreamSwap: CreativeTool = {
  id: "dream_swap",
  name: "梦境交换",
  shortName: "梦交换",
  desc: "和AI模拟好友互送梦境",
  triggers: ["梦境交换", "互换梦境", "交换梦境", "互送梦"],
  guides: ["🔄 拿一个梦，换一个陌生的梦回来，好吗？", "模拟好友刚寄来一场梦，要不要拆开看看？"],
  tier: "fun",
  glyph: "Sparkles",
  // A function, so the form is imported when it is called.
  form: () => import("./DreamSwapForm"),
  run: async () => ({ text: dreamSwapOutputs[0] }),
};
