/*
 * Gathers what is known about the user's sleep into one context from which an experiment is built.
 * `buildSleepContextForLab` loads the lab state, cuts the records to the latest week and picks the
 * best source at hand. That source sets the confidence and the wording: `buildDeviceFacts` for
 * measured nights, `buildDiaryFacts` for a diary, and two fixed lines when there is neither.
 * Records are expected oldest first, since the last one is taken as the latest night.
 */
import { hasSleepDeviceLinked } from "@/features/nights/devices/userDevices";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { SleepPersona } from "@/features/user/profile/types";
import type { LabSleepContext, SleepDiary } from "../labTypes";
import { meanOf, measuredValue, measuredValues, type NightMeasure } from "../measures";
import { loadNightLabState } from "./store";

const WINDOW = 7;
const LATEST_EXPERIMENTS = 14;
const LONGEST_NOTE = 40;

/**
 * Drops false, undefined and empty lines, so callers can list each fact with its condition in
 * place.
 */
const facts = (...lines: (string | false | undefined)[]) => lines.flatMap((line) => line || []);
/**
 * Tests for undefined only, so a measured 0, such as no awakenings, still gets its sentence.
 */
const when = (value: number | undefined, text: (value: number) => string) =>
  value === undefined ? undefined : text(value);

/** Last night beside the six before it, as far as they were measured; in the sleep programme without the score. */
export function buildDeviceFacts(records: readonly SleepRecord[]): string[] {
  const latest = records.at(-1);
  if (!latest) return [];
  // The latest night is cut off first so that it doesn't weigh in its own average; `1 - WINDOW` is
  // -6, which keeps at most six nights before it.
  const earlier = records.slice(0, -1).slice(1 - WINDOW);
  const last = (measure: NightMeasure) => measuredValue(latest, measure);
  const usual = (measure: NightMeasure) => meanOf(measuredValues(earlier, measure));
  // A clause to hang on a fact about the latest night. Without an average it is empty, and the
  // fact stands alone.
  const beside = (measure: NightMeasure, text: (value: number) => string) =>
    when(usual(measure), (value) => `，近 6 晚平均 ${text(value)}`) ?? "";
  const percent = (value: number) => `${Math.round(value * 100)}%`;
  const minutes = (value: number) => `${Math.round(value)} 分钟`;
  // A record without a date counts as last night, as it also does in `deviceVerdict`.
  const isLastNight = !latest.nightDate || latest.nightDate === getLastNightDate();
  const score = planBlocksNow("sleepScorePrimary") ? undefined : last("score");
  // Score and duration share one sentence, so the words for the night stand once before both. With
  // neither, the sentence is left out.
  const night = facts(
    when(score, (value) => `评分 ${Math.round(value)} 分`),
    when(last("duration"), (value) => `睡眠时长 ${decimalHours(value)} 小时`),
  );
  return facts(
    night.length > 0 && `${isLastNight ? "昨晚" : "最近一晚"}${night.join("，")}`,
    when(last("deepRatio"), (value) => `深睡占比 ${percent(value)}`),
    when(last("latency"), (value) => `入睡潜伏期 ${minutes(value)}${beside("latency", minutes)}`),
    when(
      last("awakenings"),
      (value) => `夜醒 ${value} 次${beside("awakenings", (average) => `${average.toFixed(1)} 次`)}`,
    ),
    when(usual("deepRatio"), (value) => `近 6 晚深睡均值 ${percent(value)}`),
    when(usual("duration"), (value) => `近 6 晚时长均值 ${decimalHours(value)} 小时`),
  );
}

/**
 * `usedPhoneInBed` has three states: true and false each get a sentence, undefined gets none. A
 * note of blanks only is dropped, and a longer one is cut after trimming.
 */
function buildDiaryFacts({ note = "", usedPhoneInBed, ...diary }: SleepDiary): string[] {
  const { estimatedLatencyMin, awakenings, morningEnergy, stressLevel } = diary;
  return facts(
    "数据来源：你的睡眠日记",
    when(estimatedLatencyMin, (value) => `你记录的入睡时间约 ${value} 分钟`),
    when(awakenings, (value) => `你记录夜里醒过 ${value} 次`),
    when(morningEnergy, (value) => `醒来精神 ${value}/5`),
    when(stressLevel, (value) => `睡前压力 ${value}/5`),
    usedPhoneInBed !== undefined && (usedPhoneInBed ? "你记录睡前使用过手机" : "你记录睡前没有继续刷手机"),
    note.trim() !== "" && `备注：${note.trim().slice(0, LONGEST_NOTE)}`,
  );
}

interface LabSleepInput {
  nightDate?: string;
  recentRecords: readonly SleepRecord[];
  persona?: SleepPersona | null;
}

/** The nights of a device before the user's diary, and that before what he said of himself. */
export async function buildSleepContextForLab(input: LabSleepInput): Promise<LabSleepContext> {
  const { nightDate = getNightDateFromDate(), persona = null } = input;
  const { experiments, diaries } = await loadNightLabState();
  const recentRecords = input.recentRecords.slice(-WINDOW);
  const diary = diaries.find((other) => other.nightDate === nightDate) ?? null;
  // What the three sources share. `lastRecord` is null here and only the device branch overrides
  // it, while `diary` is passed on even when the device wins.
  const common = {
    nightDate,
    persona,
    mainConcern: persona?.mainConcern ?? "onset",
    recentRecords,
    lastRecord: null,
    diary,
    recentExperiments: experiments.slice(-LATEST_EXPERIMENTS),
  } as const;
  // Records alone aren't enough: without a linked device the context falls through to the diary,
  // though `recentRecords` still carries them.
  if (recentRecords.length && hasSleepDeviceLinked()) {
    const lastRecord = recentRecords.at(-1) ?? null;
    const dataFacts = buildDeviceFacts(recentRecords);
    return { ...common, source: "device", confidence: "high", lastRecord, dataFacts };
  }
  if (diary) return { ...common, source: "diary", confidence: "medium", dataFacts: buildDiaryFacts(diary) };
  const dataFacts = [`当前主诉：${persona?.sleepType || "睡眠不稳定"}`, "数据来源：睡眠主诉和当晚快速问答"];
  return { ...common, source: "seed", confidence: "low", dataFacts };
}
