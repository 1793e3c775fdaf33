import { utcDate } from "@/core/time";
import type { StandinPersona, StandinProfile } from "./types";

/** So many nights in a row open the diary. */
const DIARY_FROM = 3;

const withOne = <Key extends string>(counts: Readonly<Partial<Record<Key, number>>>, key: Key) => ({
  ...counts,
  [key]: (counts[key] ?? 0) + 1,
});

function dayBefore(at: number): number {
  const moment = new Date(at);
  return moment.setDate(moment.getDate() - 1);
}

function withPersona(profile: StandinProfile, persona: StandinPersona): StandinProfile {
  if (persona === "custom") return profile;
  return { ...profile, personaArcProgress: withOne(profile.personaArcProgress, persona) };
}

/** The calendar is that of UTC: in China its day changes at eight in the morning, between two nights. */
export function withDispatch(profile: StandinProfile, persona: StandinPersona, at = Date.now()): StandinProfile {
  const today = utcDate(at);
  const { lastDispatchDate, consecutiveNights, unlockedDiary } = profile;
  const isNewDay = lastDispatchDate !== today;
  const streak = lastDispatchDate === utcDate(dayBefore(at)) ? consecutiveNights + 1 : isNewDay ? 1 : consecutiveNights;
  return withPersona(
    {
      ...profile,
      consecutiveNights: streak,
      lastDispatchDate: today,
      seriesEpisode: profile.seriesEpisode + 1,
      unlockedDiary: unlockedDiary || streak >= DIARY_FROM,
    },
    persona,
  );
}

export function withKeepsake(profile: StandinProfile, id: string, name: string): StandinProfile {
  const { collectedKeepsakes, customKeepsakeNames } = profile;
  return {
    ...profile,
    collectedKeepsakes: withOne(collectedKeepsakes, id),
    customKeepsakeNames: id.startsWith("custom_") ? { ...customKeepsakeNames, [id]: name } : customKeepsakeNames,
  };
}

interface Found {
  keywords: readonly string[];
  keepsakeId: string;
  item: string;
  rareEventId?: string;
}

/** What a letter adds to all that was seen and brought along. */
export function withLetter(profile: StandinProfile, { keywords, keepsakeId, item, rareEventId }: Found, at: number) {
  const seen = {
    ...withKeepsake(profile, keepsakeId, item),
    totalDispatches: profile.totalDispatches + 1,
    topImagery: keywords.reduce<StandinProfile["topImagery"]>(withOne, profile.topImagery),
  };
  if (!rareEventId) return seen;
  const discoveredRareEvents = [...new Set([...profile.discoveredRareEvents, rareEventId])];
  return { ...seen, discoveredRareEvents, lastRareEventAt: at };
}

/** The most frequent first; of equal ones the one that came first. */
export const rankImagery = ({ topImagery }: StandinProfile, count = 5): { keyword: string; count: number }[] =>
  Object.entries(topImagery)
    .map(([keyword, times]) => ({ keyword, count: times }))
    .sort((one, other) => other.count - one.count)
    .slice(0, count);
