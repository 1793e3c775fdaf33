import { localClock } from "@/core/time";
import { isCircadianGraceActive } from "@/features/mind/velmo/persona/grace";
import { getPeekLine, getShortPeekLine } from "../petLines";
import { peekContext } from "./rules";
import type { PetUser } from "./types";

const LONG_LINE_CHANCE = 0.65;

const startedAt = Date.now();
const visits = { visitCount: 0, lastVisitTime: startedAt, firstVisitTime: startedAt };

export type PetVisitStats = Readonly<typeof visits>;
/** The visits of this run of the app. The last visit is the last moment at which the user was surely here. */
export const getPetVisitStats = (): PetVisitStats => ({ ...visits });

/** Answers how long nobody was here, in milliseconds. */
export function noteVisit(isNew = false): number {
  const now = Date.now();
  const awayMs = now - visits.lastVisitTime;
  visits.lastVisitTime = now;
  if (isNew) visits.visitCount += 1;
  return awayMs;
}

/** What Velmo says while she peeks in. `awayMs`: how long the user was gone who has just come back. */
export function choosePeekLine(user: PetUser, awayMs: number, hasEverPeeked: boolean): string {
  if (Math.random() >= LONG_LINE_CHANCE) return getShortPeekLine(user.peekNickname);
  const { visitCount } = visits;
  const { lastSleepScore } = user;
  const { hour } = localClock();
  const isNewcomer = isCircadianGraceActive() && !hasEverPeeked;
  return getPeekLine(peekContext({ visitCount, isNewcomer, awayMs, hour, lastSleepScore }));
}
