/*
 * Presents the ring to the device layer as an adapter: scanning, linking, pulling, measuring and
 * live pushes. Calls go to crpNative, which holds the vitals, while the adapter itself keeps the
 * last night told and whether a measurement runs. Pulls first bring the held values up to date and
 * then build a reading from them, so a failed pull still answers with what is known. Pushes go to
 * deviceManager, and only while this ring is the active session.
 */
import { wait, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DeviceAdapter, SensorData } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { loadUserProfile, subscribeSavedProfile } from "@/features/user/profile/profileStore";
import { getCrpUserInfoFromProfile } from "@/features/user/profile/ringUserInfo";
import type { UserProfile } from "@/features/user/profile/types";
import type { CrpSleepSummary } from "@/platform/crpModule.types";
import { LinkLostError } from "../bridge/linkCalls";
import { scanNative } from "../bridge/nativeScan";
import { crpNative } from "./crpNative";
import { readFirmwareVersion } from "./firmware";
import { CRP_RING, crpKinds } from "./kinds";
import { measureNow } from "./measuring";
import { bodyReading, getMac, hasSleep, wholeReading } from "./readings";
import { hasBodyValues } from "./vitals";

const CAPABILITIES = [
  DeviceCapability.SLEEP_MONITOR,
  DeviceCapability.HEART_RATE,
  DeviceCapability.SPO2,
  DeviceCapability.HRV,
  DeviceCapability.STRESS,
  DeviceCapability.TEMPERATURE,
  DeviceCapability.STEPS,
  DeviceCapability.BATTERY,
  DeviceCapability.OTA,
];
/**
 * A capability without an entry here is silently ignored by sendControl.
 */
const MEASURES: Partial<Record<DeviceCapability, () => Promise<unknown>>> = {
  [DeviceCapability.HEART_RATE]: crpNative.measureHeartRate,
  [DeviceCapability.SPO2]: crpNative.measureSpO2,
  [DeviceCapability.STRESS]: crpNative.measureStress,
  [DeviceCapability.TEMPERATURE]: crpNative.measureTemperature,
};
const SCAN_MS = 15_000;
/**
 * Pause before the second attempt at the sleep data.
 */
const RETRY_MS = 1500;
/** So long a new link waits until the ring knows its wearer and has told its battery; it works without that. */
const GREETING_MS = 5000;

const log = createLog("CRPSmartRing");

/**
 * The rejection is turned into a value: success gives undefined and passes, a failure is logged
 * and the greeting goes on.
 */
async function tellWearer(profile: UserProfile): Promise<void> {
  const failure = await crpNative.setUserInfo(getCrpUserInfoFromProfile(profile)).catch((caught: unknown) => caught);
  if (failure) log.warn("setUserInfo", failure);
}

/**
 * One step after another. Battery and firmware may each fail without stopping the rest; a failing
 * profile load ends the greeting, which connect tolerates.
 */
async function greet(): Promise<void> {
  await tellWearer(await loadUserProfile());
  await crpNative.queryBattery().catch(() => undefined);
  await readFirmwareVersion().catch(() => undefined);
}

export function createCrpSmartRingAdapter(): DeviceAdapter {
  /** The last night that this link has told. */
  let night: CrpSleepSummary = {};
  // True while requestMeasurement runs; the vitals listener below then stays quiet.
  let isMeasuring = false;

  /** A push counts only while this very ring feeds the app. */
  const isFeeding = () =>
    deviceManager.getActiveAdapter()?.id === CRP_RING && isActiveSession({ adapterId: CRP_RING, deviceId: getMac() });

  // A profile saved while the link is down isn't sent here; the greeting of the next link loads
  // it.
  subscribeSavedProfile((profile) => void (crpNative.isConnectedSync() && tellWearer(profile)));
  crpNative.onConnectionStateChange(({ connected }) => {
    if (!connected) night = {};
  });
  crpNative.onSleepData((told) => {
    // An empty summary doesn't replace a night that is already held.
    if (isFeeding() && hasSleep(told)) night = told;
  });
  crpNative.onVitalsUpdate((told) => {
    // A measurement's values are told together at its end.
    if (isMeasuring || !hasBodyValues(told) || !isFeeding()) return;
    deviceManager.emitDataUpdate(bodyReading({ ...told, vitalsAt: Date.now() }));
  });

  // The refresh updates what crpNative holds, and wholeReading then reads it from there. Without a
  // link, or after a failure, the reading tells the older values.
  async function pullLastData(): Promise<SensorData> {
    try {
      if (await crpNative.isConnected()) await crpNative.refreshBandData();
    } catch (failure) {
      log.warn("pullLastData error:", failure);
    }
    return wholeReading(night);
  }

  // A failure becomes an empty summary, which the loop in pullSleepDataOnly treats like a ring
  // without a night.
  async function syncSleep(attempt: number): Promise<CrpSleepSummary> {
    try {
      return await crpNative.syncSleep();
    } catch (failure) {
      log.warn("pullSleepDataOnly attempt", attempt, failure);
      return {};
    }
  }

  return {
    id: CRP_RING,
    name: crpKinds.kinds[CRP_RING].name,
    connectionType: "ble",
    capabilities: CAPABILITIES,

    scan: (onFound, timeoutMs = SCAN_MS) =>
      scanNative(
        {
          listen: (onHit) =>
            crpNative.onScanResult(({ mac, name = "", rssi }) => {
              const deviceId = normalizeBleMac(mac);
              // Hits without a usable address or with a blank name are dropped before they reach
              // the list.
              if (!deviceId || !name.trim()) return;
              const device = { deviceId, mac: deviceId, name: name.trim(), rssi };
              onHit({ ...device, adapterId: CRP_RING, connectionType: "ble" });
            }),
          start: () => crpNative.startScan(timeoutMs),
          stop: crpNative.stopScan,
          waitMs: timeoutMs,
        },
        onFound,
      ),
    stopScan: crpNative.stopScan,

    async connect(deviceId) {
      // The night belongs to one link, so the one before must not show up in readings of the new
      // one.
      night = {};
      await crpNative.connect(deviceId);
      // Neither a slow nor a failing greeting makes the connection fail.
      await withTimeLimit(greet(), GREETING_MS).catch(() => undefined);
      // The link may have broken during the greeting, whose errors were swallowed just above.
      if (!crpNative.isConnectedSync()) throw new LinkLostError();
    },
    disconnect: crpNative.disconnect,
    adoptLink: crpNative.adoptLink,
    isConnected: crpNative.isConnectedSync,
    getMac,

    pullLastData,
    pullAllData: pullLastData,
    async pullSleepDataOnly({ retry = true } = {}) {
      // With retry, an empty or failed first answer is followed by a 1500 ms pause and one more
      // attempt; after that the held night is told.
      for (const attempt of retry ? [1, 2] : [1]) {
        if (attempt > 1) await wait(RETRY_MS);
        // A lost link ends the attempts, as does a failing check.
        if (!(await crpNative.isConnected().catch(() => false))) break;
        const told = await syncSleep(attempt);
        if (!hasSleep(told)) continue;
        night = told;
        const reading = wholeReading(night);
        // A missing or empty history spreads as undefined or 0, which adds no key, so sleepHistory
        // is present only with entries.
        return { ...reading, extra: { ...reading.extra, ...(told.history?.length && { sleepHistory: told.history }) } };
      }
      return wholeReading(night);
    },

    async requestMeasurement(kind = "health") {
      isMeasuring = true;
      try {
        return await measureNow(kind);
      } finally {
        // Must also run after a failure, or the pushes would stay muted.
        isMeasuring = false;
      }
    },
    async sendControl({ capability }) {
      await MEASURES[capability]?.();
    },
  };
}
