/*
 * Puts the hour, the waiting notes, a forced waking and a recent alarm together into one snapshot,
 * which callers ask for whether she can chat. It is worked out anew at each call and keeps
 * nothing.
 */
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { getForceWakeRemainingMs, isForceAwake } from "@/features/mind/velmo/persona/forcedWake";
import { isCircadianGraceActive } from "@/features/mind/velmo/persona/grace";
import { snapshotFromCircadian } from "@/features/mind/velmo/persona/personalitySnapshot";
import { wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { getPendingNotes } from "@/features/talk/chat/text/companionContent";
import type { SleepPersona } from "@/features/user/profile/types";

/** Velmo at this moment. Nobody in danger is left alone, or talked to half asleep. */
export function velmoNow(persona: SleepPersona | null) {
  const pendingNotes = getPendingNotes();
  const circadian = getCircadianState(pendingNotes);
  const isNeeded = wasAlarmedLately();
  // A recent alarm overrides the forced waking and counts as grace instead, so she is then neither
  // forced awake nor drowsy.
  const isForced = isForceAwake() && !isNeeded;
  const snapshot = snapshotFromCircadian(circadian, {
    isForceAwake: isForced,
    forceWakeRemainingMs: getForceWakeRemainingMs(),
    persona,
    circadianGraceActive: isNeeded || isCircadianGraceActive(),
  });
  // Drowsy means awake only by force: in hours when she could chat anyway, a forced waking doesn't
  // show.
  return { snapshot, pendingNotes, isDrowsy: isForced && !circadian.canChat };
}
