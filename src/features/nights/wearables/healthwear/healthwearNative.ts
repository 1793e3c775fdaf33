import { singleFlight } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { asText } from "@/core/read";
import type {
  EcgBandRecord,
  EcgHand,
  EcgStopReport,
  HealthWearCapabilityFlags,
  HealthWearRawHistory,
  HealthWearSleepSummary,
  HealthWearVitals,
} from "@/platform/healthwearModule.types";
import { createDayCount } from "../bridge/dayCount";
import { ensureInit, holdBand, letBandGo, link, read } from "./bandLink";
import { type HealthWearHistoryBundle, parseHistoryBundle } from "./historyBundle";
import { type BodyValues, type HeldVitals, measuredValues, mergeVitals, newBodyValues } from "./vitals";

const SCAN_MS = 15_000;
const LINK_LIMIT = { timeoutMs: 45_000, timeoutText: "HealthWear connection timeout" };

/** What a push brings itself. */
export interface VitalsNews extends BodyValues {
  mac: string;
  battery?: number;
  charging?: boolean;
  /** Since midnight. */
  steps?: number;
}

const steps = createDayCount("band");
const histories = createEmitter();
let vitals: HeldVitals = {};
let history: HealthWearHistoryBundle = {};
let capabilities: HealthWearCapabilityFlags = {};

const getVitals = (): HeldVitals => ({ ...vitals, mac: link.getMac() || undefined });

const isForeign = (mac: string | undefined) => !link.getMac() || link.isOther(mac);

function note(told: HealthWearVitals, news = newBodyValues(vitals, told)): VitalsNews {
  vitals = mergeVitals(vitals, told, news);
  const isStepNews = steps.note(link.getMac(), told.steps);
  const { battery, charging } = told;
  return { ...news, mac: link.getMac(), battery, charging, ...(isStepNews && { steps: told.steps }) };
}

function noteCapabilities(told: HealthWearCapabilityFlags | null | undefined): HealthWearCapabilityFlags {
  capabilities = told ?? {};
  return { ...capabilities };
}

function noteHistory(raw: HealthWearRawHistory | null | undefined): HealthWearHistoryBundle {
  history = parseHistoryBundle(raw);
  if (history.capabilities) noteCapabilities(history.capabilities);
  note(history);
  histories.emit();
  return history;
}

/** A list, or something with a length. */
const listOf = (samples: ArrayLike<number> | undefined): number[] =>
  Array.isArray(samples) ? samples : typeof samples?.length === "number" ? Array.from(samples) : [];

const stopScan = async (): Promise<void> => void (await link.tell((band) => band.stopScan?.()));

function forget(): void {
  vitals = {};
  history = {};
  capabilities = {};
  histories.emit();
}
function clearSessionCache(): void {
  forget();
  link.forget();
}

const fetchDeviceCapabilities = async (): Promise<HealthWearCapabilityFlags> => {
  const told = await link.ask((band) => band.getDeviceCapabilities?.());
  return told === undefined ? {} : noteCapabilities(told);
};

/** The band through its maker's SDK. Where the SDK lacks an operation, the answer is that there is nothing. */
export const healthwearNative = {
  isAvailable: link.isAvailable,
  isConnectedSync: link.isUp,
  isConnected: link.checkUp,
  getVitals,
  /** Since midnight; undefined while the band hasn't told any. */
  getSteps: () => steps.today(link.getMac()),
  getCapabilities: () => ({ ...capabilities }),
  /** All that the band has recorded, as it told it last; the same record until it tells anew. */
  getLastHistory: (): Readonly<HealthWearHistoryBundle> => history,
  subscribeLastHistory: histories.subscribe,
  clearSessionCache,
  adoptLink: link.adopt,

  async startScan(timeoutMs = SCAN_MS): Promise<void> {
    await ensureInit();
    await link.tell((band) => band.startScan?.(timeoutMs));
  },
  stopScan,
  async connect(mac: string): Promise<void> {
    await link.connect(mac, {
      async prepare() {
        await ensureInit();
        await stopScan().catch(() => undefined);
        forget();
      },
      leave: (band) => band.disconnect?.(),
      start: (band) => band.connect?.(mac),
      ...LINK_LIMIT,
    });
  },
  async disconnect(): Promise<void> {
    await link.disconnect((band) => band.disconnect?.());
    clearSessionCache();
  },

  fetchDeviceCapabilities,
  /** Brings what is held of the band up to date. */
  async refreshBandData(): Promise<void> {
    const told = await read((band) => band.refreshBandData?.());
    if (told && !link.isOther(told.mac)) note(told);
  },
  /** Everything that the band has recorded. Whoever asks while a sync runs gets its result. */
  syncAllHealthData: singleFlight(async (): Promise<HealthWearHistoryBundle> => {
    const told = await read((band) => band.syncAllHealthData?.());
    return told === undefined ? {} : noteHistory(told);
  }),
  syncSleep: singleFlight(
    async (): Promise<HealthWearSleepSummary> => (await read((band) => band.syncSleep?.())) ?? {},
  ),
  /** What this measurement brought, and nothing that was known before. */
  async runMeasurement(kind = "health"): Promise<HealthWearVitals> {
    const told = await read((band) => band.runMeasurement?.(kind).then((result) => result ?? {}));
    if (!told) throw new Error("HealthWear 测量不可用");
    note(told, measuredValues(told));
    return told;
  },

  async setEcgHandWear(hand: EcgHand): Promise<void> {
    await link.ask((band) => band.setEcgHandWear?.(hand));
  },
  /** Answers once the band measures. Until the ECG is stopped it is asked for nothing else. */
  async startEcg(): Promise<void> {
    try {
      const isStarted = (await holdBand()) && (await link.ask((band) => band.startEcg?.().then(() => true)));
      if (!isStarted) throw new Error("ECG 不可用");
    } catch (failure) {
      letBandGo();
      throw failure;
    }
  },
  async stopEcg(): Promise<EcgStopReport> {
    letBandGo();
    return (await link.ask((band) => band.stopEcg?.())) ?? {};
  },
  /** A record's place in the list is what `downloadEcgRecord` takes. */
  listEcgRecords: async (): Promise<EcgBandRecord[]> =>
    (await link.ask((band) => band.listEcgRecords?.()))?.records ?? [],

  onScanResult: link.on("onScanResult"),
  onConnectionStateChange: link.onConnectionStateChange,
  onSilence: link.onSilence,
  onVitalsUpdate: link.follow("onVitalsUpdate", (push) => (isForeign(push.mac) ? undefined : note(push))),
  onSleepData: link.follow("onSleepData", (push) => (isForeign(push.mac) ? undefined : push)),
  onHealthHistorySync: link.follow("onHealthHistorySync", (push) =>
    isForeign(asText(push?.mac)) ? undefined : noteHistory(push),
  ),
  onCapabilitiesUpdate: link.follow("onCapabilitiesUpdate", noteCapabilities),
  onEcgWaveform: link.follow("onEcgWaveform", (push) => listOf(push?.samples)),
  onEcgContactStatus: link.on("onEcgContactStatus"),
  onEcgLiveMetrics: link.on("onEcgLiveMetrics"),
};
