import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { MINUTE_MS } from "@/core/time";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { showToast } from "@/ui/Toast";
import { healthwearExtendedNative } from "./healthwearExtendedNative";
import { healthwearNative } from "./healthwearNative";
import { bodyReading } from "./readings";

export interface FirmwareUpgrade {
  isRunning: boolean;
  percent: number;
}

const SILENCE_MS = 10 * MINUTE_MS;
/** Once the band is back from its restart it soon says how it went, or never. */
const LAST_WORD_MS = 30_000;

const log = createLog("HealthWearOta");
const changes = createEmitter();
let upgrade: FirmwareUpgrade = { isRunning: false, percent: 0 };
let versionBefore = "";
/** The band has restarted: what the SDK says of its call then proves nothing. */
let isCut = false;
let timer: ReturnType<typeof setTimeout> | undefined;

export const getFirmwareUpgrade = (): FirmwareUpgrade => upgrade;
export const subscribeFirmwareUpgrade = changes.subscribe;

function change(next: Partial<FirmwareUpgrade>): void {
  upgrade = { ...upgrade, ...next };
  changes.emit();
}

function end(text: string): void {
  if (!upgrade.isRunning) return;
  clearTimeout(timer);
  change({ isRunning: false });
  showToast(text);
}

async function readVersion(): Promise<string> {
  await healthwearNative.refreshBandData();
  // The open page shows it at once.
  deviceManager.emitDataUpdate(bodyReading({}));
  return healthwearNative.getVitals().firmwareVersion ?? "";
}

function next(step: () => void, afterMs: number): void {
  clearTimeout(timer);
  timer = setTimeout(step, afterMs);
}
const giveUp = () => end("未收到升级结果，请重新连接手环后查看固件版本");

/** Without its last word only the version tells how it went. */
async function judge(): Promise<void> {
  next(giveUp, SILENCE_MS);
  try {
    const version = await readVersion();
    if (!version || !versionBefore) giveUp();
    else end(version !== versionBefore ? "固件升级完成" : "固件升级失败");
  } catch (failure) {
    log.warn("version after the upgrade", failure);
  }
}

function awaitNews(): void {
  if (isCut && healthwearNative.isConnectedSync()) next(() => void judge(), LAST_WORD_MS);
  else next(giveUp, SILENCE_MS);
}

healthwearExtendedNative.onOtaProgress((percent) => {
  change({ percent });
  if (upgrade.isRunning) awaitNews();
});
healthwearNative.onConnectionStateChange(({ connected }) => {
  if (!upgrade.isRunning) return;
  isCut ||= !connected;
  awaitNews();
});

/** With a file on the phone. The band restarts in the middle, and the user may leave its page: it is followed anyway. */
export async function startFirmwareUpgrade(path: string): Promise<void> {
  if (upgrade.isRunning) return;
  versionBefore = healthwearNative.getVitals().firmwareVersion ?? "";
  isCut = false;
  change({ isRunning: true, percent: 0 });
  awaitNews();
  try {
    await healthwearExtendedNative.startOtaUpgrade(path);
    end("固件升级完成");
    await readVersion();
  } catch (failure) {
    log.warn("startOtaUpgrade", failure);
    if (!isCut) end((failure as Error)?.message || "固件升级失败");
  }
}
