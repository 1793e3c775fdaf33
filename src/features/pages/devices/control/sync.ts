/*
 * Fetches what a device has recorded and brings it onto the page, at the user's wish or once a
 * link stands. `refreshLinked` picks the steps by the kind's `memory`; the longer pulls run as
 * jobs, which the sheet shows as activity. Pulls come before `showStored`, which fills in the
 * stored night only where the pull left none. Failures of these pulls end in the log through
 * `quietly`, and messages go through a hold, so they are dropped once the view has changed.
 */
import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import type { DeviceAdapter, DeviceRef } from "@/features/nights/deviceCore/contract/types";
import { restoreLastMeasureVitals } from "@/features/nights/deviceCore/live/measure";
import { prepareActiveDeviceSleepView } from "@/features/nights/deviceCore/live/sleepView";
import { maybeMorningSleepSync } from "@/features/nights/deviceCore/nights/morningSync";
import { pullAllData, pullLastData } from "@/features/nights/deviceCore/nights/pulls";
import {
  crpConnectSyncAfterLink,
  ensureSleepMonitoring,
  isSleepOrBandSyncInFlight,
  pullCrpSleepThenTiming,
  pullSleepDataGuarded,
} from "@/features/nights/deviceCore/nights/sleepPulls";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { getSensorData } from "@/features/nights/devices/liveSensor";
import { getLiveRingSleepNight } from "@/features/nights/sleep/displayNight";
import { isUsableAnalysisNight } from "@/features/nights/sleep/nightAnalysis";
import { formatSleepSyncToast, resolveRingSyncToastNightDate } from "@/features/nights/sleep/ringSleepDate";
import { getLastSleepNightSync } from "@/features/nights/sleep/sleepRecords";
import { beginJob, runJob } from "./jobs";
import { type Hold, heldState, holdView } from "./sheet";
import { traitsOf } from "./traits";

const LOOK_MS = 500;

const log = createLog("DeviceControl");

/** Work that nobody waits for: the page shows what is there. */
export const quietly = (name: string, work: Promise<unknown>): Promise<void> =>
  work.then(
    () => undefined,
    (failure: unknown) => log.warn(name, failure),
  );

/** Shows what is stored of the device where it hasn't told anything itself. Never fails. */
export async function showStored(device: DeviceRef): Promise<void> {
  // Zero minutes count as nothing told. With a night already present the stored one isn't loaded
  // over it.
  if (!getSensorData().sleepTotalMinutes) await prepareActiveDeviceSleepView(device);
  await restoreLastMeasureVitals();
}

function sleepText(minutes: number): string {
  const snapshot = getSensorData();
  return formatSleepSyncToast(minutes, resolveRingSyncToastNightDate(snapshot, getLastSleepNightSync()));
}

/** Fetches last night if the device still owes it. */
function syncMorning(view: Hold): void {
  // Does nothing until a sync has really started, so `onEnd` may also come without `onStart`.
  let end = () => {};
  void maybeMorningSleepSync({
    retry: true,
    onStart() {
      end = beginJob({ isSleepSync: true });
    },
    onEnd: () => end(),
    onSynced: (minutes) => view.say(sleepText(minutes)),
  });
}

/** The device's nights at the user's wish, or right after its page has opened. */
export async function syncDeviceSleep({ id }: DeviceAdapter): Promise<void> {
  const memory = kindOf(id)?.memory;
  if (memory !== "curves" && memory !== "nights") return;
  // Hold and target are taken before the first wait, so the result still belongs to the device
  // that was open at the start.
  const view = holdView();
  const { target } = heldState();
  const sync = runJob({ isSleepSync: true }, async () => {
    await (memory === "curves" ? pullCrpSleepThenTiming({ retry: true }) : pullSleepDataGuarded({ retry: true }));
    if (target) await showStored(target);
    const { sleepTotalMinutes: minutes, updatedAt, extra } = getSensorData();
    if (!minutes) return;
    // The pull may leave cached values in place: the mark "缓存" or the status "no_data" tells that
    // the device gave nothing new.
    const isNew = updatedAt !== "缓存" && extra?.sleepSyncStatus !== "no_data";
    const last = getLastSleepNightSync();
    // With 25 new minutes, a last record of 420 and no live night, nothing is said. With 420 new
    // minutes and a usable last record of 420, the night is announced even without a live one.
    const isStored = last?.durationMinutes === minutes && isUsableAnalysisNight(last);
    // A nap is no night that could be announced.
    if (isNew && !isStored && !getLiveRingSleepNight()) return;
    view.say(isNew ? sleepText(minutes) : `${traitsOf(id).noun}暂无新数据，显示上次同步 ${minutes} 分钟`);
  });
  await quietly("sleep sync:", sync);
}

/** The store may have begun the same sync with the link. */
async function untilSynced(view: Hold): Promise<void> {
  // Looks every 500 ms and gives up when the view changes, so a long sync doesn't keep the job of
  // a closed page open.
  while (isSleepOrBandSyncInFlight() && view.isCurrent()) await wait(LOOK_MS);
}

async function readNewest(): Promise<void> {
  await quietly("newest values:", pullLastData({ scheduleTimingHistory: false }));
}

/** What each device is asked for once its link stands. Never fails. */
export async function refreshLinked(adapter: DeviceAdapter, isOpening: boolean): Promise<void> {
  const view = holdView();
  const { target } = heldState();
  if (!target) return;
  switch (kindOf(adapter.id)?.memory) {
    case "curves": {
      // The job spans the wait for a sync already running, so the page shows it as busy until the
      // stored values are in.
      const sync = runJob({ isSleepSync: true, isBandSync: true }, async () => {
        await crpConnectSyncAfterLink();
        await untilSynced(view);
        await showStored(target);
      });
      await quietly("ring sync:", sync);
      return syncMorning(view);
    }
    case "all": {
      const sync = runJob({ isSleepSync: true, isLoading: true }, async () => {
        await pullAllData();
        await showStored(target);
      });
      return quietly("band sync:", sync);
    }
    case "nights":
      // Wrapped on its own, so that a failure here doesn't keep the newest values and the night
      // from being read.
      await quietly("sleep monitoring:", ensureSleepMonitoring());
      await readNewest();
      await showStored(target);
      // A page just opened gets the full sync with its message, and this call waits for it. A link
      // that merely came back starts the morning sync without waiting.
      if (isOpening && view.isCurrent()) await syncDeviceSleep(adapter);
      else syncMorning(view);
      return;
    default:
      // Kinds with another memory or none, and adapters without a kind, have no nights to fetch
      // here.
      return readNewest();
  }
}
