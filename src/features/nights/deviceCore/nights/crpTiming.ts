import { createSerialQueue } from "@/core/async";
import { asNumber } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { MINUTE_MS } from "@/core/time";
import { getKinds } from "@/features/nights/devices/deviceKinds";
import { CRP_METRICS, type CrpDay, ingestCrpTimingHistoryBundle } from "@/features/nights/sleep/ingest/crpSeries";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { kv } from "@/platform/kv";
import type { NativeLink } from "../contract/link";
import { holdAccount, isOwnDevice } from "../live/snapshot";
import { getAdapter, getNativeLink } from "../registry";
import { sensorDeviceKey } from "../session";

const LEAST_INTERVAL_MS = 15 * MINUTE_MS;
const DAYS: readonly CrpDay[] = ["today", "yesterday"];

const lastSync = createStoredState<number>({
  key: "lastCrpTimingHistorySyncAt",
  storage: kv,
  follows: "account",
  empty: () => 0,
  decode: asNumber,
});

/** The ring whose curves came last in this run. */
let lastRing = "";

/** Another ring needn't wait until the last one's time is over. */
const isDue = async (ring: string): Promise<boolean> =>
  Math.abs(Date.now() - (await lastSync.load())) >= LEAST_INTERVAL_MS || (lastRing !== "" && lastRing !== ring);

/** The kinds of ring that keep curves, where their maker's SDK is on this phone. */
export const findSmartRings = (): { adapterId: string; link: NativeLink }[] =>
  getKinds().flatMap(({ adapterId, family, memory }) => {
    const link = memory === "curves" && getNativeLink(family);
    return link ? [{ adapterId, link }] : [];
  });

async function fetchCurves(adapterId: string): Promise<void> {
  const link = findSmartRings().find((ring) => ring.adapterId === adapterId)?.link;
  if (!canIngestDeviceHealth() || !link?.fetchTimingHistory || !(await link.isLinkUp())) return;
  const deviceId = link.getVitals?.().mac || getAdapter(adapterId)?.getMac();
  if (!deviceId) return;
  const ring = { adapterId, deviceId };
  const key = sensorDeviceKey(ring);
  if (!(await isDue(key))) return;
  // Should another ring take over the link meanwhile, the calls fail with the old link.
  const isCurrent = holdAccount();
  if (!(await isOwnDevice(ring))) return;
  for (const day of DAYS) {
    const series = await Promise.all(CRP_METRICS.map((metric) => link.fetchTimingHistory?.(metric, day)));
    if (!isCurrent()) return;
    const bundle = Object.fromEntries(CRP_METRICS.map((metric, index) => [metric, series[index]]));
    await ingestCrpTimingHistoryBundle(deviceId, day, bundle, adapterId);
  }
  if (!isCurrent()) return;
  await lastSync.change(() => Date.now());
  lastRing = key;
}

const queue = createSerialQueue();

/**
 * Fetches the curves that a smart ring recorded by itself: the ring in use, or one that was linked for its night alone. May
 * fail; the next call then tries again.
 */
export const syncCrpTimingHistory = (adapterId: string): Promise<void> => queue.run(() => fetchCurves(adapterId));
