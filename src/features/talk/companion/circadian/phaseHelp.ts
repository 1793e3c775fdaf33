/*
 * Holds the wording that explains Velmo's day: one table of phases for help, and one of short
 * messages from which getPhaseChangeToast picks when the phase changes.
 */
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";

export interface PhaseHelp {
  phase: CircadianPhase;
  /**
   * Display text only; nothing here computes with it. The seven ranges join without a gap from
   * 05:00 round to 05:00, so moving one border means editing two rows.
   */
  timeRange: string;
  name: string;
  canChat: boolean;
  summary: string;
}

/** Velmo's day, told to its user. */
export const CIRCADIAN_HELP_PHASES: readonly PhaseHelp[] = [
  {
    phase: "dreaming",
    timeRange: "05:00–07:00",
    name: "梦醒",
    canChat: true,
    summary: "刚睡醒，适合记梦、听昨夜来信",
  },
  {
    phase: "off_duty",
    timeRange: "07:00–12:00",
    name: "休班",
    canChat: false,
    summary: "补觉中，只能留便签",
  },
  {
    phase: "light_sleep",
    timeRange: "12:00–17:00",
    name: "浅眠",
    canChat: false,
    summary: "打盹，只能留便签",
  },
  {
    phase: "rising",
    timeRange: "17:00–19:00",
    name: "苏醒",
    canChat: true,
    summary: "逐渐上线，寒暄 + 准备今晚",
  },
  {
    phase: "active",
    timeRange: "19:00–23:00",
    name: "活力全开",
    canChat: true,
    summary: "最活跃，记梦 / 解梦 / 替身",
  },
  {
    phase: "guarding",
    timeRange: "23:00–02:00",
    name: "守护",
    canChat: true,
    summary: "陪睡时段，故事 / 冥想 / 仪式",
  },
  {
    phase: "standing_watch",
    timeRange: "02:00–05:00",
    name: "站岗",
    canChat: true,
    summary: "深夜守夜，轻聊 + 助眠工具",
  },
];

const TOASTS: Record<string, string> = {
  off_duty: "Velmo去补觉了，留言她醒来看～",
  light_sleep: "Velmo打盹中，留言她醒来看～",
  dreaming: "梦醒时分，适合记梦和拆信～",
  rising: "Velmo逐渐苏醒，准备今晚～",
  active: "Velmo上线了，今晚聊什么？",
  guarding: "进入守护时段，陪你慢慢入睡～",
  standing_watch: "深夜站岗中，轻聊助眠～",
};

/**
 * Going from "rising" to "active" gives the message for "active". An unchanged phase gives null,
 * and so does a next phase without an entry.
 */
export const getPhaseChangeToast = (previous: string, next: string): string | null =>
  previous === next ? null : (TOASTS[next] ?? null);
