import { subscribeCalms } from "@/core/quiet";
import { getPlaybackPausedReason, isMixOn, pauseMix, resumeMix } from "@/features/sound/sound";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/** The sound was hushed for an alarm that still stands. */
let isHushed = false;

/**
 * No sound lulls to sleep who has swallowed too much, nor tells a stranger at the door that he is in. Who is only asked keeps his rain, and
 * who wants to die isn't left in silence; but what waits for the end of Velmo's words would begin at this very moment.
 */
export function pauseSoundFor({ reason, urgency }: CompanionSafetyAssessment): void {
  const mustHush = urgency === "urgent" && reason !== "self_harm" && isMixOn();
  isHushed ||= mustHush;
  if (mustHush || getPlaybackPausedReason() === "session") pauseMix();
}

subscribeCalms(() => {
  // What he has stopped or begun himself since then stays so.
  if (isHushed && getPlaybackPausedReason() === "user") void resumeMix();
  isHushed = false;
});
