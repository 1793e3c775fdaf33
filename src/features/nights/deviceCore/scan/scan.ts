import { wait } from "@/core/async";
import { adapterIdsOf } from "@/features/nights/devices/deviceKinds";
import type { ScannedDevice } from "../contract/types";
import { scanBle, scanCloud, stopScan } from "./adapterScans";
import { prepareBleScanForAdapter } from "./ownership";
import { dedupeScannedDevices, normalizeScannedDeviceFields } from "./results";

/** How long each Bluetooth family is looked for. */
export const SCAN_TIMEOUT_MS = 15_000;
const SETTLE_MS = 200;

let running: AbortController | undefined;
let lastFound: readonly ScannedDevice[] = [];

/** What the last scan found that ran to its end. */
export const getScannedDevices = (): ScannedDevice[] => [...lastFound];

function leaveScan(): void {
  running?.abort();
  running = undefined;
}

/** While somebody looks for a device, what nobody asked for keeps off the radio. */
export const isScanning = (): boolean => running !== undefined;

/** Ends the scan that is running, at once for the one who waits for it. */
export async function stopBleScan(): Promise<void> {
  leaveScan();
  await stopScan();
}

async function freeRadio(): Promise<void> {
  await stopScan().catch(() => undefined);
  await wait(SETTLE_MS);
}

/** Leaves the radio free, whatever its SDKs answer. */
export function prepareBleScan(): Promise<void> {
  leaveScan();
  return freeRadio();
}

const aborted = (signal: AbortSignal): Promise<null> =>
  new Promise((resolve) => signal.addEventListener("abort", () => resolve(null), { once: true }));

/**
 * Looks in the cloud, then over Bluetooth. Null when somebody stopped the scan or began another one: it then tells
 * nothing more, not even that it failed.
 */
export function startBleScan(
  onFound?: (device: ScannedDevice) => void,
  timeoutMs = SCAN_TIMEOUT_MS,
  { adapterIds }: { adapterIds?: readonly string[] } = {},
): Promise<ScannedDevice[] | null> {
  leaveScan();
  const scan = new AbortController();
  running = scan;
  const { signal } = scan;
  const options = {
    timeoutMs,
    adapterIds,
    signal,
    onFound(hit: ScannedDevice) {
      const device = normalizeScannedDeviceFields(hit);
      if (device) onFound?.(device);
    },
  };

  async function look(): Promise<ScannedDevice[] | null> {
    const inCloud = await scanCloud(options);
    if (signal.aborted) return null;
    await freeRadio();
    // A pillow whose link was just dropped needs longer than the others before it can be found.
    const pillow = adapterIdsOf("pillow").find((id) => adapterIds?.includes(id));
    if (pillow && !signal.aborted) await prepareBleScanForAdapter(pillow);
    const nearby = await scanBle(options);
    if (signal.aborted) return null;
    lastFound = dedupeScannedDevices([...inCloud, ...nearby]);
    return getScannedDevices();
  }

  return Promise.race([look(), aborted(signal)]).finally(() => {
    if (running === scan) running = undefined;
  });
}
