import { OTHERS_LET_GO, QUIET_SCAN } from "@/features/nights/deviceCore/scan/ownershipSteps";
import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";

export const RADAR_BIO_ADAPTER_ID = "radar-bio";
/** The thin mattress with a radar in it, which is only reached through the cloud. */
export const BR_MATTRESS_ADAPTER_ID = "br-mattress";

/** The radar prints its Wi-Fi address on the label; over Bluetooth its last byte differs. Null for any other address. */
export function mapRadarWifiMacToBle(mac: string): string | null {
  return mac.length === 12 && mac.endsWith("C618") ? `${mac.slice(0, 10)}1A` : null;
}

export const radarKinds = {
  family: "radar",
  lockLabel: "仅雷达",
  kinds: {
    [RADAR_BIO_ADAPTER_ID]: {
      name: "Velmo生物雷达",
      noun: "雷达",
      sort: "radar",
      icon: "radio",
      heardAs: mapRadarWifiMacToBle,
      isFoundByBareMac: true,
      order: { listed: 6, scanned: 5, found: 0 },
      memory: "none",
      radio: { scan: { ...QUIET_SCAN, hides: { from: "radar", devicesOf: "snore-pillow" } }, connect: OTHERS_LET_GO },
      link: {
        comesBack: true,
        notOpened: {
          nearby: "请确认雷达已通电、靠近手机，并开启手机蓝牙。",
          cloud: "请确认雷达已通电联网，且手机网络正常。",
          toast: "生物雷达连接失败",
        },
      },
      pairing: { way: "radar" },
    },
    [BR_MATTRESS_ADAPTER_ID]: {
      name: "Velmo智能床垫-薄",
      noun: "床垫",
      sort: "radar",
      icon: "bed",
      isOnlyInCloud: true,
      order: { listed: 7, found: 1 },
      memory: "none",
      pairing: { way: "address" },
    },
  },
} satisfies DeviceFamilyRecord;
