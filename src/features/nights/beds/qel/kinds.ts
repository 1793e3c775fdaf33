/*
 * Describes the QEL beds and the pillow as device kinds, with names from the catalog. `bed`
 * supplies the shared traits, and single entries override them by spreading.
 */
import type { DeviceFamilyRecord, DeviceKind } from "@/features/nights/devices/deviceKinds";
import { MQTT_IOT_ADAPTER_ID, QEL_DEVICE_CATALOG } from "../qelCatalog";

const bed = ({ name }: { name: string }, listed: number, found: number) =>
  ({
    name,
    sort: "bed",
    icon: "bed",
    order: { listed, found },
    memory: "none",
    pairing: { way: "serial" },
  }) satisfies DeviceKind;

/**
 * Also the base of the `MQTT_IOT_ADAPTER_ID` entry, which replaces `order` whole and so has no
 * `listed` place.
 */
const mattress = bed(QEL_DEVICE_CATALOG["qel-ib"], 8, 1);

export const qelKinds: DeviceFamilyRecord = {
  family: "mqtt",
  lockLabel: "仅 QEL MQTT",
  kinds: {
    "qel-ib": { ...mattress, isMattress: true },
    "qel-iswb": { ...bed(QEL_DEVICE_CATALOG["qel-iswb"], 9, 2), isMattress: true },
    "qel-ip": { ...bed(QEL_DEVICE_CATALOG["qel-ip"], 10, 3), icon: "pillow" },
    [MQTT_IOT_ADAPTER_ID]: { ...mattress, order: { found: 4 }, replacedBy: "qel-ib" },
  },
};
