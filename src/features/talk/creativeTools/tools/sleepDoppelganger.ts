/*
 * Sends the user's sleeping double on an errand and returns its report. The choice goes to the
 * generator together with the stock report looked up for it.
 */
import { generateDoppelgangerTask } from "@/features/mind/ai/creativeTexts";
import { textFor } from "../textFor";
import type { CreativeTool } from "../toolTypes";

/**
 * The keys are those of the form's options, because the choice is used for the lookup; a new
 * option needs its report here too.
 */
export const doppelgangerOutputs = {
  read: `👥 分身报告

昨晚，另一个你去了一座只在半夜开门的图书馆。分身挑了本没有书名的书，读到第三页就笑了，因为里面写的全是你小时候的夏天。临走时，管理员没有收借书卡。

书里夹着一张便条：「慢慢读，不用还。」

📖 这本书，现在放在你心里靠窗的那个位置。`,
  write: `👥 分身报告

昨晚，另一个你坐在月亮下面写信。第一封写给很久没联系的朋友，只写了「我很好，你呢」；第二封写给明天的你，写得很长，又一句一句划掉，最后只剩下一行。

那一行是：「今天也可以慢一点。」

✉️ 信已经投进晨雾里，你醒来的时候，就算收到了。`,
  explore: `👥 分身报告

昨晚，另一个你提着灯，走进了潜意识最里面的房间。那里没有怪物，只有许多没关好的抽屉。分身把吵闹的那只轻轻推上，给装着旧照片的那只留了一条缝。

抽屉上贴着便条：「都还在，没有弄丢。」

🔑 钥匙放回你的口袋里了，想看的时候再打开。`,
  create: `👥 分身报告

昨晚，另一个你在梦里开了一间小工作室。半截雨声、一点旧月光，加上你白天没说完的那句话，拼出了一个新点子。灯亮了一整夜，谁也没有来催。

桌上留着便条：「醒来先写下第一个词就好。」

💡 点子还是温的，先放在枕边就好，不必马上变成什么。`,
} as const;

export const sleepDoppelganger: CreativeTool = {
  id: "sleep_doppelganger",
  name: "睡眠分身",
  shortName: "分身",
  desc: "睡着后的另一个你在忙",
  triggers: ["睡眠分身", "分身", "另一个我", "睡觉分身", "分身术"],
  guides: [
    "👥 今晚派另一个你去做什么？读书 / 写信 / 探索潜意识 / 创作灵感",
    "你只管睡，另一个你会替你忙，明早来交报告。",
  ],
  tier: "fun",
  glyph: "Sparkles",
  form: {
    submit: "派出分身",
    options: [
      { key: "read", label: "读书" },
      { key: "write", label: "写信" },
      { key: "explore", label: "探索潜意识" },
      { key: "create", label: "创作灵感" },
    ],
  },
  // A missing choice counts as "read" for both the task and the stock report. The generator's
  // promise is returned as it is.
  run: ({ choice = "read" }) => generateDoppelgangerTask(choice, textFor(choice, doppelgangerOutputs)),
};
