import { createElement } from "react";
import type { AdapterId } from "@/features/nights/deviceCore/contract/families";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import type { KitIcon } from "@/ui";
import { BedDouble, Bluetooth, Circle, Radio, Watch, Wifi } from "@/ui/lineIcons";
import { wifiKinds } from "../control/setups";
import type { PairingKind } from "../control/types";

/** What is said while its kind of device is looked for. */
interface BluetoothTexts {
  idle: string;
  found: string;
  nothing: string;
}

interface PairingEntry {
  kind: PairingKind;
  adapterId: AdapterId;
  caption: string;
  Icon: KitIcon;
  isWorn?: boolean;
  /** Absent where the device is bound in another way. */
  bluetooth?: BluetoothTexts;
}

/** The kit lights up its icons; a line icon would hand that on to the browser, which complains. */
const line = (Icon: typeof Wifi): KitIcon =>
  function LineIcon({ active: _active, ...props }) {
    return createElement(Icon, props);
  };

const worn = (noun: string, idle = `请开启蓝牙与位置权限，将${noun}贴近手机并确保已通电`) => ({
  caption: "靠近手机通电",
  isWorn: true,
  bluetooth: { idle, found: "发现的设备", nothing: `点击「开始扫描」搜索附近${noun}` },
});

const CLOUD_BED = { caption: "扫码或填 SN", Icon: line(Wifi) };

const ENTRIES: readonly PairingEntry[] = [
  { kind: "coolwear", adapterId: "coolwear-ring", Icon: line(Bluetooth), ...worn("项链") },
  {
    kind: "ring",
    adapterId: "crp-smart-ring",
    Icon: line(Circle),
    ...worn("戒指", "请开启蓝牙，将戒指靠近手机并确保已通电"),
  },
  { kind: "bracelet", adapterId: "coolwear-bracelet", Icon: line(Watch), ...worn("手链") },
  { kind: "band", adapterId: "healthwear-band", Icon: line(Watch), ...worn("手环") },
  {
    kind: "pillow",
    adapterId: "snore-pillow",
    caption: "蓝牙连接",
    Icon: line(BedDouble),
    bluetooth: {
      idle: "请开启蓝牙，将枕头通电并贴近手机",
      found: "已配对 / 扫描到的枕头",
      nothing: "点击「开始扫描」搜索附近枕头；枕头需通电并贴近手机",
    },
  },
  { kind: "radar", adapterId: "radar-bio", caption: "蓝牙扫描", Icon: line(Radio) },
  { kind: "br-mattress", adapterId: "br-mattress", caption: "蓝牙配网", Icon: line(Wifi) },
  { kind: "qel-ib", adapterId: "qel-ib", ...CLOUD_BED },
  { kind: "qel-iswb", adapterId: "qel-iswb", ...CLOUD_BED },
  { kind: "qel-ip", adapterId: "qel-ip", ...CLOUD_BED },
];

export interface PairingType extends PairingEntry {
  name: string;
}

/** The types of devices that this build reaches, in the order in which they are offered. */
export const pairingTypes = (): PairingType[] =>
  ENTRIES.flatMap((entry) => {
    const name = getAdapter(entry.adapterId)?.name;
    if (name === undefined) return [];
    const joinsWifi = isQelMqttAdapter(entry.adapterId) && wifiKinds().includes(entry.kind);
    return [{ ...entry, name, ...(joinsWifi && { caption: "蓝牙配网或填 SN" }) }];
  });

/** What a user without devices is told that he can connect. */
export function reachableDevices(): string {
  const kinds = pairingTypes().map(({ kind }) => kind);
  const isWhole = (["ring", "band", "radar"] as const).every((kind) => kinds.includes(kind));
  return isWhole ? "戒指、手环或雷达" : "设备";
}
