import { asArray, asFlag, asNumberFrom, asRecord, asText } from "@/core/read";
import { DAY_MS, MINUTE_MS } from "@/core/time";
import type { ANSWER_FIELDS } from "./checkInAnswers";
import { SLEEP_BUSINESS_ZONE } from "./nightAnalysis";
import type { SleepNight } from "./types";

const asScore = asNumberFrom(0, 100);
const asMinutes = asNumberFrom(0, DAY_MS / MINUTE_MS);
const asCount = asNumberFrom(0, 100_000);
const asRate = asNumberFrom(0, 300);
/** What a date can hold. */
const asTime = asNumberFrom(0, 8.64e15);

const ANSWERS: Readonly<Record<(typeof ANSWER_FIELDS)[number], (value: unknown) => unknown>> = {
  subjectiveMood: asNumberFrom(1, 4),
  bedtimeBucket: asText,
  napMinutes: asMinutes,
  caffeineAfter14: asFlag,
  morningTags: asArray,
};

/** Fields that a night may lack, with what they must hold when it has them. */
const OPTIONAL_FIELDS = new Map<string, (value: unknown) => unknown>([
  ["sleepStartTimeMs", asTime],
  ["sleepEndTimeMs", asTime],
  ["latencyMinutes", asMinutes],
  ["awakenings", asCount],
  ["avgHeartRate", asRate],
  ["avgBreathRate", asRate],
  ["snoreMinutes", asMinutes],
  ["snoreEvents", asCount],
  ["pillowStopEvents", asCount],
  ["pillowMoveEvents", asCount],
  ["suspectedBreathEvents", asCount],
  ...Object.entries(ANSWERS),
  ["sleepStages", asArray],
  ["attributionTags", asArray],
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
  // The phone once counted in half minutes.
  const minutes = (field: string) => Math.round(asMinutes(stored[field]) ?? 0);
  return {
    ...(stored as unknown as SleepNight),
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
