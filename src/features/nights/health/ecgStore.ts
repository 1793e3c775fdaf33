import { createSerialQueue } from "@/core/async";
import { createId } from "@/core/ids";
import { createLog } from "@/core/log";
import { asListOf } from "@/core/read";
import { type ChangeOptions, createStoredState } from "@/core/storedState";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import type { DeviceRef } from "@/features/nights/devices/types";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { byId } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import { isOfAge } from "./age";
import { closeImports } from "./ecgImports";
import { readAi, readEcgSummary, readStoredEcg } from "./readEcg";
import type { EcgAiSummary, EcgSession, StoredEcg, WavePlace } from "./types";
import { dropWaves, keepWave, readWave } from "./waveFiles";

const MOST = 50;

const sessions = createStoredState<StoredEcg[]>({
  key: "@velmo_health_ecg_sessions_v1",
  storage: kv,
  follows: "account",
  syncDomain: "ecg_summaries",
  empty: () => [],
  decode: (stored) => asListOf(stored, readStoredEcg),
});

/** Oldest first. */
const keepNewest = <T extends EcgSession>(list: readonly T[]): T[] =>
  [...list].sort((a, b) => a.endedAt - b.endedAt).slice(-MOST);

const find = (id: string): StoredEcg | undefined => sessions.get().find((session) => session.id === id);

const log = createLog("localHealthStore");
/** A wave is written beside its session in the list: one after another. */
const work = createSerialQueue();

/** Removes the waves that belong to no session. */
const sweep = (): Promise<boolean> =>
  work.run(async () => {
    try {
      await dropWaves(sessions.get());
      return true;
    } catch (failure) {
      log.warn("waves not removed:", failure);
      return false;
    }
  });

/** An ECG that finds no place in the list loses its wave, and doesn't come from the band again. */
async function change(update: (list: StoredEcg[]) => StoredEcg[], options?: ChangeOptions): Promise<void> {
  let offered: StoredEcg[] = [];
  const isStored = await sessions.change((list) => {
    const next = update(list);
    offered = [...list, ...next];
    return next === list ? list : keepNewest(next);
  }, options);
  const gone = offered.filter(({ id }) => !find(id));
  if (!isStored || !gone.length) return;
  void sweep();
  await closeImports(Math.max(...gone.map(({ endedAt }) => endedAt)));
}

/** Notes where a wave lies, which the cloud is not told: an edit there would bring back what another phone deletes. */
const notePlace = (id: string, place: WavePlace): Promise<boolean> =>
  sessions.change(
    (list) =>
      list.map((session) => {
        const { waveFileName: _name, waveInline: _samples, ...summary } = session;
        return session.id === id ? { ...summary, ...place } : session;
      }),
    { push: false },
  );

export interface EcgRecording extends DeviceRef {
  startedAt: number;
  /** Now when left out. */
  endedAt?: number;
  sampleCount: number;
  handSide?: EcgSession["handSide"];
  samples: readonly number[];
  ai: EcgAiSummary;
  deviceCollectSN?: EcgSession["deviceCollectSN"];
}

/** Answers null when it is not stored: without the consent, and when the phone can't write it. */
export async function persistEcgSession(recording: EcgRecording): Promise<EcgSession | null> {
  if (!canIngestDeviceHealth()) return null;
  const isSameAccount = holdAccount();
  return work.run(async () => {
    if (!isSameAccount()) return null;
    const now = Date.now();
    const { samples, ai, endedAt = now, handSide = 0, ...facts } = recording;
    const id = createId("ecg", now);
    const session = { ...{ id, ...facts, endedAt, handSide, ai: readAi(ai) }, updatedAt: now };
    await change((list) => [...list, { ...session, status: "pending_wave", hasWaveform: false }]);
    if (!find(id)) return null;
    const place = await keepWave(id, samples);
    const isStored = await notePlace(id, place);
    if (place.waveFileName) await moveInlineWaves();
    return (isStored && find(id)) || null;
  });
}

/** Moves waves from the list into files, as soon as there is a key for them. */
async function moveInlineWaves(): Promise<void> {
  for (const { id, waveInline } of sessions.get()) {
    const place = waveInline && (await keepWave(id, waveInline));
    if (place?.waveFileName) await notePlace(id, place);
  }
}

/** The wave of a known session. Null when there is no such session, or the phone can't keep the wave. */
export const attachWaveToEcgSession = (id: string, samples: readonly number[]): Promise<EcgSession | null> =>
  work.run(async () => {
    await sessions.load();
    if (!canIngestDeviceHealth() || !find(id)) return null;
    if (!samples.length) return find(id) ?? null;
    const place = await keepWave(id, samples);
    return (place.hasWaveform && (await notePlace(id, place)) && find(id)) || null;
  });

/** Newest first. */
export async function getEcgHistory({ limit }: { limit?: number } = {}): Promise<EcgSession[]> {
  return keepNewest(await sessions.load())
    .filter(({ endedAt }) => isOfAge(endedAt))
    .reverse()
    .slice(0, limit || undefined);
}

export const subscribeEcgSessions = (listener: () => void): (() => void) => sessions.subscribe(() => listener());

/** A session with its wave, which is empty where the phone has the conclusion alone. */
export const getEcgSession = (id: string): Promise<(EcgSession & { samples: number[] }) | null> =>
  work.run(async () => {
    await sessions.load();
    const session = find(id);
    if (!session) return null;
    const samples = await readWave(session).catch(() => []);
    if (samples) return { ...session, samples };
    // A lost wave is fetched from the band again.
    const place = { status: "summary_only", hasWaveform: false } as const;
    await notePlace(id, place);
    return { ...session, ...place, samples: [] };
  });

/** Null while the phone can't read them: they would look like none. */
export async function readEcgSessions(): Promise<readonly EcgSession[] | null> {
  const list = await sessions.load();
  return sessions.isLoaded() ? list : null;
}

export const ecgMergeShape = byId<EcgSession>(({ id }) => id, keepNewest);

const toSummary = (session: StoredEcg): EcgSession => readEcgSummary(session) as EcgSession;
export const getEcgSummariesForSync = async (): Promise<EcgSession[]> =>
  keepNewest(await sessions.load()).map(toSummary);

type Join = (local: EcgSession[], remote: EcgSession[]) => EcgSession[];

/** Each session keeps the wave that this phone has of it. */
export async function applyEcgSummariesFromSync(data: unknown, join: Join = (_, remote) => remote): Promise<void> {
  const remote = asListOf(data, readEcgSummary);
  if (!remote) return;
  await change(
    (list) => {
      const local = list.map(toSummary);
      const joined = join(local, remote);
      if (joined === local) return list;
      return joined.map((summary) => {
        const known: WavePlace = list.find(({ id }) => id === summary.id) ?? summary;
        const { status, hasWaveform, waveFileName, waveInline } = known;
        return { ...summary, status, hasWaveform, waveFileName, waveInline };
      });
    },
    { push: false },
  );
}

/** Answers whether all of them are gone, and can't come back from the band. */
export async function clearEcgSessions(): Promise<boolean> {
  const isClosed = await closeImports();
  const isCleared = await sessions.change(() => []);
  return (await sweep()) && isClosed && isCleared;
}

/** Removes the sessions at the account's end. Fails while the next user could get them from the phone or the band. */
export async function leaveEcgSessions(): Promise<void> {
  if (!(await closeImports())) throw new Error("the band's ECGs are not closed to the next user");
  await work.run(() => dropWaves([]));
}
