/*
 * Describes the tool that turns a dream into a description of a melody. The form asks for the
 * dream and a style, and `run` passes both on with one of the app's own texts.
 */
import { pickOne } from "@/core/random";
import { generateMusicboxPrompt } from "@/features/mind/ai/creativeTexts";
import type { CreativeTool } from "../toolTypes";

/**
 * Neither text is tied to a style: with "piano" chosen, the lullaby may be the one that goes
 * along.
 */
export const dreamMusicboxOutputs = [
  `🎵 梦境旋律

曲风：摇篮曲
节拍：Lento，约 58 BPM
调式：降 D 大调

音乐盒转得很慢，每个音都像踮着脚走路。左手是海浪，来了又退；右手只有五个音，绕来绕去，总能找到回家的路。

「月亮先睡，你随意。」

🎼 最后一个音没有弹完，留给你的呼吸。`,
  `🎵 梦境旋律

曲风：氛围钢琴
节拍：Adagio，约 64 BPM
调式：A 小调，结尾转入 C 大调

开头像雨停以后的街道，琴声隔很久才落下一滴。中段有一阵低低的弦乐，从背后替你披上外套，等你回头，天已经亮了一点。

「不必赶上谁，慢一拍也在调上。」

🎼 请把音量调到刚好听见，然后忘了它。`,
] as const;

export const dreamMusicbox: CreativeTool = {
  id: "dream_musicbox",
  name: "梦境音乐盒",
  shortName: "梦八音盒",
  desc: "把你的梦境谱成旋律",
  triggers: ["音乐盒", "梦境音乐", "音乐旋律", "梦境旋律"],
  guides: ["🎵 想把梦听成什么曲子？摇篮曲 / 氛围 / 钢琴 / 交响", "从「我梦见」讲一个画面，我把它轻轻哼出来。"],
  tier: "fun",
  glyph: "Sparkles",
  reading: "dream",
  form: {
    submit: "谱写旋律",
    asksText: true,
    options: [
      { key: "lullaby", label: "摇篮曲" },
      { key: "ambient", label: "氛围" },
      { key: "piano", label: "钢琴" },
      { key: "symphony", label: "交响" },
    ],
  },
  // A missing text becomes an empty one and a missing style the lullaby, so the generator gets a
  // string for both.
  run: ({ text = "", choice = "lullaby" }) => generateMusicboxPrompt(text, choice, pickOne(dreamMusicboxOutputs)),
};
