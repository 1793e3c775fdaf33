import { createEmitter } from "@/core/emitter";

const lines = createEmitter<[line: string]>();

/** Carries what a Velmo says who was shaken awake to whichever screen shows her then. */
export const emitShakeWakeBubble = lines.emit;
export const subscribeShakeWakeBubble = lines.subscribe;
