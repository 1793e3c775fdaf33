import { whole } from "@/features/talk/agent/requests/phrases";
import type { ToolWords } from "../toolTypes";

/**
 * Nothing offers these yet, and chips that ask for them stay hidden. The feature that brings a tool takes its entry
 * along from here and adds what the tool does.
 */
// TODO(dreams)
export const COMING_CREATIVE_TOOLS: readonly ToolWords[] = [
  {
    id: "dream_interpret",
    before: "meditation",
    name: "梦境解译",
    shortName: "解梦",
    desc: "三层拆读 · 个人意象星图 · 可派遣Velmo验证",
    placeholder: "描述你想解读的梦...",
    triggers: ["解梦", "梦境解译", "这个梦什么意思", "梦的含义", "梦境解读", "做梦"],
    plainly: whole("解梦|梦境解读|解(?:读|一下).{0,8}的?(?:梦境|梦)"),
    guides: ["🔮 把那个梦讲给我听，我们一层一层拆。", "先不问吉凶，说说梦里最难忘的那个画面。"],
    tier: "core",
  },
  {
    id: "dream_standin",
    before: "meditation",
    name: "梦境替身",
    shortName: "梦境替身",
    desc: "Velmo替你入梦，明早听她说 · 插画 · 连续剧",
    triggers: ["梦境替身", "替身", "替我做", "替身做梦"],
    plainly: whole("(?:派遣|启动)梦境替身|替我看后面"),
    guides: ["🌫️ 今晚你只管睡，梦我替你去做。", "明早我把路上看到的，写成一封信带给你。"],
    tier: "core",
  },
];
