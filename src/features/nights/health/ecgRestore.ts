import { createSerialQueue } from "@/core/async";
import { MINUTE_MS } from "@/core/time";
import { holdSession } from "@/features/nights/deviceCore/live/snapshot";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { DeviceRef } from "@/features/nights/devices/types";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import type { EcgBandRecord } from "@/platform/healthwearModule.types";
import { mayImport } from "./ecgImports";
import { attachWaveToEcgSession, persistEcgSession, readEcgSessions } from "./ecgStore";
import type { EcgSession } from "./types";

/** Phone and band tell the start of one ECG so far apart. */
const SAME_START_MS = 5 * MINUTE_MS;
const RECORD_MS = MINUTE_MS;

export interface EcgBand {
  listEcgRecords(): Promise<readonly EcgBandRecord[]>;
  /** Fetches a record by its place in the list. */
  downloadEcgRecord(index: number): Promise<{ samples: number[]; sampleCount: number }>;
}

export interface RestoreOptions extends DeviceRef {
  /** So many come at once: the band can do nothing else meanwhile. */
  maxDownloads?: number;
  /** Ends it after the record in hand. */
  signal?: AbortSignal;
}

/** The session that a record of this band belongs to; of two shortly after each other the nearer one. */
function sessionOf(list: readonly EcgSession[], deviceId: string, { startTimeMs, collectSN }: EcgBandRecord) {
  const distance = ({ startedAt }: EcgSession) => (startTimeMs ? Math.abs(startedAt - startTimeMs) : SAME_START_MS);
  const isNumbered = ({ deviceCollectSN }: EcgSession) =>
    collectSN !== undefined && String(collectSN) === String(deviceCollectSN);
  return list
    .filter((session) => normalizeBleMac(session.deviceId) === normalizeBleMac(deviceId))
    .filter((session) => isNumbered(session) || distance(session) < SAME_START_MS)
    .sort((a, b) => distance(a) - distance(b))[0];
}

const restores = createSerialQueue();

/**
 * Fetches what the band has and the phone lacks: waves of known sessions, and records that were taken without the phone.
 * Only what will be stored is downloaded. Never fails.
 */
export const tryRestoreEcgWavesFromBand = (
  band: EcgBand,
  { adapterId, deviceId, maxDownloads = 5, signal }: RestoreOptions,
): Promise<{ restored: number; imported: number }> =>
  restores.run(async () => {
    const counts = { restored: 0, imported: 0 };
    // Another band has other records in the same places.
    const isSameBand = holdSession({ adapterId, deviceId });
    const mayGoOn = () => canIngestDeviceHealth() && isSameBand() && !signal?.aborted;
    const records = mayGoOn() ? await band.listEcgRecords().catch(() => []) : [];
    let left = maxDownloads;
    for (const [index, record] of records.entries()) {
      const sessions = await readEcgSessions();
      if (!left || !sessions || !mayGoOn()) break;
      const { startTimeMs: startedAt = 0, collectSN: deviceCollectSN } = record;
      const known = sessionOf(sessions, deviceId, record);
      if (known ? known.hasWaveform : !startedAt || !(await mayImport(startedAt))) continue;
      const told = await band.downloadEcgRecord(index).catch(() => null);
      // A record that holds nothing must not keep the others waiting at every link.
      if (!told || told.samples.length) left -= 1;
      if (!told?.samples.length || !isSameBand()) continue;
      const { samples, sampleCount } = told;
      if (known) {
        if (await attachWaveToEcgSession(known.id, samples)) counts.restored += 1;
        continue;
      }
      const facts = { adapterId, deviceId, startedAt, endedAt: startedAt + RECORD_MS, deviceCollectSN, ai: {} };
      if (await persistEcgSession({ ...facts, samples, sampleCount: sampleCount || samples.length })) {
        counts.imported += 1;
      }
    }
    return counts;
  });
