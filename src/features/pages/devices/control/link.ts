import { wait, withTimeLimit } from "@/core/async";
import type { DeviceAdapter } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { ensureDeviceLinkReady } from "@/features/nights/deviceCore/links/linkReady";
import { getNativeLinkOf } from "@/features/nights/deviceCore/registry";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { isWearableAdapter } from "@/features/nights/devices/deviceIds";
import { runJob } from "./jobs";
import { getSheet, type Hold, takeOver } from "./sheet";
import { quietly, refreshLinked } from "./sync";
import { LATE_LINK, type LinkPatience, traitsOf } from "./traits";

/** A ring is not ready for questions at once. */
const SETTLE_MS = 800;
const BATTERY_MS = 5000;
const ADDRESS_MS = 2000;

/** Whether the open device itself can be asked: its maker's SDK may be linked to another one by now. */
export async function isLinkUp(answerMs?: number): Promise<boolean> {
  if (!(await ensureDeviceLinkReady(answerMs))) return false;
  const adapterId = deviceManager.getActiveAdapter()?.id ?? "";
  const link = getNativeLinkOf(adapterId);
  const deviceId = link && (await withTimeLimit(link.getLinkedMac(), ADDRESS_MS).catch(() => null));
  return !deviceId || isActiveSession({ adapterId, deviceId });
}

async function awaitLink({ attempts, answerMs, pauseMs }: LinkPatience, hold: Hold): Promise<boolean> {
  for (let attempt = 0; attempt < attempts && hold.isCurrent(); attempt += 1) {
    if (await isLinkUp(answerMs)) return true;
    await wait(pauseMs);
  }
  return hold.isCurrent() && isLinkUp(answerMs);
}

async function settle(adapter: DeviceAdapter): Promise<void> {
  const link = getNativeLinkOf(adapter.id);
  if (!link?.queryBattery) return;
  await wait(SETTLE_MS);
  await withTimeLimit(link.queryBattery(), BATTERY_MS).catch(() => undefined);
}

async function becomeReady(adapter: DeviceAdapter, hold: Hold, isOpening: boolean): Promise<void> {
  await settle(adapter);
  if (!hold.isCurrent()) return;
  hold.change({ linkReady: true, linkProblem: null });
  // A measurement goes on over a link that was lost for a moment.
  if (!getSheet().measuring) void refreshLinked(adapter, isOpening);
}

async function listenOn(adapter: DeviceAdapter, hold: Hold, isOpening: boolean): Promise<void> {
  if (await awaitLink(LATE_LINK, hold)) await becomeReady(adapter, hold, isOpening);
}

export const linkProblemOf = (adapterId: string): string => `${traitsOf(adapterId).noun}连接未完成，请靠近设备后重试`;

/**
 * Finds out whether the open device takes commands, and then asks it for what it has. Ends with the one or the other:
 * its link is ready, or the page says why not. What is learnt of the link meanwhile ends it silently.
 */
export async function checkLink({ isOpening = false } = {}): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter) return;
  const hold = takeOver("link");
  const { patience, isRestless } = traitsOf(adapter.id);
  hold.change({ linkReady: false, linkProblem: null });
  if (await awaitLink(patience, hold)) return becomeReady(adapter, hold, isOpening);
  const linkProblem = linkProblemOf(adapter.id);
  hold.change({ linkProblem });
  hold.say(linkProblem);
  if (isRestless) void listenOn(adapter, hold, isOpening);
}

/** Right after its page has opened: what it shows is still being loaded, last night as well. */
export function checkOpenedLink({ id }: DeviceAdapter): void {
  const check = runJob({ isLoading: true, isSleepSync: isWearableAdapter(id) }, () => checkLink({ isOpening: true }));
  void quietly("link check:", check);
}
