/*
 * Makes up the stored data of a long-time user: inCloud returns it by cloud collection, onPhone by
 * the phone's storage keys. Small builders each turn an index, often a number of days ago, into
 * one record, and a helper runs them over 0, 1, 2 and so on. Many values vary by remainders of
 * that index, while dates count back from the present moment. The times of a night come from one
 * function, so stored nights, sensor readings and radar samples of the same day agree.
 */
import { bodyAt, curveOf } from "../simulator/wearer";
import { getFactKeyDefinition } from "../src/features/mind/memory/facts/factKeys";
import type { UserFact } from "../src/features/mind/memory/facts/types";
import { NIGHT_EVENT_POOL } from "../src/features/mind/seeds/events";
import type { NightActRecord, SleepAtlasEntry } from "../src/features/mind/seeds/types";
import type { StoredNight } from "../src/features/nights/sleep/types";
import type { ChatMessage } from "../src/features/talk/chat/model/chatTypes";

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };
export const RADAR = { adapterId: "radar-bio", deviceId: "246F28ABC61A" };
const BED = { adapterId: "br-mattress", deviceId: "246F28ABC700" };
const CLIP_TYPES = ["snore", "talk", "noise"];

const series = <T>(length: number, make: (index: number) => T): T[] =>
  Array.from({ length }, (_, index) => make(index));
/**
 * The day is cut from a UTC timestamp: until 08:00 in Shanghai it is still the previous date.
 * Every nightDate comes from this function, so the records match each other.
 */
const dayOf = (daysAgo: number) => new Date(Date.now() - daysAgo * DAY).toISOString().slice(0, 10);
const isoOf = (at: number) => new Date(at).toISOString();
const told = "昨晚又醒了好几次，后半夜一直在想白天的事，翻来覆去到四点才睡着。";

/** When the night ended, how long it was, and its stages as the ring tells them. */
function sleepOf(daysAgo: number) {
  const end = Date.parse(`${dayOf(daysAgo)}T07:00:00+08:00`);
  // Runs from 380 to 469 minutes without randomness: 380 for day 0, then 417, 454 and 401. The
  // pattern repeats after 90 days.
  const totalMinutes = 380 + ((daysAgo * 37) % 90);
  const start = end - totalMinutes * MINUTE;
  const stages = series(24, (index) => ({ timestamp: start + (index * (end - start)) / 24, status: 1 + (index % 3) }));
  // The fixed parts, 80, 90 and 10, make up the 180 taken from the total, so the four always add
  // up to it: 380 gives 200 light minutes.
  const minutes = { deepMinutes: 80, lightMinutes: totalMinutes - 180, remMinutes: 90, awakeMinutes: 10 };
  return { totalMinutes, ...minutes, sleepStartTimeMs: start, sleepEndTimeMs: end, sleepStages: stages };
}

function night(daysAgo: number): StoredNight {
  const nightDate = dayOf(daysAgo);
  const { totalMinutes, ...slept } = sleepOf(daysAgo);
  return {
    ...slept,
    id: `night_${nightDate}`,
    nightDate,
    timezone: "Asia/Shanghai",
    durationMinutes: totalMinutes,
    score: 70 + (daysAgo % 25),
    latencyMinutes: 12,
    awakenings: daysAgo % 4,
    avgHeartRate: 57,
    avgBreathRate: 14,
    snoreMinutes: daysAgo % 30,
    primarySource: "device_sleep",
    confidence: "medium",
    fieldSources: { sleepStages: { ...RING, role: "primary_sleep" }, vitals: RING, bedPresence: RADAR },
    contributingDevices: [RING, RADAR, BED].map(({ adapterId, deviceId }) => `${adapterId}:${deviceId}`),
    checkInAt: isoOf(slept.sleepEndTimeMs),
    subjectiveMood: 1 + (daysAgo % 4),
    bedtimeBucket: "23_01",
    morningTags: ["清醒"],
    userNote: told,
    synthesizedAt: isoOf(slept.sleepEndTimeMs),
    version: 3,
  };
}

const FACTS: [key: string, value: number | boolean | string][] = [
  ["sleep.last_night.duration_min", 430],
  ["sleep.last_night.latency_min", 14],
  ["sleep.last_night.score", 82],
  ["vitals.night.hr_avg", 57],
  ["behavior.nap.minutes", 15],
  ["behavior.caffeine.after_14", false],
  ["behavior.stress.level", 1],
  ["behavior.attribution.tag", "清醒"],
  ["behavior.attribution.tag", "做梦多"],
  ["behavior.attribution.tag", "睡得沉"],
];

const factsOf = (daysAgo: number): Partial<UserFact>[] =>
  FACTS.map(([key, value]) => {
    const observedAt = `${dayOf(daysAgo)}T08:00:00.000+08:00`;
    const { ttlDays } = getFactKeyDefinition(key) ?? {};
    // Text values go into the key, as the three tags of a day would otherwise share one id. A
    // score gives key@day, a tag key@day:清醒.
    const stableKey = `${key}@${dayOf(daysAgo)}${typeof value === "string" ? `:${value}` : ""}`;
    // A key without a known lifetime gets no expiresAt field at all. Otherwise it counts from the
    // observation, so facts older than their lifetime are already expired when made.
    return {
      id: `fact_${stableKey}`,
      key,
      value,
      stableKey,
      observedAt,
      recordedAt: observedAt,
      ...(ttlDays !== undefined && { expiresAt: isoOf(Date.parse(observedAt) + ttlDays * DAY) }),
      source: { type: "device", refType: "night", refId: dayOf(daysAgo), label: "设备同步" },
      confidence: "high",
      aiEligible: true,
      displayText: `${dayOf(daysAgo)} ${key} ${value}`,
      salience: 0.7,
      version: 1,
      archived: false,
    };
  });

/**
 * Even indexes are the user's, odd ones the longer answers. The 200 is the length of the list in
 * inCloud: message 0 is 200 minutes old and 199 one minute, so a longer list would reach into the
 * future.
 */
const message = (index: number): ChatMessage => ({
  id: `message_${index}`,
  role: index % 2 ? "ai" : "user",
  name: index % 2 ? "Velmo" : undefined,
  text: told.repeat(index % 2 ? 12 : 3),
  time: "今天 08:00",
  createdAt: isoOf(Date.now() - (200 - index) * MINUTE),
});

/**
 * One reading every two hours back from now, so the 2000 in inCloud cover about 167 days. Stress
 * is taken out of the vitals before they are stored.
 */
function measurement(index: number) {
  const measuredAt = Date.now() - index * 120 * MINUTE;
  const { stress: _stress, ...vitals } = bodyAt(measuredAt);
  return { id: `meas_${index}`, ...RING, kind: "multi", measuredAt, vitals, source: "measure", updatedAt: measuredAt };
}

function ecg(index: number) {
  const endedAt = Date.now() - (index + 1) * 3 * DAY;
  const ai = { heartRate: 62, hrv: 44, aiStatus: "ok" };
  const session = { ...{ id: `ecg_${index}`, endedAt, startedAt: endedAt - MINUTE }, sampleCount: 15_000, handSide: 0 };
  return { ...session, adapterId: "healthwear-band", deviceId: "B1", ai, updatedAt: endedAt };
}

/**
 * Eight clips to a night: index 10 is the third of night 1, at 03:10, of type talk. The minutes go
 * on counting over all nights, so clip 199 is at 06:19, still before the 07:00 waking; more than
 * 240 clips would reach it.
 */
function clip(index: number) {
  const at = Date.parse(`${dayOf(Math.floor(index / 8))}T03:00:00+08:00`) + index * MINUTE;
  // Inside this function told is this object and hides the text above.
  const told = { sessionId: `night_${Math.floor(index / 8)}`, nightDate: dayOf(Math.floor(index / 8)) };
  return { id: `clip_${index}`, ...told, timestamp: isoOf(at), type: CLIP_TYPES[index % 3], durationMillis: 9000 };
}

const consultation = (index: number) => ({
  ...{
    id: `summary_${index}`,
    sessionId: `case_${index}`,
    topicLabel: "夜里醒来",
    closedAt: isoOf(Date.now() - index * DAY),
  },
  ...{ heardSummary: told, analysisSummary: told.repeat(4), planTonight: [told, told], planThisWeek: [told, told] },
});

/**
 * The index wraps round the pool, so the same index gives the same seed to night acts, atlas and
 * plants. The fallback covers an empty pool, where the remainder is NaN.
 */
const eventOf = (index: number) =>
  NIGHT_EVENT_POOL[index % NIGHT_EVENT_POOL.length] ?? { id: "E01", seedId: "seal_bottle" };

function nightAct(daysAgo: number): [key: string, act: NightActRecord] {
  const { id: eventId, seedId } = eventOf(daysAgo);
  return [
    `${dayOf(daysAgo)}:${eventId}`,
    { nightDate: dayOf(daysAgo), eventId, seedId, residueNote: told, seEarned: 2 },
  ];
}

/**
 * The pair is meant for Object.fromEntries, where a later pair replaces an earlier one with the
 * same key: a seed met twice keeps the older unlock date.
 */
function atlasEntry(index: number): [seedId: string, entry: SleepAtlasEntry] {
  const { seedId } = eventOf(index);
  const grown = { timesPlanted: 30, timesHarvested: 25, totalSeEarned: 160 };
  const stagesSeen = ["seed", "sprout", "half", "ready", "harvested", "wither"] as const;
  return [seedId, { seedId, unlockedAt: isoOf(Date.now() - index * DAY), ...grown, stagesSeen, sourceEvent: "封存瓶" }];
}

/** What the cloud keeps of somebody who has used the app, a ring, a bed and a radar for so many nights. */
export function inCloud(nights: number): Record<string, unknown> {
  // Newest first, from 0 for today. Only the lists built from these days grow with nights; the
  // others have fixed lengths, even for 0 nights.
  const days = series(nights, (index) => index);
  const now = new Date().toISOString();
  const allowed = { deviceHealthData: true, cloudHealthSync: true, audioClipMetadataSync: true };
  // The order counts: it sets priority 1 to 3, makes the ring primary and decides the roles by
  // position, so reordering the array hands the roles to other devices.
  const devices = [RING, BED, RADAR].map((device, index) => ({
    ...{ ...device, priority: index + 1, isPrimary: index === 0, lastConnectedAt: Date.now() - index },
    roles: index === 0 ? ["primary_sleep", "primary_vitals"] : index === 1 ? ["secondary"] : ["primary_presence"],
  }));
  // A thousand nights give 10,000 facts, ten for each. Attributions stop at 366 entries and carry
  // month and day without the year.
  return {
    privacy_consent: { ...allowed, cloudHealthSyncUpdatedAt: now, updatedAt: now },
    device_registry: devices,
    sleep_nights: days.map(night),
    user_facts: { facts: days.flatMap(factsOf), deletedIds: [], version: 2 },
    chat_messages: series(200, message),
    attributions: {
      entries: days
        .slice(0, 366)
        .map((day) => ({ date: dayOf(day).slice(5), tags: ["coffee", "stress"], savedAt: day })),
    },
    health_measure_summaries: series(2000, measurement),
    ecg_summaries: series(50, ecg),
    sleep_audio_clips: series(200, clip),
    consult_summaries: series(20, consultation),
    garden_seeds: {
      inventory: Object.fromEntries(series(30, (index) => [eventOf(index).seedId, 4])),
      nightActs: Object.fromEntries(days.map(nightAct)),
    },
    sleep_atlas: Object.fromEntries(series(30, atlasEntry)),
  };
}

/** The readings that a week of nights left, newest first. */
function observations(): unknown[] {
  const METRICS = ["heartRate", "spo2", "hrv", "stress", "temperature"] as const;
  // Sixteen readings a day, one summary, five curves and ten vitals, over thirty days make 480.
  return series(30, (day) => {
    const { sleepEndTimeMs, ...payload } = sleepOf(day);
    const observedAt = isoOf(sleepEndTimeMs);
    const common = { observedAt, ingestedAt: observedAt, nightDate: dayOf(day) };
    const worn = { source: { kind: "device_vitals", ...RING }, ...common };
    const id = (kind: string) => `${kind}:${RING.adapterId}:${RING.deviceId}:${dayOf(day)}`;
    const summary = { id: id("sleep_summary"), type: "sleep_summary", payload: { ...payload, sleepEndTimeMs } };
    return [
      { ...common, ...summary, source: { kind: "device_sleep", ...RING } },
      ...METRICS.map((metric) => ({
        ...{ ...worn, id: id(metric), type: "vital_timing_series" },
        payload: { metric, day: "today", ...curveOf(metric, day), fromTimingHistory: true },
      })),
      ...series(10, (index) => ({ ...worn, id: id(`vital_${index}`), type: "vital", payload: bodyAt(index) })),
    ];
  }).flat();
}

function radarNight(daysAgo: number) {
  const { sleepStartTimeMs, sleepEndTimeMs } = sleepOf(daysAgo);
  // One sample every ten seconds: 380 minutes give 2280, the last of them ten seconds before
  // waking.
  const slots = Math.floor((sleepEndTimeMs - sleepStartTimeMs) / 10_000);
  const sample = (slot: number) => ({
    t: sleepStartTimeMs + slot * 10_000,
    hr: 56,
    br: 14,
    inBed: 1,
    signal: 50,
    movement: 2,
  });
  return {
    deviceId: RADAR.deviceId,
    nightDate: dayOf(daysAgo),
    samples: series(slots, sample),
    updatedAt: sleepEndTimeMs,
  };
}

function trial(index: number) {
  const startedAt = isoOf(Date.now() - (index + 1) * 10 * DAY);
  // Trial 0 covers the nights from 10 to 4 days ago, trial 1 from 20 to 14, oldest first. Steps of
  // ten days with seven nights keep trials from overlapping.
  const nights = series(7, (day) => dayOf((index + 1) * 10 - day));
  const steps = series(3, (step) => ({ when: "睡前", title: `第 ${step} 步`, detail: told }));
  const advice = { adviceId: "fixed_wake", title: "固定起床时间", reason: told, steps, limitations: [told, told] };
  return {
    ...{
      id: `exp_${index}`,
      title: advice.title,
      instruction: told,
      source: "home_advice",
      sourceAdviceId: advice.adviceId,
    },
    ...{ startedAt, targetDays: 7, status: "completed", completedNights: nights, skippedNights: [] },
    baselineSamples: nights.map((nightDate) => ({ nightDate, value: 420 })),
    opportunities: nights.map((day) => ({
      actionDate: day,
      outcomeNightDate: day,
      response: "done",
      answeredAt: startedAt,
    })),
    ...{ adviceDetailSnapshot: advice, baselineAvgScore: 78, baselineAvgDurationHours: 7, resultSummary: told },
  };
}

const reward = (index: number) => {
  const timestamp = isoOf(Date.now() - index * DAY);
  const lines = ["Velmo见证", told, "+20 梦能量"];
  const card = { taskId: "breathing", lines, evidenceSummary: "meditation_mode=478" };
  return { id: `earn_${index}`, type: "earn", amount: 20, description: "478 呼吸", timestamp, witness: card };
};
/**
 * The card is taken from the reward with the same index; onPhone adds that reward's timestamp, so
 * the two records belong together.
 */
const witness = (index: number) => ({
  ...reward(index).witness,
  id: `witness_${index}`,
  taskName: "478 呼吸",
  earned: 20,
});

const notice = (index: number) => ({
  ...{ id: `notice_${index}`, sourceId: `notice_${index}`, title: "昨夜故事", body: told, action: "last_night" },
  ...{ createdAt: isoOf(Date.now() - (index + 1) * DAY), read: index > 3 },
});

/**
 * The plot number, added as milliseconds, sets the planting times of one garden apart.
 */
const plant = (plotIndex: number) => ({
  ...{
    plotIndex,
    seedId: eventOf(plotIndex).seedId,
    seedLabel: "缄口种",
    questId: "event:E01",
    vigor: "bloom",
    wither: 0,
  },
  plantedNightDate: dayOf(9),
  plantedAt: isoOf(Date.now() - 9 * DAY + plotIndex),
});
/** A classmate's garden: the squad of every week since has left its gardens behind. */
const classmate = (index: number) => ({
  ...{ id: `peer_${index}`, alias: "同学", avatar: "🌙", plants: series(4, plant), pests: [] },
  ...{ overflowDewDay: dayOf(1), pestSpawnDay: dayOf(1), nourishKind: "holding" },
});

/** What lies on the phone alone, by the keys of its stores. */
export function onPhone(userId: string): Record<string, unknown> {
  // The owner goes into the entry and, encoded, into its storage key, where user:7 becomes
  // user%3A7. Both come from this one value.
  const ownerKey = `user:${userId}`;
  const monitored = {
    epochs: "l".repeat(60) + "dr".repeat(400),
    hasListened: true,
    isHandedOver: true,
    isRewarded: true,
  };
  // The balance has to stay earned minus spent. The totals are not summed from the transactions,
  // which are 200 of 20 and come to 4000.
  const account = { balance: 5000, totalEarned: 20_000, totalSpent: 15_000, streakDays: 900, maxStreakDays: 900 };
  return {
    "@velmo_sleep_observations": observations(),
    "@velmo/radar_ble_nights_v1": series(7, radarNight),
    "@velmo_phone_nights_v1": {
      last: { id: "night_0", startedAt: sleepOf(0).sleepStartTimeMs, ...monitored },
      waiting: [],
    },
    [`@velmo_sleep_experiments:v2:${encodeURIComponent(ownerKey)}`]: { ownerKey, entries: series(100, trial) },
    "@velmo_notification_inbox": series(50, notice),
    "@velmo_energy_state_v1": { version: 1, account, earnedOn: dayOf(0), transactions: series(200, reward) },
    "@velmo_dream_garden_v1": { plants: series(7, plant), pests: [], lastNourishDay: dayOf(1) },
    "@velmo_peer_gardens_v1": { peers: series(150, classmate) },
    "@dream_academy/pressure_smash_counts_v1": { ddl: 400, message_storm: 300 },
    "@sleep_app/task_witnesses_v1": series(50, (index) => ({ ...witness(index), timestamp: reward(index).timestamp })),
  };
}
