import { wait } from "@/core/async";
import type { LinkEvent, NativeLink } from "@/features/nights/deviceCore/contract/link";
import type { DeviceAdapter } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { getConnectedMac } from "@/features/nights/deviceCore/links/connect";
import { getNativeLinkOf, getNativeLinks } from "@/features/nights/deviceCore/registry";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import { isBusy } from "./jobs";
import { checkLink, isLinkUp } from "./link";
import { enterDevice, isSteering, leaveDevice } from "./open";
import { change, getSheet, heldState, holdView, redraw, takeOver } from "./sheet";
import { traitsOf } from "./traits";

/** So long a restless device may stay away, and under a job. */
const GRACE_MS = 15_000;
const BUSY_GRACE_MS = 8000;

async function comeUp(): Promise<void> {
  const { connected, linkReady } = getSheet();
  const { target, isLost } = heldState();
  if (connected && linkReady) takeOver("link");
  else if (connected) await checkLink();
  else if (target && isLost) await enterDevice(holdView(), target);
}

/** Leaves the page only when nothing is under way and the device itself says that it is gone. */
async function breakDown({ id }: DeviceAdapter, error: string | undefined): Promise<void> {
  const hold = takeOver("link");
  const { noun, isRestless, comesBack } = traitsOf(id);
  const wasBusy = isBusy();
  if (!isRestless || !wasBusy) hold.change({ linkReady: false, linkProblem: null, radarStreaming: false });
  if (isRestless) await wait(wasBusy ? BUSY_GRACE_MS : GRACE_MS);
  const isUp = await isLinkUp();
  if (!hold.isCurrent() || (isUp && getSheet().linkReady)) return;
  const isTransient = wasBusy || isBusy() || (comesBack && !error);
  if (isUp || isTransient) return checkLink();
  leaveDevice(true).say(`${noun}连接已断开`);
}

function followLink(link: NativeLink): (() => void)[] {
  const adapterOf = () => {
    const adapter = deviceManager.getActiveAdapter();
    return adapter && getNativeLinkOf(adapter.id) === link ? adapter : null;
  };
  function onChange({ connected, mac, error }: LinkEvent): void {
    const adapter = adapterOf();
    if (!adapter || isSteering()) return;
    const isOurs = !mac || isActiveSession({ adapterId: adapter.id, deviceId: mac });
    if (connected && isOurs) void comeUp();
    // An SDK that took another device has left ours.
    else if (getSheet().connected && (connected || isOurs)) void breakDown(adapter, error);
  }
  function onVitals(): void {
    const adapter = adapterOf();
    if (adapter && isOmeRadarAdapter(adapter.id)) change({ radarStreaming: true });
    // The battery comes this way too.
    else if (adapter) redraw();
  }
  return [link.onConnectionStateChange(onChange), link.onVitalsUpdate?.(onVitals) ?? (() => {})];
}

/** Somebody else in the app has turned to another device, or to none: the page shows the one in use. */
function followActive(): void {
  const { target } = heldState();
  if (!getSheet().connected || !target || isSteering()) return;
  const adapterId = deviceManager.getActiveAdapter()?.id;
  if (!adapterId) leaveDevice();
  else if (adapterId !== target.adapterId || !isActiveSession(target)) {
    void enterDevice(holdView(), { adapterId, deviceId: getConnectedMac() });
  }
}

/** Follows the links while the sheet is open. Answers the release. */
export function followLinks(): () => void {
  const releases = [deviceManager.on("connectionChange", followActive), ...getNativeLinks().flatMap(followLink)];
  return () => {
    for (const release of releases) release();
  };
}
