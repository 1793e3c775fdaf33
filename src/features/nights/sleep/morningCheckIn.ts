import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { momentAfter } from "@/core/time";
import { checkIn } from "@/features/user/energy/taskRewards";
import { answersOf, type CheckInAnswers, fieldsOf, ofEachAnswer } from "./checkInAnswers";
import { formatBedtimeLabel, formatMoodLabel } from "./checkInOptions";
import { getLastNight } from "./lastNight";
import { CHECK_IN_NOTE, isOfSounds } from "./mergeNights";
import { getStoredNight, loadSleepNights, phoneTimeZone, upsertSleepNight } from "./nightStore";
import { isObjectiveNight } from "./reportMode";
import { reloadSleepConsumption } from "./sleepRecords";
import type { BedtimeBucket, NightDate, NightUpdate, SleepNight, StoredNight } from "./types";

const log = createLog("checkin");

/** What is left out keeps the answer of an earlier check-in, the tags as well where none was touched. */
export interface SubjectiveCheckIn extends Partial<CheckInAnswers> {
  nightDate: NightDate;
  mood: number;
  bedtimeBucket: BedtimeBucket;
  note?: string;
}

const saved = createEmitter<[SleepNight, SubjectiveCheckIn]>();
/** What Velmo knows, tasks, notifications and the portrait hear of each saved check-in here. */
export const subscribeSavedCheckIns = saved.subscribe;

export const hasMorningCheckInToday = (): boolean => Boolean(getLastNight()?.checkInAt);

export const isSubjectiveNight = (night: SleepNight | null | undefined): boolean =>
  Boolean(night && (night.primarySource === "user_self_report" || night.checkInAt));

const summaryNote = (answers: Partial<CheckInAnswers>): string =>
  [
    CHECK_IN_NOTE,
    ...ofEachAnswer(answers, {
      mood: (mood) => `感受：${formatMoodLabel(mood)}`,
      bedtimeBucket: (bucket) => `就寝：${formatBedtimeLabel(bucket)}`,
      napMinutes: (minutes) => (minutes > 0 ? `午睡：约 ${minutes} 分钟` : "午睡：无"),
      caffeineAfter14: (had) => `昨天 14 点后：${had ? "有" : "无"}咖啡因`,
      tags: (tags) => tags.length > 0 && `标签：${tags.join("、")}`,
    }),
  ]
    .filter(Boolean)
    .join(" · ");

/** What was measured stays; a night without measurements becomes the user's own report. */
function nightWithCheckIn(input: SubjectiveCheckIn): NightUpdate {
  const { nightDate } = input;
  const stored = getStoredNight(nightDate);
  const isMeasured = isObjectiveNight(stored);
  const isTypedIn = Boolean(stored?.fieldSources?.sleepStages?.observationId?.startsWith("manual_sleep:"));
  const now = new Date().toISOString();
  const told = Object.entries(input).filter(([, answer]) => answer !== undefined);
  const answers: Partial<CheckInAnswers> = { ...answersOf(stored ?? {}), ...Object.fromEntries(told) };
  const { tags = [] } = answers;
  const written = stored?.userNote?.startsWith(CHECK_IN_NOTE) ? "" : stored?.userNote;
  const estimated: Partial<StoredNight> = {
    durationMinutes: isTypedIn ? stored?.durationMinutes : 0,
    deepMinutes: 0,
    lightMinutes: 0,
    remMinutes: 0,
    awakeMinutes: 0,
    score: 0,
    primarySource: "user_self_report",
    confidence: "low",
    // A night that was typed in keeps its time, or it would win over what the user typed in on another phone since.
    synthesizedAt: isTypedIn ? stored?.synthesizedAt : now,
  };
  return {
    ...(stored ?? { timezone: phoneTimeZone(), fieldSources: {}, contributingDevices: [] }),
    ...(!isMeasured && estimated),
    nightDate,
    userNote: input.note?.trim() || written || summaryNote(answers),
    attributionTags: [...tags, ...(stored?.attributionTags ?? []).filter(isOfSounds)],
    ...fieldsOf({ ...answers, tags }),
    checkInAt: momentAfter([stored?.checkInAt]),
  };
}

/** Saved is saved: what the check-in also sets going may fail without the user having to do it again. */
function follow(name: string, step: () => Promise<unknown>): void {
  step().catch((failure: unknown) => log.warn(name, "failed", failure));
}

/** Rejects with "sleep_history_changed" when the night could not be stored. */
export async function upsertSubjectiveCheckIn(input: SubjectiveCheckIn): Promise<SleepNight> {
  await loadSleepNights();
  const night = await upsertSleepNight(nightWithCheckIn(input));
  if (!night) throw new Error("sleep_history_changed");
  await reloadSleepConsumption();
  follow("energy", checkIn);
  saved.emit(night, { ...input, tags: night.morningTags });
  return night;
}
