import { once } from "@/core/async";
import { failureText } from "@/core/log";
import { crpModule } from "@/platform/crpModule";
import type { CrpEvents, CrpModule } from "@/platform/crpModule.types";
import { createDeviceLink } from "../bridge/deviceLink";

export const link = createDeviceLink<CrpModule, CrpEvents>(crpModule);

export const ensureInit = once(async () => void (await link.tell((ring) => ring.init?.())));

const isBusy = (failure: unknown) => /BUSY|already in progress/.test(failureText(failure));

/** One read at a time: the ring refuses a second one. So it does while it is busy by itself, and then it is asked again. */
export const read = <T>(call: (ring: CrpModule) => Promise<T> | undefined): Promise<T | undefined> =>
  link.queue(call, isBusy);
