/*
 * Fits the necklace, reached over the app's own Bluetooth exchange, to the adapter and link
 * contracts that the rest of the app uses. Requests go out through `ask` and `readSummary`; the
 * pulls wait for them and then take the result from `wholeReading` instead of from the single
 * answers. The adapter and `bleLink` share one connection, so a disconnect through either ends the
 * link for both.
 */
import { wait } from "@/core/async";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { NativeLink } from "@/features/nights/deviceCore/contract/link";
import type { DeviceAdapter, ScannedDevice, SensorData } from "@/features/nights/deviceCore/contract/types";
import { NECKLACE_FACTS, wantedMeasurement } from "../adapterFacts";
import { CMD } from "../protocol/constants";
import { withExtra } from "../readings";
import { addressOf } from "./address";
import { ask, connection, onLinkChange, scanner } from "./exchange";
import { measureNow } from "./measuring";
import {
  attempt,
  connectNecklace,
  disconnectNecklace,
  forgetNecklace,
  getMac,
  getPower,
  readSummary,
  wholeReading,
} from "./necklace";
import { requestAutoHeartRate, requestAutoHrv, requestAutoSpo2, requestAutoTemp, requestDeviceInfo } from "./requests";
import type { CoolWearScanRecord } from "./scanner";

const PAUSE_MS = 120;

/**
 * `deviceId` becomes the address and not the phone's own id, so that a device keeps one identity
 * across phones. Where the phone hides addresses and the advertisement has none, the phone's id
 * remains.
 */
function scanned(record: CoolWearScanRecord): ScannedDevice {
  const { name, rssi, advertis } = record;
  const { id: adapterId, connectionType } = NECKLACE_FACTS;
  const { batteryLevel: battery, isCharging: charging } = advertis;
  const mac = addressOf(record);
  return { deviceId: mac, mac, name, rssi, battery, charging, adapterId, connectionType, raw: record };
}

/** The necklace as the app itself talks to it, in builds without its maker's SDK. */
export const createBleNecklaceAdapter = (): DeviceAdapter => ({
  ...NECKLACE_FACTS,
  // The necklace's HRV comes from what it records by itself: there is nothing to measure on demand.
  getActiveCapabilities: () => NECKLACE_FACTS.capabilities.filter((one) => one !== DeviceCapability.HRV),

  scan: async (onFound, timeoutMs) =>
    (await scanner.scan((record) => onFound(scanned(record)), timeoutMs)).map(scanned),
  stopScan: scanner.stop,
  connect: connectNecklace,
  disconnect: disconnectNecklace,
  isConnected: connection.isConnected,
  getMac,

  // Whether the summary came isn't looked at here, unlike in `pullSleepDataOnly`: an older reading
  // may be the answer.
  async pullLastData() {
    await attempt("pullLastData:", readSummary());
    return wholeReading();
  },
  async pullAllData() {
    // What the necklace has recorded by itself is asked for last; of that only the HRV is shown.
    const reads = [
      () => ask(CMD.GET_DEVICE_INFO, requestDeviceInfo),
      readSummary,
      () => ask(CMD.SYNC_AUTO_HEARTRATE, requestAutoHeartRate),
      () => ask(CMD.SYNC_AUTO_HRV, requestAutoHrv),
      () => ask(CMD.SYNC_AUTO_SPO2, requestAutoSpo2),
      () => ask(CMD.SYNC_AUTO_TEMP, requestAutoTemp),
    ];
    // The reads are functions, so each request starts only when its turn comes; a list of promises
    // would start all six at once. The pause follows each read, the last one too.
    for (const read of reads) {
      await attempt("pullAll:", read());
      await wait(PAUSE_MS);
    }
    return wholeReading();
  },
  async pullSleepDataOnly(): Promise<SensorData> {
    const isTold = await attempt("pullSleepDataOnly ble:", readSummary());
    // Taken only after the summary, so that it holds what that brought. Both a summary that wasn't
    // told and a night of 0 minutes end in "no_data".
    const reading = wholeReading();
    // Without a new night the reading still holds the one before it.
    return isTold && reading.sleep?.totalMinutes ? reading : withExtra(reading, { sleepSyncStatus: "no_data" });
  },

  requestMeasurement: measureNow,
  async sendControl(command) {
    const kind = wantedMeasurement(command);
    // A command that asks for no measurement ends quietly, without a failure.
    if (kind) await measureNow(kind);
  },
});

export const bleLink: NativeLink = {
  isAvailable: () => true,
  isLinkUp: async () => connection.isConnected(),
  isLinkUpSync: connection.isConnected,
  tellsEveryLoss: true,
  // `getMac` may answer an empty text, which the contract's callers get as null.
  getLinkedMac: async () => getMac() || null,
  stopScan: scanner.stop,
  disconnect: disconnectNecklace,
  clearSessionCache: forgetNecklace,
  getVitals: getPower,
  // Only the state is passed on: these events carry neither an address nor an error.
  onConnectionStateChange: (listener) => onLinkChange((connected) => listener({ connected })),
};
