import { wait } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import type { Bluetooth, BluetoothSighting } from "@/platform/bluetooth.types";
import { isAddress } from "../names";
import { type Advertisement, parseAdvertisV02 } from "../protocol/advertisement";
import { SCAN_TIMEOUT_MS, UUID_SERVICE_ADVERTIS } from "../protocol/constants";

const SHORTEST_SCAN_MS = 2000;
const STATE_PAUSE_MS = 300;
const STOP_PAUSE_MS = 200;
const NO_SIGNAL = -100;
/** A difference in dBm that says nothing. */
const NOISE = 6;

const log = createLog("CoolWearScanner");

export interface CoolWearScanRecord {
  deviceId: string;
  name: string;
  rssi: number;
  advertis: Advertisement;
}

/** Looser than the devices' own rule: all that may be one is worth showing. */
const isLikelyName = (name: string) => /(?:hk|bj)\d|coolwear|戒指|ring/i.test(name);

/** Null for what has nothing of such a device. */
function recordOf({ id, localName, name: told, rssi, manufacturerData }: BluetoothSighting): CoolWearScanRecord | null {
  const name = localName || told || "BLE Device";
  const address = isAddress(id) ? id.toUpperCase() : "";
  const advertis = (manufacturerData && parseAdvertisV02(manufacturerData)) ?? {
    mac: address,
    batteryLevel: 0,
    isCharging: false,
  };
  if (!advertis.mac && !isLikelyName(name) && !manufacturerData) return null;
  return { deviceId: id, name, rssi: rssi ?? NO_SIGNAL, advertis };
}

/** Whether a device was heard as well before. One that is likely meant is told again whenever it comes nearer. */
function isDuplicate(known: CoolWearScanRecord | undefined, { rssi, name, advertis }: CoolWearScanRecord): boolean {
  if (!known) return false;
  const isMeant = isLikelyName(name) || advertis.mac !== "";
  return rssi <= known.rssi + (isMeant ? 0 : NOISE);
}

async function assertPoweredOn(bluetooth: Bluetooth): Promise<void> {
  const state = await bluetooth.state().catch((failure) => {
    log.warn("state() error:", failure);
    return "Unknown";
  });
  if (!["PoweredOn", "Unknown"].includes(state)) throw new Error(`BLE_NOT_ON:${state}`);
  // The state is unknown right after the app's start.
  if (state === "Unknown") await wait(STATE_PAUSE_MS);
}

/** Looks for the devices whose maker's SDK isn't here. */
export function createCoolWearScanner(bluetooth: Bluetooth) {
  const found = new Map<string, CoolWearScanRecord>();
  let end: (() => void) | null = null;

  async function stop(): Promise<void> {
    const wasScanning = end !== null;
    end?.();
    end = null;
    await bluetooth.stopScan().catch(() => undefined);
    if (wasScanning) await wait(STOP_PAUSE_MS);
  }

  async function start(onSighting: (sighting: BluetoothSighting) => void): Promise<void> {
    const onFailure = (failure: unknown) => log.warn("discover error:", failure);
    try {
      await bluetooth.startScan([UUID_SERVICE_ADVERTIS], onSighting, onFailure);
    } catch (refused) {
      log.warn("filtered scan failed:", refused);
      await bluetooth.startScan(null, onSighting, onFailure).catch(async (failure: unknown) => {
        await stop();
        throw new Error(`SCAN_START_FAIL:${failureText(failure)}`);
      });
    }
  }

  return {
    /** Tells each device as it is heard and whenever it is heard better; answers them all at the end. */
    async scan(
      onFound: (record: CoolWearScanRecord) => void,
      timeoutMs = SCAN_TIMEOUT_MS,
    ): Promise<CoolWearScanRecord[]> {
      const endAt = Date.now() + Math.max(timeoutMs, SHORTEST_SCAN_MS);
      await assertPoweredOn(bluetooth);
      await stop();
      found.clear();
      const stopped = new Promise<void>((resolve) => {
        end = resolve;
      });
      const mine = end;
      await start((sighting) => {
        const record = sighting.id ? recordOf(sighting) : null;
        if (end !== mine || !record || isDuplicate(found.get(record.deviceId), record)) return;
        found.set(record.deviceId, record);
        onFound(record);
      });
      await Promise.race([stopped, wait(endAt - Date.now())]);
      const records = [...found.values()];
      // Another scan may have begun since this one was stopped.
      if (end === mine) await stop();
      return records;
    },
    /** At any time; never fails. Ends the scan at once. */
    stop,
    getFoundDevices: (): CoolWearScanRecord[] => [...found.values()],
  };
}
