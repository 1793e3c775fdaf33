import { rollCivilDays } from "@/core/time";
import { MANUAL_NOTE, type ManualSleepRecord, manualNightDate } from "./ingest/nights";
import { getNightDateFromDate, isPlausibleNightDate } from "./nightDate";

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

const EMPTY = { score: "", hours: "", deep: "", heartRate: "", latency: "", awakenings: "", note: "" };

export function openEntryForm(): EntryForm {
  const [, month, day] = rollCivilDays(getNightDateFromDate(), -1).split("-").map(Number);
  return { date: `${month}月${day}日`, ...EMPTY };
}

/** Ready for another night, with the date kept. */
export const clearEntryForm = ({ date }: EntryForm): EntryForm => ({ date, ...EMPTY });

export const isEntryReady = ({ score, hours, deep }: EntryForm): boolean =>
  [score, hours, deep].every((text) => text !== "");

const within = (value: number, least: number, most: number) => value >= least && value <= most;
const optional = (text: string) => {
  const number = Number(text);
  return text.trim() && Number.isFinite(number) && number >= 0 ? number : undefined;
};

/** The record to keep, or nothing when the form holds something that no night can be. */
export function readEntryForm(form: EntryForm): ManualSleepRecord | undefined {
  const date = form.date
    .replace(/[年月]/g, "-")
    .replace("日", "")
    .trim();
  const [score, duration, deep] = [form.score, form.hours, form.deep].map(Number) as [number, number, number];
  const isBelievable = within(score, 0, 100) && duration > 0 && duration <= 24 && within(deep, 0, 100);
  if (!isBelievable || !isPlausibleNightDate(manualNightDate(date))) return undefined;
  const note = form.note.trim();
  return {
    date,
    score,
    duration,
    deepRatio: deep / 100,
    remRatio: 0.22,
    heartRate: optional(form.heartRate),
    latency: optional(form.latency),
    awakenings: optional(form.awakenings),
    note: `${MANUAL_NOTE}${note && ` · ${note}`}`,
  };
}
