/*
 * Turns the ring's workout lists into display rows and sends it the start and end commands. Calls
 * to the ring go through `read`, so even the detail requests mapped together in `askEach` pass
 * through its queue. `loadWorkouts` hands out its rows in stages, so a list can be shown while the
 * slower details are still being fetched. Missing values are replaced by a dash, a zero or a
 * default label instead of leaving a row out.
 */
import { localClock, twoDigits } from "@/core/time";
import type {
  CrpDailyWorkoutDetail,
  CrpWorkoutDetail,
  CrpWorkoutRecord,
  CrpWorkoutType,
} from "@/platform/crpModule.types";
import { read } from "./ringLink";

/** So many workouts of each list are asked for in detail. */
const MOST_ASKED = 5;
/**
 * Smaller than `MOST_ASKED`, because sessions without steps and calories are dropped after they
 * were asked for.
 */
const MOST_DAILY_ROWS = 3;
const ALWAYS_OFFERED: readonly CrpWorkoutType[] = [1, 2];
const NAMES: Readonly<Record<CrpWorkoutType, string>> = { 1: "步行", 2: "跑步" };

export const workoutTypeLabel = (type: CrpWorkoutType | undefined): string =>
  type === undefined ? "未知" : (NAMES[type] ?? `运动 ${type}`);

export interface WorkoutRow {
  key: string;
  title: string;
  caption: string;
}

/**
 * An absent, zero or negative time gives "--". `Number` strips leading zeros from month and day,
 * while hour and minute keep two digits: "03-05" at 7:04 becomes "3/5 07:04".
 */
function startText(at: number | undefined): string {
  if (!at || at < 0) return "--";
  const { date, hour, minute } = localClock(at);
  const [, month, day] = date.split("-").map(Number);
  return `${month}/${day} ${twoDigits(hour)}:${twoDigits(minute)}`;
}

/**
 * 125 seconds give "2分5秒"; zero or an absent duration gives "--".
 */
const durationText = (seconds = 0) =>
  seconds > 0 ? `${Math.floor(seconds / 60)}分${Math.floor(seconds % 60)}秒` : "--";

/** One workout in the list; until its details are known it shows only when it began. */
function recordRow(record: CrpWorkoutRecord, detail: CrpWorkoutDetail | undefined, index: number): WorkoutRow {
  const { validTimeSec, distance = 0, calories = 0 } = detail ?? {};
  const start = startText(record.startTimeMs ?? detail?.startTimeMs);
  return {
    key: `record ${index}`,
    title: workoutTypeLabel(record.type ?? detail?.type),
    caption: detail ? [start, durationText(validTimeSec), `${distance}m`, `${calories}kcal`].join(" · ") : start,
  };
}

/**
 * Empty sessions are filtered out before the cut, so they don't use up one of the three places.
 */
function dailyRows(details: readonly CrpDailyWorkoutDetail[]): WorkoutRow[] {
  return details
    .map(({ type, startDateMs, steps = 0, calories = 0 }, index) => ({
      key: `daily ${index}`,
      title: `日常 ${workoutTypeLabel(type)}`,
      caption: `${startText(startDateMs)} · ${steps} 步 · ${calories} kcal`,
      isEmpty: !(steps > 0 || calories > 0),
    }))
    .filter(({ isEmpty }) => !isEmpty)
    .slice(0, MOST_DAILY_ROWS);
}

/** The first two types that the ring knows. */
export async function loadWorkoutTypes(): Promise<readonly CrpWorkoutType[]> {
  const { types = [] } = (await read((ring) => ring.fetchSupportedWorkoutTypes?.())) ?? {};
  // Both a missing answer and an empty list lead to the fallback, so there is always something to
  // offer.
  return types.length ? types.slice(0, 2) : ALWAYS_OFFERED;
}

/**
 * Passes on the position, not the item: the ring is asked for details by index, so the list must
 * keep the order in which the ring told it.
 */
const askEach = <T>(list: readonly unknown[], ask: (index: number) => Promise<T | undefined>) =>
  Promise.all(list.slice(0, MOST_ASKED).map((_, index) => ask(index)));

/** The newest records, told again once their details are known. */
export async function loadWorkouts(onRows: (rows: WorkoutRow[]) => void): Promise<void> {
  const [history, daily] = await Promise.all([
    read((ring) => ring.fetchWorkoutHistory?.()),
    read((ring) => ring.fetchDailyWorkouts?.()),
  ]);
  const records = (history?.records ?? []).slice(0, MOST_ASKED);
  // `details[index]` belongs to `records[index]`, as both are cut to the same first five; an empty
  // array leaves each record without details.
  const rowsWith = (details: readonly (CrpWorkoutDetail | undefined)[], days: WorkoutRow[]) => [
    ...records.map((record, index) => recordRow(record, details[index], index)),
    ...days,
  ];
  // First of three calls, each replacing the whole list: bare records, then the daily rows added,
  // then the records with their details.
  onRows(rowsWith([], []));
  const days = await askEach(daily?.sessions ?? [], (index) => read((ring) => ring.fetchDailyWorkoutDetail?.(index)));
  const dayRows = dailyRows(days.flatMap((day) => day ?? []));
  onRows(rowsWith([], dayRows));
  onRows(rowsWith(await askEach(records, (index) => read((ring) => ring.fetchWorkoutDetail?.(index))), dayRows));
}

export async function startWorkout(type: CrpWorkoutType): Promise<void> {
  await read((ring) => ring.startWorkout?.(type));
}

export async function endWorkout(): Promise<void> {
  await read((ring) => ring.setWorkoutState?.("end"));
}
