/*
 * Runs one measurement that the user asked for and puts its outcome, good or bad, on the page and
 * in a toast. Before it starts, whyNot checks the state of the sheet and isLinkUp the connection;
 * either can end it with a message. The measurement then runs as a job, and measureText words the
 * result.
 */
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import type { InstantMeasureKind } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { isActiveDeviceCharging } from "@/features/nights/deviceCore/live/deviceView";
import { BUSY_TEXT, isBusyFailure, runDeviceMeasure } from "@/features/nights/deviceCore/live/measure";
import { isSleepOrBandSyncInFlight } from "@/features/nights/deviceCore/nights/sleepPulls";
import { runJob } from "../jobs";
import { checkLink, isLinkUp } from "../link";
import { NOT_LINKED } from "../open";
import { getSheet, holdView } from "../sheet";
import { measureText } from "./measureText";

/** Why the device can't measure now. */
function whyNot(): string | null {
  // The first reason that fits is the one told, so a device still being set up says so even if a
  // sync is running too.
  const { linkReady, bandSyncing, sleepSyncing, measuring } = getSheet();
  if (!linkReady) return "设备还在初始化，请稍候…";
  if (measuring) return BUSY_TEXT;
  if (bandSyncing) return "体征数据同步中，请稍后再测量";
  // Either sign is enough: the sheet's own flag or a pull that is in flight.
  return sleepSyncing || isSleepOrBandSyncInFlight() ? "睡眠数据同步中，请稍后再测量" : null;
}

function failedText(label: string, failure: unknown): string {
  if (isBusyFailure(failure)) return BUSY_TEXT;
  return `${label}失败: ${readableFailure(failure, NOT_LINKED)}`;
}

/** Measures at the user's wish. The result stays on the page: he may have looked away for that minute. */
export async function runInstantMeasure(kind: InstantMeasureKind, label: string): Promise<void> {
  const view = holdView();
  const reason = whyNot();
  if (reason) return view.say(reason);
  if (!(await isLinkUp())) {
    view.say("设备未连接，请等待重连或重新连接戒指");
    if (view.isCurrent()) void checkLink();
    return;
  }
  // Looked up after the wait for the link, during which the device or the page may have changed.
  const adapterId = deviceManager.getActiveAdapter()?.id;
  if (!adapterId || !view.isCurrent()) return;
  // Only a warning; the measurement goes on. Stress is left out of it.
  if (kind !== "stress" && isActiveDeviceCharging()) {
    view.say("戒指在充电座上，血氧/体温/HRV 可能测不出，请取下佩戴");
  }
  const tell = (measureResult: string) => {
    view.change({ measureResult });
    view.say(measureResult);
  };
  // Clears the last result, so it can't be taken for the new one while the measurement runs.
  view.change({ measureResult: null });
  try {
    const result = await runJob({ measures: label }, () => runDeviceMeasure(kind));
    tell(measureText({ kind, label }, result, { adapterId, capabilities: getSheet().capabilities }));
  } catch (failure) {
    tell(failedText(label, failure));
  }
}
