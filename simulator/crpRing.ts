import { wait } from "@/core/async";
import type {
  CrpDay,
  CrpEvents,
  CrpModule,
  CrpTimingMonitorState,
  CrpTimingSeries,
  CrpVitals,
  CrpWorkoutDetail,
  CrpWorkoutRecord,
} from "@/platform/crpModule.types";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import { keepState } from "./keptState";
import { createSdkEvents, findSdk } from "./sdkEvents";
import { bodyAt, curveOf } from "./wearer";
import { createWornDevice, STRANGER } from "./wornDevice";

const UPGRADE_STEP_MS = 2000;

/**
 * A smart ring and its maker's SDK, at their worst: it refuses a second read as busy, forgets what it was asked when its
 * link breaks, tells its last night again without its times, goes on telling old values and yesterday's steps when it
 * isn't worn, and lets another ring's push slip through. People and tests set the fields at any time.
 */
export function createCrpRing() {
  const of = createSdkEvents<CrpEvents>();
  const ring = keepState("ring", {
    mac: "A1:B2:C3:D4:E5:F6",
    isInReach: false,
    /** Otherwise it lies on its charger. */
    isWorn: true,
    battery: 82,
    /** Newest first. */
    nights: [] as DeviceSleepNight[],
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
  const worn = createWornDevice(ring, {
    links: of("onConnectionStateChange"),
    push,
    busyText: "BUSY: already in progress",
  });
  const { answer, read, stepsNow } = worn;
  const { calls, isLinked, link, dropLink } = worn.controls;
  let last: Partial<CrpVitals> = {};

  /** Off the finger it keeps the last values. */
  function body() {
    if (!ring.isWorn) return last;
    last = bodyAt(Date.now());
    return last;
  }

  /** What it tells unasked. */
  function push(): void {
    const vitals = of("onVitalsUpdate");
    vitals.emit({ battery: ring.battery, charging: !ring.isWorn, mac: ring.mac });
    vitals.emit({ ...body(), fromMonitor: true, mac: ring.mac.replaceAll(":", "") });
    vitals.emit({ heartRate: 181, fromMonitor: true, mac: STRANGER });
    of("onStepsUpdate").emit({ steps: stepsNow() });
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
    dropLink();
    await wait(UPGRADE_STEP_MS);
    ring.firmware = ring.newFirmware;
    if (ring.isInReach) link();
    if (!ring.endsSilently) progress.emit({ phase: "completed", percent: 100, message: "升级完成" });
  }

  const operations: CrpModule = {
    ...worn.operations,
    async startScan(timeoutMs) {
      calls().push("startScan");
      const sightings = of("onScanResult");
      for (const afterMs of [300, 1200]) {
        const tell = () => {
          if (ring.isInReach && !isLinked()) sightings.emit({ mac: ring.mac, name: "Velmo Ring", rssi: -64 });
        };
        setTimeout(tell, Math.min(afterMs, timeoutMs));
      }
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
      calls().push("startFirmwareUpgrade");
      if (!isLinked() || !ring.newFirmware) return false;
      void upgrade();
      return true;
    },
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
  return Object.assign(ring, worn.controls, {
    /** The SDK as the app finds it. */
    module: (): CrpModule | null => findSdk(operations, ring),
  });
}
