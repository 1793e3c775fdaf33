import { once } from "@/core/async";
import { failureText } from "@/core/log";
import { healthwearModule } from "@/platform/healthwearModule";
import type { HealthWearEvents, HealthWearModule } from "@/platform/healthwearModule.types";
import { createDeviceLink } from "../bridge/deviceLink";

export const link = createDeviceLink<HealthWearModule, HealthWearEvents>(healthwearModule);

export const ensureInit = once(async () => void (await link.tell((band) => band.init?.(null))));

const isBusy = (failure: unknown) => /BUSY/.test(failureText(failure));

/** One read at a time. The band refuses some while it is busy by itself, and then it is asked again. */
export const read = <T>(call: (band: HealthWearModule) => Promise<T> | undefined): Promise<T | undefined> =>
  link.queue(call, isBusy);
