/*
 * Builds the device adapters for the necklace and the bracelet on top of the one coolwearNative
 * module. Pushed news passes through tell, which decides whether the app hears of it; pulls first
 * bring the module's held data up to date and then build a reading from what is held. So a pull
 * that fails or finds no link still answers with what was known before. Measurements take a
 * separate path through measureNow and silence the pushes while they run.
 */
import { wait, withTimeLimit } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DeviceAdapter, InstantMeasureKind, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { LinkLostError } from "../../bridge/linkCalls";
import { scanNative } from "../../bridge/nativeScan";
import { BRACELET_FACTS, NECKLACE_FACTS, wantedMeasurement } from "../adapterFacts";
import { resolveBraceletName } from "../names";
import { withExtra } from "../readings";
import { hasValues } from "../wearer";
import { coolwearNative } from "./coolwearNative";
import type { DeviceNews } from "./heldData";
import { measureNow } from "./measuring";
import { getMac, minutesOf, readingOf, wholeReading, withNight } from "./readings";

const NEWS_PAUSE_MS = 1200;
const RETRY_MS = 2000;
/** So long a new link waits to hear what the device can measure; it works without that. */
const FEATURES_MS = 5000;
/**
 * Matched against the failure's text: these are the failures after which a second pull is worth
 * trying.
 */
const NO_RECORD_YET = /未收到睡眠数据|SLEEP_SYNC_TIMEOUT/;

const log = createLog("CoolWearRing");

interface Kind {
  facts: typeof NECKLACE_FACTS;
  startScan(timeoutMs?: number): Promise<void>;
  /** The name under which a found device is listed; undefined for one of another kind. */
  nameOf(name: string | undefined, mac: string): string | undefined;
  /** The name by which a device is linked that no scan has found. */
  plainName: string;
}

/** The necklace and the bracelet differ in how they are found and what they are called. */
function createNativeAdapter({ facts, startScan, nameOf, plainName }: Kind): DeviceAdapter {
  const { id } = facts;
  // Taken as true until the device answers, so temperature stays listed if the question fails or
  // takes too long.
  let hasTemperature = true;
  let isMeasuring = false;

  /** A push counts only while this very device feeds the app. */
  const isFeeding = () =>
    deviceManager.getActiveAdapter()?.id === id && isActiveSession({ adapterId: id, deviceId: getMac() });

  function tell(news: DeviceNews): void {
    const { steps, sleep, sleepHistory, ...values } = news;
    const hasBody = hasValues(values);
    // A measurement's values are told together at its end; the battery alone is no reading.
    if (isMeasuring || !(hasBody || steps || sleep || sleepHistory) || !isFeeding()) return;
    // The time of measuring is set only when body values came along. News of steps alone must not
    // make vitals look fresh.
    const reading = readingOf(id, { ...values, steps, vitalsAt: hasBody ? Date.now() : undefined });
    deviceManager.emitDataUpdate(sleep || sleepHistory ? withNight(reading, { history: true }) : reading);
  }
  coolwearNative.onVitals(tell);
  coolwearNative.onMeasureComplete(tell);

  /** Whether a night with minutes has arrived. */
  async function pullNight(retry: boolean): Promise<boolean> {
    if (!(await coolwearNative.checkConnected())) return false;
    // Forgotten before the pull, so that the check at the end judges what this pull brought and
    // not a night held from earlier.
    coolwearNative.held.forgetNight();
    try {
      await coolwearNative.pullSleepData();
    } catch (failure) {
      log.warn("native sleep sync:", failure);
      // Other failures end here with false, as a repeat is meant for a record that has not come
      // yet. The second call passes false for retry, so there are at most two pulls.
      if (!retry || !NO_RECORD_YET.test(failureText(failure))) return false;
      await wait(RETRY_MS);
      return pullNight(false);
    }
    return minutesOf(coolwearNative.held.getNight().sleep) > 0;
  }

  // The pause gives pushed values time to arrive before the next request. Work passed as between
  // runs after that pause and before the device information is asked for.
  async function readNewest(between: () => Promise<unknown> = async () => {}): Promise<void> {
    await coolwearNative.syncDevData();
    await wait(NEWS_PAUSE_MS);
    await between();
    await coolwearNative.pullDevInfo();
  }
  // Does nothing without a link and logs a failure of the work instead of passing it on, so the
  // callers go on to build their reading from held data.
  async function attempt(name: string, work: () => Promise<unknown>): Promise<void> {
    if (!(await coolwearNative.checkConnected())) return;
    await work().catch((failure: unknown) => log.warn(name, failure));
  }

  async function refreshDeviceFeatures(): Promise<void> {
    await attempt("getCapabilities:", async () => {
      hasTemperature = await coolwearNative.hasTemperature();
    });
  }

  async function measure(kind: InstantMeasureKind = "health") {
    isMeasuring = true;
    try {
      return await measureNow(id, kind);
    } finally {
      // Must also run when the measurement throws; otherwise tell would stay silent from then on.
      isMeasuring = false;
    }
  }

  return {
    ...facts,
    // Worked out at each call, because refreshDeviceFeatures can change hasTemperature after the
    // adapter was built.
    getActiveCapabilities: () =>
      NECKLACE_FACTS.capabilities.filter((one) => hasTemperature || one !== DeviceCapability.TEMPERATURE),
    refreshDeviceFeatures,

    scan: (onFound, timeoutMs) =>
      scanNative(
        {
          listen: (onHit) =>
            coolwearNative.onScanResult((told) => {
              const mac = normalizeBleMac(told.mac || told.deviceId);
              // An empty address gives an empty name, so a hit without an address is dropped just
              // like a device of another kind.
              const name = mac && nameOf(told.name, mac);
              if (!name) return;
              const { rssi, battery = 0, isCharging: charging = false } = told;
              const hit = { deviceId: mac, mac, name, rssi, battery, charging, adapterId: id, raw: told };
              onHit({ ...hit, connectionType: "ble" } satisfies ScannedDevice);
            }),
          start: () => startScan(timeoutMs),
          stop: coolwearNative.stopScan,
          waitMs: 0,
        },
        onFound,
      ),
    stopScan: coolwearNative.stopScan,

    async connect(deviceId, hint) {
      // The hint's name comes first, then one derived from the address alone, then the plain name.
      await coolwearNative.connect(deviceId, hint?.name || (nameOf(undefined, deviceId) ?? plainName));
      // A timeout or failure here doesn't fail the connecting. The link may have dropped during
      // the wait, though, so it is checked once more before connect reports success.
      await withTimeLimit(refreshDeviceFeatures(), FEATURES_MS).catch(() => undefined);
      if (!coolwearNative.isConnected()) throw new LinkLostError();
    },
    disconnect: coolwearNative.disconnect,
    adoptLink: coolwearNative.adoptLink,
    isConnected: coolwearNative.isConnected,
    getMac,

    async pullLastData() {
      await attempt("native pullDevInfo:", () => readNewest());
      return withNight(wholeReading(id));
    },
    async pullAllData() {
      await attempt("native pullAll:", () => readNewest(() => pullNight(true)));
      return withNight(wholeReading(id), { history: true });
    },
    async pullSleepDataOnly({ retry = true } = {}) {
      // The reading is built either way, since steps and body values may still be held. The status
      // is added only when no night with minutes came.
      const isTold = await pullNight(retry);
      const reading = withNight(wholeReading(id), { history: true });
      return isTold ? reading : withExtra(reading, { sleepSyncStatus: "no_data" });
    },

    requestMeasurement: measure,
    async sendControl(command) {
      // Commands that ask for no measurement are passed over without an error.
      const kind = wantedMeasurement(command);
      if (kind) await measure(kind);
    },
  };
}

export const createNativeNecklaceAdapter = (): DeviceAdapter =>
  createNativeAdapter({
    facts: NECKLACE_FACTS,
    startScan: coolwearNative.startScan,
    // Accepts any name, even none, so a hit with an address is never turned down here.
    nameOf: (name) => name || "CoolWear",
    plainName: "CoolWear",
  });

export const createNativeBraceletAdapter = (): DeviceAdapter =>
  createNativeAdapter({
    facts: BRACELET_FACTS,
    startScan: coolwearNative.startBraceletScan,
    nameOf: resolveBraceletName,
    plainName: "OM_P1A",
  });
