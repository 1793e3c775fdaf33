import { getFactKeyDefinition } from "../src/features/mind/memory/facts/factKeys";
import type { UserFact } from "../src/features/mind/memory/facts/types";
import type { SleepNight } from "../src/features/nights/sleep/types";
import type { ChatMessage } from "../src/features/talk/chat/model/chatTypes";

const DAY = 86_400_000;
const dayOf = (daysAgo: number) => new Date(Date.now() - daysAgo * DAY).toISOString().slice(0, 10);

function night(daysAgo: number): SleepNight {
  const nightDate = dayOf(daysAgo);
  const end = Date.parse(`${nightDate}T07:00:00+08:00`);
  const minutes = 380 + ((daysAgo * 37) % 90);
  const start = end - minutes * 60_000;
  const stages = Array.from({ length: 24 }, (_, index) => ({
    startTimeMs: start + (index * (end - start)) / 24,
    endTimeMs: start + ((index + 1) * (end - start)) / 24,
    type: (["light", "deep", "rem"] as const)[index % 3],
  }));
  return {
    id: `night_${nightDate}`,
    nightDate,
    timezone: "Asia/Shanghai",
    durationMinutes: minutes,
    deepMinutes: 80,
    lightMinutes: minutes - 180,
    remMinutes: 90,
    awakeMinutes: 10,
    score: 70 + (daysAgo % 25),
    sleepStartTimeMs: start,
    sleepEndTimeMs: end,
    sleepStages: stages,
    primarySource: "device_sleep",
    confidence: "medium",
    fieldSources: {},
    contributingDevices: [],
    checkInAt: new Date(end).toISOString(),
    morningTags: ["清醒"],
    synthesizedAt: new Date(end).toISOString(),
  } as unknown as SleepNight;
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
    const stableKey = `${key}@${dayOf(daysAgo)}${typeof value === "string" ? `:${value}` : ""}`;
    return {
      id: `fact_${stableKey}`,
      key,
      value,
      stableKey,
      observedAt,
      recordedAt: observedAt,
      ...(ttlDays !== undefined && { expiresAt: new Date(Date.parse(observedAt) + ttlDays * DAY).toISOString() }),
      source: { type: "device", refType: "night", refId: dayOf(daysAgo), label: "设备同步" },
      confidence: "high",
      aiEligible: true,
      displayText: `${dayOf(daysAgo)} ${key} ${value}`,
      salience: 0.7,
      version: 1,
      archived: false,
    };
  });

const message = (index: number): ChatMessage => ({
  id: `message_${index}`,
  role: index % 2 ? "ai" : "user",
  name: index % 2 ? "Velmo" : undefined,
  text: "昨晚又醒了好几次，后半夜一直在想白天的事，翻来覆去到四点才睡着。".repeat(index % 2 ? 12 : 3),
  time: "今天 08:00",
  createdAt: new Date(Date.now() - (200 - index) * 60_000).toISOString(),
});

/** What the cloud keeps of somebody who has used the app every day for so many nights. */
export function threeYears(nights: number): Record<string, unknown> {
  const days = Array.from({ length: nights }, (_, index) => index);
  const now = new Date().toISOString();
  const decided = { cloudHealthSync: true, cloudHealthSyncUpdatedAt: now, updatedAt: now };
  return {
    privacy_consent: decided,
    sleep_nights: days.map(night),
    user_facts: { facts: days.flatMap(factsOf), deletedIds: [], version: 2 },
    chat_messages: Array.from({ length: 200 }, (_, index) => message(index)),
  };
}
