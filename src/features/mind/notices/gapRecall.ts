/*
 * Calls a user back when the diary has stood still for two days or more. A check first drops out
 * for plan mode, sleep time or quiet, then loads the nights, measures the gap from the last
 * archived one and compares it with the stored record. That record, kept per account, names the
 * first missing night and the day of telling, which also answers whether a recall came today.
 */
import { singleFlight } from "@/core/async";
import { willKeepQuiet } from "@/core/quiet";
import { asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { civilDaysBetween, localClock, rollCivilDays } from "@/core/time";
import { owesLastNight } from "@/features/nights/deviceCore/nights/morningSync";
import { getDeviceForRole } from "@/features/nights/devices/userDevices";
import { getLastNight, getLastNightDate } from "@/features/nights/sleep/lastNight";
import { watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import { getSleepNightsSync, loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { NightDate } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { kv } from "@/platform/kv";
import { notifyGapRecall } from "./onceNotices";
import { isSleepTime } from "./times";

const LEAST_GAP_DAYS = 2;

interface Recall {
  /** The first night that is missing. */
  since: NightDate;
  /** The day on which the user was told. */
  on: string;
}
const NONE: Recall = { since: "", on: "" };

const told = createStoredState<Recall>({
  key: "@velmo_report_gap_notified",
  storage: kv,
  follows: "account",
  empty: () => NONE,
  decode(stored) {
    const { since, on } = asRecord(stored) ?? {};
    return { since: asText(since) ?? "", on: asText(on) ?? "" };
  },
});

/**
 * A night counts if it has watched minutes or a check-in; findLast gives the newest only while the
 * nights are kept in order of date.
 */
const lastArchived = (): NightDate | undefined =>
  getSleepNightsSync().findLast((night) => watchedMinutes(night) > 0 || night.checkInAt)?.nightDate;

export const hasCheckedInToday = (): boolean => Boolean(getLastNight()?.checkInAt);

export function getGapDaysSinceLastArchive(): number {
  const last = lastArchived();
  // An empty archive gives 0, so a new user is not called back, and a night dated ahead is held at
  // 0 too.
  return last ? Math.max(0, civilDaysBetween(last, getLastNightDate())) : 0;
}

/** Whoever wears a ring opens the app to have his nights: they come in a moment. */
async function isNightComing(): Promise<boolean> {
  const device = await getDeviceForRole("primary_sleep");
  return device !== null && owesLastNight(device);
}

/** Calls the user back to his diary, once for each gap. */
export const checkGapRecallNotification = singleFlight(async (): Promise<void> => {
  if (planBlocksNow("gapRecallTwoDays") || isSleepTime() || (await willKeepQuiet())) return;
  await loadSleepNights();
  const gapDays = getGapDaysSinceLastArchive();
  const last = lastArchived();
  if (!last || gapDays < LEAST_GAP_DAYS || hasCheckedInToday() || (await isNightComing())) return;
  // With the 6th as last archived night this is the 7th, and it stays so however long the gap
  // grows; a new archived night moves it.
  const since = rollCivilDays(last, 1);
  if ((await told.load()).since === since) return;
  const id = await notifyGapRecall(gapDays);
  // The gap is noted even when no notice was sent, so it is not tried again; `on` then stays empty
  // and wasRecalledToday answers false.
  await told.change(() => ({ since, on: id ? localClock().date : "" }));
});

/** Whether the user was called back to his diary today already. */
export const wasRecalledToday = async (): Promise<boolean> => (await told.load()).on === localClock().date;

export async function clearGapRecallNotificationState(): Promise<void> {
  await told.change(() => NONE);
}
