/** The rings' and necklaces' own rule stands with the rules of all devices: `isCoolWearRingName`. */

const hexDigits = (text: string) => text.replace(/[^0-9a-f]/gi, "").toUpperCase();

/** Six pairs of hex digits with colons: what an iPhone calls a device is none. */
export const isAddress = (id: string): boolean => /^([0-9a-f]{2}:){5}[0-9a-f]{2}$/i.test(id);
export const isCoolWearK6BandName = (name: string): boolean => /^bk\d/i.test(name.trim());
export const isCoolWearBraceletName = (name: string): boolean => /^om_p1a/i.test(name.trim());
export const isCoolWearBraceletMac = (address: string): boolean => /^E100.{8}$/.test(hexDigits(address));

/** What a bracelet calls itself, also where only its address was heard; undefined when it is none. */
export function resolveBraceletName(name: string | undefined, mac: string): string | undefined {
  if (name && isCoolWearBraceletName(name)) return name.trim();
  return isCoolWearBraceletMac(mac) ? `OM_P1A_${hexDigits(mac).slice(-6)}` : undefined;
}
