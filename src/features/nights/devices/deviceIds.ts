import { kindOf } from "./deviceKinds";

export const isOmeRadarAdapter = (adapterId: string) => kindOf(adapterId)?.sort === "radar";
/** A mattress or pillow that tells its maker's cloud. */
export const isQelMqttAdapter = (adapterId: string) => kindOf(adapterId)?.sort === "bed";
export const isQelMattressAdapter = (adapterId: string) => kindOf(adapterId)?.isMattress === true;
export const isWearableAdapter = (adapterId: string) => kindOf(adapterId)?.sort === "worn";

const hexDigits = (text: string) => text.replace(/[^0-9a-f]/gi, "").toUpperCase();

/** A Bluetooth address as upper-case pairs joined by colons; any other text trimmed and upper-cased. */
export function normalizeBleMac(id: unknown): string {
  if (typeof id !== "string") return "";
  const digits = hexDigits(id);
  return digits.length === 12 ? (digits.match(/../g) ?? []).join(":") : id.trim().toUpperCase();
}

/** A radar's address: twelve bare upper-case hex digits, typed in whatever width. */
export const normalizeRadarMac = (id: string): string => hexDigits(id.normalize("NFKC"));

/** How a saved device's id is compared. Not for matching live readings, which use `normalizeBleMac`. */
export function normalizeUserDeviceId(adapterId: string, deviceId: string | undefined): string {
  const id = deviceId ?? "";
  const sort = kindOf(adapterId)?.sort;
  if (sort === "radar" || sort === "pillow") return hexDigits(id);
  return sort === "bed" ? id.trim().toUpperCase() : id;
}

export const userDeviceKey = (adapterId: string, deviceId: string | undefined) =>
  `${adapterId}:${normalizeUserDeviceId(adapterId, deviceId)}`;

/** Whether an advertised name looks like a CoolWear ring or necklace. */
export const isCoolWearRingName = (name: string): boolean =>
  /^(?:hk|bj|bk)\d|coolwear|酷wear|戒指|ring/i.test(name.trim());
