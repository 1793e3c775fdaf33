/*
 * Checks the pure functions between the diary form and what is saved: filling in guesses, finding
 * open questions, turning buckets into minutes, and refusing or doubting answers. The cases build
 * on three fixtures, an empty form, a complete one and a device prefill, and vary a field or two
 * of them.
 */
import { expect, it } from "vitest";
import type { CbtiNightPrefill } from "@/features/mind/cbti/types";
import {
  type DiaryForm,
  diaryInputOf,
  formOf,
  isFarFrom,
  openFields,
  timelineMessage,
  withPrefill,
} from "./diaryInput";

const EMPTY = formOf(null, null);
/**
 * Sleepiness is 0 on purpose: it is a real answer, and a truthiness test in openFields would
 * report it as open.
 */
const WHOLE: DiaryForm = {
  ...EMPTY,
  bedTime: "23:15",
  wakeTime: "07:00",
  sol: "lt15",
  waso: "none",
  ema: "15_30",
  sleepiness: 0,
};
/**
 * Agrees with WHOLE on `bedTime` and `waso` but not on `wakeTime` or `sol`, so both outcomes of
 * the origin check occur.
 */
const prefill: CbtiNightPrefill = {
  available: true,
  tier: "mattress",
  bedTime: "23:15",
  wakeTime: "06:40",
  solBucket: "30_60",
  wasoBucket: "none",
  leaveCount: 2,
  coverage: 0.9,
  lowConfidence: false,
  soundPromptsToReview: [],
};

it("takes the device's guesses, but for what the user has touched", () => {
  // `sol` stays null although the prefill has a bucket for it, because that guess is never filled
  // in.
  const form = withPrefill({ ...EMPTY, bedTime: "22:30" }, { ...prefill, leaveCount: null }, ["bedTime"]);
  expect(form).toEqual({ ...EMPTY, bedTime: "22:30", wakeTime: "06:40", waso: "none" });
});

it("knows what is still to be answered", () => {
  expect(openFields(EMPTY, false)).toEqual(["bedTime", "wakeTime", "sol", "waso", "ema", "sleepiness"]);
  expect(openFields(WHOLE, false)).toEqual([]);
  // On a device night either a sleepiness or a special circumstance is enough.
  expect(
    [EMPTY, { ...EMPTY, sleepiness: 0 }, { ...EMPTY, special: "sick" }].map((form) => openFields(form, true)),
  ).toEqual([["sleepiness"], [], []]);
});

it("saves a choice as minutes and says where each answer comes from", () => {
  // The buckets become single numbers: "lt15" is 10, "none" is 0 and "15_30" is 20.
  expect(diaryInputOf(WHOLE, prefill, false)).toMatchObject({
    bedTime: "23:15",
    solMin: 10,
    wasoMin: 0,
    emaMin: 20,
    preLightsMin: null,
    sleepiness: 0,
    inputMode: { bedTime: "device", wakeTime: "exact", sol: "bucket", waso: "device", ema: "bucket" },
    deviceTier: "mattress",
    deviceEstimates: { bedTime: "23:15", solBucket: "30_60", leaveCount: 2, coverage: 0.9, lowConfidence: false },
  });
  expect(diaryInputOf(WHOLE, null, true)).toMatchObject({ bedTime: null, solMin: null, sleepiness: 0, inputMode: {} });
});

it("keeps the times of a night that a device has measured since", () => {
  const written = { ...diaryInputOf(WHOLE, null, false), nightDate: "2026-03-01", clientUpdatedAt: "", editCount: 0 };
  // The form is rebuilt from the entry, but the times in the result come from `written`, with
  // their `inputMode`.
  const felt = diaryInputOf({ ...formOf(written, null), sleepiness: 3 }, null, true, written);
  expect(felt).toEqual({ ...diaryInputOf(WHOLE, null, false), sleepiness: 3 });
});

// 23:00 to 00:30 is 90 minutes in bed, which passes the one-hour floor, so there the waking time
// is what fails.
it.each<[Partial<DiaryForm>, RegExp | null]>([
  [{}, null],
  [{ bedTime: "23:00", wakeTime: "23:30" }, /1 至 18 小时/],
  [{ bedTime: "23:00", wakeTime: "23:00" }, /1 至 18 小时/],
  [{ bedTime: "23:00", wakeTime: "00:30", sol: "1_2h", waso: "30_60", ema: "none" }, /清醒总时长/],
])("refuses a night that can't have been (%#)", (over, message) => {
  const told = timelineMessage("2026-03-01", diaryInputOf({ ...WHOLE, ...over }, null, false));
  if (message) expect(told).toMatch(message);
  else expect(told).toBeNull();
});

// From "lt15" to "30_60" is two steps; a missing side raises no doubt.
it("doubts an answer two choices away from what the device saw", () => {
  expect([
    isFarFrom("lt15", "30_60"),
    isFarFrom("15_30", "30_60"),
    isFarFrom(null, "30_60"),
    isFarFrom("lt15", null),
  ]).toEqual([true, false, false, false]);
});
