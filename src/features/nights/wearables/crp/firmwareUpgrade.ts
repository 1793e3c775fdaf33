/*
 * Runs the ring's firmware upgrade on the shared upgrade state machine. startFirmwareUpgrade opens
 * the run and tells the ring to begin; from then on the progress events carry it to completion or
 * failure.
 */
import { createLog } from "@/core/log";
import { createFirmwareUpgrade, UPGRADE_FAILED } from "../bridge/firmwareUpgrade";
import { getFirmwareVersion, readFirmwareVersion } from "./firmware";
import { link } from "./ringLink";

const NOT_STARTED = "启动升级失败";

const log = createLog("CrpOtaPanel");
const upgrade = createFirmwareUpgrade({
  name: "戒指",
  link,
  getVersion: getFirmwareVersion,
  readVersion: readFirmwareVersion,
  log,
});

export const getFirmwareUpgrade = upgrade.get;
export const subscribeFirmwareUpgrade = upgrade.subscribe;

link.on("onOtaProgress")((progress) => {
  upgrade.note(progress);
  // Progress is noted in any case, but a late event must not end a run that is already over.
  if (!upgrade.get().isRunning) return;
  if (progress.phase === "completed") upgrade.complete();
  else if (progress.phase === "error" || progress.phase === "aborted") upgrade.end(progress.message || UPGRADE_FAILED);
});

export async function startFirmwareUpgrade(): Promise<void> {
  // When begin refuses, nothing is sent to the ring.
  if (!upgrade.begin({ phase: "starting", percent: 0, message: "正在启动升级…" })) return;
  try {
    // An SDK without the operation answers false as well. Any other answer leaves the run open for
    // the progress events.
    const answer = await link.tell((ring) => ring.startFirmwareUpgrade?.() ?? Promise.resolve(false));
    if (answer === false) upgrade.end(NOT_STARTED);
  } catch (failure) {
    log.warn("startFirmwareUpgrade", failure);
    // The restart may take the answer with it.
    if (upgrade.get().progress?.phase === "starting") upgrade.end(NOT_STARTED);
  }
}
