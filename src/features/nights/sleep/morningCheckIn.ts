import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { emitUserFacts } from "@/features/mind/memory/facts/emitUserFacts";
import { caffeineText, emitFactsFromSleepNight, morningOf, napText } from "@/features/mind/memory/facts/nightFacts";
import type { UserFactInput } from "@/features/mind/memory/facts/types";
import { checkIn } from "@/features/user/energy/taskRewards";
import { formatBedtimeLabel, formatMoodLabel } from "./checkInOptions";
import { getNightDateFromDate } from "./nightDate";
import { getSleepNight, loadSleepNights, phoneTimeZone, upsertSleepNight } from "./nightStore";
import { reloadSleepConsumption } from "./sleepRecords";
import type { BedtimeBucket, NightDate, SleepNight } from "./types";

const log = createLog("checkin");

export interface SubjectiveCheckIn {
  /** Today when absent. */
  nightDate?: NightDate;
  mood: number;
  bedtimeBucket: BedtimeBucket;
  tags: string[];
  napMinutes?: number;
  caffeineAfter14?: boolean;
  note?: string;
}

const saved = createEmitter<[SleepNight]>();
/** Tasks, notifications and the portrait hear of each saved check-in here. */
// TODO(tasks, notifications, insights): prove the task, refresh the reminders, look for milestones
export const subscribeSavedCheckIns = saved.subscribe;

export const hasMorningCheckInToday = (): boolean => Boolean(getSleepNight(getNightDateFromDate())?.checkInAt);

export const isSubjectiveNight = (night: SleepNight | null | undefined): boolean =>
  Boolean(night && (night.primarySource === "user_self_report" || night.checkInAt));

export const isObjectiveNight = (night: SleepNight | null | undefined): boolean =>
  Boolean(night && night.primarySource !== "user_self_report" && (night.durationMinutes ?? 0) > 0);

function summaryNote({ mood, bedtimeBucket, napMinutes, caffeineAfter14, tags }: SubjectiveCheckIn): string {
  return [
    "晨间打卡",
    `感受：${formatMoodLabel(mood)}`,
    `就寝：${formatBedtimeLabel(bedtimeBucket)}`,
    napMinutes !== undefined && (napMinutes > 0 ? `午睡：约 ${napMinutes} 分钟` : "午睡：无"),
    caffeineAfter14 !== undefined && `昨天 14 点后：${caffeineAfter14 ? "有" : "无"}咖啡因`,
    tags.length > 0 && `标签：${tags.join("、")}`,
  ]
    .filter(Boolean)
    .join(" · ");
}

/** What was measured stays; a night without measurements becomes the user's own report. */
function nightWithCheckIn(input: SubjectiveCheckIn, nightDate: NightDate): Partial<SleepNight> {
  const stored = getSleepNight(nightDate);
  const isMeasured = isObjectiveNight(stored);
  const isTypedIn = Boolean(stored?.fieldSources?.sleepStages?.observationId?.startsWith("manual_sleep:"));
  const now = new Date().toISOString();
  const { mood, bedtimeBucket, tags, napMinutes, caffeineAfter14, note } = input;
  const estimated: Partial<SleepNight> = {
    durationMinutes: isTypedIn ? stored?.durationMinutes : 0,
    deepMinutes: 0,
    lightMinutes: 0,
    remMinutes: 0,
    awakeMinutes: 0,
    score: 0,
    primarySource: "user_self_report",
    confidence: "low",
    synthesizedAt: now,
  };
  return {
    ...(stored ?? { timezone: phoneTimeZone(), fieldSources: {}, contributingDevices: [] }),
    ...(!isMeasured && estimated),
    nightDate,
    userNote: note?.trim() || stored?.userNote || summaryNote(input),
    attributionTags: tags,
    morningTags: tags,
    subjectiveMood: mood,
    bedtimeBucket,
    napMinutes,
    caffeineAfter14,
    checkInAt: now,
  };
}

export async function emitFactsFromCheckIn(input: SubjectiveCheckIn, nightDate: NightDate): Promise<void> {
  const { mood, napMinutes, caffeineAfter14, tags } = input;
  const fact = (
    key: string,
    value: UserFactInput["value"],
    displayText: string,
    confidence: UserFactInput["confidence"] = "high",
    suffix = "",
  ): UserFactInput => ({
    key,
    domain: "behavior",
    value,
    displayText,
    confidence,
    stableKey: `${key}@${nightDate}${suffix}`,
    observedAt: morningOf(nightDate),
    source: { type: "checkin", refType: "checkin", refId: nightDate, label: "晨间打卡" },
  });
  const stress = mood >= 1 && mood <= 4 ? 4 - mood : 1;
  const facts = [fact("behavior.stress.level", stress, `晨间感受：${formatMoodLabel(mood)}`)];
  if (napMinutes !== undefined) facts.push(fact("behavior.nap.minutes", napMinutes, napText(napMinutes)));
  if (caffeineAfter14 !== undefined)
    facts.push(fact("behavior.caffeine.after_14", caffeineAfter14, caffeineText(caffeineAfter14)));
  for (const tag of tags) facts.push(fact("behavior.attribution.tag", tag, `晨起标签：${tag}`, "medium", `:${tag}`));
  await emitUserFacts(facts);
}

/** Saved is saved: what the check-in also sets going may fail without the user having to do it again. */
function follow(name: string, step: () => Promise<unknown>): void {
  step().catch((failure: unknown) => log.warn(name, "failed", failure));
}

/** Rejects with "sleep_history_changed" when the night could not be stored. */
export async function upsertSubjectiveCheckIn(input: SubjectiveCheckIn): Promise<SleepNight> {
  await loadSleepNights();
  const nightDate = input.nightDate ?? getNightDateFromDate();
  const night = await upsertSleepNight(nightWithCheckIn(input, nightDate));
  if (!night) throw new Error("sleep_history_changed");
  await reloadSleepConsumption();
  follow("energy", checkIn);
  follow("facts", async () => {
    await emitFactsFromCheckIn(input, nightDate);
    await emitFactsFromSleepNight(night);
  });
  saved.emit(night);
  return night;
}
