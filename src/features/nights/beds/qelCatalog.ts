/** The mattresses and the pillow that report through their maker's cloud, and how their serial numbers are written. */

export const QEL_ADAPTER_IDS = ["qel-ib", "qel-iswb", "qel-ip"] as const;
export const QEL_MODELS = ["QEL-IB", "QEL-ISWB", "QEL-IP"] as const;
/** An old name of the first mattress, which lists may still hold. */
export const MQTT_IOT_ADAPTER_ID = "mqtt-iot";
/** For requests that name no kind. */
export const DEFAULT_IOT_PRODUCT_KEY = "velmo_mvp";

export type QelAdapterId = (typeof QEL_ADAPTER_IDS)[number];
export type QelProductKey = "qel_ib" | "qel_iswb" | "qel_ip";

export interface QelDeviceSpec {
  adapterId: QelAdapterId;
  /** By which the server names the kind. */
  model: (typeof QEL_MODELS)[number];
  name: string;
  /** Names the kind in requests, and the layout of its messages. */
  productKey: QelProductKey;
}

export const QEL_DEVICE_CATALOG: Readonly<Record<QelAdapterId, QelDeviceSpec>> = {
  "qel-ib": {
    adapterId: "qel-ib",
    model: "QEL-IB",
    name: "Velmo智能床垫",
    productKey: "qel_ib",
  },
  "qel-iswb": {
    adapterId: "qel-iswb",
    model: "QEL-ISWB",
    name: "Velmo智能撑腰床垫",
    productKey: "qel_iswb",
  },
  "qel-ip": {
    adapterId: "qel-ip",
    model: "QEL-IP",
    name: "Velmo智能枕",
    productKey: "qel_ip",
  },
};

export const QEL_DEVICE_LIST: readonly QelDeviceSpec[] = QEL_ADAPTER_IDS.map((id) => QEL_DEVICE_CATALOG[id]);

export const isQelPairKind = (adapterId: string): adapterId is QelAdapterId =>
  QEL_ADAPTER_IDS.some((id) => id === adapterId);

export function qelSpecForAdapter(adapterId: string): QelDeviceSpec | undefined {
  const id = adapterId === MQTT_IOT_ADAPTER_ID ? "qel-ib" : adapterId;
  return isQelPairKind(id) ? QEL_DEVICE_CATALOG[id] : undefined;
}

/** Servers write a model with or without its hyphen, or with blanks. */
export function adapterIdForQelModel(model: string | undefined): QelAdapterId | null {
  const written = (model ?? "")
    .trim()
    .toUpperCase()
    .replace(/[\s-]+/g, "-");
  const place = QEL_MODELS.findIndex((known) => written === known || written === known.replace("-", ""));
  return QEL_ADAPTER_IDS[place] ?? null;
}

/** How a serial number is stored, compared and sent. */
export const normalizeIotSn = (sn: string): string => sn.trim().toUpperCase();

export function isValidIotSn(sn: string): boolean {
  const number = normalizeIotSn(sn);
  return /^[A-Z\d][A-Z\d_-]{5,63}$/.test(number) && /\d/.test(number);
}
