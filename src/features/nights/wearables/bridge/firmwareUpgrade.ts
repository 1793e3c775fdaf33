import { createEmitter } from "@/core/emitter";
import type { createLog } from "@/core/log";
import { MINUTE_MS } from "@/core/time";
import type { LinkEvent } from "@/features/nights/deviceCore/contract/link";
import { showToast } from "@/ui/Toast";

export interface FirmwareUpgrade {
  isRunning: boolean;
  /** What was said last of this upgrade, or of the one before. */
  progress: { phase?: string; percent?: number; message?: string } | null;
}

interface UpgradedDevice {
  /** What its user calls it. */
  name: string;
  link: { isUp(): boolean; onConnectionStateChange(listener: (event: LinkEvent) => void): unknown };
  /** What is known without asking; "" while nothing is. */
  getVersion(): string;
  readVersion(): Promise<string>;
  log: ReturnType<typeof createLog>;
}

const SILENCE_MS = 10 * MINUTE_MS;
/** Once the device is back from its restart it soon says how it went, or never. */
const LAST_WORD_MS = 30_000;
const DONE = "固件升级完成";
export const UPGRADE_FAILED = "固件升级失败";

/** The device restarts in the middle, and the user may have left its page: the upgrade is followed wherever he is. */
export function createFirmwareUpgrade({ name, link, getVersion, readVersion, log }: UpgradedDevice) {
  const changes = createEmitter();
  let upgrade: FirmwareUpgrade = { isRunning: false, progress: null };
  let versionBefore = "";
  /** The device has restarted: what the SDK says of its call then proves nothing. */
  let isCut = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function change(next: Partial<FirmwareUpgrade>): void {
    upgrade = { ...upgrade, ...next };
    changes.emit();
  }

  function end(text: string): void {
    if (!upgrade.isRunning) return;
    clearTimeout(timer);
    change({ isRunning: false, progress: { message: text } });
    showToast(text);
  }

  function next(step: () => void, afterMs: number): void {
    clearTimeout(timer);
    timer = setTimeout(step, afterMs);
  }
  const giveUp = () => end(`未收到升级结果，请重新连接${name}后查看固件版本`);

  /** Without its last word only the version tells how it went. */
  async function judge(): Promise<void> {
    next(giveUp, SILENCE_MS);
    try {
      const version = await readVersion();
      if (!version || !versionBefore) giveUp();
      else end(version !== versionBefore ? DONE : UPGRADE_FAILED);
    } catch (failure) {
      log.warn("version after the upgrade", failure);
    }
  }

  function awaitNews(): void {
    if (isCut && link.isUp()) next(() => void judge(), LAST_WORD_MS);
    else next(giveUp, SILENCE_MS);
  }

  link.onConnectionStateChange(({ connected }) => {
    if (!upgrade.isRunning) return;
    isCut ||= !connected;
    awaitNews();
  });

  return {
    get: (): FirmwareUpgrade => upgrade,
    subscribe: changes.subscribe,
    isCut: () => isCut,
    /** False while one runs. */
    begin(progress: FirmwareUpgrade["progress"]): boolean {
      if (upgrade.isRunning) return false;
      versionBefore = getVersion();
      isCut = false;
      change({ isRunning: true, progress });
      awaitNews();
      return true;
    },
    note(progress: FirmwareUpgrade["progress"]): void {
      change({ progress });
      if (upgrade.isRunning) awaitNews();
    },
    end,
    complete(): void {
      end(DONE);
      readVersion().catch((failure: unknown) => log.warn("version after the upgrade", failure));
    },
  };
}
