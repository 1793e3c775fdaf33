/*
 * Judges the nights of a plan: whether a night has a record, where that came from, and whether it
 * counts. For a date, judgeNight asks sourcesOn for the proved devices; without one it uses the
 * diary entry, otherwise the first recordedNight it finds. Either way a core results, which
 * nightMetrics tests and the inner judge turns into a reason and a state. nightsOfDays repeats
 * this over plan days, and inPlanTime redates the cores so that the rules see a calendar without
 * pauses.
 */
import { MINUTE_MS, rollCivilDays, shanghaiClock, twoDigits } from "@/core/time";
import type { CbtiDeviceRef, CbtiDiaryEntry, CbtiNightFact } from "@/features/mind/cbti/types";
import { type CbtiDiaryCore, nightMetrics } from "@/features/user/planMode/diaryRules";
import { serverNow } from "../clock";
import { epochsOf } from "../iot/night";
import type { Store } from "../store";
import { bedOf, isProved } from "./devices";
import { dateOfPlanDay, diaryNight, isPausedNight, type Programme, planDayOn, todayOf } from "./programme";

/** What the plan makes of one night. */
export interface JudgedNight extends CbtiNightFact {
  core: CbtiDiaryCore | null;
  /** Recorded, whether or not it counts. */
  isIn: boolean;
}

const hmOf = (at: number) => {
  const { hour, minute } = shanghaiClock(at);
  return [hour, minute].map(twoDigits).join(":");
};

/** A whole night as a bed or a radar recorded it; null when it has none, or not yet. */
export function recordedNight(store: Store, device: CbtiDeviceRef, nightDate: string) {
  const bed = bedOf(store, device);
  const epochs = epochsOf(nightDate, serverNow(store));
  // With no limit of time epochsOf gives the whole night, so equal lengths mean that no epoch is
  // still to come. Until then the answer is null, and no half of a night is measured.
  const isOver = epochs.length === epochsOf(nightDate, Number.POSITIVE_INFINITY).length;
  if (!(bed ? bed.sleeps : device.kind === "radar") || !isOver) return null;
  const start = Date.parse(epochs[0]?.epochStart ?? "");
  const first = epochs.findIndex(({ stage }) => stage !== "wake");
  const last = epochs.findLastIndex(({ stage }) => stage !== "wake");
  // An epoch is half a minute. Of 960 epochs with the first sleep at index 30, the last at 949 and
  // 900 asleep, solMin is 15, tstMin 450 and wasoMin (950 - 30 - 900) / 2 = 10. The 5 minutes
  // awake at the end show in tibMin only.
  const asleep = epochs.filter(({ stage }) => stage !== "wake").length;
  return {
    bedTime: hmOf(start),
    wakeTime: hmOf(start + (epochs.length * MINUTE_MS) / 2),
    tibMin: epochs.length / 2,
    tstMin: asleep / 2,
    solMin: first / 2,
    wasoMin: (last + 1 - first - asleep) / 2,
  };
}

/** The devices whose nights count, the main one first. Without a proved one the diary counts. */
function sourcesOn(store: Store, { sources }: Programme, nightDate: string): CbtiDeviceRef[] {
  // findLast needs the entries in ascending order of from. A night before the first entry has no
  // devices.
  const devices = sources.findLast(({ from }) => from <= nightDate)?.devices ?? [];
  const main = devices.find(({ role }) => role === "primary_sleep") ?? (devices.length === 1 ? devices[0] : undefined);
  // An unproved main device rules out the spare as well, and the night falls to the diary.
  if (!main || !isProved(store, main, "settlementSummary", nightDate)) return [];
  const spare = devices.find((device) => device !== main && device.role === "primary_vitals");
  return spare && isProved(store, spare, "settlementSummary", nightDate) ? [main, spare] : [main];
}

function coreOf(nightDate: string, entry: CbtiDiaryEntry): CbtiDiaryCore {
  const { bedTime, wakeTime, preLightsMin, solMin, wasoMin, emaMin, sleepiness, special } = entry;
  return { nightDate, bedTime, wakeTime, preLightsMin, solMin, wasoMin, emaMin, sleepiness, special };
}

const metricsOf = (core: CbtiDiaryCore): CbtiNightFact["metrics"] => {
  const metrics = nightMetrics(core);
  return metrics && { tibMin: metrics.tibMin, tstMin: metrics.tstMin, solMin: core.solMin, wasoMin: core.wasoMin };
};

export function judgeNight(store: Store, user: string, programme: Programme, nightDate: string): JudgedNight {
  const entry = diaryNight(store, user, programme, nightDate);
  const devices = sourcesOn(store, programme, nightDate);
  // Today and the two dates before it: on 2025-03-10 a night without a record still waits if it is
  // dated 2025-03-08 or later.
  const isRecent = nightDate >= rollCivilDays(todayOf(store), -2);
  const judge = (
    { mode, source, core }: Pick<JudgedNight, "mode" | "source" | "core">,
    missing: string,
    invalid: string,
  ): JudgedNight => {
    const metrics = core && metricsOf(core);
    const failing = core ? (metrics ? null : invalid) : missing;
    // A pause outranks a special night, and that outranks a missing or invalid record. So a paused
    // night without a record is excluded, not waiting.
    const reason = isPausedNight(programme, nightDate) ? "paused" : entry?.special ? "special_night" : failing;
    const state = reason === null ? "included" : reason === missing && isRecent ? "waiting" : "excluded";
    return { nightDate, mode, source, core, metrics, reason, state, isIn: core !== null };
  };

  const [main] = devices;
  if (!main) {
    const core = entry ? coreOf(nightDate, entry) : null;
    return judge({ mode: "diary", source: null, core }, "missing_diary", "invalid_diary");
  }
  const found = devices.map((device) => ({ device, night: recordedNight(store, device, nightDate) }));
  // The main device stands first in found, so the spare is used only when the main one has no
  // night.
  const { device, night } = found.find((item) => item.night) ?? { device: main, night: null };
  const source = { kind: device.kind, role: device === main ? "primary_sleep" : "primary_vitals" } as const;
  // These two come from the diary even when a device measured the night.
  const { sleepiness = null, special = null } = entry ?? {};
  const core = night && {
    ...{ nightDate, sleepiness, special, emaMin: null },
    ...{ bedTime: night.bedTime, wakeTime: night.wakeTime, solMin: night.solMin, wasoMin: night.wasoMin },
    deviceMetrics: { tibMin: night.tibMin, tstMin: night.tstMin },
  };
  return judge({ mode: "device", source, core }, "awaiting_sync", "invalid_metrics");
}

/** The nights of some days of the plan, as the calendar has them. */
export const nightsOfDays = (store: Store, user: string, programme: Programme, from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, index) =>
    judgeNight(store, user, programme, dateOfPlanDay(programme, from + index)),
  );

/** The rules count seven nights back by the calendar: a pause between them must not count. */
export const inPlanTime = (programme: Programme, nights: readonly JudgedNight[]): CbtiDiaryCore[] =>
  nights.flatMap(({ core, nightDate, reason }) =>
    core && reason !== "paused" ? [{ ...core, nightDate: planDate(programme, planDayOn(programme, nightDate)) }] : [],
  );

/**
 * Unlike dateOfPlanDay it ignores pauses: in a plan from 2025-03-01 day 8 is 2025-03-08, even if a
 * pause of three days put that night on 2025-03-11.
 */
export const planDate = ({ plan }: Programme, day: number): string => rollCivilDays(plan.startDate, day - 1);
