/*
 * Turns what the pillow reports into the short texts of its panel: times, state, hints and the
 * newest night. The functions draw nothing and keep no state, and those that depend on the present
 * get now as an argument. Missing or unusable values become dashes, null or a fallback text, so
 * that the panel can show the results as they are.
 */
import { asArray } from "@/core/read";
import { clockText, HOUR_MS, localClock, MINUTE_MS, twoDigits } from "@/core/time";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { snoredNights } from "@/features/nights/sleep/ingest/snoredNights";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { PillowHistoryReport } from "./historyReports";
import type { PillowLiveStatus } from "./pillowNative";

/** HH:MM of epoch seconds. */
export function timeText(seconds: unknown): string {
  // Anything but a number becomes NaN, and the next line turns that into dashes, as it does with
  // numbers beyond the range of Date.
  const at = typeof seconds === "number" ? seconds * 1000 : Number.NaN;
  return Number.isNaN(new Date(at).getTime()) ? "--:--" : clockText(at);
}

/** The pillow's own clock: month and day, hours to seconds. */
export function clockLine(seconds: number): string {
  const at = new Date(seconds * 1000);
  // Zero counts as a clock that was not told, not as 1970.
  if (!seconds || Number.isNaN(at.getTime())) return "--:--:--";
  return `${localClock(at.getTime()).date.slice(5).replace("-", "/")} ${clockText(at.getTime())}:${twoDigits(at.getSeconds())}`;
}

export function macTail(mac: string): string {
  // Takes ids with and without colons: F8:34:6D:EE:85:8A gives 85:8A, F8346DEE858A gives E858A.
  // Fewer than five characters are shown as they are.
  const bare = mac.replace(/[^\da-f:]/gi, "");
  return bare.length >= 5 ? bare.slice(-5).toUpperCase() : bare || "--";
}

export interface PillowState {
  linkReady: boolean;
  /**
   * Null while no live status is known; the line then says nothing of whether somebody lies there.
   */
  live: PillowLiveStatus | null;
  /** The app has the pillow vibrate when it hears snoring. */
  intervenes: boolean;
}

export function statusLine({ linkReady, live, intervenes }: PillowState): string {
  if (!linkReady) return "连接中…";
  if (live) return `${live.inBed ? "有人在枕" : "无人"} · ${intervenes ? "App 止鼾中" : "仅监测"}`;
  return intervenes ? "App 控制中" : "已连接 · 仅监测";
}

function ageText(at: number, now: number): string {
  // A moment that seems to lie ahead, as after the clock was set back, counts as now.
  const age = Math.max(0, now - at);
  if (age < MINUTE_MS) return `${Math.floor(age / 1000)} 秒前`;
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)} 分钟前`;
  return `${Math.floor(age / HOUR_MS)} 小时前`;
}

export function triggerHint(state: PillowState, lastAntiSnoreAt: number, now: number): string | null {
  // Comes before the question of the link: the last vibration stays on show while the pillow is
  // away.
  if (lastAntiSnoreAt > 0) return `最近 App 止鼾 · ${ageText(lastAntiSnoreAt, now)}`;
  if (!state.linkReady) return null;
  return state.intervenes
    ? "App 止鼾：高信号持续或预警包触发（约 30 秒冷却）"
    : "App 止鼾已关闭，枕头仍可按设备灵敏度自运行";
}

export interface PillowNight {
  /** "昨夜" for last night alone. */
  name: string;
  snoreTimes: number;
  stopTimes: number;
  moveTimes: number;
  reports: readonly PillowHistoryReport[];
}

function nameOf(nightDate: string, now: number): string {
  const last = getLastNightDate(now);
  if (nightDate === last) return "昨夜";
  // The dates are compared as text, which works because year, month and day stand in that order
  // with fixed widths.
  return nightDate > last ? "今夜" : formatNightDateLabel(nightDate);
}

/** The newest night in the pillow's memory; null while it has told none. */
export function newestNight(extra: LiveSensorSnapshot["extra"], now: number): PillowNight | null {
  if (!asArray(extra?.reports)?.length) return null;
  // Takes the first entry as the newest, and so relies on the order in which snoredNights returns
  // them.
  const [night] = snoredNights({ timestamp: now, extra });
  if (!night) return null;
  const reports = night.reports as unknown as PillowHistoryReport[];
  return { ...night, name: nameOf(night.nightDate, now), reports };
}

/** What went wrong, if it was said for the user. */
export function failureLine(failure: unknown, otherwise: string): string {
  const text = failure instanceof Error ? failure.message : "";
  // A Chinese character is the sign of a text meant for the user: "枕头未连接" is shown,
  // "NOT_CONNECTED" gives way to the fallback.
  return /[\u4e00-\u9fff]/.test(text) ? text : otherwise;
}
