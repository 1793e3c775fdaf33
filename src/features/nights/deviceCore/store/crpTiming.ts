import { singleFlight } from "@/core/async";
import { asNumber } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { MINUTE_MS } from "@/core/time";
import { getKinds } from "@/features/nights/devices/deviceKinds";
import { CRP_METRICS, type CrpDay, ingestCrpTimingHistoryBundle } from "@/features/nights/sleep/ingest/crpSeries";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { kv } from "@/platform/kv";
import type { NativeLink } from "../contract/link";
import { deviceManager } from "../deviceManager";
import { getNativeLink } from "../registry";
import { holdAccount, isOwnDevice } from "./snapshot";

const LEAST_INTERVAL_MS = 15 * MINUTE_MS;
const DAYS: readonly CrpDay[] = ["today", "yesterday"];

const lastSync = createStoredState<number>({
  key: "lastCrpTimingHistorySyncAt",
  storage: kv,
  follows: "account",
  empty: () => 0,
  decode: asNumber,
});

const isDue = async (): Promise<boolean> => Math.abs(Date.now() - (await lastSync.load())) >= LEAST_INTERVAL_MS;

/** The kind that keeps curves, where its maker's SDK is on this phone. */
export function findSmartRing(): { adapterId: string; link: NativeLink } | null {
  const found = getKinds().flatMap(({ adapterId, family, memory }) => {
    const link = memory === "curves" && getNativeLink(family);
    return link ? [{ adapterId, link }] : [];
  });
  return found[0] ?? null;
}

/** Fetches the curves that the smart ring recorded by itself. May fail; the next call then tries again. */
export const syncCrpTimingHistory = singleFlight(async (): Promise<void> => {
  const { adapterId, link } = findSmartRing() ?? {};
  if (
    !adapterId ||
    !canIngestDeviceHealth() ||
    !link?.fetchTimingHistory ||
    !(await link.isLinkUp()) ||
    !(await isDue())
  )
    return;
  const deviceId = link.getVitals?.().mac || deviceManager.getActiveAdapter()?.getMac();
  if (!deviceId) return;
  const ring = { adapterId, deviceId };
  // Another ring's curves would come over another link: that one's end has failed the calls.
  const isCurrent = holdAccount();
  if (!(await isOwnDevice(ring))) return;
  for (const day of DAYS) {
    const series = await Promise.all(CRP_METRICS.map((metric) => link.fetchTimingHistory?.(metric, day)));
    if (!isCurrent()) return;
    const bundle = Object.fromEntries(CRP_METRICS.map((metric, index) => [metric, series[index]]));
    await ingestCrpTimingHistoryBundle(deviceId, day, bundle, adapterId);
  }
  if (isCurrent()) await lastSync.change(() => Date.now());
});
