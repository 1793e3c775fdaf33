import { getAdapterIds } from "@/features/nights/deviceCore/contract/families";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { iconOfAdapter } from "@/features/nights/deviceKit/deviceIcon";
import { isWearableAdapter } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import type { KitIcon } from "@/ui";
import { wifiKinds } from "../control/setups";
import { traitsOf } from "../control/traits";
import type { AccountWayName } from "./accountWays";

/** What is said while its kind of device is looked for. */
interface BluetoothTexts {
  idle: string;
  found: string;
  nothing: string;
  /** After a scan that heard none. */
  missing: string;
}

declare module "@/features/nights/devices/deviceKinds" {
  interface DeviceKind {
    /**
     * How the device is added. "nearby": the phone finds it. "radar": that, or by its printed address. "none": nobody
     * can add it. The others are bound to the account by what they are called there.
     */
    pairing: {
      way: "nearby" | "radar" | "none" | AccountWayName;
      /** The texts, where they differ from what is said of all that is worn. */
      texts?: Partial<BluetoothTexts>;
    };
  }
}

export interface PairingType {
  adapterId: string;
  name: string;
  caption: string;
  Icon: KitIcon;
  isWorn: boolean;
  /** Absent where the device is bound in another way. */
  bluetooth?: BluetoothTexts;
}

function captionOf(adapterId: string): string {
  const joinsWifi = wifiKinds().includes(adapterId);
  switch (kindOf(adapterId)?.pairing.way) {
    case "serial":
      return joinsWifi ? "蓝牙配网或填 SN" : "扫码或填 SN";
    case "address":
      return "蓝牙配网";
    case "radar":
      return "蓝牙扫描";
    default:
      return isWearableAdapter(adapterId) ? "靠近手机通电" : "蓝牙连接";
  }
}

function bluetoothTexts(adapterId: string): BluetoothTexts {
  const { name, pairing } = kindOf(adapterId) ?? {};
  const { noun } = traitsOf(adapterId);
  return {
    idle: `请开启蓝牙与位置权限，将${noun}贴近手机并确保已通电`,
    found: "发现的设备",
    nothing: `点击「开始扫描」搜索附近${noun}`,
    missing: `未发现${name}。请贴近手机、确认已通电，并授予位置权限`,
    ...pairing?.texts,
  };
}

function pairingType(adapterId: string): PairingType[] {
  const way = kindOf(adapterId)?.pairing.way;
  const name = getAdapter(adapterId)?.name;
  if (!way || way === "none" || name === undefined) return [];
  return [
    {
      adapterId,
      name,
      caption: captionOf(adapterId),
      Icon: iconOfAdapter(adapterId),
      isWorn: isWearableAdapter(adapterId),
      ...(way === "nearby" && { bluetooth: bluetoothTexts(adapterId) }),
    },
  ];
}

/** The types of devices that this build reaches, in the order in which they are offered. */
export const pairingTypes = (): PairingType[] => getAdapterIds().flatMap(pairingType);

/** What a user without devices is told that he can connect. */
export function reachableDevices(): string {
  const nouns = pairingTypes().map(({ adapterId }) => traitsOf(adapterId).noun);
  return ["戒指", "手环", "雷达"].every((noun) => nouns.includes(noun)) ? "戒指、手环或雷达" : "设备";
}
