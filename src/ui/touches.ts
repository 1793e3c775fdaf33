import { createEmitter } from "@/core/emitter";
import { noteTap } from "@/platform/alertPace";

const touches = createEmitter();

/** Called whenever somebody touches the app, in its windows too, or writes in it. */
export const subscribeTouches = touches.subscribe;
export function noteTouch(): void {
  noteTap();
  touches.emit();
}

const TYPING_MS = 20_000;
let typedAt = Number.NEGATIVE_INFINITY;

export function noteTyping(): void {
  typedAt = Date.now();
  touches.emit();
}

/** Whether somebody is writing; whoever stopped to think still is. */
export const isTyping = (): boolean => Math.abs(Date.now() - typedAt) < TYPING_MS;
