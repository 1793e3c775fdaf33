/*
 * Passes finished nights from the monitor's records to the sleep data and notes which ones have
 * arrived. Each record is described afresh, sent if it counts as a night, and then taken off the
 * waiting list or marked as handed over. A refusal or a failure leaves the record as it was, so
 * the next run finds it again.
 */
import { coalesced } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import { ingestPhoneSleepBundle } from "@/features/nights/sleep/ingest/nights";
import { getRecordingsForSession } from "./clipStore";
import { describeNight, type NightRecord, timesAwake, wholeStages } from "./measuredNight";
import { isNightSaved, type NightRecords, nightRecords } from "./nightRecords";
import type { SleepMonitorSession } from "./types";

const log = createLog("SleepMonitor");

const LEAST_MINUTES = 30;

/** A try in the evening, or a phone that lay on the table, is no night of anybody's. */
const isNight = ({ kind, durationMinutes }: SleepMonitorSession) =>
  kind === "night" || (kind === "gaps" && durationMinutes >= LEAST_MINUTES);

function handOver(session: SleepMonitorSession, { sounds }: NightRecord): Promise<boolean> {
  // A night without an end is given its start as the end.
  const { id: sessionId, startTime, endTime = startTime, kind, latencyMinutes, coverageRatio } = session;
  const { durationMinutes, score, isUnfinished } = session;
  const hasSounds = sounds.snoreEvents > 0 || sounds.breathEvents.length > 0;
  // Latency is left out when no sleep was found, and coverage goes along only for a night with
  // gaps. Without snores or breath events the second argument is null.
  return ingestPhoneSleepBundle(
    {
      sessionId,
      startTime,
      endTime,
      durationMinutes,
      ...wholeStages(session),
      score,
      awakenings: timesAwake(session),
      ...(latencyMinutes !== null && { latencyMinutes }),
      ...(kind === "gaps" && { coverageRatio }),
      isCutOff: isUnfinished,
    },
    hasSounds
      ? { sessionId, observedAt: endTime, ...sounds, clipIds: getRecordingsForSession(sessionId).map(({ id }) => id) }
      : null,
  );
}

/**
 * Compares by identity: a record that was replaced while its older state was being sent matches
 * nothing here and stays due.
 */
const withHandedOver = (night: NightRecord, { running, last, waiting }: NightRecords): NightRecords => ({
  running,
  waiting: waiting.filter((other) => other !== night),
  last: last === night ? { ...last, isHandedOver: true } : last,
});

async function settle(night: NightRecord): Promise<void> {
  const session = describeNight(night);
  try {
    // What is no night skips the sending but is still marked, or it would come up again in every
    // run.
    if (isNight(session) && !(await handOver(session, night))) return;
    await nightRecords.change((records) => withHandedOver(night, records));
  } catch (failure) {
    log.warn("night not handed over", failureText(failure));
  }
}

/** Gives each night to the sleep data, until that has it: what a full phone refused is tried again. */
export const handOverNight = coalesced(async (): Promise<void> => {
  const { waiting, last } = nightRecords.get();
  // One after the other; settle catches its own failures, so one bad night doesn't hold up the
  // next.
  for (const night of waiting) await settle(night);
  if (last && !last.isHandedOver) await settle(last);
  else await isNightSaved();
});
