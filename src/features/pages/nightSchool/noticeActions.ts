/*
 * Names the actions of the class's notices and tells from a notice's data whether it belongs to
 * them.
 */
import { asOneOf, asRecord } from "@/core/read";

export const [OPEN, PROPHECY, NUDGE] = ["night_school_open", "night_school_prophecy", "night_school_nudge"] as const;
export const ACTIONS = [OPEN, PROPHECY, NUDGE];

export const isOfNightSchool = (data: unknown): boolean => asOneOf(asRecord(data)?.action, ACTIONS) !== undefined;
