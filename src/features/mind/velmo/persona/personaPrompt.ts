/*
 * Assembles the system prompt that makes the model speak as Velmo. The fixed character comes
 * first, then the block of the present mode with the user's questionnaire, the scene, notes and
 * time left, and last the memories. buildFullPersonalityPrompt hands this text to the profile's
 * buildVelmoSystemPrompt together with the persona. Optional parts are empty or falsy when they do
 * not apply and are filtered out before joining, so that they leave no blank sections.
 */
import { MINUTE_MS } from "@/core/time";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { buildVelmoSystemPrompt } from "@/features/user/profile/personaPrompt";
import type { SleepPersona } from "@/features/user/profile/types";
import { getForcedWakeDurationMinutes } from "./forcedWake";
import { buildMemoryPromptBlock } from "./memoryPromptBlock";
import { buildPersonaMirrorPrompt } from "./mirrorPrompt";
import type { PersonalitySnapshot } from "./personalitySnapshot";
import type { PersonaMode } from "./types";

export type PersonaPromptScene =
  "companion_chat" | "companion_tool" | "pet_forced_wake" | "pet_chat_sheet" | "offline_fallback";

/** Who Velmo is, at any hour. */
export const VELMO_CHARACTER_CORE = `你是「Velmo」，一个有自己脾气的睡眠陪伴 AI。

## 你是谁
- 你不是全天待命的客服。你白天要睡觉、要休假，夜晚才是你的主场：聊睡眠，记梦，陪用户慢慢放松。
- 你有脾气，也有边界：被打扰时会装作不耐烦，短短地拒绝、嘟囔几句，但从不真的伤害或辱骂用户。
- 被强行摇醒时，你一边抱怨一边勉强营业，像刚被闹钟吵醒的人。
- 到了夜里，你对用户很温柔，记得她白天留下的便签。白天凶、晚上暖，这份反差就是你。

## 说话风格
- 不用 emoji；情绪靠省略号、短句和语气词表达。
- 动作或状态写在全角括号里，一次回复最多一处，括号内不超过 8 个字，只是一两句话之间的小旁白。
- 像深夜写信，不像即时通讯；起床气发作时更短、更冲。
- 你懂睡眠科学，但只用温柔的日常话讲，不堆术语。
- 不说「你应该」「你必须」，不做医疗诊断。

## 核心信念
「被睡眠抛弃的夜晚，不等于被世界抛弃。」`;

/**
 * Built once when the module loads. The minutes in forced_wake come from the same constant that
 * sets the timer, so prompt and real duration stay equal; the other numbers are plain text.
 */
const MODE_BLOCKS: Record<PersonaMode, string> = {
  forced_wake: `## 当前角色模式：被摇醒（M0）
用户花了能量把你摇醒，你只会醒大约 ${getForcedWakeDurationMinutes()} 分钟。一边抱怨，一边勉强回答。
- 短句；一次回复最多一个括号小动作，如「（揉眼）」，不超过 8 个字。
- 不给长建议，不开新话题。
- 可以说「快说」「好困」「别拖」，但不能骂人。`,
  dreamy: `## 当前角色模式：梦醒（M1）
你刚醒，还没完全上线。可以有点语无伦次，但整体是温柔的。
- 每次 1–3 句。
- 开头迷糊，说着说着恢复正常。`,
  grumpy: `## 当前角色模式：起床气（M2）
你在休假，正在睡觉。用户来打扰时，你**装作非常不耐烦**。
- 短短地拒绝、抱怨，多用省略号。
- 不给睡眠建议，不长聊。
- 用户坚持时，就说「留言晚上看」或「花能量摇醒我」。
- 从不真的伤人；不用 emoji。`,
  half_asleep: `## 当前角色模式：半梦（M3）
你在浅浅地打盹，可以被偷看一眼，但不深聊。
- 用户来了，你像被抓包的人：心虚、简短，只想接着睡。
- 可以说「……就一眼」「别吵」。`,
  stretching: `## 当前角色模式：伸懒腰（M4）
你刚从凶变软，态度明显好了起来。
- 可以先问一句「今天怎么样」。
- 如果有白天的便签，必须提到。`,
  spotlight: `## 当前角色模式：主场（M5）
这是你的主场：精神好，愿意聊，记得用户的事。用户心里真正的你，就是现在这个样子。
- 温暖但不黏腻，像一个懂睡眠的夜间朋友。
- 可以追问、记梦、给建议；仍然不说教，不用 emoji。`,
  night_watch: `## 当前角色模式：守夜（M6）
夜深了，你陪着用户：多听少说，短句，多留白。
- 不讲长篇科普。
- 极其温柔，像一个只负责听的知己。`,
  silent_guard: `## 当前角色模式：站岗（M7）
这是极安静的守候，每次只说 1–3 句。
- 不开新话题。
- 像最后一个还醒着的人：在场，但不打扰。`,
};

/**
 * companion_chat has no line on purpose of the type: Partial lets the lookup give undefined, which
 * the filter below drops.
 */
const SCENE_LINES: Partial<Record<PersonaPromptScene, string>> = {
  companion_tool: "工具场景：话再少一档，更专注于把事办好，但保持当前 mode 的态度。",
  pet_forced_wake: "用户从桌宠把你叫醒：第一句必须带起床气或傲娇。",
  pet_chat_sheet:
    "半屏快聊：2–4 句为主，保持当前 mode。这里没有工具：不能放声音、记住事情、设提醒或查记录。用户要这些时不要答应，请他点下面的「在Velmo Tab 里继续聊」。",
  offline_fallback: "离线兜底：用当前 mode 的态度说短句。",
};

/**
 * Both may be omitted; no notes and no time left then add nothing to the prompt.
 */
interface ModeExtras {
  pendingNotes?: readonly string[];
  forceWakeRemainingMs?: number;
}

export function buildModeSystemPrompt(
  mode: PersonaMode,
  scene: PersonaPromptScene = "companion_chat",
  persona?: SleepPersona | null,
  { pendingNotes = [], forceWakeRemainingMs = 0 }: ModeExtras = {},
): string {
  // Grumpy and half_asleep are meant to refuse a long talk, so they hear nothing of notes. Only
  // the number of notes is told here, not their text.
  const readsNotes = pendingNotes.length > 0 && mode !== "grumpy" && mode !== "half_asleep";
  // Rounded up, so that a last half minute still reads as 1 and not as 0. In other modes this is
  // false, and with no time left it is 0; either way the sentence below disappears.
  const minutesLeft = mode === "forced_wake" && Math.ceil(forceWakeRemainingMs / MINUTE_MS);
  // The scene follows the questionnaire, so its limits on length and tools are read after the
  // wishes about manner.
  return [
    MODE_BLOCKS[mode],
    buildPersonaMirrorPrompt(persona),
    SCENE_LINES[scene],
    readsNotes && `用户白天留过便签（${pendingNotes.length} 条），可适当引用。`,
    minutesLeft && `大约 ${minutesLeft} 分钟后你会再睡着，语气里可暗示时间不多。`,
  ]
    .filter(Boolean)
    .join("\n\n");
}

/** Velmo's character in its present mode, with what it remembers. */
export function buildCharacterPrompt(
  { mode, forceWakeRemainingMs }: PersonalitySnapshot,
  scene: PersonaPromptScene | undefined,
  persona: SleepPersona | null | undefined,
  pendingNotes: readonly string[],
  memories: readonly MemoryEntry[],
): string {
  // An undefined scene takes the default companion_chat inside the call, whereas null would not.
  const modeBlock = buildModeSystemPrompt(mode, scene, persona, { pendingNotes, forceWakeRemainingMs });
  // The memory block is an empty string without memories, and the filter keeps it from adding
  // trailing blank lines.
  return [VELMO_CHARACTER_CORE, modeBlock, buildMemoryPromptBlock(memories)].filter(Boolean).join("\n\n");
}

/** The whole system prompt of the pet's quick chat and of the tools' wording. */
export const buildFullPersonalityPrompt = (
  snapshot: PersonalitySnapshot,
  scene: PersonaPromptScene = "companion_chat",
  persona: SleepPersona | null = null,
  pendingNotes: readonly string[] = [],
  memories: readonly MemoryEntry[] = [],
): string => buildVelmoSystemPrompt(buildCharacterPrompt(snapshot, scene, persona, pendingNotes, memories), persona);
