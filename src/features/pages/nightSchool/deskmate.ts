/*
 * Decides who sits beside the user and whether that classmate came tonight. seat picks somebody
 * with the right concern from what is stored, while meet asks for tonight's presence, writes it
 * into the shared night school state and returns the attendance. The two attendance functions
 * differ in this: the async one goes through meet and may change the state, the other answers at
 * once from a simulation.
 */
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { Classmate, NightSchoolState } from "@/features/play/nightSchool/classTypes";
import {
  coalesceClassmate,
  createClassmate,
  rollClassmateDotsIfNeeded,
  simulateClassmateAttendedToday,
} from "@/features/play/nightSchool/lessons/classmates";
import { type ClassmatePresenceResult, resolveClassmatePresence } from "@/features/play/nightSchool/store/presence";
import { nightSchoolState } from "@/features/play/nightSchool/store/state";
import { tonightNightDate } from "@/features/play/nightSchool/switches";
import type { MainConcern, SleepPersona } from "@/features/user/profile/types";

/** Somebody who shares the user's concern. */
export function seat(classmate: Classmate, concern: MainConcern): Classmate {
  const known = coalesceClassmate(classmate, concern);
  // A classmate with another concern is replaced by a new one; either way the dots are then rolled
  // on to tonight's date.
  return rollClassmateDotsIfNeeded(
    known.mainConcern === concern ? known : createClassmate(concern),
    tonightNightDate(),
  );
}

export const concernOf = (persona: Pick<SleepPersona, "mainConcern"> | null): MainConcern =>
  persona?.mainConcern ?? "onset";

/** The seat keeps its row of evenings, whoever sits in it. */
function withPresence(state: NightSchoolState, presence: ClassmatePresenceResult): NightSchoolState {
  // The old count is taken out first, so a presence without one leaves none behind instead of an
  // outdated number.
  const { cohortOnlineTonight: _, ...known } = state;
  // Read from the state at the time of writing, not from the request, so an evening marked while
  // the answer was under way isn't lost.
  const { attendanceDots, lastRollDate } = known.classmate;
  const next: NightSchoolState = {
    ...known,
    classmate: { ...presence.classmate, attendanceDots, ...(lastRollDate && { lastRollDate }) },
    classmatePresenceMode: presence.mode,
    ...(presence.onlineTonight !== undefined && { cohortOnlineTonight: presence.onlineTonight }),
  };
  // Returns the same state object when nothing differs. The classmates are compared as JSON text,
  // so the order of their fields counts too.
  return JSON.stringify(next.classmate) === JSON.stringify(known.classmate) &&
    next.classmatePresenceMode === known.classmatePresenceMode &&
    next.cohortOnlineTonight === state.cohortOnlineTonight
    ? state
    : next;
}

/** Asks who is there tonight; answers whether the classmate came. */
export async function meet(
  classmate: Classmate,
  episodeIndex: number,
  userCompleted: boolean,
  userSeed: string,
  nightDate = tonightNightDate(),
): Promise<boolean> {
  // Taken before the wait: if the user changes meanwhile, the answer is still returned but not
  // stored.
  const scope = captureMemoryScope();
  const concern = classmate.mainConcern;
  const request = { concern, classmate, episodeIndex, userCompleted, nightDate, userSeed };
  const presence = await resolveClassmatePresence(request);
  if (isMemoryScopeCurrent(scope)) await nightSchoolState.change((state) => withPresence(state, presence));
  return presence.attendedTonight;
}

export const classmateAttendedTodayAsync = (
  { classmate }: Pick<NightSchoolState, "classmate">,
  episodeIndex: number,
  userCompleted: boolean,
  userSeed: string,
  nightDate?: string,
): Promise<boolean> => meet(coalesceClassmate(classmate), episodeIndex, userCompleted, userSeed, nightDate);

export const classmateAttendedToday = (
  { classmate }: Pick<NightSchoolState, "classmate">,
  episodeIndex: number,
  userCompleted: boolean,
  nightDate = tonightNightDate(),
): boolean => simulateClassmateAttendedToday(coalesceClassmate(classmate), userCompleted, episodeIndex, nightDate);
