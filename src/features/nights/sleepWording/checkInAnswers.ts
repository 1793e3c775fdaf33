import { formatBedtimeLabel, formatMoodLabel, MOOD_OPTIONS } from "@/features/nights/sleep/checkInOptions";
import { CHECK_IN_NOTE } from "@/features/nights/sleep/mergeNights";
import type { SleepNight } from "@/features/nights/sleep/types";

type Answer = [question: string, answer: string];

/** What the user told of a night in the morning; nothing for a night without a check-in. */
export function checkInAnswers(night: SleepNight | null | undefined): Answer[] {
  if (!night?.checkInAt) return [];
  const { subjectiveMood, bedtimeBucket, napMinutes, caffeineAfter14, morningTags = [], userNote = "" } = night;
  const answers: (Answer | false | undefined)[] = [
    subjectiveMood !== undefined && ["感受", formatMoodLabel(subjectiveMood)],
    bedtimeBucket && ["就寝", formatBedtimeLabel(bedtimeBucket)],
    napMinutes !== undefined && ["前一天午睡", napMinutes > 0 ? `约 ${napMinutes} 分钟` : "没有"],
    caffeineAfter14 !== undefined && ["14 点后咖啡因", caffeineAfter14 ? "有" : "没有"],
    morningTags.length > 0 && ["早上感觉", morningTags.join("、")],
    userNote !== "" && !userNote.startsWith(CHECK_IN_NOTE) && ["备注", userNote],
  ];
  return answers.filter((answer) => Array.isArray(answer));
}

/** The same in a sentence, without its end. */
export function tellCheckIn(night: SleepNight | null | undefined): string {
  const { 感受: mood, 就寝: bedtime, 早上感觉: tags } = Object.fromEntries(checkInAnswers(night));
  return [mood && `感受${mood}`, bedtime && `${bedtime}睡下`, tags && `早上标了「${tags}」`].filter(Boolean).join("，");
}

/** "很好 2 晚，一般 1 晚"; empty when nobody was asked. */
export function countMoods(nights: readonly SleepNight[]): string {
  const counts = MOOD_OPTIONS.map(({ value, label }) => ({
    label,
    nights: nights.filter(({ subjectiveMood }) => subjectiveMood === value).length,
  }));
  return counts
    .filter(({ nights: count }) => count > 0)
    .map(({ label, nights: count }) => `${label} ${count} 晚`)
    .reverse()
    .join("，");
}
