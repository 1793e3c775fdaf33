import { createEmitter } from "@/core/emitter";
import type { MeditationPlay } from "./types";

const practices = createEmitter<[MeditationPlay]>();
/** Hears of each practice that was long enough to count. */
export const subscribePractices = practices.subscribe;
export const emitPractice = practices.emit;
