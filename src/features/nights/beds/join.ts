import type { Feature } from "@/core/feature";
import { QEL_ADAPTER_IDS } from "@/features/nights/devices/qelCatalog";
import { bindQelDevice, qelFamily } from "./qel/family";
import { IotSnScanner } from "./qel/IotSnScanner";
import { forgetHeldVitals } from "./qel/vitalHold";
import { pillowFamily } from "./snorePillow/family";

export const beds: Feature = {
  deviceFamilies: [qelFamily, pillowFamily],
  deviceSetups: [{ kinds: QEL_ADAPTER_IDS, bind: bindQelDevice, CodeScanner: IotSnScanner }],
  reset: { forget: forgetHeldVitals },
};
