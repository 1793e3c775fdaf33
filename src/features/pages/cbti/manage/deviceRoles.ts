import { nightFactDeviceLabel } from "@/features/mind/cbti/store/nightFacts";
import type { CbtiDeviceRef, CbtiDeviceRole } from "@/features/mind/cbti/types";

/** Devices go by their place in the plan's list. */
export const NO_DEVICE = -1;

export function deviceName({ kind, id, radarNumber = 1 }: CbtiDeviceRef): string {
  const side = kind === "radar" ? ` · 雷达${radarNumber}` : "";
  return `${nightFactDeviceLabel(kind)} ${id.slice(-4)}${side}`;
}

export const holderOf = (devices: readonly CbtiDeviceRef[], role: CbtiDeviceRole): number =>
  devices.findIndex((device) => device.role === role);

/** An only device needs no choice to be the main one. */
export function mainDevice(devices: readonly CbtiDeviceRef[]): number {
  const [first, ...others] = devices;
  const isAlone = first !== undefined && !others.length && !first.role;
  return isAlone ? 0 : holderOf(devices, "primary_sleep");
}

/** Each role has one holder, and each device one role. */
export const giveRole = (devices: readonly CbtiDeviceRef[], chosen: number, role: CbtiDeviceRole): CbtiDeviceRef[] =>
  devices.map((device, place) => {
    if (place === chosen) return { ...device, role };
    if (device.role !== role) return device;
    const { role: _, ...without } = device;
    return without;
  });
