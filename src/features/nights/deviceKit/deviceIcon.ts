import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { BedDouble, Bluetooth, Radio, Watch, Wifi } from "@/ui/lineIcons";

/** The line icon of a kind of device, by its adapter's id. */
export function iconOfAdapter(adapterId: string) {
  if (adapterId === "radar-bio") return Radio;
  if (isQelMqttAdapter(adapterId) || adapterId === "br-mattress") return Wifi;
  if (adapterId === "snore-pillow") return BedDouble;
  return /band|bracelet/.test(adapterId) ? Watch : Bluetooth;
}
