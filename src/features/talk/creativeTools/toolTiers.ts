import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import { creativeTools } from "./creativeTools";

/** What can be opened: every place that offers a tool asks here. */
// TODO(dreams): dream_recorder, dream_interpret, dream_standin, bedtime_story, dream_series, dream_archive
export const AVAILABLE_TOOLS: readonly string[] = [
  "meditation",
  "dream_painter",
  "role_play",
  "sleep_rpg",
  "dream_swap",
  "sleep_prophet",
  "bedtime_ritual",
  "dream_musicbox",
  "sleep_doppelganger",
  "reverse_alarm",
];

export const isToolAvailable = (toolId: string): boolean => AVAILABLE_TOOLS.includes(toolId);

export const CORE_TOOL_IDS = ["dream_recorder", "dream_interpret", "dream_standin", "bedtime_story", "meditation"];
export const SLEEP_TOOL_IDS = ["bedtime_ritual", "reverse_alarm"];
export const CREATIVE_TOOL_IDS = ["dream_series", "dream_painter", "role_play", "dream_archive"];
/** Offered by the sleep lab, not by the companion's own sheet. */
export const FUN_TOOL_IDS = ["sleep_rpg", "dream_swap", "sleep_prophet", "dream_musicbox", "sleep_doppelganger"];
export const RADIAL_TOOL_IDS = [...CORE_TOOL_IDS, "dream_painter"];
export const BETA_TOOL_IDS: ReadonlySet<string> = new Set(FUN_TOOL_IDS);

export interface ToolTierSection {
  key: string;
  title: string;
  ids: readonly string[];
}

export const TOOL_TIER_SECTIONS: readonly ToolTierSection[] = [
  { key: "core", title: "今晚主线", ids: CORE_TOOL_IDS },
  { key: "sleep", title: "入睡陪伴", ids: SLEEP_TOOL_IDS },
  { key: "creative", title: "创意玩法", ids: CREATIVE_TOOL_IDS },
];

const NIGHT = ["bedtime_story", "meditation", "bedtime_ritual", "reverse_alarm", "dream_standin"];
const WAKING = ["dream_recorder", "dream_interpret", "dream_standin", "dream_series", "bedtime_story"];
const PHASE_TOOLS: Partial<Record<CircadianPhase, readonly string[]>> = {
  guarding: NIGHT,
  standing_watch: NIGHT,
  dreaming: WAKING,
  rising: WAKING,
};

/** What suits Velmo's hour. */
export const getDefaultQuickToolIds = (phase: CircadianPhase): string[] =>
  (PHASE_TOOLS[phase] ?? CORE_TOOL_IDS).filter(isToolAvailable);

const QUICK_LABELS: Readonly<Record<string, string>> = {
  dream_recorder: "记梦",
  dream_interpret: "解梦",
  dream_standin: "梦境替身",
  dream_series: "梦连续剧",
  bedtime_story: "还没睡着",
  meditation: "冥想",
  bedtime_ritual: "入睡仪式",
  reverse_alarm: "反向闹钟",
  dream_painter: "梦画师",
  dream_archive: "梦档案",
  role_play: "角色扮演",
  sleep_rpg: "睡眠RPG",
  sleep_prophet: "睡眠预言",
  dream_musicbox: "梦八音盒",
  dream_swap: "梦交换",
  sleep_doppelganger: "分身",
};

export const getQuickToolLabel = (toolId: string): string =>
  QUICK_LABELS[toolId] ?? creativeTools[toolId]?.name ?? toolId;

const PHASE_LABELS: Readonly<Record<string, string>> = { ...QUICK_LABELS, bedtime_story: "Velmo还没睡着" };

export const getPhaseQuickTools = (phase: CircadianPhase): { id: string; label: string }[] =>
  getDefaultQuickToolIds(phase).map((id) => ({ id, label: PHASE_LABELS[id] ?? id }));
