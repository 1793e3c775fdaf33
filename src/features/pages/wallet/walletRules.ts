/*
 * Holds the wallet's fixed tables and the pure functions that read them. A task goes from its
 * status to an action and from there to a button label, while achievements, products and records
 * are looked up by id, category or type. Those three come as plain text, so their lookups have a
 * fallback for what the tables do not list.
 */
import { isOffered, type TaskUIState } from "@/features/play/tasks";
import type { DailyTask } from "@/features/user/energy/types";

/** What the wallet lists, in this order. */
export const WALLET_TASK_IDS = [
  "morning_report_checkin",
  "sound_listen",
  "meditation",
  "dream_record",
  "ring_sync",
  "early_sleep",
] as const;

/**
 * The order comes from WALLET_TASK_IDS, not from the input: meditation before sound_listen comes
 * out the other way round, if both are offered. An id without a task gives an empty list, which
 * flatMap drops; of tasks with the same id the first is taken, and tasks with other ids are left
 * out.
 */
export const listWalletTasks = (tasks: readonly DailyTask[]): DailyTask[] =>
  WALLET_TASK_IDS.filter(isOffered).flatMap((id) => tasks.find((task) => task.id === id) ?? []);

export type WalletAction = "claim" | "continue" | "done" | "go";

/**
 * Whatever is not claimable, in progress or done becomes go, a missing status included.
 */
export function walletActionFromStatus(status: TaskUIState["status"] | undefined): WalletAction {
  if (status === "claimable") return "claim";
  if (status === "in_progress") return "continue";
  return status === "done" ? "done" : "go";
}

const LABELS: Readonly<Record<WalletAction, string>> = {
  claim: "领取",
  continue: "继续",
  done: "已完成",
  go: "去完成",
};
export const walletActionLabel = (action: WalletAction): string => LABELS[action];

/**
 * Matched by the start of the id, and the first hit wins: streak_7 gets the moon, while
 * early_bird_30 matches nothing and gets sparkles. A longer start must stand before a shorter one
 * that it begins with.
 */
const ACHIEVEMENT_ICONS: [start: string, icon: string][] = [
  ["standin", "dream_standin"],
  ["streak", "moon"],
  ["early_bird_7", "sun"],
  ["deep_master", "deepsleep"],
  ["dream_traveler", "dream_recorder"],
  ["social_star", "like"],
  ["generous", "follow"],
  ["philanthropist", "follow"],
  ["companion", "comment"],
];
export const walletAchievementIcon = (id: string): string =>
  ACHIEVEMENT_ICONS.find(([start]) => id.startsWith(start))?.[1] ?? "sparkles";

export const WALLET_QUICK_ICONS = { tasks: "list", shop: "shop", gift: "follow", rank: "trophy" } as const;

const PRODUCT_ICONS: Readonly<Record<string, string>> = {
  sleep: "moon",
  wellness: "meditation",
  beauty: "like",
  energy: "sparkles",
};
export const walletProductIcon = (category = ""): string => PRODUCT_ICONS[category] ?? "shop";

interface EntryLook {
  icon: string;
  label: string;
  isGain: boolean;
}

/**
 * Only gains carry the third value; where it is left out, the entry counts as a loss.
 */
const ENTRIES: Readonly<Record<string, [icon: string, label: string, isGain?: true]>> = {
  earn: ["sparkles", "获取", true],
  receive: ["follow", "接收", true],
  spend: ["shop", "消费"],
  purchase: ["shop", "购买"],
  withdraw: ["shop", "提现"],
  gift: ["heart", "赠送"],
  donate: ["heart", "捐赠"],
};

/** How an entry of the records looks; the server may know more kinds than the phone. */
export function walletEntryLook(type: string): EntryLook {
  // An unlisted type shows its own text as the label: refund gives the note icon, the label refund
  // and isGain false, so its row has a minus.
  const [icon, label, isGain = false] = ENTRIES[type] ?? ["note", type];
  return { icon, label, isGain };
}
