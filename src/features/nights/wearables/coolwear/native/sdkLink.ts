/*
 * Creates the one link through which the native module is called, and wraps the SDK's start-up in
 * once for callers to await.
 */
import { once } from "@/core/async";
import { coolwearModule } from "@/platform/coolwearModule";
import type { CoolWearEvents, CoolWearModule } from "@/platform/coolwearModule.types";
import { createDeviceLink } from "../../bridge/deviceLink";

export const link = createDeviceLink<CoolWearModule, CoolWearEvents>(coolwearModule);

export const ensureInit = once(async () => void (await link.tell((sdk) => sdk.init?.(null))));
