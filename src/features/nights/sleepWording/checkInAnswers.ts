import { answersOf, ofEachAnswer } from "@/features/nights/sleep/checkInAnswers";
import { formatBedtimeLabel, formatMoodLabel, MOOD_OPTIONS } from "@/features/nights/sleep/checkInOptions";
import { CHECK_IN_NOTE } from "@/features/nights/sleep/mergeNights";
import type { SleepNight } from "@/features/nights/sleep/types";

type Answer = [question: string, answer: string];

/** What the user told of a night in the morning; nothing for a night without a check-in. */
export function checkInAnswers(night: SleepNight | null | undefined): Answer[] {
  if (!night?.checkInAt) return [];
  const { userNote = "" } = night;
  const answers = ofEachAnswer<Answer | false>(answersOf(night), {
    mood: (mood) => ["感受", formatMoodLabel(mood)],
    bedtimeBucket: (bucket) => ["就寝", formatBedtimeLabel(bucket)],
    napMinutes: (minutes) => ["前一天午睡", minutes > 0 ? `约 ${minutes} 分钟` : "没有"],
    caffeineAfter14: (had) => ["14 点后咖啡因", had ? "有" : "没有"],
    tags: (tags) => tags.length > 0 && ["早上感觉", tags.join("、")],
  });
  const note: Answer | false = userNote !== "" && !userNote.startsWith(CHECK_IN_NOTE) && ["备注", userNote];
  return [...answers, note].filter((answer) => answer !== false);
}

/** How the night was, in a sentence without its end. */
export const tellCheckIn = (night: SleepNight | null | undefined): string =>
  ofEachAnswer(night?.checkInAt ? answersOf(night) : {}, {
    mood: (mood) => `感受${formatMoodLabel(mood)}`,
    bedtimeBucket: (bucket) => `${formatBedtimeLabel(bucket)}睡下`,
    // Naps and coffee belong to the day before.
    napMinutes: () => "",
    caffeineAfter14: () => "",
    tags: (tags) => tags.length > 0 && `早上标了「${tags.join("、")}」`,
  })
    .filter(Boolean)
    .join("，");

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
