import { clockText, DAY_MS, HOUR_MS, localClock, localMoment, rollCivilDays } from "@/core/time";
import type { CircadianPhase } from "@/features/mind/velmo/persona/types";
import type { StandinMission } from "./types";

const REVEAL_MINUTE = 7 * 60;
const EARLIEST_MS = 6 * HOUR_MS;

/** The next seven in the morning on the phone's clock. */
export function calcRevealAfter(at = Date.now()): number {
  const { date } = localClock(at);
  const today = localMoment(date, REVEAL_MINUTE);
  return at < today ? today : localMoment(rollCivilDays(date, 1), REVEAL_MINUTE);
}

/** Velmo may be back earlier at the hours in which she wakes up; and at once when the clock was set back by days. */
export function canRevealNow(
  { dispatchedAt, revealAfter }: Pick<StandinMission, "dispatchedAt" | "revealAfter">,
  phase: CircadianPhase,
  now = Date.now(),
): boolean {
  const isWaking = phase === "dreaming" || phase === "rising";
  const isSentAhead = dispatchedAt - now > DAY_MS;
  return now >= revealAfter || isSentAhead || (isWaking && now - dispatchedAt >= EARLIEST_MS);
}

/** "3月5日 07:00" */
export function formatRevealTime(at: number): string {
  const [, month, day] = localClock(at).date.split("-").map(Number);
  return `${month}月${day}日 ${clockText(at)}`;
}
