/*
 * Turns a described dream into a picture in words. The run hands the text, the chosen style and
 * one randomly picked stock picture to the generator, then adds a notice if the result is marked
 * as a fallback.
 */
import { pickOne } from "@/core/random";
import { generateDreamPainterPrompt } from "@/features/mind/ai/creativeTexts";
import type { CreativeTool } from "../toolTypes";

export const dreamPainterOutputs = [
  `🎨 睡梦画境

画布是很深的蓝，颜料厚得能摸到起伏。一条小船停在画面中间，船上没有人，只有一盏灯。灯光一笔一笔落进水里，碎成暖黄色的鳞片，远处的山只留下一个影子。

这幅油画叫《替你亮着》。`,
  `🎨 睡梦画境

水彩还没有干。淡青色的雾从纸边漫过来，漫过屋顶，也漫过晾在院子里的白床单。一只猫蹲在墙头，只画了轮廓，剩下的都留给了空白，像一句说到一半就睡着的话。

这幅水彩叫《雾里的下午》。`,
] as const;

const FROM_STOCK = "AI 未接通，你的梦还没画上。这幅是我先前存着的。";

export const dreamPainter: CreativeTool = {
  id: "dream_painter",
  name: "睡梦画境",
  shortName: "梦画师",
  desc: "用文字描绘你梦中的画面，让梦境变成一幅画",
  placeholder: "描述你梦中的画面或想要的意境...",
  triggers: ["画梦", "画境", "睡梦画境", "描绘梦境", "画一下我的梦"],
  guides: [
    "🎨 从「我梦见」讲一个画面，颜色和光线都算数。",
    "想要哪种画风？油画 / 水彩 / 科幻 / 奇幻，选一个最像那场梦的。",
  ],
  tier: "creative",
  glyph: "Palette",
  reading: "dream",
  form: {
    submit: "描绘梦境",
    asksText: true,
    options: [
      { key: "oil", label: "油画" },
      { key: "watercolor", label: "水彩" },
      { key: "scifi", label: "科幻" },
      { key: "fantasy", label: "奇幻" },
    ],
  },
  async run({ text = "", choice = "oil" }) {
    // A stock picture goes along on each run, so nothing has to be fetched afterwards when the
    // generator falls back. A run without a choice paints in "oil".
    const painted = await generateDreamPainterPrompt(text, choice, pickOne(dreamPainterOutputs));
    // Such a picture shows nothing of the user's dream.
    return { text: painted.isFallback ? `${painted.text}\n\n${FROM_STOCK}` : painted.text };
  },
};
