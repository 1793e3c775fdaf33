import { FINENESS, openTable } from "@/core/learnt";
import { findNearest } from "@/features/mind/memory/sameMatter";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { hearKinds } from "@/features/mind/velmo/said/hearTalk";
import { likenessToTalk } from "@/features/mind/velmo/said/moment";
import { piecesOf, signsOf } from "./learnt/keepingPieces";
import { RECALLS } from "./learnt/weights";

const recalls = openTable(RECALLS);

type Found = ReturnType<typeof findNearest<MemoryEntry>>;

const weigh = (message: string): number => (recalls(piecesOf(signsOf(message)))[0] ?? 0) / FINENESS;
/** Whether the words alone say that somebody asks after something that he once told, and for no night. */
export const asksAfterTold = (message: string): boolean => weigh(message) > 0;

const LIKELY = 0.5;
/** "Have you ever eaten that bread?" asks after her, whatever bread he had noted. */
const asksOfHer = (message: string): boolean =>
  !asksAfterTold(message) &&
  hearKinds([message]).some(({ kind, sureness }) => kind === "aboutyou" && sureness > LIKELY);

/** What is nearer than this says no more for itself. */
const NEAREST = 4;
/** By so much mere talk must say it more plainly: "we got divorced" asks after no wedding day. */
const MERE_TALK = 2;
/** Whether somebody asks after the nearest memory: the less the words say so, the nearer it must be. */
function isSure(message: string, [first]: Found, least: number): boolean {
  const near = Math.min(NEAREST, first?.likeness ?? 0);
  // Most talk is far from it, and needs no closer hearing.
  if (weigh(message) + near <= least) return false;
  return weigh(message) + (asksOfHer(message) ? 0 : near) > least + MERE_TALK * likenessToTalk([message]);
}

/** So sure that one in 1,000 messages of other talk is taken for such a question, with thirty memories kept. */
const SURE = 1;
/** One in 60: enough where nobody else has an answer. */
const HALF_SURE = -1.25;
/** A memory that is so near, and so much nearer than the next, is the one that is meant: 97 times of 100. */
const VERY_NEAR = 1.8;
const BY_FAR = 2.5;
/** Nine times of ten. */
const CLEARLY = 1.5;
/** Less than this is shared by chance: in the ear of who asks it would be an answer to something else. */
const LEAST_NEAR = 0.6;
const MOST = 3;

/** The nearest memories, of which each may be meant, and one alone where it is clearly the nearest. */
export function chooseMeant(found: Found, least = LEAST_NEAR): MemoryEntry[] {
  const [first, ...others] = found.filter(({ likeness }) => likeness >= least);
  if (!first) return [];
  const near = others.filter(({ place }) => place * CLEARLY > first.place).slice(0, MOST - 1);
  return [first, ...near].map(({ item }) => item);
}

const isPlain = ([first, next]: Found, least: number): boolean =>
  first !== undefined && first.likeness >= least && !(next && next.place * BY_FAR > first.place);

/** So near that it is among the few nearest for certain: two memories of the same pills. */
const CERTAIN = 3.5;

/** Whether it is plain which memory is meant by who surely asks after one, or which few may be. */
export function namesKept(question: string, kept: readonly MemoryEntry[]): boolean {
  const found = findNearest(question, kept);
  return isPlain(found, LEAST_NEAR) || (found[0]?.likeness ?? 0) >= CERTAIN;
}

/** Whether somebody surely asks after what he once told, though it may be one of several memories. */
export function asksAfterKept(message: string, kept: readonly MemoryEntry[]): boolean {
  const found = findNearest(message, kept);
  return (found[0]?.likeness ?? 0) >= VERY_NEAR && isSure(message, found, SURE);
}

/** What somebody may ask after, for who is the only one to answer. */
export function findAskedAfter(message: string, kept: readonly MemoryEntry[], least = LEAST_NEAR): MemoryEntry[] {
  const found = findNearest(message, kept, least);
  return isSure(message, found, HALF_SURE) ? chooseMeant(found, least) : [];
}
