import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { bluetooth } from "@/platform/bluetooth";
import { isAddress } from "../names";
import { scanner } from "./exchange";
import type { CoolWearScanRecord } from "./scanner";

const LOOK_MS = 10_000;

/** The device's address, which on an iPhone only the advertisement tells. */
export const addressOf = ({ deviceId, advertis }: CoolWearScanRecord): string =>
  normalizeBleMac(bluetooth.knowsAddresses ? deviceId : advertis.mac || deviceId);

/**
 * By what the phone knows a device. The app keeps addresses, and an iPhone gives a device a name of its own: there it has
 * to be heard again first. What isn't heard is tried as it stands.
 */
export async function phoneIdOf(address: string): Promise<string> {
  if (bluetooth.knowsAddresses || !isAddress(address)) return address;
  const isWanted = (record: CoolWearScanRecord) => addressOf(record) === normalizeBleMac(address);
  const known = scanner.getFoundDevices().find(isWanted);
  if (known) return known.deviceId;
  const heard = await scanner.scan((record) => void (isWanted(record) && scanner.stop()), LOOK_MS);
  return heard.find(isWanted)?.deviceId ?? address;
}
