/*
 * Turns a value of unknown shape into a complete stored night. One bad field doesn't cost the
 * night: optional fields that fail their check are dropped, and required ones get a default. Only
 * a value that is no record, or has no date, gives undefined.
 */
import { asArray, asFlag, asNumberFrom, asRecord, asText } from "@/core/read";
import { DAY_MS, MINUTE_MS } from "@/core/time";
import { SLEEP_BUSINESS_ZONE } from "./nightAnalysis";
import type { NightField, StoredNight } from "./types";

const asScore = asNumberFrom(0, 100);
const asMinutes = asNumberFrom(0, DAY_MS / MINUTE_MS);
const asCount = asNumberFrom(0, 100_000);
const asRate = asNumberFrom(0, 300);
/** What a date can hold. */
const asTime = asNumberFrom(0, 8.64e15);

/**
 * Picks the fields that StoredNight marks as optional. The table below is a Record over them, so a
 * new optional field doesn't compile until it has a check.
 */
type OptionalField = { [Field in NightField]: object extends Pick<StoredNight, Field> ? Field : never }[NightField];

/** Fields that a night may lack, with what they must hold when it has them. */
const OPTIONAL_FIELDS: Readonly<Record<OptionalField, (value: unknown) => unknown>> = {
  sleepStartTimeMs: asTime,
  sleepEndTimeMs: asTime,
  latencyMinutes: asMinutes,
  awakenings: asCount,
  avgHeartRate: asRate,
  avgBreathRate: asRate,
  snoreMinutes: asMinutes,
  snoreEvents: asCount,
  pillowStopEvents: asCount,
  pillowMoveEvents: asCount,
  suspectedBreathEvents: asCount,
  subjectiveMood: asNumberFrom(1, 4),
  bedtimeBucket: asText,
  napMinutes: asMinutes,
  caffeineAfter14: asFlag,
  morningTags: asArray,
  sleepStages: asArray,
  attributionTags: asArray,
  userNote: asText,
  checkInAt: asText,
  soundSummary: asRecord,
};

/**
 * Null is dropped for any field, and a field without a check passes. The own-property test keeps a
 * name such as "constructor" from finding an inherited function. The check only decides; the value
 * itself is kept as given.
 */
function isSound([field, value]: [string, unknown]): boolean {
  const read = Object.hasOwn(OPTIONAL_FIELDS, field) && OPTIONAL_FIELDS[field as OptionalField];
  return value !== null && (!read || read(value) !== undefined);
}

/** A night from storage or from the cloud; what lacks a date is none. Unknown fields are carried along. */
export function readNight(value: unknown): StoredNight | undefined {
  const given = asRecord(value);
  const nightDate = asText(given?.nightDate);
  if (!given || !nightDate) return undefined;
  const stored = Object.fromEntries(Object.entries(given).filter(isSound));
  // The phone once counted in half minutes.
  const minutes = (field: string) => Math.round(asMinutes(stored[field]) ?? 0);
  // The spread has to come first, so that the checked values below replace the raw ones: a score
  // of 1e308 passes the filter and becomes 0 here.
  return {
    ...(stored as unknown as StoredNight),
    nightDate,
    id: asText(stored.id) ?? `night_${nightDate}`,
    timezone: asText(stored.timezone) ?? SLEEP_BUSINESS_ZONE,
    score: asScore(stored.score) ?? 0,
    durationMinutes: minutes("durationMinutes"),
    deepMinutes: minutes("deepMinutes"),
    lightMinutes: minutes("lightMinutes"),
    remMinutes: minutes("remMinutes"),
    awakeMinutes: minutes("awakeMinutes"),
    fieldSources: asRecord(stored.fieldSources) ?? {},
    contributingDevices: Array.isArray(stored.contributingDevices) ? stored.contributingDevices.map(String) : [],
    synthesizedAt: asText(stored.synthesizedAt) ?? "",
    version: asNumberFrom(0, Number.MAX_SAFE_INTEGER)(stored.version) ?? 0,
  };
}
