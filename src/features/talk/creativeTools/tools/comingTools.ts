import { whole } from "@/features/talk/agent/requests/phrases";
import type { ToolWords } from "../toolTypes";

/**
 * Nothing offers these yet, and chips that ask for them stay hidden. The feature that brings a tool takes its entry
 * along from here and adds what the tool does.
 */
// TODO(dreams)
export const COMING_CREATIVE_TOOLS: readonly ToolWords[] = [
  {
    id: "dream_recorder",
    before: "meditation",
    name: "Velmo记梦",
    shortName: "记梦",
    desc: "写下梦境，生成插画，可发朋友圈",
    placeholder: "描述你昨晚的梦...",
    triggers: ["记梦", "记录梦境", "梦境记录", "记录梦", "我做了个梦", "我梦到", "我梦见", "昨晚的梦"],
    plainly: whole("记梦|记录梦境|记个梦|打开(?:velmo)?记梦(?:面板)?|生成插画"),
    guides: ["🌙 昨晚梦见什么了？想起一个画面，就写一个画面。", "醒来只剩一点点也没关系，剩多少写多少。"],
    tier: "core",
  },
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
  {
    id: "dream_series",
    before: "dream_painter",
    name: "梦境连续剧",
    shortName: "梦连续剧",
    desc: "AI读取你最近的梦境记录，串成连续故事",
    triggers: ["梦境连续剧", "串梦", "梦境故事", "梦的故事", "我的梦境", "回顾梦境"],
    guides: ["📖 我把你最近的梦摊开，看看它们怎么连成一个故事。", "梦和梦之间常常藏着一条线，我们一起找找。"],
    tier: "creative",
  },
  {
    id: "dream_archive",
    name: "梦境档案馆",
    shortName: "梦档案",
    desc: "一年后回放你的每个梦",
    triggers: ["梦境档案馆", "档案", "梦境回顾", "翻看梦境", "梦的历史"],
    guides: ["📚 档案馆的灯亮了，想翻到哪一个晚上？", "你记下的梦都收在这里，翻到哪儿算哪儿。"],
    tier: "creative",
  },
];
