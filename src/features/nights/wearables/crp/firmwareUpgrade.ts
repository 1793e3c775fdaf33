import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { MINUTE_MS } from "@/core/time";
import type { CrpOtaProgress } from "@/platform/crpModule.types";
import { showToast } from "@/ui/Toast";
import { getFirmwareVersion, readFirmwareVersion } from "./firmware";
import { link } from "./ringLink";

export interface FirmwareUpgrade {
  isRunning: boolean;
  /** What was said last of this upgrade, or of the one before. */
  progress: CrpOtaProgress | null;
}

const SILENCE_MS = 10 * MINUTE_MS;
/** Once the ring is back from its restart it soon says how it went, or never. */
const LAST_WORD_MS = 30_000;

const log = createLog("CrpOtaPanel");
const changes = createEmitter();
let upgrade: FirmwareUpgrade = { isRunning: false, progress: null };
let versionBefore = "";
let isBack = false;
let timer: ReturnType<typeof setTimeout> | undefined;

export const getFirmwareUpgrade = (): FirmwareUpgrade => upgrade;
export const subscribeFirmwareUpgrade = changes.subscribe;

function change(next: Partial<FirmwareUpgrade>): void {
  upgrade = { ...upgrade, ...next };
  changes.emit();
}

function end(text: string): void {
  clearTimeout(timer);
  change({ isRunning: false, progress: { message: text } });
  showToast(text);
}

/** Without its last word only the version tells how it went. */
async function judge(): Promise<void> {
  try {
    const version = await readFirmwareVersion();
    if (upgrade.isRunning) end(version !== versionBefore ? "固件升级完成" : "固件升级失败");
  } catch (failure) {
    log.warn("version after the upgrade", failure);
  }
}

function awaitNews(): void {
  clearTimeout(timer);
  const giveUp = () => end("未收到升级结果，请重新连接戒指后查看固件版本");
  timer = isBack ? setTimeout(() => void judge(), LAST_WORD_MS) : setTimeout(giveUp, SILENCE_MS);
}

/** The ring restarts in the middle, and the user may have left its page: the upgrade is followed wherever he is. */
function take(progress: CrpOtaProgress): void {
  change({ progress });
  if (!upgrade.isRunning) return;
  awaitNews();
  if (progress.phase === "completed") {
    end("固件升级完成");
    readFirmwareVersion().then(changes.emit, (failure: unknown) => log.warn("queryFirmwareVersion", failure));
  } else if (progress.phase === "error" || progress.phase === "aborted") end(progress.message || "固件升级失败");
}

link.on("onOtaProgress")(take);
link.onConnectionStateChange(({ connected }) => {
  if (!upgrade.isRunning) return;
  isBack = connected;
  awaitNews();
});

export async function startFirmwareUpgrade(): Promise<void> {
  if (upgrade.isRunning) return;
  versionBefore = getFirmwareVersion();
  isBack = false;
  change({ isRunning: true, progress: { phase: "starting", percent: 0, message: "正在启动升级…" } });
  awaitNews();
  try {
    const answer = await link.tell((ring) => ring.startFirmwareUpgrade?.() ?? Promise.resolve(false));
    if (answer === false) end("启动升级失败");
  } catch (failure) {
    log.warn("startFirmwareUpgrade", failure);
    // The restart may take the answer with it.
    if (upgrade.progress?.phase === "starting") end("启动升级失败");
  }
}
