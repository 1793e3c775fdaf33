import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import type {
  HealthWearCapabilityFlags,
  HealthWearEvents,
  HealthWearExtendedModule,
  HealthWearModule,
  HealthWearVitals,
} from "@/platform/healthwearModule.types";
import { deviceNight } from "./deviceNight";
import { createEcg, type EcgRecord } from "./healthwearEcg";
import { createExtendedSdk, type HealthWearSettings } from "./healthwearExtended";
import { keepState } from "./keptState";
import { createSdkEvents, findSdk } from "./sdkEvents";
import { bodyAt, curveOf, midnight } from "./wearer";
import { createWornDevice, STRANGER } from "./wornDevice";

const SLOT_MS = 30 * 60_000;
const ALL: HealthWearCapabilityFlags = {
  hrv: true,
  temperature: true,
  stress: true,
  bloodPressure: true,
  ecg: true,
  ota: true,
};

/**
 * A band and its maker's SDK, at their worst: it refuses a read while it is busy by itself, forgets what it was asked when
 * its link breaks, writes numbers as texts and values where they don't belong, tells its last blood pressure for weeks and
 * yesterday's steps when it isn't worn, and lets another band's push slip through. People and tests set the fields at any
 * time.
 */
export function createHealthwearBand() {
  const of = createSdkEvents<HealthWearEvents>();
  const band = keepState("band", {
    mac: "E2:0B:9C:44:7A:10",
    isInReach: false,
    /** Otherwise it lies on its charger. */
    isWorn: true,
    battery: 71,
    capabilities: ALL,
    /** Newest first. */
    nights: [] as DeviceSleepNight[],
    steps: 0,
    /** The last blood pressure that it measured. */
    pressure: { sbp: 122, dbp: 81 },
    settings: { stepGoal: 8000 } as HealthWearSettings,
    workouts: [] as { startTimeMs: number; steps: number; calories: number; durationSec: number }[],
    ecgRecords: [] as EcgRecord[],
    ecgFinding: { qrstype: 1 },
    firmware: "2.0.1",
    /** What stands in the file on the phone. */
    newFirmware: "2.1.0",
    /** It demands an upgrade. */
    isForceOta: false,
    /** After an upgrade it doesn't say that it is done. */
    endsSilently: false,
    /** Settings that it answers with no. */
    refuses: [] as string[],

    /** False for a build without the SDK. */
    isInstalled: true,
    /** Operations that this build's SDK doesn't have, of either half. */
    missing: [] as string[],
    /** The band takes questions and never answers. */
    isMute: false,
    answerMs: 300,
    syncMs: 2500,
    measureMs: 6000,
  });
  const ecg = createEcg(band, of, () => bodyAt(Date.now()).heartRate);
  const worn = createWornDevice(band, {
    links: of("onConnectionStateChange"),
    push,
    busyText: "BUSY",
    isBusy: ecg.isRunning,
    onEnd: ecg.stop,
  });
  const { answer, read, stepsNow } = worn;
  const { calls, isLinked, link, dropLink } = worn.controls;
  let last: ReturnType<typeof bodyAt> | undefined;

  /** Off the wrist it keeps the last values. */
  function body() {
    if (band.isWorn || !last) last = bodyAt(Date.now());
    return last;
  }
  const facts = () => ({ battery: band.battery, charging: !band.isWorn, mac: band.mac });
  const now = (): HealthWearVitals => ({
    ...body(),
    ...band.pressure,
    ...facts(),
    respiratoryRate: 15,
    steps: stepsNow(),
    firmwareVersion: band.firmware,
  });

  /** What it tells unasked. */
  function push(): void {
    const vitals = of("onVitalsUpdate");
    vitals.emit(facts());
    vitals.emit({ ...now(), mac: band.mac.replaceAll(":", "") });
    vitals.emit({ heartRate: 181, steps: 99_999, mac: STRANGER });
    of("onSleepData").emit({ ...deviceNight(Date.now(), 700), mac: STRANGER });
  }

  function measure(kind: string): HealthWearVitals {
    // Off the wrist it has nothing to tell, and says so by saying nothing.
    if (!band.isWorn) return facts();
    const { heartRate, spo2, ...others } = body();
    if (kind === "blood_pressure") {
      band.pressure = { sbp: 110 + (heartRate % 10), dbp: 70 + (heartRate % 7) };
      return { ...facts(), ...band.pressure };
    }
    if (kind === "health") return { ...facts(), heartRate, spo2, temperature: others.temperature };
    if (kind === "spo2") return { ...facts(), spo2 };
    if (kind === "single" || kind === "heart_rate") return { ...facts(), heartRate };
    return { ...facts(), [kind]: others[kind as keyof typeof others] };
  }

  const curve = (field: keyof ReturnType<typeof bodyAt>) => {
    const { startTimeMs, values } = curveOf(field);
    const told = values.slice(0, values.findLastIndex(Boolean) + 1);
    return { timestamps: told.map((_, slot) => startTimeMs + slot * SLOT_MS), values: told.map(String) };
  };
  /** The band's history. What stands in the wrong place or the wrong form here does so in the real thing. */
  function history() {
    const { mac, battery, charging, ...values } = now();
    const [night, ...older] = band.nights;
    const measuredAt = midnight(3) + 9 * 2 * SLOT_MS;
    return {
      ...{ mac, battery, charging, heartRate: null, latest: { ...values, ...night } },
      sleepHistory: night ? [night, ...older] : [],
      trends: {
        heartRate: curve("heartRate"),
        spo2: curve("spo2"),
        hrv: curve("hrv"),
        stress: curve("stress"),
        temperature: curve("temperature"),
        bloodPressure: { timestamps: [measuredAt], sbp: [band.pressure.sbp], dbp: [String(band.pressure.dbp)] },
      },
      workoutHistory: band.workouts,
    };
  }

  const operations: HealthWearModule = {
    ...worn.operations,
    async startScan(timeoutMs) {
      calls().push("startScan");
      const sightings = of("onScanResult");
      const tell = () => {
        if (band.isInReach && !isLinked())
          sightings.emit({ mac: band.mac, name: "Velmo Band", rssi: -61, battery: 71 });
        sightings.emit({ mac: STRANGER, name: "OM_P1A 77", rssi: -40 });
        sightings.emit({ name: "Velmo Band" });
      };
      for (const afterMs of [300, 1200]) setTimeout(tell, Math.min(afterMs, timeoutMs));
    },
    getDeviceCapabilities: () => answer("getDeviceCapabilities", () => band.capabilities),
    refreshBandData: () => read("refreshBandData", now),
    syncAllHealthData: () => read("syncAllHealthData", history, band.syncMs),
    runMeasurement: (kind) => read(`measure ${kind}`, () => measure(kind), band.measureMs),
    syncSleep: () => read("syncSleep", () => ({ ...band.nights[0], sleepHistory: band.nights })),

    setEcgHandWear: (hand) => answer(`ecg hand ${hand}`, () => null),
    async startEcg() {
      if (worn.isReading()) throw new Error("BUSY");
      await answer("startEcg", ecg.start);
    },
    stopEcg: () => answer("stopEcg", ecg.stop),
    listEcgRecords: () => answer("listEcgRecords", ecg.list),
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
  const extended = createExtendedSdk(band, { answer, begin: link, end: dropLink, ecg, calls: calls() });

  return Object.assign(band, worn.controls, {
    /** Both halves of the SDK as the app finds them. */
    module: (): HealthWearModule | null => findSdk(operations, band),
    extendedModule: (): HealthWearExtendedModule | null => findSdk(extended, band),
    isTakingEcg: ecg.isRunning,
  });
}
