/*
 * Makes pruning the sound cache the start hook of this feature.
 */
import type { Feature } from "@/core/feature";
import { pruneSoundCache } from "./soundCache";

export const sound: Feature = { start: pruneSoundCache };
