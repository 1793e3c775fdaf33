/*
 * Lets the user choose an adventure and has its outcome told. One sleep score serves both sides:
 * the form shows it as the player's condition, and the run passes it to the generator with the
 * choice and its stock result.
 */
import { generateRPGQuest } from "@/features/mind/ai/creativeTexts";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { textFor } from "../textFor";
import type { CreativeTool } from "../toolTypes";

/**
 * Read once as the module loads. The second status value is a tenth higher, rounded and capped at
 * 100: a score of 80 gives 88, and 95 gives 100 instead of 105.
 */
const HEALTH = defaultProfile.sleepScore;

export const sleepRPGQuests = {
  explore: `⚔️ 冒险结果

你举着萤火虫灯，走进遗忘梦境的废墟。断墙后面有一扇小门，门里是去年夏天的一场雨。你没有惊动它，只踮着脚接了一小瓶带走。

💤 消耗体力：15
📈 经验值：+24
🎁 获得：夏雨一瓶，打开瓶盖，能听见屋檐滴水的声音`,
  battle: `⚔️ 冒险结果

失眠大魔王拦在桥上，问了你一百个「万一」。你没有一个个回答，只是打了个哈欠。哈欠会传染，它也跟着打了一个，靠着桥栏睡着了。

💤 消耗体力：25
📈 经验值：+42
🎁 获得：魔王的眼罩，戴上后「万一」会变小声`,
  gather: `⚔️ 冒险结果

月光退潮以后，深睡碎片留在沙滩上，像一粒粒蓝色的盐。你弯腰捡了半篮，有一只寄居蟹想拿贝壳跟你换，你把最圆的那粒送给了它。

💤 消耗体力：10
📈 经验值：+18
🎁 获得：深睡碎片 ×7，寄居蟹的小小谢意 ×1`,
  heal: `⚔️ 恢复结果

你泡进深睡温泉，水面刚好没过肩膀。一只水豚顶着毛巾游过来，看了看你，把最暖和的位置让了出来。你们谁也没有说话，只有热气升起来，盖住了远处的山。

📈 经验值：+10
🎁 效果：「松了一口气」，持续到你想起床为止`,
} as const;

export const sleepRpg: CreativeTool = {
  id: "sleep_rpg",
  name: "睡眠能量RPG",
  shortName: "睡眠RPG",
  desc: "睡眠质量=游戏体力值，醒来冒险",
  triggers: ["能量RPG", "睡眠RPG", "游戏体力", "睡眠游戏", "冒险"],
  guides: ["⚔️ 今晚去哪儿冒险？探索 / Boss战 / 收集 / 恢复", "昨晚睡得怎么样，决定你今天有多少体力。准备好了吗？"],
  tier: "fun",
  glyph: "Sparkles",
  form: {
    submit: "出发冒险",
    status: { HP: HEALTH, 精力: Math.min(100, Math.round(HEALTH * 1.1)) },
    options: [
      { key: "explore", label: "探索", caption: "探索遗忘梦境废墟" },
      { key: "battle", label: "Boss 战", caption: "挑战失眠大魔王" },
      { key: "gather", label: "收集", caption: "前往能量碎片矿脉" },
      { key: "heal", label: "恢复", caption: "在深睡温泉休整" },
    ],
  },
  // Without a choice the quest is "explore", in the request as well as in the stock text.
  run: ({ choice = "explore" }) => generateRPGQuest(choice, HEALTH, textFor(choice, sleepRPGQuests)),
};
