/*
 * Runs the band's firmware upgrade on top of the shared `createFirmwareUpgrade`, which keeps the
 * progress that the page subscribes to. The native module does the transfer and pushes
 * percentages; `startFirmwareUpgrade` opens the upgrade, waits for the transfer and closes it.
 */
import { createLog } from "@/core/log";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { createFirmwareUpgrade, UPGRADE_FAILED } from "../bridge/firmwareUpgrade";
import { link } from "./bandLink";
import { healthwearExtendedNative } from "./healthwearExtendedNative";
import { healthwearNative } from "./healthwearNative";
import { bodyReading } from "./readings";

const getVersion = () => healthwearNative.getVitals().firmwareVersion ?? "";

async function readVersion(): Promise<string> {
  // The version comes from the held vitals, so these must be refreshed before it is read.
  await healthwearNative.refreshBandData();
  // The open page shows the new version at once.
  deviceManager.emitDataUpdate(bodyReading({}));
  return getVersion();
}

const log = createLog("HealthWearOta");
const upgrade = createFirmwareUpgrade({ name: "手环", link, getVersion, readVersion, log });

export const getFirmwareUpgrade = upgrade.get;
export const subscribeFirmwareUpgrade = upgrade.subscribe;

// Subscribed once at load and never released, so progress is noted whether or not a page is open.
healthwearExtendedNative.onOtaProgress((percent) => upgrade.note({ percent }));

/** Upgrades the band with a file on the phone. */
export async function startFirmwareUpgrade(path: string): Promise<void> {
  // Nothing is sent to the band when `begin` declines.
  if (!upgrade.begin({ percent: 0 })) return;
  try {
    await healthwearExtendedNative.startOtaUpgrade(path);
    upgrade.complete();
  } catch (failure) {
    log.warn("startOtaUpgrade", failure);
    // A failure while `isCut()` holds doesn't end the upgrade; any other ends it with its own
    // message, or with `UPGRADE_FAILED` if that is empty.
    if (!upgrade.isCut()) upgrade.end((failure as Error)?.message || UPGRADE_FAILED);
  }
}
