import { kindOf } from "@/features/nights/devices/deviceKinds";
import type { KitIcon } from "@/ui";
import { BedDouble, Bluetooth, Radio, Watch } from "@/ui/lineIcons";
import { Bracelet, Necklace, Pillow, Ring } from "./deviceDrawings";

const ICONS = {
  bed: BedDouble,
  bracelet: Bracelet,
  necklace: Necklace,
  pillow: Pillow,
  radio: Radio,
  ring: Ring,
  watch: Watch,
};

declare module "@/features/nights/devices/deviceKinds" {
  interface DeviceKind {
    icon?: keyof typeof ICONS;
  }
}

/** The icon of a kind of device, by its adapter's id: the same wherever the device is named. */
export function iconOfAdapter(adapterId: string): KitIcon {
  const icon = kindOf(adapterId)?.icon;
  return icon ? ICONS[icon] : Bluetooth;
}
