import { cutText } from "@/core/cutText";
import { mean } from "@/core/mean";
import {
  buildSleepSafetyContext,
  buildSleepSafetyPrompt,
  enforceSleepSafetyText,
} from "@/features/nights/sleepSafety/sleepSafety";
import { buildVelmoSystemPrompt } from "@/features/user/profile/personaPrompt";
import type { SleepPersona } from "@/features/user/profile/types";
import { callAI } from "./callAI";
import { PATIENCE_MS } from "./patience";
import { VELMO_BASE_SYSTEM_PROMPT } from "./prompts/companion";
import * as prompts from "./prompts/creative";
import type { AiChatResult, AiHistoryMessage } from "./types";

/** One reply of the companion's chat. The persona counts only where the caller brings no prompt of its own. */
export function chatWithVelmo(
  message: string,
  history?: readonly AiHistoryMessage[],
  fallback?: string,
  persona: SleepPersona | null = null,
  systemPrompt: string = buildVelmoSystemPrompt(VELMO_BASE_SYSTEM_PROMPT, persona),
  {
    temperature = 0.85,
    maxTokens = 2000,
    timeoutMs,
  }: { temperature?: number; maxTokens?: number; timeoutMs?: number } = {},
): Promise<AiChatResult> {
  // An empty fallback gives way to this line too, so the chat has words to show when no model
  // answers.
  const standIn = fallback || "嗯…我在听。有时候语言不重要，重要的是你在。";
  return callAI(message, { temperature, maxTokens, fallback: standIn, timeoutMs }, systemPrompt, history);
}

/**
 * These tables are plain objects and also inherit names such as "constructor", so labelOf looks
 * for an own key before it reads a label.
 */
type Labels = Readonly<Record<string, string>>;

const THEMES: Labels = {
  star: "星空与宇宙",
  forest: "月光下的森林",
  ocean: "深海与鲸鱼",
  castle: "云上的城堡",
  cloud: "在云端漂浮",
};
const MEDITATIONS: Labels = {
  478: "4-7-8呼吸法引导——吸气4秒，屏息7秒，呼气8秒",
  scan: "身体扫描冥想——从头顶到脚趾逐部位放松",
  visual: "正念观想——想象一个安宁的自然场景",
  nature: "自然白噪音引导——雨声、海浪、林间风声",
};
const PAINTING_STYLES: Labels = {
  oil: "古典油画风格",
  watercolor: "水彩画风格",
  scifi: "赛博朋克科幻风格",
  fantasy: "奇幻插画风格",
};
const ASPECTS: Labels = { health: "身体健康", mood: "情绪状态", dream: "梦境质量", energy: "精力水平" };
const MOODS: Labels = { calm: "平静放松", anxious: "有点焦虑", excited: "兴奋难眠", tired: "累但睡不着" };
const QUESTS: Labels = {
  explore: "探索遗忘梦境废墟",
  battle: "挑战失眠大魔王",
  gather: "收集深睡能量碎片",
  heal: "在深睡温泉休整",
};
const GENRES: Labels = { lullaby: "摇篮曲", ambient: "氛围音乐", piano: "钢琴独奏", symphony: "交响乐" };
const TASKS: Labels = { read: "读书", write: "写信", explore: "探索潜意识", create: "创作灵感" };

/** A key without a label is a wish in the user's own words. */
const labelOf = (labels: Labels, key: string): string => (Object.hasOwn(labels, key) ? (labels[key] ?? key) : key);

/**
 * What differs from one kind of text to the next; write supplies the rest of the call.
 */
interface Piece {
  message: string;
  systemPrompt: string;
  temperature: number;
  maxTokens: number;
  fallback: string;
}

/**
 * Message and prompt are taken out because callAI expects them as separate arguments; what remains
 * are the options. The two shared settings come after the spread, so a piece can't override them.
 */
const write = ({ message, systemPrompt, ...options }: Piece): Promise<AiChatResult> =>
  callAI(message, { ...options, isMaterial: true, timeoutMs: PATIENCE_MS.longText }, systemPrompt);

export interface RecordedDream {
  date: string;
  mood: string;
  text: string;
}

export function generateDreamSeries(dreams: readonly RecordedDream[], fallback?: string): Promise<AiChatResult> {
  // One line for each dream, in the order the caller gives; nothing is sorted here. The same block
  // is sent as the message and built into the system prompt.
  const message = dreams.map(({ date, mood, text }) => `[${date}] ${mood}: ${text}`).join("\n");
  return write({
    message,
    systemPrompt: prompts.dreamSeries(message),
    temperature: 0.9,
    maxTokens: 600,
    fallback: fallback || "你的梦在彼此对话…它们之间有某种看不见的丝线。多记录几晚，故事会更清晰。",
  });
}

export function generateBedtimeStory(theme: string, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(THEMES, theme);
  return write({
    message: label,
    systemPrompt: prompts.bedtimeStory(label),
    temperature: 0.95,
    maxTokens: 500,
    fallback:
      fallback || `夜深了…月亮升起来了。在${label}的世界里，一切都在慢慢安静下来。闭上眼吧，让故事继续在你梦里生长。`,
  });
}

export function generateMeditation(kind: string, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(MEDITATIONS, kind);
  return write({
    message: label,
    systemPrompt: prompts.meditation(label),
    temperature: 0.7,
    maxTokens: 500,
    fallback: fallback || "闭上眼睛…跟随你的呼吸。不需要控制它，只需要感受它。吸气…呼气…就这样。",
  });
}

/** A prompt in English, for a painter. */
export function generateDreamPainterPrompt(dream: string, style: string, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(PAINTING_STYLES, style);
  return write({
    message: dream,
    systemPrompt: prompts.dreamPainter(label),
    temperature: 0.9,
    maxTokens: 150,
    fallback: fallback || `A dreamlike scene of ${cutText(dream, 30)} in ${label}, ethereal lighting, soft glow`,
  });
}

/** A gentle forecast from the last nights; without nights there is nothing to foresee. */
export async function generateSleepProphet(
  aspect: string,
  scores: readonly number[],
  fallback?: string,
  durations: readonly number[] = [],
): Promise<AiChatResult> {
  // Both lists are needed: scores for the average and durations for the safety context. Since
  // durations defaults to an empty list, a call with scores alone ends here too, without reaching
  // the model.
  if (!scores.length || !durations.length) {
    const text = "目前还没有足够的睡眠记录，先同步设备或完成几晚晨间打卡，再来观察趋势。";
    return { text, isFallback: true, latencyMs: 0, usedApi: false };
  }
  const label = labelOf(ASPECTS, aspect);
  // Rounded because the number is quoted in the message: a mean of 75.5 is sent as 76.
  const score = Math.round(mean(scores));
  // The same context shapes the prompt before the call and the check after it, so both judge by
  // the same nights.
  const context = buildSleepSafetyContext(durations.map((durationMinutes) => ({ durationMinutes })));
  const standIn = fallback || `未来的事说不准…但${label}这件事，可以从今晚多留一点睡眠时间开始。`;
  const reply = await write({
    message: `最近平均睡眠评分${score}分，关注${label}`,
    systemPrompt: `${prompts.sleepProphet(label, score)}\n${buildSleepSafetyPrompt(context)}`,
    temperature: 0.8,
    maxTokens: 400,
    fallback: standIn,
  });
  const { text, usedFallback } = enforceSleepSafetyText(reply.text, standIn, context);
  // A text replaced by the check counts as a fallback even if the model answered; latency and
  // usedApi still describe the call itself.
  return { ...reply, text, isFallback: reply.isFallback || usedFallback };
}

export function generateBedtimeRitual(mood: string, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(MOODS, mood);
  return write({
    message: label,
    systemPrompt: prompts.bedtimeRitual(label),
    temperature: 0.8,
    maxTokens: 400,
    fallback: fallback || "第一步，把手机翻过来。第二步，深呼吸三次。第三步，闭上眼睛——我会在这个频率上等你。",
  });
}

/** A scene of the role play; `act` counts from 0. */
export const generateRolePlayScene = (
  role: string,
  identity: string,
  act: number,
  fallback?: string,
): Promise<AiChatResult> =>
  write({
    message: `角色：${role}，第${act + 1}幕`,
    systemPrompt: prompts.rolePlay(role, identity),
    temperature: 0.95,
    maxTokens: 500,
    fallback: fallback || `（${role}轻轻点头）夜深了。来，进入我的故事吧。`,
  });

export function generateRPGQuest(quest: string, hp: number, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(QUESTS, quest);
  return write({
    message: label,
    systemPrompt: prompts.sleepQuest(label, hp),
    temperature: 0.9,
    maxTokens: 400,
    fallback: fallback || `任务「${label}」已开启。闭上眼睛，进入梦的世界吧…`,
  });
}

export function generateMusicboxPrompt(scene: string, genre: string, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(GENRES, genre);
  return write({
    message: scene,
    systemPrompt: prompts.musicBox(label, scene),
    temperature: 0.9,
    maxTokens: 300,
    fallback: fallback || `一首${label}在你耳边轻轻荡开…像月光洒在水面上。`,
  });
}

export function generateDoppelgangerTask(task: string, fallback?: string): Promise<AiChatResult> {
  const label = labelOf(TASKS, task);
  return write({
    message: label,
    systemPrompt: prompts.doppelganger(label),
    temperature: 0.9,
    maxTokens: 400,
    fallback:
      fallback ||
      `你的睡眠分身已经出发了。它会替你${label}，明早你会收到一份报告——也许是一段记忆，也许只是一种感觉。晚安。`,
  });
}
