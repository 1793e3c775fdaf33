import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { getPlaybackPausedReason, isMixOn, pauseMix, resumeMix, subscribePlayerState } from "@/features/sound/sound";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { isRecent } from "./dangerEarMemory";

/** When the sound was hushed for an alarm; null once any has played since. */
const hushedAt = createScopedValue<number | null>(null);

/**
 * No sound lulls to sleep who has swallowed too much, nor tells a stranger at the door that he is in. Who is only asked keeps his rain, and
 * who wants to die isn't left in silence; but what waits for the end of Velmo's words would begin at this very moment.
 */
export function pauseSoundFor({ reason, urgency }: CompanionSafetyAssessment): void {
  const mustHush = urgency === "urgent" && reason !== "self_harm" && isMixOn();
  if (mustHush || getPlaybackPausedReason() === "session") pauseMix();
  if (!mustHush) return;
  hushedAt.set(Date.now());
  const unsubscribe = subscribePlayerState(() => {
    if (!isMixOn()) return;
    hushedAt.set(null);
    unsubscribe();
  });
}

/** There was no danger: what was hushed goes on, unless he has played or stopped something himself since. */
export function goOnWithSound(): void {
  const at = hushedAt.get();
  hushedAt.set(null);
  if (at !== null && isRecent({ at }) && getPlaybackPausedReason() === "user") void resumeMix();
}
