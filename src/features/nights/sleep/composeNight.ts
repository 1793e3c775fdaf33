/*
 * Turns the observations of a night into a partial night to lay over the stored one. composeNight
 * has chooseSummary settle on one sleep summary, takes the sleep figures from that one, and adds
 * snoring, the diary's waking times, bed presence and contributing devices from the rest. Beside
 * the figures it records in fieldSources where they came from, and it reads the stored night's own
 * refs to decide what stays. The functions here store nothing themselves; the caller gets fields
 * or null.
 */
import { asFlag, asNumber, asText } from "@/core/read";
import { pickDeviceForRole } from "@/features/nights/devices/roles";
import type { DeviceRef, DeviceRoleRef } from "@/features/nights/devices/types";
import { weighSnoring } from "./mergeNights";
import { phoneTimeZone } from "./nightStore";
import { sanitizeSleepSummaryMinutes } from "./sleepMinutes";
import { isFrom, overlap, sleepOfNight, spanOfSummary } from "./sleepSpan";
import { chooseSummary } from "./summaryChoice";
import type {
  FieldRef,
  NightDate,
  NightFieldSources,
  SleepObservation,
  SleepStageEntry,
  StageMetric,
  StoredNight,
} from "./types";

const STAGE_METRICS: StageMetric[] = ["deepMinutes", "lightMinutes", "remMinutes", "awakeMinutes"];

/**
 * Sorts a copy, so the caller's list keeps its order. The moments are compared as text, which
 * orders them rightly only while they share one format and offset.
 */
const newestFirst = (list: SleepObservation[]) =>
  [...list].sort((a, b) => (a.observedAt < b.observedAt ? 1 : a.observedAt > b.observedAt ? -1 : 0));

/**
 * An empty or missing id leaves its key out of the ref, rather than setting it to undefined.
 */
function fieldRef({ id, source, payload }: SleepObservation, role: FieldRef["role"]): FieldRef {
  const algorithmVersion = asText(payload.algorithmVersion);
  return {
    ...(source.adapterId && { adapterId: source.adapterId }),
    ...(source.deviceId && { deviceId: source.deviceId }),
    role,
    observationId: id,
    ...(algorithmVersion !== undefined && { algorithmVersion }),
  };
}

/** The window and its coverage travel with a ref, when the source says how much of the night it saw. */
function observationWindow({ payload }: SleepObservation): Pick<FieldRef, "observationWindow"> {
  const startTimeMs = asNumber(payload.sleepStartTimeMs);
  const endTimeMs = asNumber(payload.sleepEndTimeMs);
  const coverage = asNumber(payload.coverageRatio);
  if (startTimeMs === undefined || endTimeMs === undefined || coverage === undefined) return {};
  return { observationWindow: { startTimeMs, endTimeMs, coverage } };
}

function stagesRef(summary: SleepObservation, primarySleep: DeviceRef | null): FieldRef {
  const { payload, type, source } = summary;
  const isPhone = type === "sleep_summary" && source.kind === "phone_motion";
  const role = isPhone ? "phone_motion" : isFrom(summary, primarySleep) ? "primary_sleep" : "secondary";
  const mainSleep = asFlag(payload.mainSleep);
  const sessionClosed = asFlag(payload.sessionClosed);
  // recordedMetrics names the stages that the payload gave as numbers. summaryFields fills a
  // missing stage with 0, so this list is what tells a measured 0 from an absent one: deepMinutes
  // 0 is listed, a missing remMinutes isn't.
  return {
    ...fieldRef(summary, role),
    recordedMetrics: STAGE_METRICS.filter((metric) => asNumber(payload[metric]) !== undefined),
    ...(mainSleep !== undefined && { mainSleep }),
    ...(sessionClosed !== undefined && { sessionClosed }),
    ...observationWindow(summary),
  };
}

type SnoreFields = Pick<StoredNight, "snoreMinutes" | "snoreEvents" | "pillowStopEvents" | "pillowMoveEvents">;

/** The snore pillow knows best; otherwise what the phone heard over the night adds up. */
function snoring(observations: SleepObservation[]): { fields: SnoreFields; source?: "pillow_ble" | "phone_audio" } {
  const snores = newestFirst(observations.filter(({ type }) => type === "snore"));
  // Only the newest pillow reading counts. It isn't added to older ones or to phone recordings,
  // even when it lacks a figure itself.
  const pillow = snores.find(({ source }) => source.kind === "device_pillow_ble")?.payload;
  if (pillow) {
    return {
      source: "pillow_ble",
      fields: {
        snoreMinutes: asNumber(pillow.snoreMinutes),
        snoreEvents: asNumber(pillow.snoreEvents),
        pillowStopEvents: asNumber(pillow.stopEvents),
        pillowMoveEvents: asNumber(pillow.moveTimes),
      },
    };
  }
  const heard = snores.filter(({ source }) => source.kind === "phone_audio");
  if (!heard.length) return { fields: {} };
  // A missing figure adds 0, so three recordings with 5, none and 7 snoreMinutes give 12.
  const sum = (field: string) => heard.reduce((total, { payload }) => total + (asNumber(payload[field]) ?? 0), 0);
  return { source: "phone_audio", fields: { snoreMinutes: sum("snoreMinutes"), snoreEvents: sum("snoreEvents") } };
}

/** Suspected breathing pauses of the night's own window, from one source only. */
function breathEvents(
  observations: SleepObservation[],
  summary: SleepObservation,
  devices: (DeviceRef | null)[],
): SleepObservation[] {
  const start = asNumber(summary.payload.sleepStartTimeMs);
  const end = asNumber(summary.payload.sleepEndTimeMs);
  // Without both ends of the summary's window no event can be placed in the night, so none counts.
  if (start === undefined || end === undefined) return [];
  const events = newestFirst(observations.filter(({ type }) => type === "breath_event")).filter((event) => {
    const at = Date.parse(event.observedAt);
    // Negated as a whole, so that an unreadable observedAt is dropped too: its NaN fails both
    // comparisons. Both ends belong to the window.
    if (!(at >= start && at <= end)) return false;
    if (event.source.kind !== "phone_audio") return devices.some((device) => isFrom(event, device));
    // What a phone heard counts only beside a phone motion summary of the same session. The
    // Boolean check keeps two missing session ids from passing as equal.
    return summary.source.kind === "phone_motion" && Boolean(event.sessionId) && event.sessionId === summary.sessionId;
  });
  // The newest event fixes the source, and events from others are dropped, so a pause noticed by
  // two devices isn't counted twice. If there are no events, the filter never runs its test and
  // the list stays empty.
  const [newest] = events;
  return events.filter(
    ({ source }) =>
      source.kind === newest?.source.kind &&
      source.adapterId === newest.source.adapterId &&
      source.deviceId === newest.source.deviceId,
  );
}

/** The night's figures from its one summary; null when that tells of no sleep. */
function summaryFields(summary: SleepObservation, observations: SleepObservation[], registry: DeviceRoleRef[]) {
  const { payload, source } = summary;
  const minutes = (metric: StageMetric) => asNumber(payload[metric]) ?? 0;
  const stages = {
    deepMinutes: minutes("deepMinutes"),
    lightMinutes: minutes("lightMinutes"),
    remMinutes: minutes("remMinutes"),
    awakeMinutes: minutes("awakeMinutes"),
  };
  const durationMinutes = sanitizeSleepSummaryMinutes(asNumber(payload.totalMinutes) ?? 0, stages);
  // This null makes composeNight give up the whole night, snoring included.
  if (durationMinutes <= 0) return null;

  const score = asNumber(payload.score) ?? 0;
  const primarySleep = pickDeviceForRole(registry, "primary_sleep");
  const events = breathEvents(observations, summary, [primarySleep, pickDeviceForRole(registry, "primary_vitals")]);
  // The undefined values have work to do: spread over a stored night, they replace the rates and
  // breath events that belonged to an earlier summary. A score outside the range becomes 0, so 120
  // is kept as 0 and not as 100.
  const fields = {
    ...stages,
    durationMinutes,
    score: score > 0 && score <= 100 ? score : 0,
    sleepStartTimeMs: asNumber(payload.sleepStartTimeMs),
    sleepEndTimeMs: asNumber(payload.sleepEndTimeMs),
    sleepStages: Array.isArray(payload.sleepStages) ? (payload.sleepStages as SleepStageEntry[]) : undefined,
    latencyMinutes: asNumber(payload.latencyMinutes),
    awakenings: asNumber(payload.awakenings),
    avgHeartRate: undefined,
    avgBreathRate: undefined,
    suspectedBreathEvents: events.length || undefined,
    primarySource: source.kind,
  } satisfies Partial<StoredNight>;
  const sources = {
    sleepStages: stagesRef(summary, primarySleep),
    ...(events.length > 0 && {
      breathRisk: events.map((event) => ({
        ...fieldRef(event, event.source.kind === "phone_audio" ? "phone_audio" : "secondary"),
        ...observationWindow(event),
      })),
    }),
  };
  return { fields, sources };
}

type Waking = Pick<StoredNight, "awakeMinutes" | "awakenings" | "latencyMinutes">;

/** Who lies still and awake sleeps, for a device. Where the user keeps a diary, the programme and Velmo go by that. */
function wakingByDiary(observations: SleepObservation[]): Partial<Waking> {
  const diary = observations.find(({ payload }) => payload.diaryAt !== undefined)?.payload;
  if (!diary) return {};
  // awakeMinutes falls back to 0, while the other two stay undefined when the diary lacks them.
  // All three keys are present either way, so they overwrite the device's figures when
  // composeNight spreads them.
  return {
    awakeMinutes: asNumber(diary.awakeMinutes) ?? 0,
    awakenings: asNumber(diary.awakenings),
    latencyMinutes: asNumber(diary.latencyMinutes),
  };
}

/**
 * What the observations of a night say, as fields to lay over the stored night; null when they tell of no night.
 * Observations pass while nights stay: without a summary the stored sleep figures are never touched.
 */
export function composeNight(
  nightDate: NightDate,
  observations: SleepObservation[],
  registry: DeviceRoleRef[],
  stored: StoredNight | null,
): Partial<StoredNight> | null {
  const primarySleep = pickDeviceForRole(registry, "primary_sleep");
  const { picked, isOutweighed } = chooseSummary(nightDate, observations, stored, primarySleep);
  // An outweighed summary gives no sleep figures. picked is still needed further down, to tell
  // this case from a night without any summary.
  const summary = isOutweighed ? null : picked;
  const heard = snoring(observations);
  // Given the shape of a stored night, so that weighSnoring can weigh both sides alike. Only a
  // strictly heavier stored value stays; on a tie the newly heard one is taken.
  const snored = { ...heard.fields, fieldSources: heard.source ? { snore: { source: heard.source } } : {} };
  // What another phone has heard of the night stays, unless this one knows better.
  const snore = stored && weighSnoring(stored) > weighSnoring(snored) ? { fields: {} } : heard;
  const waking = wakingByDiary(observations);
  // With no summary to use and no snoring, an outweighed summary still lets the diary's waking
  // times through.
  if (!summary && !heard.source) return picked ? waking : null;
  const slept = summary && summaryFields(summary, observations, registry);
  if (summary && !slept) return null;

  // Decides whether the stored timezone may be reused. Only an outright false from overlap speaks
  // against it; an undecided answer counts as the same sleep.
  const isKnown = !summary || !stored || overlap(spanOfSummary(summary.payload), sleepOfNight(stored)) !== false;
  const presence = pickDeviceForRole(registry, "primary_presence");
  const inBed = newestFirst(observations).find((entry) => entry.type === "bed_presence" && isFrom(entry, presence));
  const known = stored?.fieldSources.bedPresence;
  // A stored ref that already names the presence device is kept, so a newer reading from it
  // changes nothing. Without a device and without a ref, both sides are undefined and count as
  // equal.
  const isPresenceKnown = known?.adapterId === presence?.adapterId && known?.deviceId === presence?.deviceId;
  const contributing = observations.flatMap(({ source: { adapterId, deviceId } }) =>
    adapterId && deviceId ? [`${adapterId}:${deviceId}`] : [],
  );
  // One observation of either kind is enough for medium confidence, even if the summary itself
  // came from elsewhere.
  const isMeasured = observations.some(({ source }) => ["device_sleep", "device_radar_report"].includes(source.kind));
  // The order of the spreads decides who wins: with awakeMinutes 20 from the summary and 55 from
  // the diary, the night gets 55. When only snoring was heard, a stored night's sleep figures
  // aren't mentioned here and so stay as they are. New sleep figures keep just the snore and
  // bedPresence refs, because the other stored refs describe figures that are being replaced.
  return {
    id: `night_${nightDate}`,
    nightDate,
    timezone: asText(summary?.payload.timezone) ?? (isKnown ? stored?.timezone : undefined) ?? phoneTimeZone(),
    ...(slept
      ? { ...slept.fields, confidence: isMeasured ? "medium" : "low" }
      : !stored && { primarySource: "phone_motion", confidence: isMeasured ? "medium" : "low" }),
    ...waking,
    ...snore.fields,
    // What a phone heard of the breath stays true, though the user tells better than it how long he slept.
    ...(summary?.source.kind === "user_self_report" && { suspectedBreathEvents: stored?.suspectedBreathEvents }),
    fieldSources: {
      ...(slept ? withoutStages(stored?.fieldSources) : stored?.fieldSources),
      ...slept?.sources,
      ...(snore.source && { snore: { source: snore.source } }),
      ...(inBed && !isPresenceKnown && { bedPresence: fieldRef(inBed, "primary_presence") }),
    },
    contributingDevices: [...new Set([...(stored?.contributingDevices ?? []), ...contributing])],
  };
}

/** What stays known of a night when its sleep figures come anew. */
const withoutStages = ({ snore, bedPresence }: NightFieldSources = {}): NightFieldSources => ({
  ...(snore && { snore }),
  ...(bedPresence && { bedPresence }),
});
