/*
 * Turns the dream diary into a wall of motifs, each with its count, its related motifs, a heat
 * figure and a sentence. The image frequencies supply the items and their order, and the dream map
 * supplies the relations between them. The detail of one motif builds the wall anew and picks its
 * item from it, so both show the same figures for the same diary and week.
 */
import { cutText } from "@/core/cutText";
import { hash31 } from "@/core/hash";
import { localClock, localMoment, utcDate } from "@/core/time";
import { getDreamMap, getImageFrequencies } from "@/features/mind/dreams/diary/echo";
import { extractDreamImages } from "@/features/mind/dreams/diary/motifs";
import type { DreamEntry, DreamImageFrequency, DreamMapNode } from "@/features/mind/dreams/diary/types";
import { MOTIF_COLORS } from "@/features/pages/dreams/archive/motifColors";
import { mondayOf } from "@/features/play/social/squad/squadRules";

export interface ResonanceItem {
  key: string;
  name: string;
  userCount: number;
  /** The motif's share of all motifs in the diary. */
  userPercentage: number;
  /** From 38 to 89: a made-up figure, which counts nobody. */
  starHeat: number;
  relatedStress: string;
  relatedSymbols: readonly { key: string; name: string }[];
  color: string;
  resonanceLine: string;
}

export interface ResonanceWall {
  items: readonly ResonanceItem[];
  topItem: ResonanceItem | null;
  nodeCount: number;
}

export interface ResonanceItemDetail {
  item: ResonanceItem | null;
  node: DreamMapNode | null;
  recentSnippet: string | null;
}

const RELATED = 3;
/**
 * A text of exactly 120 stays whole; a longer one is cut and ends in an ellipsis.
 */
const SNIPPET = 120;

/** A week's key: its Monday's first moment, by the date that it has in UTC. */
export const resonanceWeek = (today = localClock().date): string => utcDate(localMoment(mondayOf(today)));

/**
 * Depends on nothing but the motif and the week, so it holds still between draws: `water` has 72
 * with the key 2026-12-13 and 73 with 2026-12-14.
 */
export const starHeatOf = (key: string, weekKey: string): number => 38 + (hash31(`${key}:${weekKey}`) % 52);

/**
 * Parts that do not apply are spread as empty arrays, so no stray separator is left. A heat from
 * 72 gets the strong wording, 55 to 71 the mild one, and less than 55 none.
 */
function describe(name: string, count: number, heat: number, related: readonly { name: string }[]): string {
  const names = related.slice(0, 2).map((symbol) => symbol.name);
  return [
    `你本周梦到「${name}」${count} 次`,
    ...(heat >= 72 ? ["zu热度偏高，这个意象常被同路人提起"] : heat >= 55 ? ["在zu里是较常见的梦境主题"] : []),
    ...(names.length ? [`常与「${names.join("、")}」一起出现`] : []),
  ].join("；");
}

export function buildDreamResonanceWall(diary: readonly DreamEntry[], weekKey = resonanceWeek()): ResonanceWall {
  const nodes = new Map(getDreamMap(diary).map((node) => [node.id, node]));
  const toItem = ({ key, name, count, percentage, relatedStress }: DreamImageFrequency): ResonanceItem => {
    const related = (nodes.get(key)?.relatedTo ?? []).slice(0, RELATED);
    // A related id without a node of its own is shown by the id itself.
    const relatedSymbols = related.map((id) => ({ key: id, name: nodes.get(id)?.name ?? id }));
    const starHeat = starHeatOf(key, weekKey);
    return {
      ...{ key, name, userCount: count, userPercentage: percentage, starHeat, relatedStress, relatedSymbols },
      color: MOTIF_COLORS[key] ?? "#8B9DFF",
      resonanceLine: describe(name, count, starHeat, relatedSymbols),
    };
  };
  const items = getImageFrequencies(diary).map(toItem);
  // Nothing is sorted here: the top item is whichever the frequencies list first, or null if they
  // list none.
  return { items, topItem: items[0] ?? null, nodeCount: nodes.size };
}

/** A motif with the words of the dream in which the motif came first. */
export function getResonanceItemDetail(
  key: string,
  diary: readonly DreamEntry[],
  weekKey?: string,
): ResonanceItemDetail {
  // Takes the last match in the array, which is the earliest dream as long as the diary lists the
  // newest first. Entries with blank text are passed over.
  const told = diary.findLast((entry) => entry.text.trim() && extractDreamImages(entry).includes(key))?.text.trim();
  return {
    item: buildDreamResonanceWall(diary, weekKey).items.find((item) => item.key === key) ?? null,
    node: getDreamMap(diary).find(({ id }) => id === key) ?? null,
    recentSnippet: told ? (told.length > SNIPPET ? `${cutText(told, SNIPPET)}…` : told) : null,
  };
}
