import { wait } from "@/core/async";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";

interface NativeScan {
  /** Subscribes to the module's sightings; answers the release. */
  listen(onHit: (hit: ScannedDevice) => void): () => void;
  start(): Promise<unknown>;
  stop(): Promise<unknown>;
  /** How long sightings come after the start was answered. */
  waitMs: number;
}

const signalOf = (hit?: ScannedDevice) => hit?.rssi ?? -999;

/** Tells each sighting with the strongest signal so far; answers each device once. */
export async function scanNative(scan: NativeScan, onFound: (device: ScannedDevice) => void): Promise<ScannedDevice[]> {
  const found = new Map<string, ScannedDevice>();
  const release = scan.listen((hit) => {
    const known = found.get(hit.deviceId);
    const device = { ...hit, rssi: signalOf(known) > signalOf(hit) ? known?.rssi : hit.rssi };
    found.set(hit.deviceId, device);
    onFound(device);
  });
  try {
    await scan.start();
    await wait(scan.waitMs);
  } finally {
    release();
    await scan.stop().catch(() => undefined);
  }
  return [...found.values()];
}
