/*
 * Requests to the companion travel over one shared bus, from whichever screen emits them to
 * whoever subscribes, peeks or consumes. The builders below only make an intent; it goes nowhere
 * until it is emitted.
 */
import { createHeldBus } from "@/core/heldBus";

export interface CompanionIntent {
  /** "canChat" waits until the companion can chat; "always" acts at once. */
  when?: "canChat" | "always";
  openTool?: string;
  initialMessage?: string;
  forceWake?: boolean;
  focusNote?: boolean;
}

const bus = createHeldBus<CompanionIntent>();

export function emitCompanionIntent(intent: CompanionIntent = {}): void {
  // The spread comes last, so a caller's own `when` wins. `{ forceWake: true }` alone becomes
  // "always"; with an `initialMessage` it becomes "canChat".
  bus.emit({ when: intent.initialMessage || intent.openTool ? "canChat" : "always", ...intent });
}
export const subscribeCompanionIntent = bus.subscribe;
export const peekCompanionIntent = bus.peek;
export const consumeCompanionIntent = bus.consume;

export const openToolIntent = (openTool: string): CompanionIntent => ({ openTool, when: "canChat" });
export const openStandinIntent = () => openToolIntent("dream_standin");
export const openInterpretIntent = () => openToolIntent("dream_interpret");
export const openBedtimeStoryIntent = () => openToolIntent("bedtime_story");
export const openSleepWeatherIntent = (): CompanionIntent => ({
  when: "canChat",
  initialMessage: "根据我昨晚的睡眠，今天有什么建议？",
});
