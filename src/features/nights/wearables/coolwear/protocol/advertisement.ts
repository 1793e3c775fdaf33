import { formatMac, type Power, powerOf } from "./parsers";

export interface Advertisement extends Power {
  /** "" when the device doesn't tell it. */
  mac: string;
  deviceType?: number;
  protocolVersion?: number;
}

/** What the device says of itself in its manufacturer data; undefined for too few bytes. */
export function parseAdvertisV02(bytes: Uint8Array): Advertisement | undefined {
  const [deviceType, protocolVersion, power = 0] = bytes;
  if (bytes.length < 9) return undefined;
  return { deviceType, protocolVersion, ...powerOf(power), mac: formatMac(bytes.subarray(3, 9)) };
}
