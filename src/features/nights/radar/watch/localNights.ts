import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { MINUTE_MS } from "@/core/time";
import { isPresenceUnknown, PRESENCE } from "@/features/nights/devices/radarPresence";
import { getTonightDate } from "@/features/nights/sleep/lastNight";
import { kv } from "@/platform/kv";
import { normalizeRadarHexId } from "../radarIds";
import type { RadarLocalNight, RadarLocalSample } from "./types";

/** Readings so close together make one sample. */
const SLOT_MS = 10_000;
/** After so long without a word nobody knows what was in between. */
const SILENCE_MS = MINUTE_MS;
const MOST_SAMPLES = 6000;
const MOST_NIGHTS = 7;
/** A night is written whole, which is too much for every reading. */
const SAVE_MS = MINUTE_MS;

interface HeldNight extends RadarLocalNight {
  /** The first reading of the slot that the newest sample stands for. A night of an earlier run has none. */
  slotStart?: number;
}

function readSample(stored: unknown): RadarLocalSample | undefined {
  const { t, hr, br, inBed, signal, movement, alarm } = asRecord(stored) ?? {};
  const at = asNumber(t);
  if (at === undefined) return undefined;
  const told = { hr, br, inBed, signal, movement, alarm };
  return { t: at, ...Object.fromEntries(Object.entries(told).filter(([, value]) => asNumber(value) !== undefined)) };
}

function readNight(stored: unknown): HeldNight | undefined {
  const night = asRecord(stored);
  const [deviceId, nightDate, updatedAt] = [asText(night?.deviceId), asText(night?.nightDate), night?.updatedAt];
  const samples = asListOf(night?.samples, readSample);
  if (!deviceId || !nightDate || !samples) return undefined;
  return { deviceId, nightDate, samples, updatedAt: asNumber(updatedAt) ?? samples.at(-1)?.t ?? 0 };
}

/** Each night has a place of its own: only the one that goes on is written again. The first place once held them all. */
const places = Array.from({ length: MOST_NIGHTS }, (_, place) =>
  createStoredState<readonly HeldNight[]>({
    key: `@velmo/radar_ble_nights_v1${place ? `:${place}` : ""}`,
    storage: kv,
    follows: "account",
    empty: () => [],
    decode: (stored) => asListOf(stored, readNight),
    encode: (held) => held.map(({ slotStart: _, ...night }) => night),
  }),
);
const load = () => Promise.all(places.map((place) => place.load()));
/** The newest first. */
const everyNight = () => places.flatMap((place) => place.get()).sort((a, b) => b.updatedAt - a.updatedAt);
const placeOf = (night: HeldNight) => places.find((place) => place.get().includes(night));

/** From the last reading on nothing is known, until the next. */
function withSilence(night: HeldNight): HeldNight {
  const last = night.samples.at(-1);
  if (!last || isPresenceUnknown(last.inBed)) return night;
  return { ...night, samples: [...night.samples, { t: last.t, inBed: PRESENCE.analysing }], slotStart: last.t };
}

function withReading(night: HeldNight, sample: RadarLocalSample): HeldNight {
  const isFollowed = night.slotStart !== undefined && sample.t - night.updatedAt <= SILENCE_MS;
  const { samples, slotStart = sample.t } = isFollowed ? night : withSilence(night);
  const last = samples.at(-1);
  const isSameSlot =
    last !== undefined &&
    last.inBed === sample.inBed &&
    (last.alarm ?? 0) === (sample.alarm ?? 0) &&
    // A clock that was set back must not keep the slot open for hours.
    Math.abs(sample.t - slotStart) < SLOT_MS;
  return {
    ...night,
    samples: [...(isSameSlot ? samples.slice(0, -1) : samples), sample].slice(-MOST_SAMPLES),
    updatedAt: sample.t,
    slotStart: isSameSlot ? slotStart : sample.t,
  };
}

let saveTimer: ReturnType<typeof setTimeout> | undefined;
let saveAt: number | undefined;

/** Timers may rest while the phone sleeps; readings come all the same. */
function planSave(): void {
  saveAt ??= Date.now() + SAVE_MS;
  saveTimer ??= setTimeout(() => void flushRadarLocalNights(), SAVE_MS);
  if (Date.now() >= saveAt) void flushRadarLocalNights();
}

/** Writes what is only in memory yet. */
export async function flushRadarLocalNights(): Promise<void> {
  clearTimeout(saveTimer);
  saveTimer = undefined;
  saveAt = undefined;
  const known = places.filter((place) => place.isLoaded());
  await Promise.all(known.map((place) => place.change((held) => held, { push: false })));
}

const HELD_BACK = { push: false, waits: true };

/** Where a new night goes: the oldest make room for it. */
function findRoom() {
  for (const oldest of everyNight().slice(MOST_NIGHTS - 1)) {
    void placeOf(oldest)?.change((held) => held.filter((night) => night !== oldest), HELD_BACK);
  }
  return places.find((place) => !place.get().length);
}

/** Adds a reading to the radar's night; answers that night. */
export async function appendRadarLocalSample(
  deviceId: string,
  sample: RadarLocalSample,
  at = sample.t,
): Promise<RadarLocalNight> {
  const id = normalizeRadarHexId(deviceId);
  const nightDate = getTonightDate(at);
  const fresh: RadarLocalNight = { deviceId: id, nightDate, samples: [], updatedAt: sample.t };
  const isIt = (night: RadarLocalNight) => night.deviceId === id && night.nightDate === nightDate;
  await load();
  const place = places.find((one) => one.get().some(isIt)) ?? findRoom();
  const isKept = await place?.change((held) => {
    const night = withReading(held.find(isIt) ?? fresh, sample);
    return [night, ...held.filter((other) => !isIt(other))];
  }, HELD_BACK);
  if (!isKept) return fresh;
  planSave();
  return place?.get().find(isIt) ?? fresh;
}

/** The radar is out of reach: its night says so, and is written. */
export async function noteRadarSilence(deviceId: string): Promise<void> {
  const id = normalizeRadarHexId(deviceId);
  await load();
  const newest = everyNight().find((night) => night.deviceId === id && night.slotStart !== undefined);
  const silent = newest && withSilence(newest);
  if (newest && silent && silent !== newest) {
    await placeOf(newest)?.change((held) => held.map((night) => (night === newest ? silent : night)), HELD_BACK);
  }
  await flushRadarLocalNights();
}

/** Those of one radar or of all, the newest first. */
export async function listRadarLocalNights(deviceId?: string): Promise<readonly RadarLocalNight[]> {
  await load();
  const held = everyNight();
  const id = deviceId && normalizeRadarHexId(deviceId);
  return id ? held.filter((night) => night.deviceId === id) : held;
}

/** The night of that date, or the newest one. */
export async function getRadarLocalNight(deviceId: string, nightDate?: string): Promise<RadarLocalNight | null> {
  const held = await listRadarLocalNights(deviceId);
  return held.find((night) => !nightDate || night.nightDate === nightDate) ?? null;
}
