import type { SleepRecord } from "@/features/nights/sleep/types";

/** So many suspicious breathing events are named before anything good is said of a night. */
const LEAST_EVENTS = 5;

type Heard = Pick<SleepRecord, "breathEvents">;

/** Whether a night has a signal that goes before all praise, whoever speaks of it. */
export const hasBreathSignal = ({ breathEvents = 0 }: Heard): boolean => breathEvents >= LEAST_EVENTS;

/** What was counted; what it was, no device can say. Empty where there is no such signal. */
export const tellBreathSignal = (night: Heard): string =>
  hasBreathSignal(night) ? `记到 ${night.breathEvents} 次可疑的呼吸事件，是什么要请医生看` : "";
