import { kindOf } from "@/features/nights/devices/deviceKinds";
import { BedDouble, Bluetooth, Circle, Radio, Watch, Wifi } from "@/ui/lineIcons";

const ICONS = { bed: BedDouble, bluetooth: Bluetooth, circle: Circle, radio: Radio, watch: Watch, wifi: Wifi };

declare module "@/features/nights/devices/deviceKinds" {
  interface DeviceKind {
    icon?: keyof typeof ICONS;
  }
}

/** The line icon of a kind of device, by its adapter's id. */
export const iconOfAdapter = (adapterId: string) => ICONS[kindOf(adapterId)?.icon ?? "bluetooth"];
