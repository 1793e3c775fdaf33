import { startTicker } from "./mixClock";
import { applyGains, unit } from "./mixSlots";
import { mix } from "./mixState";

/** Steps from 0 to 1 by the time that has passed, so that neither a late step nor a changed clock makes it longer. */
function createFade() {
  let stop: (() => void) | undefined;
  function cancel(): void {
    stop?.();
    stop = undefined;
  }
  return {
    cancel,
    isRunning: () => stop !== undefined,
    run(lengthMs: number, stepMs: number, onStep: (progress: number) => void, onEnd: () => void) {
      cancel();
      const startedAt = performance.now();
      stop = startTicker(stepMs, () => {
        const progress = lengthMs > 0 ? unit((performance.now() - startedAt) / lengthMs) : 1;
        onStep(progress);
        if (progress < 1) return;
        cancel();
        onEnd();
      });
    },
  };
}

export const timerFade = createFade();
export const sensorFadeOut = createFade();
export const rescueFadeIn = createFade();
export const ceilingLift = createFade();

/** One step of a fade-out. It never makes the sound louder, whatever other fade came before or runs beside it. */
export function fadeOut(progress: number): void {
  mix.fadeFactor = Math.min(mix.fadeFactor, 1 - progress);
  applyGains();
}

/** Stops the fades of the sensors where they stand. */
export function cancelSensorFades(): void {
  sensorFadeOut.cancel();
  rescueFadeIn.cancel();
  mix.isFadingOut = timerFade.isRunning();
}

export function cancelFades(): void {
  timerFade.cancel();
  cancelSensorFades();
  mix.fadeFactor = 1;
  mix.isFadingOut = false;
}
