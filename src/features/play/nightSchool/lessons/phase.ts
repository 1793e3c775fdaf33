/*
 * Picks one phase from the clock, the progress made and the given prophecies. The checks run in
 * order of precedence: a due reveal, then tonight's finished class, then the opening hours, so the
 * first that holds decides.
 */
import type { Prophecy } from "../classTypes";
import { isNightSchoolWindowOpen, isProphecyRevealMorning, tonightNightDate } from "../switches";
import { isSeasonFinale, resolveEffectiveSeasonEpisode } from "./curriculum";
import { findPendingReveal } from "./prophecies";

export type NightSchoolPhase = "reveal_pending" | "between_seasons" | "completed_tonight" | "open" | "locked";

interface Standing {
  completedTonight: boolean;
  /** Nights recorded this week. */
  chapterProgress: number;
  prophecies?: readonly Prophecy[] | undefined;
  now?: Date;
}

/** What the night school offers at this moment. */
export function resolveNightSchoolPhase({
  completedTonight,
  chapterProgress,
  prophecies = [],
  now = new Date(),
}: Standing): NightSchoolPhase {
  // A due reveal outranks a finished class, so completedTonight can't hide it; once revealed, the
  // prophecy no longer matches.
  if (isProphecyRevealMorning(now) && findPendingReveal(prophecies, tonightNightDate(now))) return "reveal_pending";
  if (completedTonight) {
    const { episode } = resolveEffectiveSeasonEpisode(chapterProgress);
    return isSeasonFinale(episode) ? "between_seasons" : "completed_tonight";
  }
  return isNightSchoolWindowOpen(now) ? "open" : "locked";
}
