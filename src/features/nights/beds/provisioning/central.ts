import { createSerialQueue, TimeLimitError, wait, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { prepareQelWifiConnect, prepareQelWifiScan } from "@/features/nights/deviceCore/scan/ownership";
import { bluetooth } from "@/platform/bluetooth";
import type { BluetoothSighting } from "@/platform/bluetooth.types";

const SCAN_MS = 15_000;
const CONNECT_MS = 15_000;
const POWER_MS = 8000;
const POWER_LOOK_MS = 250;
const MTU = 185;
/** The packet size that every device takes. */
const SMALLEST_MTU = 23;

const log = createLog("BedWifi");

/** Right after the app's start, or after the user has switched it on, the phone takes a moment to say so. */
async function waitPoweredOn(): Promise<void> {
  const endAt = Date.now() + POWER_MS;
  while ((await bluetooth.state().catch(() => "Unknown")) !== "PoweredOn") {
    if (Date.now() >= endAt) throw new Error("蓝牙未开启，请在系统设置中打开蓝牙");
    await wait(POWER_LOOK_MS);
  }
}

/** Ends the scan that runs or is about to. */
let endScan: (() => void) | null = null;

/** Ends the scan at once: it answers what it has found. Never fails. */
export async function stopScan(): Promise<void> {
  const end = endScan;
  endScan = null;
  end?.();
  if (end) await bluetooth.stopScan().catch(() => undefined);
}

/** Tells each device once, as it is first heard; answers them in that order. */
export async function scanFor(
  read: (sighting: BluetoothSighting) => ScannedDevice | null,
  onFound: (device: ScannedDevice) => void,
): Promise<ScannedDevice[]> {
  await stopScan();
  const found = new Map<string, ScannedDevice>();
  const ended = new Promise<void>((resolve) => {
    endScan = resolve;
  });
  const mine = endScan;
  try {
    await prepareQelWifiScan();
    await waitPoweredOn();
    if (endScan !== mine) return [];
    const onFailure = (failure: unknown) => {
      log.warn("scan ended early:", failure);
      if (endScan === mine) void stopScan();
    };
    await bluetooth
      .startScan(
        null,
        (sighting) => {
          const device = endScan === mine && !found.has(sighting.id) ? read(sighting) : null;
          if (!device) return;
          found.set(sighting.id, device);
          onFound(device);
        },
        onFailure,
      )
      .catch(onFailure);
    await Promise.race([ended, wait(SCAN_MS)]);
    return [...found.values()];
  } finally {
    if (endScan === mine) await stopScan();
  }
}

/** One set-up at a time: its page may have been closed and opened again while a device still thinks. */
const runs = createSerialQueue();

async function link<T>(deviceId: string, work: (mtu: number) => Promise<T>, farText?: string): Promise<T> {
  await stopScan();
  await prepareQelWifiConnect();
  await waitPoweredOn();
  await bluetooth.connect(deviceId, CONNECT_MS).catch((failure: unknown) => {
    throw farText ? new Error(farText) : failure;
  });
  try {
    // iPhones and some devices settle the packet size by themselves.
    return await work(await bluetooth.requestMtu(deviceId, MTU).catch(() => SMALLEST_MTU));
  } finally {
    await bluetooth.disconnect(deviceId).catch(() => undefined);
  }
}

/** Links the device for as long as the work takes. */
export const withLink = <T>(...run: Parameters<typeof link<T>>): Promise<T> => runs.run(() => link(...run));

/** Fails with this text when the device takes too long. */
export const within = <T>(ms: number, text: string, work: Promise<T>): Promise<T> =>
  withTimeLimit(work, ms).catch((failure: unknown) => {
    throw failure instanceof TimeLimitError ? new Error(text) : failure;
  });

export const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);
