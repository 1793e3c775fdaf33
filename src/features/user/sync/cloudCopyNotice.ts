import { singleFlight } from "@/core/async";
import { willKeepQuiet } from "@/core/quiet";
import { asFlag } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { NOT_IN_CLOUD } from "@/features/user/account/cloudCopy";
import { peekTokenSubject } from "@/features/user/account/token";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { alert } from "@/platform/alert";
import { kv } from "@/platform/kv";
import { hasOpenLayer, subscribeLayers } from "@/ui/layers";
import { isConsentHeard } from "./pull";
import { captureScope } from "./syncScope";

const told = createStoredState<boolean>({
  key: "@velmo_cloud_copy_told",
  storage: kv,
  follows: "account",
  empty: () => false,
  decode: asFlag,
});

/** A night may be gathered while he links a device: nothing is told over what he is at. */
const untilNothingIsOpen = () =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (hasOpenLayer()) return;
      stop();
      resolve();
    };
    const stop = subscribeLayers(look);
    look();
  });

/** Who has never decided about the cloud takes his nights for safe there. Said once. */
export const tellOfCloudCopy = singleFlight(async (): Promise<void> => {
  await untilNothingIsOpen();
  const scope = await captureScope();
  // No guest takes them for safe there. A user may have decided on another phone.
  if (!scope || peekTokenSubject(scope.token).type !== "user" || !isConsentHeard(scope)) return;
  const { cloudHealthSync, changedAt } = await loadPrivacyConsent();
  const isDecided = cloudHealthSync || Date.parse(changedAt?.cloudHealthSync ?? "") > 0;
  if (isDecided || (await told.load()) || (await willKeepQuiet())) return;
  await told.change(() => true);
  await new Promise<void>((resolve) =>
    alert("睡眠记录没有存到云端", `${NOT_IN_CLOUD}想留一份，就在存着它们的手机上，到「设置 → 账号与同步」打开。`, [
      { text: "知道了", onPress: resolve },
    ]),
  );
});
