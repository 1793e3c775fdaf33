/*
 * Checks how nights become the report's words and figures, which night stands out, what a weekly
 * portrait holds, and what is kept of a pillow's reports. Nights come from shared kits, and the
 * clock stands at 08:30 on 2026-06-09 in +08:00, so that defaults taken from the current date
 * agree with the dates written here. Most report cases sit in one table, where a row overrides a
 * few inputs and names only the fields it is about.
 */
import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { addObservation } from "@/features/nights/sleep/observationStore";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight } from "@/features/nights/sleep/types";
import { buildAnomalyStory } from "./anomalyStory";
import { getPillowNightSummary } from "./cards/pillowNight";
import { buildWeeklyPortrait } from "./portrait/weeklyPortrait";
import { reportView } from "./reportView";

// Only Date is faked. Timers keep running, so awaited work such as storing an observation is not
// held up by the fixed clock.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-09T08:30:00+08:00"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

/**
 * The target and the last night are both the 9th, so a view turns historical only through the date
 * of the night passed in. Values in more replace the defaults above them.
 */
const view = (night: SleepNight | null, more = {}) =>
  reportView(
    {
      lastNight: night,
      targetNightDate: "2026-06-09",
      targetNightState: "missing",
      deviceLinked: false,
      tier: "empty",
      scoreLabel: "待记录",
      ...more,
    },
    "2026-06-09",
    false,
  );

// The expected efficiencies agree with sleep divided by sleep plus time awake: 420 of 440 minutes
// rounds to 95%, and 420 of 467 to 90%.
it.each<[string, SleepNight | null, object, object]>([
  [
    "nothing",
    null,
    {},
    {
      eyebrow: "6月9日起床归属",
      score: "—",
      measures: { duration: "—" },
      stages: null,
      hint: "记录一晚睡眠或连接设备开始观察。",
      emptyMessage: "这一晚暂无完整睡眠记录，可记录时长和感受。",
    },
  ],
  [
    "a word in the morning",
    checkInNight("2026-06-09"),
    {},
    {
      mode: "subjective",
      score: "—",
      feeling: "还行",
      measures: { duration: "未记录", efficiency: "未测得", awake: "未测得" },
      noStages: "睡眠日记记录时长与感受。",
    },
  ],
  [
    "a diary",
    { ...checkInNight("2026-06-09"), durationMinutes: 370, awakeMinutes: 90 },
    {},
    { measures: { duration: "6小时10分钟", efficiency: "未测得", awake: "1小时30分钟" }, stages: null },
  ],
  [
    "a ring's night",
    ringNight("2026-06-09"),
    { tier: "objective_fresh", scoreLabel: "设备同步" },
    {
      scoreLabel: "设备同步",
      score: "80",
      measures: { duration: "7小时", efficiency: "95%", awake: "20分钟" },
      stages: { deep: 90, light: 240, rem: 90, wake: 20 },
      isHistorical: false,
      breathing: null,
    },
  ],
  [
    "a bed that also tells how long he lay awake before",
    ringNight("2026-06-09", { sleepEndTimeMs: Date.parse("2026-06-09T06:30+08:00"), awakeMinutes: 47 }),
    {},
    { measures: { duration: "7小时", efficiency: "90%", awake: "47分钟" } },
  ],
  [
    "a phone that lay still",
    ringNight("2026-06-09", { primarySource: "phone_motion", deepMinutes: 400.5, lightMinutes: 19, remMinutes: 0 }),
    { tier: "objective_fresh", scoreLabel: "设备同步" },
    {
      score: "—",
      feeling: "7h",
      scoreLabel: "手机躺了",
      measures: { duration: "未测得", efficiency: "未测得", awake: "未测得" },
      stages: null,
      hint: "手机几乎没动过，只知道它躺了多久，不知道你睡得怎样。",
    },
  ],
  [
    "a bed that gives no score, and how it felt",
    ringNight("2026-06-09", { score: 0, subjectiveMood: 1 }),
    { tier: "objective_fresh", scoreLabel: "设备同步" },
    { feeling: "很差", scoreLabel: "睡眠日记" },
  ],
  ["an older one", ringNight("2026-06-07"), {}, { isHistorical: true, adviceLabel: "查看这晚的建议依据" }],
  [
    "half a night",
    null,
    { targetNightState: "fragment" },
    { emptyMessage: "本次记录未覆盖完整主睡眠。补齐设备数据后可查看整夜分析。" },
  ],
  [
    "snoring that the phone heard",
    ringNight("2026-06-09", { snoreMinutes: 12, fieldSources: { snore: { source: "phone_audio" } } }),
    {},
    { breathing: { snore: "12分钟", events: "未测得", isFromPhone: true } },
  ],
])("tells of %s", (_, night, more, told) => {
  // Matches partially: a field that a row leaves out is not checked.
  expect(view(night, more)).toMatchObject(told);
});

/**
 * Gives one night per score, the last on the 9th. Five scores thus run from the 5th to the 9th,
 * and the second belongs to the 6th.
 */
const scored = (...scores: number[]) =>
  nightsUntil(
    9,
    scores.map((score) => ({ score })),
  );

// The others have a median of 80, so 68 is found and 69 is not: the limit is a gap of 12. Of two
// equally low nights the earlier wins. The 40 from another device is not found, though it lies far
// lower, as it has no nights of its own kind to be compared with.
it.each([
  ["12 below the others", scored(80, 80, 80, 68), "2026-06-09"],
  ["11 below", scored(80, 80, 80, 69), undefined],
  ["two alike: the earlier one", scored(80, 60, 80, 80, 60), "2026-06-06"],
  [
    "another device",
    [...scored(80, 80, 80), ringNight("2026-06-09", { score: 40, contributingDevices: ["band:B"] })],
    undefined,
  ],
])("finds the night that stands out: %s", (_, nights, nightDate) => {
  // Without a story the optional chain yields undefined, which is what the rows expect where no
  // night stands out.
  expect(buildAnomalyStory(nights, { messages: [], notes: [] })?.nightDate).toBe(nightDate);
});

// All messages and the note share one moment, so only their content decides what is quoted. The
// gap told is 80 − 60 = 20. The detail takes the chat line alone, while the hints hold the note
// too.
it("quotes what was said around it, but no word of danger and no question for its figures", () => {
  const at = "2026-06-09T00:10:00+08:00";
  const said = (text: string) => ({ id: text, role: "user", text, createdAt: at }) as const;
  // The double cast lets a note carry just the two fields set here.
  const notes = [{ text: "明天要汇报", createdAt: at }] as unknown as MemoryEntry[];
  const story = buildAnomalyStory(scored(80, 80, 80, 60), {
    messages: [said("我不想活了"), said("昨晚怎么样？"), said("脑子停不下来")],
    notes,
  });
  expect(story).toMatchObject({
    detail: "比较近 7 天其他 3 晚同源记录，比中位数低 20 分。 · 聊天记录 脑子停不下来",
    companionHints: ["聊天记录 脑子停不下来", "便签 明天要汇报"],
  });
});

// Check-ins have neither score nor measured sleep, so their sample counts leave the share text
// without those facts, yet seven of them still make a full week.
it("makes a portrait that one would show of a week without any device", () => {
  const week = ["03", "04", "05", "06", "07", "08", "09"].map((day) => checkInNight(`2026-06-${day}`));
  const portrait = buildWeeklyPortrait(week.map(sleepNightToRecord), null);
  expect(portrait).toMatchObject({ nightCount: 7, unlockLevel: "full" });
  expect(portrait?.timeline.map(({ score }) => score)).toEqual(Array(7).fill(undefined));
  expect(portrait?.shareText).not.toMatch(/均分|时长 0|深睡约/);
});

// The mean is 400 / 5 = 80. A deep share of 21 fits 90 minutes in 420, which is 21.4% before
// rounding. Five nights are just enough for a full portrait.
it("reckons a ring's week", () => {
  const portrait = buildWeeklyPortrait(scored(70, 75, 80, 85, 90).map(sleepNightToRecord), null);
  expect(portrait).toMatchObject({ avgScore: 80, avgDurationHours: 7, deepPct: 21 });
  expect(portrait?.shareText).toContain("近 7 日有 5 晚记录 · 5 晚同源均分 80 · 5 晚同源时长 7h · 5 晚同源深睡约 21%");
});

// The later report is stored first, so the time of observation must decide and not the order of
// arrival. Reports are not merged: moveTimes stays 0, although the 06:00 report said 5.
it("takes what the snore pillow told last of a night", async () => {
  const nightDate = "2026-06-09";
  const source = { kind: "device_pillow_ble", deviceId: "P1" } as const;
  const tell = (clock: string, payload: object) =>
    addObservation({
      source,
      type: "snore",
      nightDate,
      observedAt: `${nightDate}T${clock}+08:00`,
      payload: { ...payload },
    });
  await tell("07:10", { snoreEvents: 40, stopEvents: 3 });
  await tell("06:00", { snoreEvents: 12, moveTimes: 5 });
  const none = { snoreMinutes: 0, moveTimes: 0, reports: [] };
  expect(getPillowNightSummary(nightDate)).toEqual({ ...none, snoreEvents: 40, stopEvents: 3, deviceId: "P1" });
  expect(getPillowNightSummary("2026-06-08")).toBeNull();
});
