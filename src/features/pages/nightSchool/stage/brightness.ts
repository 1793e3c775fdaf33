import { lendScreen } from "@/features/sound/sleepMonitor/heldScreen";

const BRIGHTNESS = 0.02;
let giveBack: (() => void) | undefined;

export function dimToLightsOut(): void {
  giveBack ??= lendScreen(BRIGHTNESS);
}

/** Only of a screen that was dimmed here. */
export function restoreBrightness(): void {
  giveBack?.();
  giveBack = undefined;
}
