import { createEmitter } from "@/core/emitter";

const touches = createEmitter();

/** Called whenever somebody touches the app, in its windows too, or writes in it. */
export const subscribeTouches = touches.subscribe;
export const noteTouch = (): void => touches.emit();
