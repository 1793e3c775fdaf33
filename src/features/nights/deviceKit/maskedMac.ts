const TAIL = 5;
const addressOf = (id: string) => id.replace(/[^0-9a-f:]/gi, "");

/** An address as the user may show it around; one that is no longer than its tail stands whole. */
export function maskedMac(mac: string): string {
  const address = addressOf(mac);
  return address.length > TAIL ? `···${address.slice(-TAIL)}` : address || "--";
}

/** What tells a device from another one of its kind. */
export const macTail = (id: string): string => `···${addressOf(id).slice(-TAIL) || "--"}`;
