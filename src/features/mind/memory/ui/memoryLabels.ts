/*
 * Turns the kinds, sources and creation times of memories into the Chinese words a reader sees;
 * both tables are typed by the full union, so a new member without a label fails type checking.
 */
import { localClock, twoDigits } from "@/core/time";
import type { MemoryKind, MemorySource } from "../types";

export const KIND_LABELS: Record<MemoryKind, string> = {
  fact: "事实",
  episode: "经历",
  preference: "偏好",
  commitment: "承诺",
  note: "便签",
  pattern: "规律",
  relationship: "关系",
};

export const SOURCE_LABELS: Record<MemorySource, string> = {
  chat: "对话",
  user: "你告诉我的",
  dream: "梦境",
  sleep: "睡眠",
  questionnaire: "问卷",
  note: "便签",
  system: "自动总结",
};

/** "今天 07:05" or "3/7 09:05" by the phone's clock; nothing for a time that can't be read. */
export function formatMemoryTime(createdAt: string): string {
  const moment = new Date(createdAt);
  if (Number.isNaN(moment.getTime())) return "";
  const time = `${twoDigits(moment.getHours())}:${twoDigits(moment.getMinutes())}`;
  const isToday = localClock(moment.getTime()).date === localClock().date;
  // getMonth counts from 0, so March gives 2 and is shown as 3.
  return `${isToday ? "今天" : `${moment.getMonth() + 1}/${moment.getDate()}`} ${time}`;
}
