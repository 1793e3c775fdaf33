import { toSimplified } from "@/core/simplified";
import { EVERYDAY_WORDS } from "./everydayWords";
import type { DreamEntry } from "./types";

interface Motif {
  key: string;
  name: string;
  keywords: readonly string[];
  /** What the motif may have to do with. */
  stress: string;
}

const motif = (key: string, name: string, keywords: string, stress: string): Motif => ({
  key,
  name,
  keywords: keywords.split(" "),
  stress,
});

/** In the order in which they are looked for and listed. */
const MOTIFS: readonly Motif[] = [
  motif(
    "water",
    "水",
    "海 水 湖 河 雨 浪 游泳 淹没 溺水 漂流 浮 沉 池 潮 湿",
    "情绪淹没感，最近是否觉得事情太多、喘不过气？",
  ),
  motif("falling", "坠落", "坠落 掉 摔 悬崖 高空 下降 跌 塌 踩空", "失控焦虑，可能面临无法掌控的局面"),
  motif("chased", "被追赶", "追 逃 跑 躲 藏 追杀 追赶 逃跑 藏身", "回避压力，有什么事情你一直在逃避？"),
  motif("flying", "飞行", "飞 漂浮 升 翅膀 天空 翱翔 腾空", "渴望自由，现实中有束缚感"),
  motif("exam", "考试", "考试 考场 考卷 复习 题 答题 成绩 挂科 毕业", "自我评估焦虑，对自己要求太高"),
  motif("home", "家/童年", "家 房间 门 窗 老房子 童年 小时候 故乡 回家 屋子", "安全感议题，童年记忆或家庭关系在浮现"),
  motif("teeth", "牙齿脱落", "牙齿 掉牙 牙 口腔 松 碎", "表达能力焦虑，有想说的话没说出口"),
  motif("school", "旧校舍", "学校 教室 校园 宿舍 同学 老师 课 同桌 旧校舍", "未完成的心理成长，与过去的自己对话"),
  motif("stranger", "陌生人", "陌生人 不认识 黑影 陌生 影子 暗处", "潜意识中的未知，对改变或未知的不安"),
  motif("death", "死亡", "死 去世 葬礼 棺材 坟墓 鬼 亡灵 离世", "剧烈的转变期，旧的自我在瓦解，新的在萌芽"),
  motif("travel", "旅行/路途", "旅行 路 火车 车站 机场 出发 远方 旅途", "人生方向的探索，在路上寻找答案"),
  motif("animal", "动物", "猫 狗 蛇 鸟 鱼 熊 老虎 蜘蛛 虫 动物", "本能驱力，某种被压抑的原始冲动"),
  motif("ex", "前任", "前任 前男友 前女友 曾经 分手 旧爱", "未完成的情感课题，需要真正的告别"),
  motif("work", "办公", "工作 办公室 开会 老板 同事 加班 离职 任务 项目", "工作压力，角色与自我的冲突"),
];

export const IMAGE_NAMES: Readonly<Record<string, string>> = Object.fromEntries(
  MOTIFS.map(({ key, name }) => [key, name]),
);
export const IMAGE_STRESS: Readonly<Record<string, string>> = Object.fromEntries(
  MOTIFS.map(({ key, stress }) => [key, stress]),
);

type Told = Pick<DreamEntry, "text" | "tags">;

/** What was dreamt; below it a reading that was put into the diary has what Velmo said, and its tags are hers, too. */
export const dreamtIn = (text: string): string => text.split("\n\n【醒来感】")[0] ?? "";

function findMotifs({ text, tags }: Told): string[] {
  const dreamt = dreamtIn(text);
  const told = toSimplified(dreamt === text ? [text, ...tags].join(" ") : dreamt);
  return MOTIFS.filter(({ key, keywords }) => {
    const isIn = (words: string) => keywords.some((keyword) => words.includes(keyword));
    const everyday = EVERYDAY_WORDS[key];
    return isIn(told) && (!everyday || isIn(told.replace(everyday, "…")));
  }).map(({ key }) => key);
}

/** An entry is never altered, only replaced: what was found in it stays true. */
const found = new WeakMap<Told, readonly string[]>();

/** The motifs of a dream, by their keys. */
export function extractDreamImages(dream: Told): readonly string[] {
  const known = found.get(dream) ?? findMotifs(dream);
  found.set(dream, known);
  return known;
}
