const RADARS = ["radar-bio", "br-mattress"];
const CLOUD_MATTRESSES = ["qel-ib", "qel-iswb"];
const CLOUD_DEVICES = [...CLOUD_MATTRESSES, "qel-ip", "mqtt-iot"];
export const WEARABLES: readonly string[] = ["coolwear-ring", "coolwear-bracelet", "crp-smart-ring", "healthwear-band"];

export const isOmeRadarAdapter = (adapterId: string) => RADARS.includes(adapterId);
export const isQelMattressAdapter = (adapterId: string) => CLOUD_MATTRESSES.includes(adapterId);
export const isQelMqttAdapter = (adapterId: string) => CLOUD_DEVICES.includes(adapterId);
export const isWearableAdapter = (adapterId: string) => WEARABLES.includes(adapterId);

const hexDigits = (text: string) => text.replace(/[^0-9a-f]/gi, "").toUpperCase();

/** A Bluetooth address as upper-case pairs joined by colons; any other text trimmed and upper-cased. */
export function normalizeBleMac(id: unknown): string {
  if (typeof id !== "string") return "";
  const digits = hexDigits(id);
  return digits.length === 12 ? (digits.match(/../g) ?? []).join(":") : id.trim().toUpperCase();
}

/** A radar's address: twelve bare upper-case hex digits, typed in whatever width. */
export const normalizeRadarMac = (id: string): string => hexDigits(id.normalize("NFKC"));

/** The radar prints its Wi-Fi address on the label; over Bluetooth its last byte differs. Null for any other address. */
export function mapRadarWifiMacToBle(mac: string): string | null {
  return mac.length === 12 && mac.endsWith("C618") ? `${mac.slice(0, 10)}1A` : null;
}

/** How a saved device's id is compared. Not for matching live readings, which use `normalizeBleMac`. */
export function normalizeUserDeviceId(adapterId: string, deviceId: string | undefined): string {
  const id = deviceId ?? "";
  if (isOmeRadarAdapter(adapterId) || adapterId === "snore-pillow") return hexDigits(id);
  return isQelMqttAdapter(adapterId) ? id.trim().toUpperCase() : id;
}

export const userDeviceKey = (adapterId: string, deviceId: string | undefined) =>
  `${adapterId}:${normalizeUserDeviceId(adapterId, deviceId)}`;

/** Whether an advertised name looks like a CoolWear ring or necklace. */
export const isCoolWearRingName = (name: string): boolean =>
  /^(?:hk|bj|bk)\d|coolwear|酷wear|戒指|ring/i.test(name.trim());
