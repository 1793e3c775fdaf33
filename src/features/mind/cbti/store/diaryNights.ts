import { createSerialQueue } from "@/core/async";
import { civilDaysBetween } from "@/core/time";
import { recordAfterSleepHistoryClear } from "@/features/nights/sleep/historyBoundary";
import { ingestDiaryNight } from "@/features/nights/sleep/ingest/nights";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { isNightMeasured } from "@/features/nights/sleep/nightMeasured";
import { getStoredNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { getObservationsForNight, loadObservations } from "@/features/nights/sleep/observationStore";
import { isSleepSeen, sleepOfNight } from "@/features/nights/sleep/sleepSpan";
import { getPerson } from "@/features/user/account/insightScope";
import { nightMetrics } from "@/features/user/planMode/diaryRules";
import type { CbtiDiaryEntry } from "../types";
import { diaryToCore } from "./snapshot";
import { getCbtiStateSync } from "./state";

const queue = createSerialQueue();

/** How somebody lay awake by his diary. Who never got up may have woken all the same: only who never lay awake surely hasn't. */
function wakingOf({ solMin, wasoMin, emaMin, leaveCount }: CbtiDiaryEntry) {
  const awakeMinutes = (wasoMin ?? 0) + (emaMin ?? 0);
  return {
    awakeMinutes,
    awakenings: leaveCount || (awakeMinutes ? undefined : 0),
    latencyMinutes: solMin ?? undefined,
  };
}

/** For so long a ring tells its nights anew, each time with its own times awake. */
const RING_DAYS = 7;

/** Whether a measured night has the diary's times awake, and will keep them: another phone may have read the ring since. */
function hasWaking(entry: CbtiDiaryEntry, isToldHere: boolean): boolean {
  const night = getStoredNight(entry.nightDate);
  const waking = Object.entries(wakingOf(entry)) as [keyof ReturnType<typeof wakingOf>, number | undefined][];
  const isAlike = waking.every(([figure, told]) => told === undefined || told === night?.[figure]);
  return isAlike && (isToldHere || civilDaysBetween(entry.nightDate, getNightDateFromDate()) > RING_DAYS);
}

/** Whether the night is known already, by whomever; what the diary itself told may have been corrected since. */
function isKnown(entry: CbtiDiaryEntry): boolean {
  const { nightDate, clientUpdatedAt } = entry;
  const typed = getObservationsForNight(nightDate).find(({ id }) => id === `manual_sleep:${nightDate}`);
  const isToldHere = typed?.payload.diaryAt === clientUpdatedAt;
  if (isNightMeasured(nightDate)) return hasWaking(entry, isToldHere);
  if (typed?.payload.diaryAt) return isToldHere;
  const night = getStoredNight(nightDate);
  return night !== null && isSleepSeen(sleepOfNight(night));
}

async function keep(entry: CbtiDiaryEntry): Promise<void> {
  const { nightDate, clientUpdatedAt: diaryAt, isRefused } = entry;
  const minutes = nightMetrics(diaryToCore(entry))?.tstMin;
  if (!minutes || isRefused || !recordAfterSleepHistoryClear(nightDate, Date.parse(diaryAt))) return;
  const { awakeMinutes: awake, awakenings, latencyMinutes: latency } = wakingOf(entry);
  await ingestDiaryNight(nightDate, { diaryAt, minutes, latency, awake, awakenings });
}

/**
 * Where nothing measured a night, every other screen shows it as the diary tells it, whichever phone that was written on; a
 * measured one has its times awake from the diary.
 * `written`: what the user has just saved here, which is his last word.
 */
export function keepDiaryNights(written?: CbtiDiaryEntry): Promise<void> {
  const person = getPerson();
  return queue.run(async () => {
    await Promise.all([loadSleepNights(), loadObservations()]);
    for (const entry of written ? [written] : getCbtiStateSync().diary) {
      if (person !== getPerson()) return;
      if (written || !isKnown(entry)) await keep(entry);
    }
  });
}
