import { isValidIotSn, normalizeIotSn } from "@/features/nights/beds/qelCatalog";
import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";

const MAC_LENGTH = 12;

/** An address of twelve hex digits, typed in whatever way; null for anything else. */
export function readMac(text: string): string | null {
  const digits = normalizeRadarMac(text);
  return digits.length === MAC_LENGTH ? digits : null;
}

/** The serial number printed on a device; null for what can't be one. */
export const readSerialNumber = (text: string): string | null => (isValidIotSn(text) ? normalizeIotSn(text) : null);
