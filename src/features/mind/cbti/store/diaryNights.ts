import { createSerialQueue } from "@/core/async";
import { recordAfterSleepHistoryClear } from "@/features/nights/sleep/historyBoundary";
import { ingestDiaryNight } from "@/features/nights/sleep/ingest/nights";
import { getStoredNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { getObservationsForNight, loadObservations } from "@/features/nights/sleep/observationStore";
import { isSleepSeen, sleepOfNight } from "@/features/nights/sleep/sleepSpan";
import { getPerson } from "@/features/user/account/insightScope";
import { nightMetrics } from "@/features/user/planMode/diaryRules";
import type { CbtiDiaryEntry } from "../types";
import { diaryToCore } from "./snapshot";
import { getCbtiStateSync } from "./state";

const queue = createSerialQueue();

/** Whether the night is known already, by whomever; what the diary itself told may have been corrected since. */
function isKnown({ nightDate, clientUpdatedAt }: CbtiDiaryEntry): boolean {
  const typed = getObservationsForNight(nightDate).find(({ id }) => id === `manual_sleep:${nightDate}`);
  if (typed?.payload.diaryAt) return typed.payload.diaryAt === clientUpdatedAt;
  const night = getStoredNight(nightDate);
  return night !== null && isSleepSeen(sleepOfNight(night));
}

/** How often somebody woke. Who never got up may have woken all the same; only who never lay awake surely hasn't. */
const timesAwake = ({ leaveCount }: CbtiDiaryEntry, awake: number) => leaveCount || (awake ? undefined : 0);

async function keep(entry: CbtiDiaryEntry): Promise<void> {
  const { nightDate, clientUpdatedAt: diaryAt, solMin, wasoMin, emaMin, isRefused } = entry;
  const minutes = nightMetrics(diaryToCore(entry))?.tstMin;
  if (!minutes || isRefused || !recordAfterSleepHistoryClear(nightDate, Date.parse(diaryAt))) return;
  const awake = (wasoMin ?? 0) + (emaMin ?? 0);
  await ingestDiaryNight(nightDate, {
    diaryAt,
    minutes,
    latency: solMin ?? undefined,
    awake,
    awakenings: timesAwake(entry, awake),
  });
}

/**
 * Where nothing measured a night, every other screen shows it as the diary tells it, whichever phone that was written on.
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
