import { localClock, MINUTE_MS } from "@/core/time";
import { dropClipsAfter } from "./clipStore";
import {
  describeNight,
  EPOCH_MS,
  EPOCHS_A_MINUTE,
  EVENING,
  HANDLING_EPOCHS,
  type NightRecord,
  UNMEASURED,
} from "./measuredNight";

const LONGEST_STILLNESS = 60 * EPOCHS_A_MINUTE;
const LONGEST_WAKING = 30 * EPOCHS_A_MINUTE;

/**
 * A night that nobody ended went on into the day: the phone lay forgotten in the bed, or went along. It ends with the last
 * movement, or half an hour after the last sleep: long enough to show that its end was spent awake.
 */
function withoutTheDay(epochs: string): string {
  const still = /[d-]*$/.exec(epochs)?.[0].length ?? 0;
  const moved = still > LONGEST_STILLNESS && still < epochs.length ? epochs.slice(0, -still) : epochs;
  const waking = /[a-]*$/.exec(moved)?.[0].length ?? 0;
  return waking > LONGEST_WAKING && waking < moved.length ? moved.slice(0, LONGEST_WAKING - waking) : moved;
}

const LATE_MORNING = 10;
const CERTAIN_EPOCHS = 120 * EPOCHS_A_MINUTE;

/**
 * Finds a night that was only ended at noon: nobody lies beside a phone that hasn't moved for two hours, and nobody is
 * still in bed who has been awake since eight. Answers the epochs up to the hand that ended them; null for a night that
 * ended when it was told to.
 */
export function findForgottenDay(night: NightRecord, endedAt: number): string | null {
  const { hour } = localClock(endedAt);
  if (hour < LATE_MORNING || hour >= EVENING || describeNight(night).kind === "unmoved") return null;
  const before = night.epochs.slice(0, -HANDLING_EPOCHS);
  const still = /[d-]*$/.exec(before)?.[0].replaceAll(UNMEASURED, "").length ?? 0;
  const waking = /a*$/.exec(before)?.[0].length ?? 0;
  return Math.max(still, waking) >= CERTAIN_EPOCHS ? before : null;
}

/** The phone lay on, or went along: the day is no part of the night, nor is anything that was heard in it. */
export async function forgetTheDay(night: NightRecord): Promise<NightRecord> {
  const epochs = withoutTheDay(night.epochs);
  const endedAt = night.startedAt + epochs.length * EPOCH_MS;
  const snores = (await dropClipsAfter(night.id, endedAt)).filter(({ type }) => type === "snore");
  const minutes = snores.reduce((sum, { durationMillis }) => sum + durationMillis / MINUTE_MS, 0);
  const { sounds } = night;
  return {
    ...night,
    epochs,
    endedAt,
    sounds: {
      snoreEvents: Math.max(0, sounds.snoreEvents - snores.length),
      snoreMinutes: Math.max(0, Math.round((sounds.snoreMinutes - minutes) * 10) / 10),
      breathEvents: sounds.breathEvents.filter(({ observedAt }) => Date.parse(observedAt) <= endedAt),
    },
  };
}
