/*
 * Describes the tool that makes a bedtime ritual from one of four moods. The chosen key goes from
 * the form to `run`, which looks up the app's own text for it and hands both to
 * generateBedtimeRitual.
 */
import { generateBedtimeRitual } from "@/features/mind/ai/creativeTexts";
import { textFor } from "../textFor";
import type { CreativeTool } from "../toolTypes";

/**
 * The keys have to match those of the form's options. "calm" has to stay first, because textFor
 * gives the first text for a choice that it doesn't know.
 */
export const bedtimeRitualOutputs = {
  calm: `🛁 你的专属入睡仪式

🌙 21:00 把灯调成暖黄色，屋里留一盏就够
🌙 21:15 洗个温水澡，让肩膀先松下来
🌙 21:35 换上最软的那件睡衣，喝两口温水
🌙 21:50 听一段雨声，手机放到够不着的地方
🌙 22:05 翻几页不着急读完的书
🌙 22:15 关灯，想一件今天还不错的小事

你已经很平静了，剩下的交给夜晚。`,
  anxious: `🛁 你的专属入睡仪式

🌙 21:00 把担心的事写在纸上，一行一件
🌙 21:15 在旁边写下「明天再处理」，合上本子
🌙 21:30 用温水泡泡脚，只留意水的温度
🌙 21:50 吸气 4 秒，呼气 6 秒，做十轮
🌙 22:10 抱一个枕头，靠着坐一会儿，困了再躺下

今晚不用把问题都解决，先让自己有个地方靠一靠。`,
  excited: `🛁 你的专属入睡仪式

🌙 21:00 把停不下来的点子写下来，它们跑不掉
🌙 21:15 关掉大灯和消息，声音也调小
🌙 21:30 拉伸脖子、后背和小腿，微微发紧就停
🌙 21:50 听一段没有歌词、节奏很慢的音乐
🌙 22:10 从一百往回数，数乱了就随它去

好心情不会因为睡一觉就不见，明早它还在枕头边。`,
  tired: `🛁 你的专属入睡仪式

🌙 21:00 今天到这里为止，没做完的先放着
🌙 21:15 热毛巾敷一敷眼睛和后颈
🌙 21:35 换个舒服的姿势坐着，什么也不用想
🌙 21:55 从额头到脚趾，一处一处松开
🌙 22:15 眼皮发沉了再上床，不沉就再坐一会儿

累了却睡不着，不是你的错。先歇着，歇着也算数。`,
} as const;

export const bedtimeRitual: CreativeTool = {
  id: "bedtime_ritual",
  name: "睡前仪式设计师",
  shortName: "入睡仪式",
  desc: "AI定制专属于你的入睡仪式",
  triggers: ["睡前仪式", "仪式设计", "入睡仪式", "睡前准备", "助眠仪式"],
  guides: [
    "🛁 现在的你更接近哪一种？平静放松 / 有点焦虑 / 兴奋难眠 / 累但睡不着",
    "睡前做几件小事，身体就知道可以收工了。",
  ],
  tier: "sleep",
  glyph: "MoonStar",
  form: {
    submit: "设计我的仪式",
    options: [
      { key: "calm", label: "平静放松" },
      { key: "anxious", label: "有点焦虑" },
      { key: "excited", label: "兴奋难眠" },
      { key: "tired", label: "累但睡不着" },
    ],
  },
  // Without a choice the mood is "calm"; with "anxious", the text about writing down one's worries
  // goes along.
  run: ({ choice = "calm" }) => generateBedtimeRitual(choice, textFor(choice, bedtimeRitualOutputs)),
};
