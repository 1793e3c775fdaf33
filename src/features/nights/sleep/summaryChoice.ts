import type { DeviceRef } from "@/features/nights/devices/types";
import { isBesideTheNight, spanOfNight, spanOfSummary } from "./sleepSpan";
import type { FieldRef, ObservationSourceKind, SleepNight, SleepObservation } from "./types";

export const isFrom = ({ source }: SleepObservation, device: DeviceRef | null): boolean =>
  device !== null && source.adapterId === device.adapterId && source.deviceId === device.deviceId;

/** How much a source's word on a night weighs: the user's chosen device, any device, the phone, the user. */
function sourceRank(kind: ObservationSourceKind, role?: FieldRef["role"]): number {
  if (role === "primary_sleep") return 4;
  return ["user_self_report", "phone_motion"].indexOf(kind) + 1 || 3;
}

/**
 * True when the stored figures come from a better reading that is not here: it made room for newer ones, or another
 * phone had it. What is left must not replace them.
 */
function outweighs(stored: SleepNight, summary: SleepObservation, rest: SleepObservation[], primary: DeviceRef | null) {
  if (stored.durationMinutes <= 0) return false;
  const [known, told] = [spanOfNight(stored), spanOfSummary(summary.payload)];
  if (isBesideTheNight(told, known)) return true;
  const { observationId, role } = stored.fieldSources.sleepStages ?? {};
  const isOlder = summary.ingestedAt <= stored.synthesizedAt;
  const isOlderAndLess = isOlder && told.minutes < known.minutes;
  // Of what the user typed in on two phones the later holds, also where it is less: each would else bring its own back.
  if (summary.id === observationId) return isOlderAndLess || (isOlder && summary.source.kind === "user_self_report");
  if (rest.some(({ id }) => id === observationId)) return false;
  const newRole = isFrom(summary, primary) ? "primary_sleep" : undefined;
  const lead = sourceRank(stored.primarySource, role) - sourceRank(summary.source.kind, newRole);
  return lead > 0 || (lead === 0 && isOlderAndLess);
}

/** The one summary that a night takes its sleep figures from. */
export function pickSleepSummaryObservation(
  observations: readonly SleepObservation[],
  primarySleep?: DeviceRef | null,
): SleepObservation | null {
  const summaries = observations
    .filter(({ type }) => type === "sleep_summary" || type === "radar_report")
    .sort((a, b) => (a.observedAt < b.observedAt ? 1 : a.observedAt > b.observedAt ? -1 : 0));
  const ofKind = (kind: string) => summaries.find(({ source }) => source.kind === kind);
  const isDevice = ({ source }: SleepObservation) =>
    Boolean(source.adapterId && source.deviceId) && ["device_sleep", "device_radar_report"].includes(source.kind);
  return (
    (primarySleep &&
      summaries.find(
        ({ source }) => source.adapterId === primarySleep.adapterId && source.deviceId === primarySleep.deviceId,
      )) ||
    summaries.find(isDevice) ||
    ofKind("phone_motion") ||
    ofKind("user_self_report") ||
    summaries[0] ||
    null
  );
}

/** The summaries that tell of the night itself. */
function withoutNaps(observations: SleepObservation[]): SleepObservation[] {
  const told = observations
    .filter(({ type }) => type === "sleep_summary" || type === "radar_report")
    .map((summary) => ({ summary, span: spanOfSummary(summary.payload) }));
  return told
    .filter(({ span }) => !told.some((other) => isBesideTheNight(span, other.span)))
    .map(({ summary }) => summary);
}

/** The reading that tells best of the night, and whether the stored night still knows better. */
export function chooseSummary(observations: SleepObservation[], stored: SleepNight | null, primary: DeviceRef | null) {
  const picked = pickSleepSummaryObservation(withoutNaps(observations), primary);
  return { picked, isOutweighed: Boolean(picked && stored && outweighs(stored, picked, observations, primary)) };
}
