import { twoDigits } from "@/core/time";
import { recordAfterSleepHistoryClear } from "./historyBoundary";
import { MANUAL_NOTE, type ManualSleepRecord, manualNightDate } from "./ingest/nights";
import { getLastNightDate, LEAST_NIGHT_MINUTES } from "./lastNight";
import { formatNightDateLabel, isPlausibleNightDate } from "./nightDate";
import { isNightMeasured } from "./nightMeasured";
import { getStoredNight } from "./nightStore";
import { MAX_PLAUSIBLE_SLEEP_MINUTES } from "./sleepMinutes";
import type { NightDate } from "./types";

export interface EntryForm {
  date: string;
  score: string;
  hours: string;
  deep: string;
  heartRate: string;
  latency: string;
  awakenings: string;
  note: string;
}

/** When the user went to sleep and woke, as a clock shows it ("23:30"), and in which night: the last one when absent. */
export interface SleepTimes {
  nightDate?: NightDate;
  bedtime?: string;
  wakeTime?: string;
}

const EMPTY = { score: "", hours: "", deep: "", heartRate: "", latency: "", awakenings: "", note: "" };
const DAY_MINUTES = 24 * 60;

function minuteOfDay(time: string | undefined): number | undefined {
  const [, hour, minute] = /^(\d{1,2}):(\d{2})$/.exec(time ?? "") ?? [];
  return hour && Number(hour) < 24 && Number(minute) < 60 ? Number(hour) * 60 + Number(minute) : undefined;
}

function hoursBetween(bedtime: string | undefined, wakeTime: string | undefined): string {
  const [from, to] = [minuteOfDay(bedtime), minuteOfDay(wakeTime)];
  if (from === undefined || to === undefined) return "";
  const minutes = (to - from + DAY_MINUTES) % DAY_MINUTES;
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return rest ? `${hours}:${twoDigits(rest)}` : String(hours);
}

/** Last night's form, with the hours between the given times; the times themselves stay in the note. */
export const openEntryForm = ({ nightDate = getLastNightDate(), bedtime, wakeTime }: SleepTimes = {}): EntryForm => ({
  ...EMPTY,
  date: formatNightDateLabel(nightDate),
  hours: hoursBetween(bedtime, wakeTime),
  note: [bedtime && `${bedtime} 睡`, wakeTime && `${wakeTime} 醒`].filter(Boolean).join("，"),
});

/** What is typed, and how its form was when it was opened. */
export interface EntryDraft {
  opened: EntryForm;
  form: EntryForm;
}

export function newDraft(times?: SleepTimes): EntryDraft {
  const opened = openEntryForm(times);
  return { opened, form: opened };
}

/** What was typed is still there, unless it was of another night or other times are told now. */
export function reopenDraft(draft: EntryDraft, times: SleepTimes): EntryDraft {
  const fresh = newDraft(times);
  return JSON.stringify(fresh.opened) === JSON.stringify(draft.opened) ? draft : fresh;
}

/** What a Chinese keyboard writes in place of digits and points counts the same. */
const plain = (text: string) => text.normalize("NFKC").replace(/\s/g, "").replace(/。/g, ".").toLowerCase();

/** A number, with its unit or without; NaN for anything else. */
function readAmount(text: string, unit: string): number {
  const [, amount] = new RegExp(`^(\\d+(?:\\.\\d+)?)(?:${unit})?$`).exec(plain(text)) ?? [];
  return Number(amount ?? Number.NaN);
}

const HOURS =
  /^(\d+(?:\.\d+)?)(?:(?:个?(?:小时|钟头)|个|h|:)(?:(半)(?:个?(?:小时|钟头))?|([0-5]?\d)(?:分钟?|min|m)?)?)?$/;

/** "7", "7小时", "7个半小时", "7小时30分" or "7:30". */
function readHours(text: string): number {
  const [, hours, half, minutes] = HOURS.exec(plain(text)) ?? [];
  return Number(hours ?? Number.NaN) + (half ? 0.5 : Number(minutes ?? 0) / 60);
}

const MOST_HOURS = MAX_PLAUSIBLE_SLEEP_MINUTES / 60;
const upTo100 = (value: number) => value <= 100;
const isNumber = (value: number) => !Number.isNaN(value);

/** How each number is read, what it may be, and what the user is told of another one. */
const AMOUNTS = {
  score: { read: (text: string) => readAmount(text, "分"), accepts: upTo100, fault: "请填 1 到 100，也可以空着" },
  hours: {
    read: readHours,
    accepts: (value: number) => value > 0 && value <= MOST_HOURS,
    fault: `请填睡了几小时，最多 ${MOST_HOURS} 小时，例如 7.5`,
  },
  deep: { read: (text: string) => readAmount(text, "%"), accepts: upTo100, fault: "请填 0 到 100，也可以空着" },
  heartRate: { read: (text: string) => readAmount(text, "bpm|次"), accepts: isNumber, fault: "请只填数字，例如 58" },
  latency: {
    read: (text: string) => readAmount(text, "分钟?"),
    accepts: isNumber,
    fault: "请填躺下多少分钟后睡着，例如 20",
  },
  awakenings: { read: (text: string) => readAmount(text, "次"), accepts: isNumber, fault: "请只填次数，例如 1" },
} as const;
type AmountField = keyof typeof AMOUNTS;

export type EntryFaults = { [field in AmountField | "date"]?: string };

/** "6月8日", "6月8号" or "2026年6月8日", as records name it. */
function dateOf({ date }: EntryForm): string {
  const text = plain(date)
    .replace(/[年月]/g, "-")
    .replace(/[日号]/, "");
  const [, year, month = "", day = ""] = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text) ?? [];
  return year ? [year, twoDigits(month), twoDigits(day)].join("-") : text;
}

function dateFault(nightDate: NightDate): string | undefined {
  if (!isPlausibleNightDate(nightDate)) return "请填最近四个月里的一天，例如 6月8日";
  return recordAfterSleepHistoryClear(nightDate, Date.now()) ? undefined : "清空记录之前的夜晚不能再补录";
}

/** Whether the night of the form was measured: what is typed in doesn't replace its figures. */
export const isFormMeasured = (form: EntryForm): boolean => isNightMeasured(manualNightDate(dateOf(form)));

/** So much less than the night that was typed in before is rather a nap by day, and would take its place. */
export function replacesNight({ date, duration }: ManualSleepRecord): boolean {
  const known = getStoredNight(manualNightDate(date));
  const isTypedIn = known?.primarySource === "user_self_report" && known.durationMinutes >= LEAST_NIGHT_MINUTES;
  return isTypedIn && duration * 60 < known.durationMinutes / 2;
}

/** The record to keep, or for each field that stands in its way what is wrong. What was left empty was not measured. */
export function readEntryForm(form: EntryForm): { record: ManualSleepRecord } | { faults: EntryFaults } {
  const faults: EntryFaults = {};
  const read = (field: AmountField): number | undefined => {
    if (!form[field].trim() && field !== "hours") return undefined;
    const value = AMOUNTS[field].read(form[field]);
    if (!AMOUNTS[field].accepts(value)) faults[field] = AMOUNTS[field].fault;
    return value;
  };
  const date = dateOf(form);
  const wrongDate = dateFault(manualNightDate(date));
  if (wrongDate) faults.date = wrongDate;
  const [score, deep, duration = 0] = [read("score"), read("deep"), read("hours")];
  const note = form.note.trim();
  const record = {
    date,
    score,
    duration,
    deepRatio: deep === undefined ? undefined : deep / 100,
    remRatio: 0.22,
    heartRate: read("heartRate"),
    latency: read("latency"),
    awakenings: read("awakenings"),
    note: `${MANUAL_NOTE}${note && ` · ${note}`}`,
  };
  return Object.keys(faults).length ? { faults } : { record };
}
