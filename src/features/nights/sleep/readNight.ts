import { asArray, asNumber, asRecord, asText } from "@/core/read";
import { SLEEP_BUSINESS_ZONE } from "./nightAnalysis";
import type { SleepNight } from "./types";

/** Fields that a night may lack, with what they must hold when it has them. */
const OPTIONAL_FIELDS = new Map<string, (value: unknown) => unknown>([
  ["sleepStartTimeMs", asNumber],
  ["sleepEndTimeMs", asNumber],
  ["latencyMinutes", asNumber],
  ["awakenings", asNumber],
  ["avgHeartRate", asNumber],
  ["avgBreathRate", asNumber],
  ["snoreMinutes", asNumber],
  ["subjectiveMood", asNumber],
  ["napMinutes", asNumber],
  ["sleepStages", asArray],
  ["attributionTags", asArray],
  ["morningTags", asArray],
  ["userNote", asText],
  ["checkInAt", asText],
]);

function isSound([field, value]: [string, unknown]): boolean {
  const read = OPTIONAL_FIELDS.get(field);
  return value !== null && (!read || read(value) !== undefined);
}

/** A night from storage or from the cloud; what lacks a date is none. Unknown fields are carried along. */
export function readNight(value: unknown): SleepNight | undefined {
  const given = asRecord(value);
  const nightDate = asText(given?.nightDate);
  if (!given || !nightDate) return undefined;
  const stored = Object.fromEntries(Object.entries(given).filter(isSound));
  const minutes = (field: string) => asNumber(stored[field]) ?? 0;
  return {
    ...(stored as unknown as SleepNight),
    nightDate,
    id: asText(stored.id) ?? `night_${nightDate}`,
    timezone: asText(stored.timezone) ?? SLEEP_BUSINESS_ZONE,
    score: minutes("score"),
    durationMinutes: minutes("durationMinutes"),
    deepMinutes: minutes("deepMinutes"),
    lightMinutes: minutes("lightMinutes"),
    remMinutes: minutes("remMinutes"),
    awakeMinutes: minutes("awakeMinutes"),
    fieldSources: asRecord(stored.fieldSources) ?? {},
    contributingDevices: Array.isArray(stored.contributingDevices) ? stored.contributingDevices.map(String) : [],
    synthesizedAt: asText(stored.synthesizedAt) ?? "",
    version: minutes("version"),
  };
}
