/*
 * Hands what each feature brings to the shared registries, and runs the features' steps when the
 * app starts, comes back or is left. `joinFeatures` has to come before `startApp`, since the cloud
 * start relies on the sync domains registered there. The order of FEATURES is the order of
 * registration and of the steps. Steps that need a session wait for it and run one after another;
 * the others are started without waiting.
 */
import type { ResetPhase } from "@/core/feature";
import { createLog } from "@/core/log";
import { registerDeviceFamilies } from "@/features/nights/deviceCore/registry";
import { registerDevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { registerDeviceSetups } from "@/features/pages/devices/control/setups";
import { registerHomeJoin } from "@/features/pages/home/joined";
import { registerAgentTools } from "@/features/talk/agent/joinedTools";
import { registerMessageCards } from "@/features/talk/cards/messageCards";
import { registerCreativeTools } from "@/features/talk/creativeTools/creativeTools";
import { setResetSteps } from "@/features/user/account/accountReset";
import { ensureApiSession } from "@/features/user/account/session";
import { isSyncDomain } from "@/features/user/consent/domainTable";
import { registerSyncDomain } from "@/features/user/sync/domains";
import { bootstrapSync, startSyncService } from "@/features/user/sync/syncService";
import { registerPages } from "@/ui/pages";
import { FEATURES } from "./features";
import { placeTabs } from "./tabs";
import { buildBridges, withMemoryAndSyncClosed } from "./wiring";

const log = createLog("start");
const features = Object.entries(FEATURES);

/** Joins the features to all that they share. Once, before anything is drawn. */
export function joinFeatures(): void {
  placeTabs();
  for (const [, feature] of features) {
    const { domains = {}, pages, tools, creativeTools, messageCards, home } = feature;
    const { deviceFamilies, devicePanels, deviceSetups } = feature;
    // A registry to which nobody brings anything need not run yet.
    if (pages) registerPages(pages);
    if (tools) registerAgentTools(tools);
    if (creativeTools) registerCreativeTools(creativeTools);
    if (messageCards) registerMessageCards(messageCards);
    if (deviceFamilies) registerDeviceFamilies(deviceFamilies);
    if (devicePanels) registerDevicePanels(devicePanels);
    if (deviceSetups) registerDeviceSetups(deviceSetups);
    if (home) registerHomeJoin(home);
    // A domain name that the consent table doesn't know is passed over.
    for (const [name, owner] of Object.entries(domains)) if (isSyncDomain(name)) registerSyncDomain(name, owner);
  }
  // One entry for each phase of each feature: a feature with two phases gives two entries under
  // the same name.
  const resetSteps = features.flatMap(([name, { reset = {} }]) =>
    Object.entries(reset).map(([phase, run]) => ({ name, phase: phase as ResetPhase, run })),
  );
  setResetSteps(resetSteps, withMemoryAndSyncClosed);
  buildBridges();
  // Comes after the loop, so the service starts with the domain owners in place.
  startSyncService();
}

type Moment = "start" | "afterSession" | "onReturn" | "onLeave";

/** What the features do at this moment, in their order; a step that fails stops no other. */
const stepsAt = (moment: Moment) =>
  features.flatMap(([name, feature]) =>
    [feature[moment] ?? []].flat().map((step) => async () => {
      // The `await` inside the `try` catches a step that throws at once as well as one that
      // rejects later, so the function made here doesn't reject. That is why `startAll` can drop
      // its promise.
      try {
        await step();
      } catch (failure) {
        log.warn(name, moment, failure);
      }
    }),
  );

function startAll(moment: Moment): void {
  // Steps begin in feature order, but what they do after their first `await` may interleave.
  for (const run of stepsAt(moment)) void run();
}

async function startCloud(): Promise<void> {
  // Without a session neither the steps nor the sync bootstrap run; the failure goes to the log in
  // `startApp`.
  await ensureApiSession();
  for (const run of stepsAt("afterSession")) await run();
  await bootstrapSync();
}

/** Runs at every entry into the app. */
export function startApp(): void {
  startAll("start");
  startCloud().catch((failure: unknown) => log.warn("cloud", failure));
}

export const returnToApp = () => startAll("onReturn");
export const leaveApp = () => startAll("onLeave");
