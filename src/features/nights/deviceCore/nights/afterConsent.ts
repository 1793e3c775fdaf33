/*
 * Asks the active device again for its sleep, then for its last data, once consent to device
 * health data turns from off to on.
 */
import { createLog } from "@/core/log";
import { getPrivacyConsentSync, subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import { deviceManager } from "../deviceManager";
import { pullLastData } from "./pulls";
import { pullSleepDataGuarded } from "./sleepPulls";

const log = createLog("deviceStore");

/** What the device told before the user allowed it was not kept. */
async function askAgain(): Promise<void> {
  if (!deviceManager.getActiveAdapter()) return;
  await pullSleepDataGuarded();
  await pullLastData();
}

let { deviceHealthData: isAllowed } = getPrivacyConsentSync();
subscribePrivacyConsent(({ deviceHealthData }) => {
  // Compared with the last known state, so a change to another consent pulls nothing.
  const isNew = deviceHealthData && !isAllowed;
  isAllowed = deviceHealthData;
  if (isNew) askAgain().catch((failure: unknown) => log.warn("after consent:", failure));
});
