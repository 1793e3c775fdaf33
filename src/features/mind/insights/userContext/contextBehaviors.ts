/*
 * Condenses recent nights, stored facts and chat signals into the behaviour part of a snapshot.
 * The seven newest valid nights are picked once, oldest first, and the streak, the naps, the
 * caffeine and the morning tags are all read from that window. What the chat and the correlations
 * add arrives ready in `raw` and is only merged, made unique and capped here.
 */
import type { UserFact } from "@/features/mind/memory/facts/types";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { isOfSounds } from "@/features/nights/sleep/mergeNights";
import type { SleepNight } from "@/features/nights/sleep/types";
import { meanOf, pickNightsWindow } from "./contextNights";
import type { CollectedContextRaw, ContextBehaviors } from "./types";

const MORNING_STRESS_WORDS = ["压力", "焦虑", "加班", "烦", "紧绷", "心事"];
const MAX_HINTS = 6;
const MAX_TAGS = 8;

const unique = (texts: readonly string[]): string[] => [...new Set(texts)];

/**
 * Moods 1 and 2 count as stressed. Tags match by containing a word, so 工作压力大 matches 压力. A night
 * with neither mood nor tags counts as calm and therefore ends a streak.
 */
const isStressedMorning = ({ subjectiveMood: mood, morningTags = [] }: SleepNight): boolean =>
  mood === 1 || mood === 2 || morningTags.some((tag) => MORNING_STRESS_WORDS.some((word) => tag.includes(word)));

/** How many of the newest nights in a row ended in a stressed morning. */
function countStressedMornings(nights: readonly SleepNight[]): number {
  // Needs the nights oldest first. Moods 1, 3, 1, 2 have their last calm night at index 1, so 4 -
  // 1 - 1 = 2; with no calm night the index is -1 and the whole length counts.
  const lastCalm = nights.findLastIndex((night) => !isStressedMorning(night));
  return nights.length - 1 - lastCalm;
}

/** What the user held responsible for their nights. A list of morning tags counts even when it is empty. */
export function attributionsFromNights(nights: readonly SleepNight[]): string[] {
  const tags = nights.flatMap(
    ({ morningTags, attributionTags = [] }) => morningTags ?? attributionTags.filter((tag) => !isOfSounds(tag)),
  );
  // Trimming comes before `unique`, or the same tag with a stray space would take two of the eight
  // places.
  return unique(tags.map((tag) => tag.trim()).filter(Boolean)).slice(0, MAX_TAGS);
}

const attributionsFromFacts = (facts: readonly UserFact[]): string[] =>
  facts
    .filter(({ archived, key }) => !archived && key === "behavior.attribution.tag")
    .slice(0, MAX_TAGS)
    .map(({ value }) => String(value));

export function aggregateBehaviors(raw: Omit<CollectedContextRaw, "activeExperimentTitle">): ContextBehaviors {
  const nights = pickNightsWindow(raw.input.recentNights, 7);
  const newest = nights.at(-1);
  const mood = newest?.subjectiveMood;
  // The longer streak wins instead of the sum, because mornings and chat can tell of the same
  // nights.
  const streakNights = Math.max(countStressedMornings(nights), raw.chatStressStreakNights);
  // One night is no streak to speak of. The hint goes in front of the chat's, so the cap can't cut
  // it.
  const streakHint = streakNights >= 2 ? [`近 ${streakNights} 晚压力/低情绪信号`] : [];
  return {
    stress: {
      streakNights,
      latestLevel: mood && 4 - mood,
      hints: unique([...streakHint, ...raw.chatStressHints]).slice(0, MAX_HINTS),
    },
    nap: {
      avgMinutes7d: meanOf(nights.map(({ napMinutes }) => napMinutes)),
      // An older night's nap was on another day.
      yesterdayMinutes: newest?.nightDate === getLastNightDate() ? (newest.napMinutes ?? null) : null,
    },
    caffeine: { reportedAfter14Recently: nights.some(({ caffeineAfter14 }) => caffeineAfter14) },
    attributions: unique([...attributionsFromNights(nights), ...attributionsFromFacts(raw.facts)]).slice(0, MAX_TAGS),
    correlations: [...raw.correlationDetails],
  };
}
