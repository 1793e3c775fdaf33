import { once, TimeLimitError, withTimeLimit } from "@/core/async";
import { failureText } from "@/core/log";
import { healthwearModule } from "@/platform/healthwearModule";
import type { HealthWearEvents, HealthWearModule } from "@/platform/healthwearModule.types";
import { createDeviceLink } from "../bridge/deviceLink";

export const link = createDeviceLink<HealthWearModule, HealthWearEvents>(healthwearModule);

export const ensureInit = once(async () => void (await link.tell((band) => band.init?.(null))));

type Read<T> = (band: HealthWearModule) => Promise<T> | undefined;

const BUSY = "BUSY";
const LONGEST_WAIT_MS = 8000;
const isBusy = (failure: unknown) => failureText(failure).includes(BUSY);

let isHeld = false;
link.onConnectionStateChange(({ connected }) => {
  if (!connected) isHeld = false;
});

/** One read at a time. The band refuses some while it is busy by itself, and then it is asked again. */
export const read = <T>(call: Read<T>): Promise<T | undefined> =>
  isHeld ? Promise.reject(new Error(BUSY)) : link.queue(call, isBusy);

/**
 * Keeps the band free for what bears nothing beside it: short reads under way end first, later ones are refused until
 * `letBandGo`. Answers false when that came before.
 */
export async function holdBand(): Promise<boolean> {
  isHeld = true;
  try {
    await withTimeLimit(
      link.queue(async () => undefined),
      LONGEST_WAIT_MS,
    );
  } catch (failure) {
    throw failure instanceof TimeLimitError ? new Error(BUSY) : failure;
  }
  return isHeld;
}
export const letBandGo = (): void => {
  isHeld = false;
};
