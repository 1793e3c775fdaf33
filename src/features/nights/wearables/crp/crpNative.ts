/*
 * Wraps the ring's SDK and holds what the current link has told of its vitals. Pushes pass through
 * takeVitals, which drops those of other rings, merges the rest into the held values and hands on
 * what is new. Measurements listen to the same path through the measured emitter, so values pushed
 * during a call and the call's final answer are gathered together. Operations that the SDK lacks
 * end in fallback values rather than errors.
 */
import { singleFlight } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import type {
  CrpBattery,
  CrpDay,
  CrpModule,
  CrpMonitor,
  CrpSleepSummary,
  CrpTimingMonitorState,
  CrpTimingSeries,
  CrpUserInfo,
  CrpVitals,
} from "@/platform/crpModule.types";
import { createDayCount } from "../bridge/dayCount";
import { ensureInit, link, read } from "./ringLink";
import { type HeldVitals, mergeVitals, newBodyValues } from "./vitals";

const SCAN_MS = 15_000;
const LINK_LIMIT = { timeoutMs: 30_000, timeoutText: "CRP connection timeout" };
/** What the SDK wants to hear beside a monitor's switch. */
const MONITOR_MODE = 2;
/**
 * Assumed for each switch that the ring doesn't report.
 */
const ALL_ON: CrpTimingMonitorState = { heartRate: true, bloodOxygen: true, hrv: true, stress: true, temp: true };

/** The curves that the ring records by itself, by what they show. */
const HISTORIES = {
  heartRate: "fetchTimingHeartRateHistory",
  spo2: "fetchTimingSpO2History",
  hrv: "fetchTimingHrvHistory",
  stress: "fetchTimingStressHistory",
  temperature: "fetchTimingTempHistory",
} as const;

/**
 * Carries measured values from takeVitals to the measure call that is waiting for them.
 */
const measured = createEmitter<[CrpVitals]>();
const steps = createDayCount("ring");
/**
 * Replaced as a whole on each change, and emptied on a new link, a loss or a disconnect.
 */
let vitals: HeldVitals = {};

/**
 * A copy, so callers can't change the held values by assigning to it; an empty address becomes
 * undefined.
 */
const getVitals = (): HeldVitals => ({ ...vitals, mac: link.getMac() || undefined });

/** Only what a push brings itself. One that is neither measured nor monitored tells of the battery alone. */
function takeVitals(push: CrpVitals): CrpVitals | undefined {
  // Without a linked address a push can't be assigned to a ring, so it is dropped like one from
  // another ring.
  if (!link.getMac() || link.isOther(push.mac)) return undefined;
  const { battery, charging, measured: isMeasured, fromMonitor } = push;
  const told = isMeasured || fromMonitor ? push : { battery, charging };
  // Compares with the values held before this push, so it must run before the merge.
  const news = newBodyValues(vitals, told);
  vitals = mergeVitals(vitals, told);
  if (isMeasured) measured.emit(news);
  return { ...news, mac: link.getMac(), battery, charging, measured: isMeasured, fromMonitor };
}

/**
 * Returning undefined withholds the push when the day count doesn't accept the number.
 */
const takeSteps = (push: { steps?: number }) => (steps.note(link.getMac(), push.steps) ? push : undefined);

/** What is measured while the call runs: what the ring holds from before doesn't count. */
async function measure(call: (ring: CrpModule) => Promise<CrpVitals | null> | undefined): Promise<CrpVitals> {
  let told: CrpVitals = {};
  // Later pushes win for each field. With { heartRate: 61 } and then { heartRate: 63, spo2: 97 },
  // 63 and 97 remain.
  const release = measured.subscribe((push) => {
    told = { ...told, ...push };
  });
  try {
    const answer = await read((ring) => {
      // Cleared when the read really begins, since it may have waited for its turn and pushes from
      // that time don't belong to this measurement.
      told = {};
      return call(ring);
    });
    // The answer takes the way of a push: takeVitals emits it, and the subscription above adds it
    // to told before the return.
    if (answer) takeVitals({ ...answer, measured: true });
    return told;
  } finally {
    release();
  }
}

const stopScan = async (): Promise<void> => void (await link.tell((ring) => ring.stopScan?.()));

function clearSessionCache(): void {
  vitals = {};
  link.forget();
}

// After a loss the old values must not pass for those of the next link. The day's steps are kept
// apart and survive this.
link.onConnectionStateChange(({ connected }) => {
  if (!connected) vitals = {};
});

/** The smart ring through its maker's SDK. Where the SDK lacks an operation, the answer is that there is nothing. */
export const crpNative = {
  isAvailable: link.isAvailable,
  isConnectedSync: link.isUp,
  isConnected: link.checkUp,
  getVitals,
  /** Since midnight; undefined while the ring hasn't told any. */
  getSteps: () => steps.today(link.getMac()),
  clearSessionCache,
  adoptLink: link.adopt,

  async startScan(timeoutMs = SCAN_MS): Promise<void> {
    await ensureInit();
    await link.tell((ring) => ring.startScan?.(timeoutMs));
  },
  stopScan,
  connect: (mac: string): Promise<void> =>
    link.connect(mac, {
      // Initialises before anything is asked of the SDK, then ends a running scan; a scan that
      // can't be stopped doesn't prevent the link. Old vitals go before the new ring can push.
      async prepare() {
        await ensureInit();
        await stopScan().catch(() => undefined);
        vitals = {};
      },
      leave: (ring) => ring.disconnect?.(),
      start: (ring) => ring.connect?.(mac),
      ...LINK_LIMIT,
    }),
  async disconnect(): Promise<void> {
    // The cache is cleared after the link has ended, so the call still knows its ring.
    await link.disconnect((ring) => ring.disconnect?.());
    clearSessionCache();
  },

  async setUserInfo(info: CrpUserInfo): Promise<void> {
    await link.ask((ring) => ring.setUserInfo?.(info));
  },
  async queryBattery(): Promise<CrpBattery> {
    const told = await link.ask((ring) => ring.queryBattery?.());
    // Only the caller gets this fallback; the held battery value stays untouched.
    if (!told) return { battery: 0, charging: false };
    vitals = { ...vitals, battery: told.battery, charging: told.charging ?? false };
    return told;
  },
  /** Brings what is held of the ring up to date. */
  async refreshBandData(): Promise<void> {
    const data = await read((ring) => ring.refreshBandData?.());
    if (data) vitals = mergeVitals(vitals, { ...data, fromMonitor: true });
    // Steps go to the day count and not into the vitals, because their validity ends at midnight.
    steps.note(link.getMac(), data?.steps);
  },
  /** Whoever asks while a sync runs gets its result. */
  syncSleep: singleFlight(async (): Promise<CrpSleepSummary> => (await read((ring) => ring.syncSleep?.())) ?? {}),
  // An SDK without the operation, or an empty answer, gives a series without values for the day
  // asked.
  fetchTimingHistory: async (metric: keyof typeof HISTORIES, day: CrpDay): Promise<CrpTimingSeries> =>
    (await read((ring) => ring[HISTORIES[metric]]?.(day))) ?? { day, values: [] },

  measureHeartRate: () => measure((ring) => ring.measureHeartRate?.()),
  measureSpO2: () => measure((ring) => ring.measureSpO2?.()),
  measureStress: () => measure((ring) => ring.measureStress?.()),
  measureTemperature: () => measure((ring) => ring.measureTemperature?.()),
  async setTimingMonitor(kind: CrpMonitor, isOn: boolean): Promise<void> {
    await read((ring) => ring.setTimingMonitor?.(kind, isOn, MONITOR_MODE));
  },
  // The ring's answer overrides the defaults switch by switch: { hrv: false } leaves the other
  // four on.
  getTimingMonitorState: async (): Promise<CrpTimingMonitorState> => ({
    ...ALL_ON,
    ...(await read((ring) => ring.getTimingMonitorState?.())),
  }),

  onScanResult: link.on("onScanResult"),
  onConnectionStateChange: link.onConnectionStateChange,
  onSilence: link.onSilence,
  onVitalsUpdate: link.follow("onVitalsUpdate", takeVitals),
  onStepsUpdate: link.follow("onStepsUpdate", takeSteps),
  onSleepData: link.on("onSleepData"),
  onSleepNightBatch: link.on("onSleepNightBatch"),
};
