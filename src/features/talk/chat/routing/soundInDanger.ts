import { getPlaybackPausedReason, isMixOn, pauseMix } from "@/features/sound/sound";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/**
 * No sound lulls to sleep who has swallowed too much, nor tells a stranger at the door that he is in. Who is only asked keeps his rain, and
 * who wants to die isn't left in silence; but what waits for the end of Velmo's words would begin at this very moment.
 */
export function pauseSoundFor({ reason, urgency }: CompanionSafetyAssessment): void {
  const mustHush = urgency === "urgent" && reason !== "self_harm" && isMixOn();
  if (mustHush || getPlaybackPausedReason() === "session") pauseMix();
}
