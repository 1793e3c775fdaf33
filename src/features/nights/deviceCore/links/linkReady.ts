import { withTimeLimit } from "@/core/async";
import { getSensorData } from "@/features/nights/devices/liveSensor";
import type { DeviceRef } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { getNativeLinkOf } from "../registry";
import { isActiveSession } from "../session";

const ANSWER_MS = 4000;

/** The app listens to this very device, and its adapter knows whom it reads. */
export function isInUse(device: DeviceRef): boolean {
  const adapter = deviceManager.getActiveAdapter();
  return (
    isActiveSession(device) && isActiveSession({ adapterId: adapter?.id ?? "", deviceId: adapter?.getMac() ?? "" })
  );
}

/** Whether the active device can be asked for something now. Never fails. */
export async function ensureDeviceLinkReady(timeoutMs = ANSWER_MS): Promise<boolean> {
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter) return false;
  const link = getNativeLinkOf(adapter.id);
  if (!link) return adapter.isSensorLive?.(getSensorData().extra) ?? deviceManager.isConnected();
  if (link.tellsEveryLoss && !link.isLinkUpSync()) return false;
  return withTimeLimit(link.isLinkUp(), timeoutMs).catch(() => false);
}
