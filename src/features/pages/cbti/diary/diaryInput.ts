/*
 * Translates between the diary as asked and the diary as stored, without state or side effects.
 * formOf opens a form from a saved entry, withPrefill lays device guesses over it, and openFields
 * tells what still blocks a save. diaryInputOf then turns the answers into minutes with a note of
 * their origin, and timelineMessage checks that result. Buckets stand for durations in the form,
 * minutes in the entry. Null means unanswered throughout, while 0, false and "none" are answers.
 */
import type { CbtiDiaryEntry, CbtiDiaryInput, CbtiNightPrefill } from "@/features/mind/cbti/types";
import {
  type AwakeBucket,
  BUCKET_ORDER,
  bucketToMinutes,
  diaryTimelineError,
  differsByMoreThanOneBucket,
  minutesToBucket,
} from "@/features/user/planMode/diaryRules";

/** What the diary asks of one night. */
export interface DiaryForm {
  bedTime: string | null;
  wakeTime: string | null;
  sol: AwakeBucket | null;
  waso: AwakeBucket | null;
  ema: AwakeBucket | null;
  leaveCount: number | null;
  sleepiness: number | null;
  special: string | null;
  preLights: AwakeBucket | null;
  nap: AwakeBucket | null;
  caffeine: boolean | null;
  alcohol: boolean | null;
}
export type DiaryField = keyof DiaryForm;

/**
 * Tests the type so that 0 minutes becomes a bucket instead of counting as missing.
 */
const toBucket = (minutes: number | null | undefined) =>
  typeof minutes === "number" ? minutesToBucket(minutes) : null;
/**
 * Null passes through. "none" is a non-empty string, so it is converted, to 0.
 */
const toMinutes = (bucket: AwakeBucket | null) => bucket && bucketToMinutes(bucket);

/**
 * Device buckets arrive as plain text; one that isn't in BUCKET_ORDER is treated as no guess.
 */
const readBucket = (text: string | null | undefined): AwakeBucket | null =>
  BUCKET_ORDER.find((bucket) => bucket === text) ?? null;

/** A night without an entry begins with the times of the one before it. */
export function formOf(entry: CbtiDiaryEntry | null, earlier: CbtiDiaryEntry | null): DiaryForm {
  // Only the two clock times fall back on the earlier night. Copying its other answers would make
  // questions look answered that nobody was asked. An entry without times of its own, as a device
  // night may save, falls back too.
  return {
    bedTime: entry?.bedTime ?? earlier?.bedTime ?? null,
    wakeTime: entry?.wakeTime ?? earlier?.wakeTime ?? null,
    sol: toBucket(entry?.solMin),
    waso: toBucket(entry?.wasoMin),
    ema: toBucket(entry?.emaMin),
    leaveCount: entry?.leaveCount ?? null,
    sleepiness: entry?.sleepiness ?? null,
    special: entry?.special ?? null,
    preLights: toBucket(entry?.preLightsMin),
    nap: toBucket(entry?.napMin),
    caffeine: entry?.caffeine ?? null,
    alcohol: entry?.alcohol ?? null,
  };
}

/** The device's guesses, but for what the user has touched. */
export function withPrefill(form: DiaryForm, prefill: CbtiNightPrefill, touched: readonly DiaryField[]): DiaryForm {
  const { bedTime, wakeTime, leaveCount } = prefill;
  // The keys must be DiaryForm field names, since they are matched with `touched` and spread into
  // the form. `solBucket` is left out, so the user always answers `sol` himself.
  const guesses = { bedTime, wakeTime, waso: readBucket(prefill.wasoBucket), leaveCount };
  // A null guess is skipped, or it would wipe out a time carried over from the night before.
  const taken = Object.entries(guesses).filter(
    ([field, guess]) => guess !== null && !touched.includes(field as DiaryField),
  );
  return { ...form, ...Object.fromEntries(taken) };
}

/**
 * The key order is the order in which openFields reports and nameOpenFields lists them.
 */
const REQUIRED = {
  bedTime: "上床",
  wakeTime: "起床",
  sol: "入睡",
  waso: "夜醒",
  ema: "早醒",
  sleepiness: "困倦",
} as const satisfies Partial<Record<DiaryField, string>>;

/** What must still be answered before the night can be saved. Of a device's night, only how the user feels. */
export function openFields(form: DiaryForm, isDeviceNight: boolean): (keyof typeof REQUIRED)[] {
  // A special circumstance replaces the sleepiness answer: with "sick" and no score, nothing is
  // open.
  if (isDeviceNight) return form.sleepiness === null && !form.special ? ["sleepiness"] : [];
  return (Object.keys(REQUIRED) as (keyof typeof REQUIRED)[]).filter((field) => form[field] === null);
}

/**
 * For example, `sol` and `waso` give "入睡、夜醒".
 */
export const nameOpenFields = (fields: readonly (keyof typeof REQUIRED)[]): string =>
  fields.map((field) => REQUIRED[field]).join("、");

export function isFarFrom(chosen: AwakeBucket | null, guess: string | null | undefined): boolean {
  const seen = readBucket(guess);
  // The comparison runs on minutes: 10 for "lt15" against "30_60" is far, 20 for "15_30" is not.
  // Both buckets are set once the left side holds, so the zeros only satisfy the types.
  return Boolean(chosen && seen) && differsByMoreThanOneBucket(toMinutes(chosen) ?? 0, toMinutes(seen) ?? 0);
}

/** How the night went, and where each answer came from. */
function timesOf(entry: CbtiDiaryEntry): Partial<CbtiDiaryInput> {
  // Picked one by one because an entry also carries fields such as `nightDate` that are no part of
  // the input. Origin and estimates travel with the times they describe.
  const { bedTime, wakeTime, preLightsMin, solMin, wasoMin, emaMin, inputMode, deviceTier, deviceEstimates } = entry;
  return { bedTime, wakeTime, preLightsMin, solMin, wasoMin, emaMin, inputMode, deviceTier, deviceEstimates };
}

/**
 * Names every bed and waking field but not `leaveCount`, so that one is still taken from the form
 * on a device night.
 */
const NO_TIMES = { bedTime: null, wakeTime: null, sol: null, waso: null, ema: null, preLights: null };

/** `written`: what the diary holds of a night that a device has measured since. Its times stay. */
export function diaryInputOf(
  answers: DiaryForm,
  prefill: CbtiNightPrefill | null,
  isDeviceNight: boolean,
  written: CbtiDiaryEntry | null = null,
): CbtiDiaryInput {
  // Times may sit in the form from the night before; clearing them keeps a device night from
  // saving them as the user's own.
  const form = isDeviceNight ? { ...answers, ...NO_TIMES } : answers;
  const { bedTime, wakeTime, leaveCount, sleepiness, caffeine, alcohol, special } = form;
  const input: CbtiDiaryInput = {
    bedTime,
    wakeTime,
    preLightsMin: toMinutes(form.preLights),
    solMin: toMinutes(form.sol),
    wasoMin: toMinutes(form.waso),
    emaMin: toMinutes(form.ema),
    leaveCount,
    sleepiness,
    napMin: toMinutes(form.nap),
    caffeine,
    alcohol,
    special,
    inputMode: {},
    deviceTier: null,
    deviceEstimates: null,
  };
  // Feelings come from the form, times from `written`. Without an entry the times stay null and
  // `inputMode` stays empty.
  if (isDeviceNight) return { ...input, ...(written && timesOf(written)) };
  // Compares values, not touches: choosing just what the device guessed still counts as "device".
  // Null never does.
  const isGuess = (value: string | null, guess: string | null | undefined) => value !== null && value === guess;
  input.inputMode = {
    bedTime: isGuess(bedTime, prefill?.bedTime) ? "device" : "exact",
    wakeTime: isGuess(wakeTime, prefill?.wakeTime) ? "device" : "exact",
    sol: "bucket",
    waso: isGuess(form.waso, prefill?.wasoBucket) ? "device" : "bucket",
    ema: "bucket",
  };
  if (prefill) {
    // The review list and the availability flag are dropped; what remains is stored as the
    // estimates the user saw.
    const { tier, available: _, soundPromptsToReview: __, ...estimates } = prefill;
    input.deviceTier = tier;
    input.deviceEstimates = estimates;
  }
  return input;
}

export function timelineMessage(nightDate: string, input: CbtiDiaryInput): string | null {
  // Takes the finished input, so the waking times are checked as the minutes that will be saved.
  // Any error other than "invalid_bed_window" gets the message about waking time.
  const error = diaryTimelineError({ ...input, nightDate });
  if (!error) return null;
  return error === "invalid_bed_window"
    ? "请核对上床和起床时间，卧床时间应为 1 至 18 小时。"
    : "清醒总时长不能超过卧床时间，请核对各项时长。";
}
