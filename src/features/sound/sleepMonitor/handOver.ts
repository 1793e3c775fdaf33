import { coalesced } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import { ingestPhoneSleepBundle } from "@/features/nights/sleep/ingest/nights";
import { getRecordingsForSession } from "./clipStore";
import { describeNight, type NightRecord } from "./measuredNight";
import { nightRecords } from "./nightRecords";
import type { SleepMonitorSession } from "./types";

const log = createLog("SleepMonitor");

const LEAST_MINUTES = 30;

/** A try in the evening, or a phone that lay on the table, is no night of anybody's. */
const isNight = ({ kind, durationMinutes }: SleepMonitorSession) =>
  kind === "night" || (kind === "gaps" && durationMinutes >= LEAST_MINUTES);

function handOver(session: SleepMonitorSession, { sounds }: NightRecord): Promise<boolean> {
  const { id: sessionId, startTime, endTime = startTime, kind, latencyMinutes, coverageRatio, ...figures } = session;
  const { durationMinutes, deepSleepMinutes, lightSleepMinutes, remMinutes, awakeMinutes, score, awakenings } = figures;
  const hasSounds = sounds.snoreEvents > 0 || sounds.breathEvents.length > 0;
  return ingestPhoneSleepBundle(
    {
      sessionId,
      startTime,
      endTime,
      durationMinutes,
      deepSleepMinutes,
      lightSleepMinutes,
      remMinutes,
      awakeMinutes,
      score,
      awakenings,
      ...(latencyMinutes !== null && { latencyMinutes }),
      ...(kind === "gaps" && { coverageRatio }),
    },
    hasSounds
      ? { sessionId, observedAt: endTime, ...sounds, clipIds: getRecordingsForSession(sessionId).map(({ id }) => id) }
      : null,
  );
}

/** Gives the newest night to the sleep data, until that has it: what a full phone refused is tried again. */
export const handOverNight = coalesced(async (): Promise<void> => {
  const { last } = nightRecords.get();
  if (!last || last.isHandedOver) return;
  const session = describeNight(last);
  try {
    if (isNight(session) && !(await handOver(session, last))) return;
    await nightRecords.change((records) =>
      records.last === last ? { ...records, last: { ...last, isHandedOver: true } } : records,
    );
  } catch (failure) {
    log.warn("night not handed over", failureText(failure));
  }
});
