/*
 * Holds the single link to the pillow's native module that this folder's other modules import,
 * together with the address form that they compare and send.
 */
import { once } from "@/core/async";
import { normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import { createDeviceLink } from "@/features/nights/wearables/bridge/deviceLink";
import { pillowModule } from "@/platform/pillowModule";
import type { PillowEvents, PillowModule } from "@/platform/pillowModule.types";
import { SNORE_PILLOW } from "./kinds";

/** Twelve bare upper-case hex digits, as the SDK wants them. */
export const normalizePillowMac = (mac: string | undefined): string => normalizeUserDeviceId(SNORE_PILLOW, mac);
export const isValidPillowMac = (mac: string): boolean => normalizePillowMac(mac).length === 12;

export const link = createDeviceLink<PillowModule, PillowEvents>(pillowModule);

/**
 * Scans and connects await this first. A module without init is simply passed over.
 */
export const ensureInit = once(async () => void (await link.tell((pillow) => pillow.init?.(null))));
