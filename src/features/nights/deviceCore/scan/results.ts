/*
 * Turns raw scan hits into a sorted list with one entry for each device. dedupeScannedDevices
 * normalizes a hit, looks up its key, merges it into the entry held there and sorts at the end.
 * The key joins the adapter and the normalized id, so the same id under two adapters stays two
 * entries. No state outlives a call, and the given hits are not changed.
 */
import {
  isCoolWearRingName,
  isQelMqttAdapter,
  normalizeBleMac,
  normalizeRadarMac,
} from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { foundRankOf } from "../contract/families";
import type { ScannedDevice } from "../contract/types";

/**
 * Ranks a hit without rssi behind real readings; mergeScannedDevice turns it back into undefined.
 */
const NO_SIGNAL = -999;

function normalizedId({ adapterId, connectionType, deviceId, mac }: ScannedDevice): string {
  // This case and the next come before the connection type is looked at, so cloud hits of these
  // kinds are normalized too.
  if (kindOf(adapterId)?.isFoundByBareMac) return normalizeRadarMac(deviceId ?? "");
  if (isQelMqttAdapter(adapterId)) return (deviceId ?? "").trim().toUpperCase();
  return connectionType === "cloud" ? deviceId : normalizeBleMac(mac || deviceId);
}

export const scannedDeviceKey = (device: ScannedDevice): string => `${device.adapterId}:${normalizedId(device)}`;

/** Null for a hit that names no device. */
export function normalizeScannedDeviceFields(device: ScannedDevice): ScannedDevice | null {
  const deviceId = normalizedId(device);
  return deviceId ? { ...device, deviceId, mac: deviceId } : null;
}

/**
 * Cuts one note in full-width brackets from the end: "雷达（在线）" becomes "雷达".
 */
const withoutNote = (name: string) => name.replace(/（[^（]*）$/, "").trim();
const shorter = (a: string, b: string) => (b.length < a.length ? b : a);
const longer = (a: string, b: string) => (b.length > a.length ? b : a);

function mergeNames(heldName: string, freshName: string): string {
  const held = (heldName ?? "").trim();
  const fresh = (freshName ?? "").trim();
  if (!held || !fresh || held === fresh) return held || fresh;
  const base = withoutNote(held);
  // Same name but for the note: the shorter one is the one without it. An empty base, from a name
  // that is all note, doesn't count as a match.
  if (base && base === withoutNote(fresh)) return shorter(held, fresh);
  if (isCoolWearRingName(held) !== isCoolWearRingName(fresh)) return isCoolWearRingName(held) ? held : fresh;
  return longer(held, fresh);
}

const signalOf = ({ rssi }: ScannedDevice) => rssi ?? NO_SIGNAL;

/** Two hits of one device, the one already held first. */
export function mergeScannedDevice(heldHit: ScannedDevice, freshHit: ScannedDevice): ScannedDevice {
  const held = normalizeScannedDeviceFields(heldHit);
  const fresh = normalizeScannedDeviceFields(freshHit);
  // When one hit names no device the other is returned, normalized; when neither does, the fresh
  // one comes back as it was.
  if (!held || !fresh) return fresh ?? held ?? freshHit;
  const rssi = Math.max(signalOf(held), signalOf(fresh));
  // Fresh fields overwrite held ones, even with undefined, so the fields that must survive are set
  // after the spreads. Battery 35 and 0 give 35; 0 and absent give 0; both absent stay undefined.
  return {
    ...held,
    ...fresh,
    name: mergeNames(held.name, fresh.name),
    rssi: rssi === NO_SIGNAL ? undefined : rssi,
    battery: Math.max(held.battery ?? 0, fresh.battery ?? 0) || (fresh.battery ?? held.battery),
    charging: fresh.charging ?? held.charging,
    raw: fresh.raw ?? held.raw,
  };
}

export const sortScannedDevices = (devices: readonly ScannedDevice[]): ScannedDevice[] =>
  [...devices].sort(
    (a, b) =>
      foundRankOf(a.adapterId) - foundRankOf(b.adapterId) ||
      signalOf(b) - signalOf(a) ||
      (a.name ?? "").localeCompare(b.name ?? "", "zh-CN"),
  );

export function dedupeScannedDevices(devices: readonly ScannedDevice[]): ScannedDevice[] {
  const found = new Map<string, ScannedDevice>();
  for (const hit of devices) {
    const device = normalizeScannedDeviceFields(hit);
    if (!device) continue;
    const key = scannedDeviceKey(device);
    const held = found.get(key);
    found.set(key, held ? mergeScannedDevice(held, device) : device);
  }
  // Sorted after merging, because a later hit may have raised a device's signal or changed its
  // name.
  return sortScannedDevices([...found.values()]);
}
