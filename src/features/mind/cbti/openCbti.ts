import { createEmitter } from "@/core/emitter";
import type { CbtiOpenIntent } from "./types";

/** Any screen asks for a sheet of the programme here; who shows it listens. Nothing is kept for later. */
const opened = createEmitter<[CbtiOpenIntent]>();

export const openCbti = (intent: CbtiOpenIntent = { kind: "entry" }): void => opened.emit(intent);
export const onOpenCbti = opened.subscribe;
