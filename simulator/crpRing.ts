import { wait } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import type {
  CrpDay,
  CrpEvents,
  CrpModule,
  CrpSleepNight,
  CrpTimingMonitorState,
  CrpTimingSeries,
  CrpVitals,
  CrpWorkoutDetail,
  CrpWorkoutRecord,
} from "@/platform/crpModule.types";
import { deviceNight, lastMorning } from "./deviceNight";
import { keepState } from "./keptState";
import { bodyAt, curveOf, midnight } from "./wearer";

const STRANGER = "0A:0B:0C:0D:0E:0F";
/** So long a ring is busy by itself once it is linked. */
const SETTLE_MS = 1000;
const PUSH_MS = 60_000;
const UPGRADE_STEP_MS = 2000;

/**
 * A smart ring and its maker's SDK, at their worst: it refuses a second read as busy, forgets what it was asked when its
 * link breaks, tells its last night again without its times, goes on telling old values and yesterday's steps when it
 * isn't worn, and lets another ring's push slip through. People and tests set the fields at any time.
 */
export function createCrpRing() {
  const listeners = new Map<string, ReturnType<typeof createEmitter<[never]>>>();
  const of = <Name extends keyof CrpEvents>(name: Name) => {
    const emitter = listeners.get(name) ?? createEmitter<[never]>();
    listeners.set(name, emitter);
    return emitter as unknown as ReturnType<typeof createEmitter<[CrpEvents[Name]]>>;
  };

  const ring = keepState("ring", {
    mac: "A1:B2:C3:D4:E5:F6",
    isInReach: false,
    /** Otherwise it lies on its charger. */
    isWorn: true,
    battery: 82,
    /** Newest first. */
    nights: [] as CrpSleepNight[],
    steps: 0,
    monitors: { heartRate: true, bloodOxygen: true, hrv: true, stress: true, temp: true } as CrpTimingMonitorState,
    /** The one that runs. */
    workout: null as CrpWorkoutRecord | null,
    workouts: [] as CrpWorkoutDetail[],
    firmware: "1.2.0",
    /** An upgrade that its maker offers. */
    newFirmware: "1.3.0",
    /** After an upgrade it doesn't say that it is done. */
    endsSilently: false,

    /** False for a build without the SDK. */
    isInstalled: true,
    /** Operations that this build's SDK doesn't have. */
    missing: [] as string[],
    /** The ring takes questions and never answers. */
    isMute: false,
    answerMs: 300,
    measureMs: 6000,
  });
  const calls: string[] = [];

  let linked = false;
  /** Counts the links: a call that was made over an old one is never answered. */
  let links = 0;
  let readyAt = 0;
  let isReading = false;
  let last: Partial<CrpVitals> = {};
  let countedOn = 0;
  let ticker: ReturnType<typeof setInterval> | undefined;

  /** Off the finger it keeps the last values and the last day's steps. */
  function body() {
    if (!ring.isWorn) return last;
    last = bodyAt(Date.now());
    return last;
  }
  function stepsNow(): number {
    if (ring.isWorn && countedOn && countedOn !== midnight()) ring.steps = 0;
    countedOn = midnight();
    return ring.steps;
  }

  function end(): void {
    if (!linked) return;
    linked = false;
    clearInterval(ticker);
    of("onConnectionStateChange").emit({ connected: false, mac: ring.mac });
  }
  function begin(): void {
    linked = true;
    links += 1;
    isReading = false;
    readyAt = Date.now() + SETTLE_MS;
    ticker = setInterval(push, PUSH_MS);
    of("onConnectionStateChange").emit({ connected: true, mac: ring.mac.toLowerCase() });
  }

  /** What it tells unasked. */
  function push(): void {
    const vitals = of("onVitalsUpdate");
    vitals.emit({ battery: ring.battery, charging: !ring.isWorn, mac: ring.mac });
    vitals.emit({ ...body(), fromMonitor: true, mac: ring.mac.replaceAll(":", "") });
    vitals.emit({ heartRate: 181, fromMonitor: true, mac: STRANGER });
    of("onStepsUpdate").emit({ steps: stepsNow() });
  }

  async function answer<T>(name: string, make: () => T, takesMs = ring.answerMs): Promise<T> {
    calls.push(name);
    if (!linked) throw new Error("NOT_CONNECTED");
    const mine = links;
    await wait(takesMs);
    return mine === links && linked && ring.isInReach && !ring.isMute ? make() : new Promise<T>(() => {});
  }
  /** One read at a time. */
  async function read<T>(name: string, make: () => T, takesMs?: number): Promise<T> {
    if (linked && (isReading || Date.now() < readyAt)) {
      calls.push(`${name} refused`);
      throw new Error("BUSY: already in progress");
    }
    isReading = linked;
    const told = await answer(name, make, takesMs);
    isReading = false;
    return told;
  }

  function measure(name: string, field: "heartRate" | "spo2"): Promise<null> {
    const tell = () => {
      // Without a finger under its light it has nothing to tell, and says so by saying nothing.
      if (ring.isWorn) of("onVitalsUpdate").emit({ [field]: body()[field], measured: true, mac: ring.mac });
      return null;
    };
    return read(name, tell, ring.measureMs);
  }
  const spot = (name: string, field: "stress" | "temperature") =>
    read(name, () => ({ [field]: ring.isWorn ? body()[field] : 0 }), ring.measureMs);

  const history =
    (field: keyof ReturnType<typeof bodyAt>, monitor: keyof CrpTimingMonitorState) =>
    (day: CrpDay): Promise<CrpTimingSeries> =>
      read(`${field} history ${day}`, () => {
        const curve = curveOf(field, day === "yesterday" ? 1 : 0);
        return { day, ...curve, values: ring.monitors[monitor] ? curve.values : [] };
      });

  /** It restarts in the middle, and comes back by itself. */
  async function upgrade(): Promise<void> {
    const progress = of("onOtaProgress");
    for (const percent of [20, 60, 95]) {
      await wait(UPGRADE_STEP_MS);
      progress.emit({ phase: "upgrading", percent, message: "正在写入固件…" });
    }
    end();
    await wait(UPGRADE_STEP_MS);
    ring.firmware = ring.newFirmware;
    if (ring.isInReach) begin();
    if (!ring.endsSilently) progress.emit({ phase: "completed", percent: 100, message: "升级完成" });
  }

  const operations: CrpModule = {
    async init() {
      calls.push("init");
    },
    isConnected: async () => linked,
    async startScan(timeoutMs) {
      calls.push("startScan");
      const sightings = of("onScanResult");
      for (const afterMs of [300, 1200]) {
        const tell = () => {
          if (ring.isInReach && !linked) sightings.emit({ mac: ring.mac, name: "Velmo Ring", rssi: -64 });
        };
        setTimeout(tell, Math.min(afterMs, timeoutMs));
      }
    },
    async stopScan() {},
    async connect(mac) {
      calls.push(`connect ${mac}`);
      if (linked) throw new Error("already connected");
      await wait(ring.answerMs);
      if (ring.isInReach && mac.toUpperCase() === ring.mac) begin();
    },
    async disconnect() {
      calls.push("disconnect");
      end();
    },
    setUserInfo: () => answer("setUserInfo", () => null),
    queryBattery: () => answer("queryBattery", () => ({ battery: ring.battery, charging: !ring.isWorn })),
    refreshBandData: () =>
      read("refreshBandData", () => ({ ...body(), battery: ring.battery, wearing: ring.isWorn, steps: stepsNow() })),
    syncSleep: () =>
      read("syncSleep", () => {
        const [night] = ring.nights;
        const { startTimeMs: _start, endTimeMs: _end, sleepDayMs: _day, ...summary } = night ?? {};
        if (night) of("onSleepNightBatch").emit({ mac: ring.mac, nights: ring.nights });
        return { ...summary, ...(night && { score: 84, history: ring.nights }) };
      }),
    fetchTimingHeartRateHistory: history("heartRate", "heartRate"),
    fetchTimingSpO2History: history("spo2", "bloodOxygen"),
    fetchTimingHrvHistory: history("hrv", "hrv"),
    fetchTimingStressHistory: history("stress", "stress"),
    fetchTimingTempHistory: history("temperature", "temp"),
    measureHeartRate: () => measure("measureHeartRate", "heartRate"),
    measureSpO2: () => measure("measureSpO2", "spo2"),
    measureStress: () => spot("measureStress", "stress"),
    measureTemperature: () => spot("measureTemperature", "temperature"),
    setTimingMonitor: (kind, isOn) =>
      read(`setTimingMonitor ${kind} ${isOn}`, () => {
        ring.monitors = { ...ring.monitors, [kind]: isOn };
      }),
    getTimingMonitorState: () => read("getTimingMonitorState", () => ring.monitors),
    queryFirmwareVersion: () => answer("queryFirmwareVersion", () => ({ version: ring.firmware })),
    fetchSupportedWorkoutTypes: () => read("workout types", () => ({ types: [1, 2, 7] })),
    fetchWorkoutHistory: () => read("workouts", () => ({ records: ring.workouts })),
    fetchWorkoutDetail: (index) => read(`workout ${index}`, () => ring.workouts[index] ?? {}),
    startWorkout: (type) =>
      read(`start workout ${type}`, () => {
        ring.workout = { type, startTimeMs: Date.now() };
      }),
    setWorkoutState: (state) =>
      read(`${state} workout`, () => {
        const { startTimeMs = 0 } = ring.workout ?? {};
        const validTimeSec = Math.round((Date.now() - startTimeMs) / 1000);
        const done = { ...ring.workout, validTimeSec, distance: validTimeSec, calories: Math.round(validTimeSec / 15) };
        ring.workouts = ring.workout ? [done, ...ring.workouts] : ring.workouts;
        ring.workout = null;
      }),
    checkFirmwareUpdate: () =>
      answer("checkFirmwareUpdate", () => ({
        hasUpdate: ring.newFirmware !== "" && ring.newFirmware !== ring.firmware,
        currentVersion: ring.firmware,
        newVersion: { version: ring.newFirmware },
      })),
    async startFirmwareUpgrade() {
      calls.push("startFirmwareUpgrade");
      if (!linked || !ring.newFirmware) return false;
      void upgrade();
      return true;
    },
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
  return Object.assign(ring, {
    /** The SDK as the app finds it. */
    module(): CrpModule | null {
      const found = Object.entries(operations).filter(([name]) => !ring.missing.includes(name));
      return ring.isInstalled ? (Object.fromEntries(found) as unknown as CrpModule) : null;
    },
    /** Each call that reached the SDK. */
    calls: () => calls,
    isLinked: () => linked,
    /** It is linked without the app: since before its start, or because the SDK found it again. */
    link: begin,
    dropLink: end,
    /** What it tells unasked, and does every minute. */
    push,
    walk(steps: number) {
      ring.steps = stepsNow() + steps;
    },
    /** Last night, or the one that ended then. */
    sleep(endTimeMs = lastMorning(), totalMinutes = 440) {
      ring.nights = [deviceNight(endTimeMs, totalMinutes), ...ring.nights].slice(0, 7);
    },
  });
}
