import { isValidIotSn, normalizeIotSn, QEL_ADAPTER_IDS, type QelAdapterId } from "@/features/nights/beds/qelCatalog";

/** How the kinds begin the name that they tell over Bluetooth. */
const QEL_BLE_NAME_PREFIXES: Readonly<Record<QelAdapterId, readonly string[]>> = {
  "qel-ip": ["VQ-ip23001-", "VQ-IP23001-"],
  "qel-iswb": ["VQ-ISWB21200-", "VQ-ISWB21-", "VQ-ISWB-"],
  "qel-ib": [
    "VQN-0IB4321-",
    "VQN-0IB",
    "VQ-0IB4321-",
    "VQ-0IB",
    "NFY-0IB4321-",
    "DW6-0IB4326-",
    "NFY-0IB4326-",
    "NFY-0IB",
    "DW6-0IB",
  ],
};

/** The last piece of the text that is a serial number, else the whole text if it is one. */
function findIotSn(text: string, between: RegExp): string | null {
  const found = [text, ...text.split(between)].findLast(isValidIotSn);
  return found === undefined ? null : normalizeIotSn(found);
}

export const parseSnFromBleName = (name: string): string | null => findIotSn(name, /[-_\s]+/);

/** The serial number in the name of a device of this kind. */
export function matchQelBleName(name: string, adapterId: QelAdapterId): string | null {
  const told = name.toUpperCase();
  const isOfKind = QEL_BLE_NAME_PREFIXES[adapterId].some((prefix) =>
    told.includes(prefix.toUpperCase().replace(/-$/, "")),
  );
  return isOfKind ? parseSnFromBleName(name) : null;
}

export function identifyQelBleName(name: string): { adapterId: QelAdapterId; sn: string } | null {
  for (const adapterId of QEL_ADAPTER_IDS) {
    const sn = matchQelBleName(name, adapterId);
    if (sn) return { adapterId, sn };
  }
  return null;
}

/** What the code on a device says: a link with an "sn", a path that ends in the number, or the number alone. */
export function parseIotSnFromQr(text: string): string | null {
  const named = /(?:^|[?&#/])(?:sn|SN)=([\w-]+)/.exec(text.trim())?.[1] ?? "";
  return isValidIotSn(named) ? normalizeIotSn(named) : findIotSn(text, /[\s/?#&]+/);
}
