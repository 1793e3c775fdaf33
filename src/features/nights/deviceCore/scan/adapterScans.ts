import { scanRankOf } from "../contract/families";
import type { DeviceAdapter, ScannedDevice } from "../contract/types";
import { filterAdaptersByDebugLock } from "../debugLock";
import { getBleAdapters, getRegisteredAdapters } from "../registry";
import { prepareBleScanForAdapter } from "./ownership";

const CLOUD_SCAN_MS = 3000;

export interface ScanOptions {
  /** Called with each hit as the adapter gives it. */
  onFound?: (device: ScannedDevice) => void;
  /** How long each adapter looks; its own time when absent. */
  timeoutMs?: number;
  /** Empty for all. */
  adapterIds?: readonly string[];
  /** Once aborted, no further adapter begins: its first step would drop the link that is being made. */
  signal?: AbortSignal;
}

function wanted(adapters: DeviceAdapter[], { adapterIds = [] }: ScanOptions): DeviceAdapter[] {
  return filterAdaptersByDebugLock(adapters).filter(({ id }) => !adapterIds.length || adapterIds.includes(id));
}

/** Lets one adapter look after another: they share the radio. One that fails ends the scan. */
async function scanEach(
  adapters: DeviceAdapter[],
  { onFound, signal }: ScanOptions,
  timeoutMs: number | undefined,
  prepare: (adapterId: string) => Promise<void> | void = () => {},
): Promise<ScannedDevice[]> {
  const hits: ScannedDevice[] = [];
  const report = (device: ScannedDevice) => {
    if (!signal?.aborted) onFound?.(device);
  };
  for (const adapter of adapters) {
    if (!signal?.aborted) await prepare(adapter.id);
    if (signal?.aborted) break;
    hits.push(...(await adapter.scan(report, timeoutMs)));
  }
  return hits;
}

/** The devices bound to the account, and those that are heard through their maker's cloud. */
export const scanCloud = (options: ScanOptions = {}): Promise<ScannedDevice[]> =>
  scanEach(
    wanted(getRegisteredAdapters(), options).filter(({ connectionType }) => connectionType === "cloud"),
    options,
    CLOUD_SCAN_MS,
  );

export function scanBle(options: ScanOptions = {}): Promise<ScannedDevice[]> {
  const adapters = wanted(getBleAdapters(), options).sort((a, b) => scanRankOf(a.id) - scanRankOf(b.id));
  return scanEach(adapters, options, options.timeoutMs, prepareBleScanForAdapter);
}

/** Stops the scans of all adapters, and only then fails when one of them did. */
export async function stopScan(): Promise<void> {
  const failures: unknown[] = [];
  for (const adapter of getBleAdapters()) await adapter.stopScan().catch((failure) => failures.push(failure));
  if (failures.length) throw failures[0];
}
