import { localClock, MINUTE_MS } from "@/core/time";
import { PRESENCE } from "@/features/nights/devices/radarPresence";
import { getTonightDate } from "@/features/nights/sleep/lastNight";

const AWAY_MS = 3 * MINUTE_MS;
const EVENING = 21;
const MORNING = 8;
/** From here on most who leave the bed have got up: they are told of once, not until the watch ends. */
const RISING = 5;

export interface Presence {
  /** When somebody was last there. */
  seenAt?: number;
  /** Since when nobody has been, or since the last warning. */
  awaySince?: number;
}

/** The night that is being watched at this time. */
function watchedNight(at: number | undefined): string | null {
  if (at === undefined) return null;
  const { hour } = localClock(at);
  return hour >= EVENING || hour < MORNING ? getTonightDate(at) : null;
}

/**
 * What a reading changes, and whether somebody who was there this night has been away too long. An empty room before
 * bedtime is nobody's absence. What the radar can't tell neither begins an absence nor ends one.
 */
export function watchPresence(
  held: Presence,
  { t, inBed }: { t: number; inBed?: number },
): { presence: Presence; isAway: boolean } {
  if (inBed === PRESENCE.somebody) return { presence: { seenAt: t }, isAway: false };
  const night = watchedNight(t);
  const isAbsence = inBed === PRESENCE.nobody && night !== null && night === watchedNight(held.seenAt);
  if (!isAbsence) return { presence: held, isAway: false };
  const { awaySince = t } = held;
  const isAway = t - awaySince >= AWAY_MS;
  const { hour } = localClock(t);
  const nextSince = hour >= RISING && hour < MORNING ? Number.POSITIVE_INFINITY : t;
  return { presence: { ...held, awaySince: isAway ? nextSince : awaySince }, isAway };
}
