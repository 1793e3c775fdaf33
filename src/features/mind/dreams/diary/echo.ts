import { civilDaysBetween, localClock } from "@/core/time";
import { isOwnDream } from "./diaryStore";
import { dreamtIn, extractDreamImages, IMAGE_NAMES, IMAGE_STRESS } from "./motifs";
import type { DreamEntry, DreamImageFrequency, DreamMapNode } from "./types";

const MOST = 8;
const WEEK = 7;

/** The day of a dream in full. One told in the conversation notes only month and day, and its year in its id. */
export function dreamDate({ id, date }: Pick<DreamEntry, "id" | "date">, today = localClock().date): string {
  if (!/^\d\d-\d\d$/.test(date)) return date;
  const toldAt = /_(\d{13})/.exec(id)?.[1];
  if (toldAt) return localClock(Number(toldAt)).date;
  const year = Number(today.slice(0, 4));
  return `${date <= today.slice(5) ? year : year - 1}-${date}`;
}

/** What the user dreamt himself, each dream once: one that Velmo has read may stand in the diary a second time. */
export function ownDreams(diary: readonly DreamEntry[]): DreamEntry[] {
  const own = diary.filter(isOwnDream);
  const plain = new Set(own.flatMap(({ text }) => (dreamtIn(text) === text ? text.trim() : [])));
  return own.filter(({ text }) => dreamtIn(text) === text || !plain.has(dreamtIn(text).trim()));
}

/** The dreams of the last seven days, today's included. */
export const recentDreams = (entries: readonly DreamEntry[], today = localClock().date): DreamEntry[] =>
  entries.filter((entry) => {
    const age = civilDaysBetween(dreamDate(entry, today), today);
    return age >= 0 && age < WEEK;
  });

function countMotifs(entries: readonly DreamEntry[]): [key: string, count: number][] {
  const counts = new Map<string, number>();
  for (const key of entries.flatMap(extractDreamImages)) counts.set(key, (counts.get(key) ?? 0) + 1);
  return [...counts].sort(([, one], [, other]) => other - one);
}

/** The most frequent motifs first. */
export function getImageFrequencies(entries: readonly DreamEntry[]): DreamImageFrequency[] {
  const counts = countMotifs(entries);
  const hits = counts.reduce((sum, [, count]) => sum + count, 0);
  return counts.slice(0, MOST).map(([key, count]) => ({
    key,
    name: IMAGE_NAMES[key] ?? key,
    count,
    percentage: Math.round((count / hits) * 100),
    relatedStress: IMAGE_STRESS[key] ?? "",
  }));
}

/** What a week's dreams have in common; it speaks of "this week", so it is given no others. */
export function getWeeklyDreamEcho(week: readonly DreamEntry[]): string | null {
  const [first, second] = getImageFrequencies(week);
  if (!first) return null;
  const { name, count, relatedStress } = first;
  return second
    ? `这周「${name}」出现了 ${count} 次，「${second.name}」出现了 ${second.count} 次。${name} 在暗示你——${relatedStress}`
    : `这周「${name}」在你梦里出现了 ${count} 次。${relatedStress}`;
}

/** Every motif with those that came in the same dreams; the most frequent first. */
export function getDreamMap(entries: readonly DreamEntry[]): DreamMapNode[] {
  const related = new Map<string, Set<string>>();
  for (const keys of entries.map(extractDreamImages)) {
    for (const key of keys) {
      const others = related.get(key) ?? new Set();
      for (const other of keys) if (other !== key) others.add(other);
      related.set(key, others);
    }
  }
  return countMotifs(entries).map(([id, count]) => ({
    id,
    name: IMAGE_NAMES[id] ?? id,
    count,
    relatedTo: [...(related.get(id) ?? [])],
  }));
}
