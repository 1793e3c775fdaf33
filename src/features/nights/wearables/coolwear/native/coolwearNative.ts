import { singleFlight, wait } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import { getNativeLink } from "@/features/nights/deviceCore/registry";
import type { CoolWearModule, CoolWearVitals } from "@/platform/coolwearModule.types";
import { LinkLostError } from "../../bridge/linkCalls";
import { createHeldData } from "./heldData";
import { ensureInit, link } from "./sdkLink";

const SCAN_MS = 15_000;
const LINK_LIMIT = { timeoutMs: 60_000, timeoutText: "连接超时" };
const LEAVE_LIMIT = { timeoutMs: 5000, timeoutText: "断开超时" };
/** How long the radio needs between two links. */
const LEAVE_PAUSE_MS = 280;
const SETTLE_MS = 600;
/** What the device says reaches the SDK's snapshot a moment after it was asked. */
const DATA_PAUSE_MS = 600;
const INFO_PAUSE_MS = 900;

const MISSING = "CoolWear 原生模块不可用";
const PILLOW_IS_LINKED = "Velmo止鼾枕正在使用蓝牙，请先断开枕头或关闭枕头面板后再连项链";

const log = createLog("CoolWear");
const held = createHeldData(link.getMac);

/** Undefined for what another device tells. */
const take = (told: CoolWearVitals, isMeasured?: boolean) =>
  link.getMac() && !link.isOther(told.mac) ? held.note(told, isMeasured) : undefined;

function clearSessionCache(): void {
  held.forget();
  link.forget();
}

/** Whether a snore pillow is linked: somebody may be lying on it. */
async function isPillowLinked(): Promise<boolean> {
  const pillow = getNativeLink("pillow");
  return pillow ? pillow.isLinkUp().catch(() => false) : false;
}

async function leave(sdk: CoolWearModule): Promise<void> {
  const isLeft = await sdk.forceDisconnect?.().then(
    () => true,
    () => false,
  );
  if (!isLeft) await sdk.disconnect?.();
}

/** Asks for what must be answered: fails with `missing` where the SDK lacks the operation. */
async function need<T>(call: (sdk: CoolWearModule) => Promise<T> | undefined, missing: string): Promise<T> {
  const told = await link.ask(call);
  if (told === undefined) throw new Error(missing);
  return told;
}

async function scan(
  start: (sdk: CoolWearModule, timeoutMs: number) => Promise<unknown> | undefined,
  timeoutMs: number,
  missing: string,
): Promise<void> {
  await ensureInit();
  const isHere = await link.tell((sdk) => start(sdk, timeoutMs)?.then(() => true));
  if (!isHere) throw new Error(missing);
}

const stopScan = async (): Promise<void> => void (await link.tell((sdk) => sdk.stopScan?.()));

/** The necklace and the bracelet through their maker's SDK, which holds one link for both. */
export const coolwearNative = {
  isAvailable: link.isAvailable,
  /** What is known without asking. */
  isConnected: link.isUp,
  checkConnected: () => link.checkUp().catch(link.isUp),
  getMac: link.getMac,
  /** Also of a link that stands since before the app's start. */
  async getLinkedMac(): Promise<string | null> {
    link.adopt((await link.tell((sdk) => sdk.getVitalsSnapshot?.()))?.mac);
    return link.getMac() || null;
  },
  adoptLink: link.adopt,
  clearSessionCache,
  held,

  /** Looks for rings and necklaces. Ends with the scan. */
  startScan: (timeoutMs = SCAN_MS) =>
    scan((sdk, ms) => (sdk.startOpenK6Scan ? sdk.startOpenK6Scan(ms) : sdk.startScan?.(ms)), timeoutMs, MISSING),
  startBraceletScan: (timeoutMs = SCAN_MS) =>
    scan((sdk, ms) => sdk.startOpenBraceletScan?.(ms), timeoutMs, "CoolWear 手链扫描不可用"),
  stopScan,

  async connect(mac: string, name: string): Promise<void> {
    await link.connect(mac, {
      async prepare() {
        await ensureInit();
        if (await isPillowLinked()) throw new Error(PILLOW_IS_LINKED);
        await stopScan().catch(() => undefined);
        held.forget();
      },
      leave: (sdk) => leave(sdk).then(() => wait(LEAVE_PAUSE_MS)),
      start: (sdk) => sdk.connect?.(mac, name),
      ...LINK_LIMIT,
    });
    link.tell((sdk) => sdk.requestDevInfo?.()).catch(() => undefined);
  },
  async disconnect(): Promise<void> {
    const isUp = link.isUp();
    await link.disconnect(leave, isUp ? LEAVE_LIMIT : undefined).catch((failure: unknown) => {
      // Some links never tell their end.
      if (failureText(failure) !== LEAVE_LIMIT.timeoutText) throw failure;
    });
    if (isUp) await wait(SETTLE_MS);
    clearSessionCache();
  },
  /** Before others use the radio; not while the snore pillow does. */
  async forceDisconnect(): Promise<void> {
    if (await isPillowLinked()) return log.info("skip forceDisconnect — pillow BLE link active");
    await link.disconnect(leave);
    clearSessionCache();
  },

  /** Asks the device for its newest data, which then stand in the SDK. */
  async syncDevData(): Promise<void> {
    await link.ask((sdk) => sdk.syncDevData?.());
    await wait(DATA_PAUSE_MS);
  },
  /** Brings what is held up to date. */
  async pullDevInfo(): Promise<void> {
    await link.ask((sdk) => sdk.requestDevInfo?.());
    await wait(INFO_PAUSE_MS);
    take((await link.ask((sdk) => sdk.getVitalsSnapshot?.())) ?? {});
  },
  async ensureSleepMonitoring(): Promise<void> {
    if (await link.checkUp()) await link.ask((sdk) => sdk.ensureSleepMonitoring?.());
  },
  /** Whoever asks while a sync runs gets its result. */
  pullSleepData: singleFlight(async (): Promise<void> => {
    if (!(await link.checkUp())) throw new LinkLostError();
    take(await need((sdk) => sdk.requestSleepSync?.(), "原生睡眠同步不可用"));
  }),
  hasTemperature: async (): Promise<boolean> =>
    (await link.ask((sdk) => sdk.getCapabilities?.()))?.hasTemperature !== false,

  /** These answer what was measured, and nothing that was known before. */
  async startMeasure(mode: "single" | "health"): Promise<CoolWearVitals> {
    const told = await need((sdk) => sdk.startMeasure?.(mode), MISSING);
    held.note(told, true);
    return told;
  },
  async requestStressMeasure(): Promise<CoolWearVitals> {
    const told = await need((sdk) => sdk.requestStressMeasure?.(), "原生压力测量不可用");
    held.note(told, true);
    return told;
  },

  onScanResult: link.on("onScanResult"),
  onScanHint: link.on("onScanHint"),
  onConnectionStateChange: link.onConnectionStateChange,
  onVitals: link.follow("onVitalsUpdate", (told) => take(told)),
  onMeasureComplete: link.follow("onMeasureComplete", (told) => take(told, true)),
  onBattery: link.follow("onBattery", ({ battery, charging }) => take({ battery, charging: Boolean(charging) })),
  onSleepNightBatch: link.on("onSleepNightBatch"),
};
