/*
 * Fits the band's native wrapper to the device contract of the app: scanning, linking, pulling
 * values and nights, and measuring on request. What the band pushes goes to `deviceManager`, and
 * only while this band is the active one; what is pulled goes back to the caller. Both ways share
 * `night`, which fills in for readings without a night of their own and ends with the link.
 * `isMeasuring` holds pushed vitals back during a measurement. Failed pulls are logged and
 * answered with what is already known.
 */
import { wait, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type {
  DeviceAdapter,
  InstantMeasureKind,
  ScannedDevice,
  SensorData,
} from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { isCoolWearRingName, normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import type {
  HealthWearCapabilityFlags,
  HealthWearEvents,
  HealthWearSleepSummary,
} from "@/platform/healthwearModule.types";
import { LinkLostError } from "../bridge/linkCalls";
import { scanNative } from "../bridge/nativeScan";
import { healthwearNative } from "./healthwearNative";
import { newestNight, nightsOf } from "./historyBundle";
import { HEALTHWEAR_BAND, healthwearKinds } from "./kinds";
import { measureNow } from "./measuring";
import { bodyReading, getMac, wholeReading, withNight } from "./readings";
import { hasBodyValues } from "./vitals";

/**
 * Offered for each band, even before it has told its flags.
 */
const CAPABILITIES = [
  DeviceCapability.SLEEP_MONITOR,
  DeviceCapability.HEART_RATE,
  DeviceCapability.SPO2,
  DeviceCapability.STEPS,
  DeviceCapability.BATTERY,
];
/** What only some bands can do. */
const FURTHER: readonly [keyof HealthWearCapabilityFlags, DeviceCapability][] = [
  ["hrv", DeviceCapability.HRV],
  ["temperature", DeviceCapability.TEMPERATURE],
  ["stress", DeviceCapability.STRESS],
  ["bloodPressure", DeviceCapability.BLOOD_PRESSURE],
  ["ecg", DeviceCapability.ECG],
  ["ota", DeviceCapability.OTA],
];
const SCAN_MS = 15_000;
const LONGEST_NAME = 64;
/**
 * The pause between the two attempts of `pullSleepDataOnly`.
 */
const RETRY_MS = 2500;
/** The SDK may bring the link back by itself. */
const LINK_LOOKS = 30;
const LINK_LOOK_MS = 500;
/** So long a new link waits to hear what the band can measure; it works without that. */
const GREETING_MS = 5000;

const log = createLog("HealthWearBand");

/** Null for what is no band: the CoolWear devices look alike over the air. */
function readHit({ mac, name = "", rssi, battery }: HealthWearEvents["onScanResult"]): ScannedDevice | null {
  const deviceId = normalizeBleMac(mac);
  const isOther = isCoolWearRingName(name) || /^OM_P1A/i.test(name.trim());
  // Tested after normalizing, since the pattern takes nothing but six upper-case hex pairs joined
  // by colons.
  if (isOther || !/^(?:[0-9A-F]{2}:){5}[0-9A-F]{2}$/.test(deviceId)) return null;
  // Trimmed before it is cut, so a name of blanks alone becomes empty and falls back to the
  // default.
  const shownName = name.trim().slice(0, LONGEST_NAME) || "HealthWear";
  const device = { deviceId, mac: deviceId, name: shownName, rssi, battery };
  return { ...device, adapterId: HEALTHWEAR_BAND, connectionType: "ble" };
}

async function isLinkBack(): Promise<boolean> {
  // Looks at once and then up to 30 times, 500 ms apart: it gives up after 15 seconds plus the
  // time of the looks themselves.
  for (let look = 0; look <= LINK_LOOKS; look += 1) {
    if (look) await wait(LINK_LOOK_MS);
    // A look that fails counts as no link yet and doesn't end the wait.
    if (await healthwearNative.isConnected().catch(() => false)) return true;
  }
  return false;
}

export function createHealthWearBandAdapter(): DeviceAdapter {
  /** The last night that this link has told. */
  let night: DeviceSleepNight | null = null;
  let isMeasuring = false;

  /** A push counts only while this very band feeds the app. */
  const isFeeding = () =>
    deviceManager.getActiveAdapter()?.id === HEALTHWEAR_BAND &&
    isActiveSession({ adapterId: HEALTHWEAR_BAND, deviceId: getMac() });
  /** The reading with the band's nights, the newest of which is told again until the link ends. */
  function withNights(reading: SensorData, told: HealthWearSleepSummary): SensorData {
    // When `told` has no night, the earlier one stays, so such a sync doesn't take the sleep out
    // of the reading.
    night = newestNight(told) ?? night;
    return withNight(reading, night, nightsOf(told));
  }

  // Without this the next link, perhaps to another band, would show the sleep of this one.
  healthwearNative.onConnectionStateChange(({ connected }) => {
    if (!connected) night = null;
  });
  // A push with neither body values nor steps is dropped. The others are stamped with the time of
  // their arrival, which replaces any `vitalsAt` they bring.
  healthwearNative.onVitalsUpdate((told) => {
    // A measurement's values are told together at its end.
    if (isMeasuring || !(hasBodyValues(told) || told.steps) || !isFeeding()) return;
    deviceManager.emitDataUpdate(bodyReading({ ...told, vitalsAt: Date.now() }));
  });
  healthwearNative.onSleepData((told) => {
    if (newestNight(told) && isFeeding()) deviceManager.emitDataUpdate(withNights(bodyReading({}), told));
  });
  // Unlike sleep data alone, a history sync is passed on even when it holds no night.
  healthwearNative.onHealthHistorySync((told) => {
    if (isFeeding()) deviceManager.emitDataUpdate(withNights(wholeReading(), told));
  });

  /** Tells the open page that the band has said what it can measure. */
  const tellAbilities = () => {
    if (isFeeding()) deviceManager.emitDataUpdate(bodyReading({}));
  };
  healthwearNative.onCapabilitiesUpdate(tellAbilities);

  async function pullLastData(): Promise<SensorData> {
    try {
      // The refresh may be missed: without a link, or when it fails, the reading is made from what
      // is already there.
      if (await healthwearNative.isConnected()) await healthwearNative.refreshBandData();
    } catch (failure) {
      log.warn("pullLastData error:", failure);
    }
    return withNight(wholeReading(), night);
  }

  async function askForSleep(attempt: number): Promise<HealthWearSleepSummary> {
    try {
      return await healthwearNative.syncSleep();
    } catch (failure) {
      log.warn("pullSleepDataOnly attempt", attempt, failure);
      // An empty summary counts as one without a night, so the caller tries again just as after a
      // sync that found nothing.
      return {};
    }
  }

  async function measure(kind: InstantMeasureKind = "health"): Promise<SensorData> {
    isMeasuring = true;
    try {
      return await measureNow(kind);
    } finally {
      // Has to run after a failure too, or pushed vitals would be dropped from then on.
      isMeasuring = false;
    }
  }

  return {
    id: HEALTHWEAR_BAND,
    name: healthwearKinds.kinds[HEALTHWEAR_BAND].name,
    connectionType: "ble",
    capabilities: CAPABILITIES,
    getActiveCapabilities() {
      const flags = healthwearNative.getCapabilities();
      // With only `hrv` and `ecg` set, for example, this gives the five common capabilities
      // followed by HRV and ECG.
      return [...CAPABILITIES, ...FURTHER.flatMap(([flag, capability]) => (flags[flag] ? [capability] : []))];
    },

    scan: (onFound, timeoutMs = SCAN_MS) =>
      scanNative(
        {
          listen: (onHit) =>
            healthwearNative.onScanResult((event) => {
              // Hits that `readHit` turns down end here and never reach `onFound`.
              const hit = readHit(event);
              if (hit) onHit(hit);
            }),
          start: () => healthwearNative.startScan(timeoutMs),
          stop: healthwearNative.stopScan,
          waitMs: timeoutMs,
        },
        onFound,
      ),
    stopScan: healthwearNative.stopScan,

    async connect(deviceId) {
      night = null;
      await healthwearNative.connect(deviceId);
      // A failure or a timeout is ignored here, but the link may have broken during the wait, so
      // it is checked once more before `connect` reports success.
      await withTimeLimit(healthwearNative.fetchDeviceCapabilities(), GREETING_MS).catch(() => undefined);
      if (!healthwearNative.isConnectedSync()) throw new LinkLostError();
    },
    disconnect: healthwearNative.disconnect,
    adoptLink(deviceId) {
      healthwearNative.adoptLink(deviceId);
      // Not awaited: the link already stands, and the abilities are told to the page once they
      // arrive.
      healthwearNative.fetchDeviceCapabilities().then(tellAbilities, (failure) => log.warn("capabilities", failure));
    },
    isConnected: healthwearNative.isConnectedSync,
    getMac,

    pullLastData,
    async pullAllData() {
      try {
        if (!(await healthwearNative.isConnected())) return withNight(wholeReading(), night);
        const told = await healthwearNative.syncAllHealthData();
        const { trends: healthWearTrends, workoutHistory, comprehensiveRecords } = told;
        const reading = withNights(wholeReading(), told);
        // These three come only with a full sync; spreading the old `extra` first keeps what the
        // reading already holds there.
        return { ...reading, extra: { ...reading.extra, healthWearTrends, workoutHistory, comprehensiveRecords } };
      } catch (failure) {
        log.warn("pullAllData error:", failure);
        // After a failed full sync the lighter refresh is still tried.
        return pullLastData();
      }
    },
    async pullSleepDataOnly({ retry = true } = {}) {
      // An attempt without a link has already waited its 15 seconds and goes straight on to the
      // next; the extra pause follows only a first sync that brought no night.
      for (const attempt of retry ? [1, 2] : [1]) {
        if (!(await isLinkBack())) {
          log.warn("pullSleepDataOnly: link not ready after wait");
          continue;
        }
        const told = await askForSleep(attempt);
        if (newestNight(told)) return withNights(wholeReading(), told);
        if (retry && attempt === 1) await wait(RETRY_MS);
      }
      return withNight(wholeReading(), night);
    },

    requestMeasurement: measure,
    async sendControl({ capability }) {
      // Heart rate and SpO2 share the one "health" measurement, whose result is dropped here;
      // other capabilities do nothing.
      if (capability === DeviceCapability.HEART_RATE || capability === DeviceCapability.SPO2) await measure("health");
    },
  };
}
