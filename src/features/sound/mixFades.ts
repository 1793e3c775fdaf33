import { unit } from "./mixSlots";
import { mix } from "./mixState";

/** Steps from 0 to 1 by the clock, so that a late step makes no fade longer. */
function createFade() {
  let timer: ReturnType<typeof setInterval> | undefined;
  const cancel = () => clearInterval(timer);
  return {
    cancel,
    run(lengthMs: number, stepMs: number, onStep: (progress: number) => void, onEnd: () => void) {
      cancel();
      const startedAt = Date.now();
      timer = setInterval(() => {
        const progress = lengthMs > 0 ? unit((Date.now() - startedAt) / lengthMs) : 1;
        onStep(progress);
        if (progress < 1) return;
        cancel();
        onEnd();
      }, stepMs);
    },
  };
}

export const timerFade = createFade();
export const sensorFadeOut = createFade();
export const rescueFadeIn = createFade();

/** Stops both where they stand. */
export function cancelSensorFades(): void {
  sensorFadeOut.cancel();
  rescueFadeIn.cancel();
}

export function cancelFades(): void {
  timerFade.cancel();
  cancelSensorFades();
  mix.fadeFactor = 1;
  mix.isFadingOut = false;
}
