/*
 * Joins the beds to the app as one feature: device families, panels, setups and hooks for the
 * session. The morning's night is fetched after the session starts and again on return. The first
 * call drops its promise, which leaves no unhandled rejection because fetchMorningNight catches
 * its own failures.
 */
import type { Feature } from "@/core/feature";
import { QEL_ADAPTER_IDS } from "@/features/nights/beds/qelCatalog";
import { fetchMorningNight } from "./nights";
import { brWifiSetup, qelWifiSetup } from "./provisioning/setups";
import { bindQelDevice, qelFamily } from "./qel/family";
import { forgetQelHardware } from "./qel/hardware";
import { IotSnScanner } from "./qel/IotSnScanner";
import { forgetHeldVitals } from "./qel/vitalHold";
import { pillowFamily } from "./snorePillow/family";

export const beds: Feature = {
  deviceFamilies: [qelFamily, pillowFamily],
  devicePanels: {
    // Each page is imported when its function is called, so its code doesn't load with this
    // object.
    mqtt: () => import("./panel/page"),
    pillow: () => import("./snorePillow/page"),
  },
  deviceSetups: [
    { kinds: QEL_ADAPTER_IDS, wifi: qelWifiSetup, bind: bindQelDevice, CodeScanner: IotSnScanner },
    { kinds: ["br-mattress"], wifi: brWifiSetup },
  ],
  // The other features at the entry into the app don't wait for a slow server.
  afterSession: () => void fetchMorningNight(),
  onReturn: fetchMorningNight,
  reset: {
    forget() {
      forgetHeldVitals();
      forgetQelHardware();
    },
  },
};
