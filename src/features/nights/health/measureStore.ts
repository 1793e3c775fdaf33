import { createId } from "@/core/ids";
import { asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { type ChangeOptions, createStoredState } from "@/core/storedState";
import { MINUTE_MS } from "@/core/time";
import type { MeasuredVitals, NewMeasureSession } from "@/features/nights/deviceCore/live/receivers";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { byId } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import { isOfAge } from "./age";
import type { MeasureKind, MeasureSession } from "./types";

const MOST = 2000;
const PART = 50;
const REPEAT_MS = 2 * MINUTE_MS;
/** What tells by itself does so every minute or every few seconds: one of its values stands for so long. */
const UNASKED_MS = 10 * MINUTE_MS;

/** The kind of a measurement that brought this value alone. */
const KINDS: Record<keyof MeasuredVitals, MeasureKind> = {
  heartRate: "heart_rate",
  breathRate: "other",
  spo2: "spo2",
  hrv: "hrv",
  temperature: "temperature",
  stress: "stress",
  sbp: "blood_pressure",
  dbp: "blood_pressure",
};
const FIELDS = Object.keys(KINDS) as (keyof MeasuredVitals)[];

/** A body has no value of 0: devices say so when they measured nothing. */
function readVitals(told: unknown): MeasuredVitals {
  const record = asRecord(told) ?? {};
  return Object.fromEntries(FIELDS.map((name) => [name, asNumber(record[name])]).filter(([, value]) => value));
}

function kindOf(vitals: MeasuredVitals): MeasureKind {
  const [first, ...others] = FIELDS.filter((name) => vitals[name]);
  return others.length ? "multi" : first ? KINDS[first] : "other";
}

function readSession(stored: unknown): MeasureSession | undefined {
  const record = asRecord(stored) ?? {};
  const id = asText(record.id);
  const measuredAt = asNumber(record.measuredAt);
  if (!id || measuredAt === undefined) return undefined;
  const vitals = readVitals(record.vitals);
  return {
    id,
    adapterId: asText(record.adapterId) ?? "",
    deviceId: asText(record.deviceId) ?? "",
    kind: (asText(record.kind) as MeasureKind | undefined) ?? kindOf(vitals),
    measuredAt,
    vitals,
    source: asOneOf(record.source, ["measure", "sync"]) ?? "restore",
    updatedAt: asNumber(record.updatedAt) ?? 0,
  };
}

const isShown = ({ measuredAt }: MeasureSession) => isOfAge(measuredAt);
/** Measured by the user himself, not told by a device all day. */
export const isOwn = ({ source }: Pick<MeasureSession, "source">) => source !== "sync";

/** The list lies in parts, so that a new one writes the same little after years. The first has the name of the whole. */
const parts = Array.from({ length: MOST / PART + 8 }, (_, place) =>
  createStoredState<MeasureSession[]>({
    key: `@velmo_health_measure_sessions_v1${place ? `:${place}` : ""}`,
    storage: kv,
    follows: "account",
    syncDomain: "health_measure_summaries",
    notesOn: "health_measure_summaries",
    empty: () => [],
    decode: (stored) => asListOf(stored, readSession),
  }),
);

/** Oldest first. When there are too many, what isn't shown goes first, and what came unasked before the user's own. */
function keepNewest(list: readonly MeasureSession[]): MeasureSession[] {
  const sorted = [...list].sort((a, b) => a.measuredAt - b.measuredAt);
  const worth = (session: MeasureSession) => 2 * Number(isShown(session)) + Number(isOwn(session));
  const surplus = [...sorted].sort((a, b) => worth(a) - worth(b));
  const dropped = new Set(surplus.slice(0, Math.max(0, sorted.length - MOST)));
  return sorted.filter((session) => !dropped.has(session));
}

const load = () => Promise.all(parts.map((part) => part.load()));
const everyMeasurement = () => keepNewest(parts.flatMap((part) => part.get()));

/** Lays the measurements out anew. The first part that is written takes all others along: all of them are, or none. */
async function rewrite(list: readonly MeasureSession[], options?: ChangeOptions): Promise<boolean> {
  for (const [place, part] of parts.entries()) {
    const next = list.slice(place * PART, (place + 1) * PART);
    const isSame = (old: MeasureSession[]) =>
      old.length === next.length && old.every((session, index) => session === next[index]);
    void part.change((old) => (isSame(old) ? old : next), { ...options, waits: true });
  }
  let isWritten = true;
  for (const part of parts) isWritten = (await part.change((old) => old)) && isWritten;
  return isWritten;
}

const findRoom = () => parts.find((part) => part.get().length < PART);

/** True when the stored measurement already says what the new one would. */
function isRepeated(known: MeasureSession, { adapterId, deviceId, measuredAt, vitals, source }: MeasureSession) {
  const isAsked = isOwn({ source });
  // A clock that ran ahead yesterday must not swallow today's.
  const isNear = Math.abs(measuredAt - known.measuredAt) < (isAsked ? REPEAT_MS : UNASKED_MS);
  const isSame = (name: keyof MeasuredVitals) =>
    isAsked ? known.vitals[name] === vitals[name] : !vitals[name] || Boolean(known.vitals[name]);
  // What the user measures himself is kept as his own, though it was told unasked a moment ago.
  return (
    isNear &&
    (isOwn(known) || !isAsked) &&
    known.deviceId === deviceId &&
    known.adapterId === adapterId &&
    FIELDS.every(isSame)
  );
}

interface NewMeasurement extends Omit<NewMeasureSession, "source" | "measuredAt"> {
  kind?: MeasureKind;
  measuredAt?: number;
  source?: MeasureSession["source"];
}

/** Stores a measurement. Answers the stored one, or the one that says the same; null when nothing is stored. */
export async function persistMeasureSession(measured: NewMeasurement): Promise<MeasureSession | null> {
  const vitals = readVitals(measured.vitals);
  if (!canIngestDeviceHealth() || !Object.keys(vitals).length) return null;
  const isSameAccount = holdAccount();
  await load();
  if (!isSameAccount()) return null;
  const now = Date.now();
  const { adapterId, deviceId, kind = kindOf(vitals), measuredAt = now, source = "measure" } = measured;
  const session: MeasureSession = {
    ...{ id: createId("meas", now), adapterId, deviceId, kind, measuredAt, vitals, source },
    updatedAt: now,
  };
  const known = everyMeasurement().findLast((other) => isShown(other) && isRepeated(other, session));
  if (known) return known;
  if (!findRoom()) void rewrite(everyMeasurement(), { push: false });
  const isStored = await findRoom()?.change((list) => [...list, session]);
  return isStored ? session : null;
}

interface HistoryQuery {
  deviceId?: string;
  kinds?: readonly MeasureKind[];
  /** All when left out or 0. */
  limit?: number;
}

/** Newest first. */
export async function getMeasureHistory({ deviceId, kinds = [], limit }: HistoryQuery = {}): Promise<MeasureSession[]> {
  await load();
  const device = deviceId && normalizeBleMac(deviceId);
  return everyMeasurement()
    .filter(isShown)
    .filter((session) => !device || normalizeBleMac(session.deviceId) === device)
    .filter(({ kind }) => !kinds.length || kinds.includes(kind))
    .reverse()
    .slice(0, limit || undefined);
}

/** As many as the history shows, without putting them in order. */
export async function countMeasurements(): Promise<number> {
  await load();
  const shown = parts.reduce((sum, part) => sum + part.get().filter(isShown).length, 0);
  return Math.min(shown, MOST);
}

export async function getMeasureSummariesForSync(): Promise<MeasureSession[]> {
  await load();
  return everyMeasurement();
}

export const measureMergeShape = byId<MeasureSession>(({ id }) => id, keepNewest);

type Join = (local: MeasureSession[], remote: MeasureSession[]) => MeasureSession[];

export async function applyMeasureSummariesFromSync(data: unknown, join: Join = (_, remote) => remote): Promise<void> {
  const remote = asListOf(data, readSession);
  await load();
  if (!remote) return;
  const local = everyMeasurement();
  const joined = join(local, remote);
  if (joined === local) return;
  // Measurements that are the same objects show which parts of the list stay as they are.
  const known = new Map(local.map((session) => [session.id, session]));
  await rewrite(keepNewest(joined.map((session) => known.get(session.id) ?? session)), { push: false });
}

/** Answers whether all of them are gone. */
export const clearMeasurements = (): Promise<boolean> => rewrite([]);
