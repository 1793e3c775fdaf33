/*
 * Runs an upgrade whose device restarts and then never says how it went, and checks that the
 * verdict comes from comparing the version before with the one read afterwards. Fake timers stand
 * in for the long waits.
 */
import { expect, it, vi } from "vitest";
import { createEmitter } from "@/core/emitter";
import { MINUTE_MS } from "@/core/time";
import type { LinkEvent } from "@/features/nights/deviceCore/contract/link";
import { createFirmwareUpgrade } from "./firmwareUpgrade";

vi.mock("@/ui/Toast", () => ({ showToast: () => {} }));

const UNKNOWN = "未收到升级结果，请重新连接戒指后查看固件版本";

it.each<[string, string, () => Promise<string>, string]>([
  ["another version", "1.2", async () => "1.3", "固件升级完成"],
  ["the same version", "1.2", async () => "1.2", "固件升级失败"],
  ["no version from before", "", async () => "1.3", UNKNOWN],
  ["no version now", "1.2", async () => "", UNKNOWN],
  ["no answer", "1.2", () => new Promise(() => {}), UNKNOWN],
])("judges an upgrade without a last word by the version: %s", async (_case, before, readVersion, verdict) => {
  vi.useFakeTimers();
  const links = createEmitter<[LinkEvent]>();
  let isUp = true;
  const upgrade = createFirmwareUpgrade({
    name: "戒指",
    link: { isUp: () => isUp, onConnectionStateChange: links.subscribe },
    getVersion: () => before,
    readVersion,
    log: { info: () => {}, warn: () => {} },
  });
  upgrade.begin({ percent: 0 });
  // The loss must come first, as only a return after it leads to reading the version. `isUp` is
  // set before the event because the listener asks the link itself.
  for (const connected of [false, true]) {
    isUp = connected;
    links.emit({ connected });
  }
  // The version is read after 30 seconds, and a reading without an answer is given up 10 minutes
  // later: 10.5 minutes in all, so 11 cover each row.
  await vi.advanceTimersByTimeAsync(11 * MINUTE_MS);
  expect(upgrade.get()).toEqual({ isRunning: false, progress: { message: verdict } });
  vi.useRealTimers();
});
