import type { DeviceRef } from "@/features/nights/devices/types";
import {
  compareSeen,
  compareSleeps,
  isBesideTheNight,
  isFrom,
  sleepOfNight,
  sleepOfSummary,
  type ToldSleep,
} from "./sleepSpan";
import type { NightDate, SleepObservation, StoredNight } from "./types";

/** Of a device there is one reading for each date; the phone can have several. */
const areOfPhone = (a: ToldSleep, b: ToldSleep) => a.kind === "phone_motion" && b.kind === "phone_motion";

/**
 * True when the stored figures come from a better reading that is not here: it made room for newer ones, or another
 * phone had it. What is left must not replace them.
 */
function outweighs(
  stored: StoredNight,
  summary: SleepObservation,
  rest: SleepObservation[],
  primary: DeviceRef | null,
) {
  const [known, told] = [sleepOfNight(stored), sleepOfSummary(summary, primary)];
  if (known.minutes <= 0) return false;
  if (areOfPhone(told, known) && isBesideTheNight(told, known, stored.nightDate)) return true;
  const isOlder = summary.ingestedAt <= stored.synthesizedAt;
  const isOlderAndLess = isOlder && told.minutes < known.minutes;
  // The same sleep by another phone's reading, with times that this one lacks or has otherwise.
  const isDatedAnew = known.endMs !== undefined && (told.startMs !== known.startMs || told.endMs !== known.endMs);
  // Of what the user typed in on two phones the later holds, also where it is less: each would else bring its own back.
  if (told.id === known.id) {
    const isReplaced = told.kind === "user_self_report" || (isDatedAnew && told.minutes === known.minutes);
    return isOlderAndLess || (isOlder && isReplaced) || compareSeen(known, told) > 0;
  }
  if (rest.some(({ id }) => id === known.id)) return false;
  const lead = compareSleeps(known, told);
  // Of equals the newer holds, or two phones would each bring their own back; but not by a clock that ran ahead, nor when the
  // user has made this device the main one since.
  const isPassed = isOlder && Date.parse(stored.synthesizedAt) <= Date.now() && !isFrom(summary, primary);
  return lead > 0 || (lead === 0 && (isOlderAndLess || isPassed));
}

/** The one summary that a night takes its sleep figures from. */
export function pickSleepSummaryObservation(
  observations: readonly SleepObservation[],
  primarySleep?: DeviceRef | null,
): SleepObservation | null {
  const summaries = observations
    .filter(({ type }) => type === "sleep_summary" || type === "radar_report")
    // Summaries that ended together stand by name: two phones must choose alike.
    .sort((a, b) => ((a.observedAt === b.observedAt ? a.id < b.id : a.observedAt < b.observedAt) ? 1 : -1));
  const ofKind = (kind: string) => summaries.find(({ source }) => source.kind === kind);
  const isDevice = ({ source }: SleepObservation) =>
    Boolean(source.adapterId && source.deviceId) && ["device_sleep", "device_radar_report"].includes(source.kind);
  const phone = ofKind("phone_motion");
  return (
    (primarySleep &&
      summaries.find(
        ({ source }) => source.adapterId === primarySleep.adapterId && source.deviceId === primarySleep.deviceId,
      )) ||
    summaries.find(isDevice) ||
    (phone && sleepOfSummary(phone, null).rank > 0 && phone) ||
    ofKind("user_self_report") ||
    summaries[0] ||
    null
  );
}

/** The summaries that tell of the night itself, and of those the ones that saw most of it. */
function ofTheNight(observations: SleepObservation[], nightDate: NightDate, primary: DeviceRef | null) {
  const told = observations
    .filter(({ type }) => type === "sleep_summary" || type === "radar_report")
    .map((summary) => ({ summary, sleep: sleepOfSummary(summary, primary) }));
  const nights = told.filter(
    ({ sleep }) =>
      !told.some(({ sleep: other }) => areOfPhone(sleep, other) && isBesideTheNight(sleep, other, nightDate)),
  );
  return nights
    .filter(({ sleep }) => !nights.some(({ sleep: other }) => compareSeen(other, sleep) > 0))
    .map(({ summary }) => summary);
}

/** The reading that tells best of the night, and whether the stored night still knows better. */
export function chooseSummary(
  nightDate: NightDate,
  observations: SleepObservation[],
  stored: StoredNight | null,
  primary: DeviceRef | null,
) {
  const picked = pickSleepSummaryObservation(ofTheNight(observations, nightDate, primary), primary);
  return { picked, isOutweighed: Boolean(picked && stored && outweighs(stored, picked, observations, primary)) };
}
