import { createEmitter } from "@/core/emitter";
import { createHeldBus } from "@/core/heldBus";

/** A dream just recorded, on its way into the companion's chat. */
export interface CompanionDreamResult {
  text: string;
  mood: string;
  imageUris: string[];
  panelCaptions?: string[];
  entryId: string;
}

const results = createHeldBus<CompanionDreamResult>();

export const emitCompanionDreamResult = results.emit;
export const subscribeCompanionDreamResult = results.subscribe;
export const peekCompanionDreamResult = results.peek;
export const consumeCompanionDreamResult = results.consume;

/** Asks the shell for the dream recorder; nobody listening means nothing happens. */
const recorderRequests = createEmitter();

export const emitOpenDreamRecorder = () => recorderRequests.emit();
export const subscribeOpenDreamRecorder = recorderRequests.subscribe;
