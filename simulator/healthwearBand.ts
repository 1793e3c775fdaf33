import { wait } from "@/core/async";
import type {
  HealthWearCapabilityFlags,
  HealthWearEvents,
  HealthWearExtendedModule,
  HealthWearModule,
  HealthWearSleep,
  HealthWearVitals,
} from "@/platform/healthwearModule.types";
import { deviceNight, lastMorning } from "./deviceNight";
import { createEcg, type EcgRecord } from "./healthwearEcg";
import { createExtendedSdk, type HealthWearSettings } from "./healthwearExtended";
import { keepState } from "./keptState";
import { createSdkEvents } from "./sdkEvents";
import { bodyAt, curveOf, midnight } from "./wearer";

const STRANGER = "0A:0B:0C:0D:0E:0F";
/** So long a band is busy by itself once it is linked. */
const SETTLE_MS = 1000;
const PUSH_MS = 60_000;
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
    nights: [] as HealthWearSleep[],
    steps: 0,
    /** The last one that it measured. */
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
  const calls: string[] = [];

  let linked = false;
  /** Counts the links: a call that was made over an old one is never answered. */
  let links = 0;
  let readyAt = 0;
  let isReading = false;
  let last: ReturnType<typeof bodyAt> | undefined;
  let countedOn = 0;
  let ticker: ReturnType<typeof setInterval> | undefined;
  const ecg = createEcg(band, of, () => bodyAt(Date.now()).heartRate);

  /** Off the wrist it keeps the last values and the last day's steps. */
  function body() {
    if (band.isWorn || !last) last = bodyAt(Date.now());
    return last;
  }
  function stepsNow(): number {
    if (band.isWorn && countedOn && countedOn !== midnight()) band.steps = 0;
    countedOn = midnight();
    return band.steps;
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

  function end(): void {
    if (!linked) return;
    linked = false;
    clearInterval(ticker);
    ecg.stop();
    of("onConnectionStateChange").emit({ connected: false, mac: band.mac });
  }
  function begin(): void {
    linked = true;
    links += 1;
    isReading = false;
    readyAt = Date.now() + SETTLE_MS;
    ticker = setInterval(push, PUSH_MS);
    of("onConnectionStateChange").emit({ connected: true, mac: band.mac.toLowerCase() });
  }

  /** What it tells unasked. */
  function push(): void {
    const vitals = of("onVitalsUpdate");
    vitals.emit(facts());
    vitals.emit({ ...now(), mac: band.mac.replaceAll(":", "") });
    vitals.emit({ heartRate: 181, steps: 99_999, mac: STRANGER });
    of("onSleepData").emit({ ...deviceNight(Date.now(), 700), mac: STRANGER });
  }

  async function answer<T>(name: string, make: () => T, takesMs = band.answerMs): Promise<T> {
    calls.push(name);
    if (!linked) throw new Error("NOT_CONNECTED");
    const mine = links;
    await wait(takesMs);
    return mine === links && linked && band.isInReach && !band.isMute ? make() : new Promise<T>(() => {});
  }
  /** One read at a time, and none while it takes an ECG. */
  async function read<T>(name: string, make: () => T, takesMs?: number): Promise<T> {
    if (linked && (isReading || ecg.isRunning() || Date.now() < readyAt)) {
      calls.push(`${name} refused`);
      throw new Error("BUSY");
    }
    isReading = linked;
    const told = await answer(name, make, takesMs);
    isReading = false;
    return told;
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
  /** What stands in the wrong place or the wrong form here does so in the real thing. */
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
    async init() {
      calls.push("init");
    },
    isConnected: async () => linked,
    async startScan(timeoutMs) {
      calls.push("startScan");
      const sightings = of("onScanResult");
      const tell = () => {
        if (band.isInReach && !linked) sightings.emit({ mac: band.mac, name: "Velmo Band", rssi: -61, battery: 71 });
        sightings.emit({ mac: STRANGER, name: "OM_P1A 77", rssi: -40 });
        sightings.emit({ name: "Velmo Band" });
      };
      for (const afterMs of [300, 1200]) setTimeout(tell, Math.min(afterMs, timeoutMs));
    },
    async stopScan() {},
    async connect(mac) {
      calls.push(`connect ${mac}`);
      if (linked) throw new Error("already connected");
      await wait(band.answerMs);
      if (band.isInReach && mac.toUpperCase() === band.mac) begin();
    },
    async disconnect() {
      calls.push("disconnect");
      end();
    },
    getDeviceCapabilities: () => answer("getDeviceCapabilities", () => band.capabilities),
    refreshBandData: () => read("refreshBandData", now),
    syncAllHealthData: () => read("syncAllHealthData", history, band.syncMs),
    runMeasurement: (kind) => read(`measure ${kind}`, () => measure(kind), band.measureMs),
    syncSleep: () => read("syncSleep", () => ({ ...band.nights[0], sleepHistory: band.nights })),

    setEcgHandWear: (hand) => answer(`ecg hand ${hand}`, () => null),
    async startEcg() {
      if (isReading) throw new Error("BUSY");
      await answer("startEcg", ecg.start);
    },
    stopEcg: () => answer("stopEcg", ecg.stop),
    listEcgRecords: () => answer("listEcgRecords", ecg.list),
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
  const extended = createExtendedSdk(band, { answer, begin, end, ecg, calls });

  /** An SDK as the app finds it. */
  function found<Sdk extends object>(sdk: Sdk): Sdk | null {
    const there = Object.entries(sdk).filter(([name]) => !band.missing.includes(name));
    return band.isInstalled ? (Object.fromEntries(there) as Sdk) : null;
  }
  return Object.assign(band, {
    module: (): HealthWearModule | null => found(operations),
    extendedModule: (): HealthWearExtendedModule | null => found(extended),
    /** Each call that reached the SDK. */
    calls: () => calls,
    isLinked: () => linked,
    /** It is linked without the app: since before its start, or because the SDK found it again. */
    link: begin,
    dropLink: end,
    /** What it tells unasked, and does every minute. */
    push,
    walk(steps: number) {
      band.steps = stepsNow() + steps;
    },
    /** Last night, or the one that ended then. */
    sleep(endTimeMs = lastMorning(), totalMinutes = 440) {
      band.nights = [deviceNight(endTimeMs, totalMinutes), ...band.nights].slice(0, 7);
    },
  });
}
