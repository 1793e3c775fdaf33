import { mean } from "@/core/mean";
import { rollCivilDays } from "@/core/time";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastCompletedSleepNightDate, shanghaiToday } from "@/features/nights/sleep/nightDate";
import { comparableOf } from "@/features/nights/sleepWording/comparable";
import { isDomainReadable } from "@/features/user/sync/domains";
import { isMemoryOfClearedNights } from "./clearedNights";
import { getRecentAttributions } from "./facts/attributionStore";
import { computeCorrelations, getDisplayInsights } from "./facts/tagCorrelations";
import { morningOf, weekKey } from "./followUpTime";
import type { MemoryInput } from "./memoryChanges";
import { pruneDerivedMemories, upsertMemoryByKey } from "./memoryOperations";
import { assertMemoryScope, captureMemoryScope } from "./memoryScope";
import { getMemoriesForSync, loadMemoryStore } from "./memoryStore";
import { loadCompanionMessageCount } from "./messageCounter";
import type { MemoryEntry } from "./types";

export { scheduleEpisodeFollowUp } from "./followUpTime";

/** Memories that the app itself derives, by the end of their stable key. */
type Derived = Record<string, MemoryInput>;

interface Family {
  prefix: string;
  /** What holds now; null while its source can't be read, which must not pass for "nothing". */
  derive(): Promise<Derived | null>;
  /** For memories of something reached once, such as a milestone: they stay, also on a phone that has not seen it. */
  isForGood?: true;
}

const MOST_OF_A_FAMILY = 3;
const LEAST_MOTIF_COUNT = 2;
const LEAST_TREND_NIGHTS = 3;
const LEAST_TREND = 3;
const MILESTONES = [30, 100, 300];
const LONGEST_SUMMARY = 100;
/** For so many weeks the AI is told what a report said. */
const REVISITED_WEEKS = 5;

const areReadable = async (...domains: Parameters<typeof isDomainReadable>[0][]) =>
  (await Promise.all(domains.map(isDomainReadable))).every(Boolean);

async function deriveCorrelations(): Promise<Derived | null> {
  if (!(await areReadable("attributions", "sleep_nights"))) return null;
  const attributions = await getRecentAttributions(14);
  const insights = getDisplayInsights(computeCorrelations(buildConsumptionSleepState().allRecords, attributions));
  return Object.fromEntries(
    insights.slice(0, MOST_OF_A_FAMILY).map(({ tagId, text, confidence }) => {
      const salience = confidence === "high" ? 0.75 : 0.65;
      return [tagId, { text, kind: "pattern", source: "system", salience, tags: ["sleep", tagId] }];
    }),
  );
}

type MotifCounts = Readonly<Record<string, number>>;
let readMotifs: () => Promise<MotifCounts | null> = async () => null;

/** How often each image was found in the user's dreams; null while that can't be read. */
export function registerDreamMotifs(read: typeof readMotifs): void {
  readMotifs = read;
}

async function deriveMotifs(): Promise<Derived | null> {
  const counts = await readMotifs();
  if (!counts) return null;
  const frequent = Object.entries(counts).filter(([, count]) => count >= LEAST_MOTIF_COUNT);
  frequent.sort(([, a], [, b]) => b - a);
  return Object.fromEntries(
    frequent.slice(0, MOST_OF_A_FAMILY).map(([motif, count]) => {
      const text = `你的梦里「${motif}」意象出现过 ${count} 次`;
      return [motif, { text, kind: "pattern", source: "dream", salience: 0.62, tags: ["dream", motif] }];
    }),
  );
}

async function deriveTrend(): Promise<Derived | null> {
  if (!(await areReadable("sleep_nights"))) return null;
  const last = getLastCompletedSleepNightDate();
  const recentStart = rollCivilDays(last, -6);
  const previousStart = rollCivilDays(last, -13);
  const { allRecords } = buildConsumptionSleepState();
  const measured = comparableOf(allRecords.filter(({ score }) => Number.isFinite(score) && score > 0));
  const scores = [...new Map(measured.map(({ nightDate, score }) => [nightDate, score]))];
  const within = (isIn: (date: string) => boolean) => scores.filter(([date]) => isIn(date)).map(([, score]) => score);
  const recent = within((date) => date >= recentStart && date <= last);
  const previous = within((date) => date >= previousStart && date < recentStart);
  if (recent.length < LEAST_TREND_NIGHTS || previous.length < LEAST_TREND_NIGHTS) return {};
  const size = Math.round(mean(recent) - mean(previous));
  if (Math.abs(size) < LEAST_TREND) return {};
  const windows = `近 7 晚（${recent.length} 晚有记录）比前 7 晚（${previous.length} 晚有记录）`;
  const text = `${windows}平均${size > 0 ? "高" : "低"} ${Math.abs(size)} 分`;
  return { [weekKey()]: { text, kind: "pattern", source: "sleep", salience: 0.68, tags: ["sleep", "trend"] } };
}

async function deriveMilestones(): Promise<Derived> {
  const count = await loadCompanionMessageCount();
  return Object.fromEntries(
    MILESTONES.filter((milestone) => count >= milestone).map((milestone) => {
      const text = `我们已经聊过 ${milestone} 句以上了`;
      return [milestone, { text, kind: "relationship", source: "system", salience: 0.5, tags: ["relationship"] }];
    }),
  );
}

const FAMILIES: readonly Family[] = [
  { prefix: "pattern_corr_", derive: deriveCorrelations },
  { prefix: "pattern_motif_", derive: deriveMotifs },
  { prefix: "pattern_sleep_trend_", derive: deriveTrend },
  { prefix: "relationship_msgs_", derive: deriveMilestones, isForGood: true },
];

async function refresh({ prefix, derive, isForGood }: Family, scope: number): Promise<number> {
  const derived = await derive();
  assertMemoryScope(scope);
  if (!derived) return 0;
  const memories = Object.entries(derived).map(([name, memory]) => ({ key: `${prefix}${name}`, memory }));
  for (const { key, memory } of memories) await upsertMemoryByKey(key, memory, scope);
  // Memories of nights that were cleared on this phone may still hold on the account's other phones.
  const atRest = getMemoriesForSync().entries.filter(isMemoryOfClearedNights);
  const kept = new Set([...memories.map(({ key }) => key), ...atRest.map(({ stableKey = "" }) => stableKey)]);
  if (!isForGood) await pruneDerivedMemories(prefix, kept, scope);
  return memories.length;
}

/** Brings what the companion has seen for itself up to date; answers how many such memories hold now. */
export async function syncDerivedPatternMemories(): Promise<number> {
  const scope = captureMemoryScope();
  await loadMemoryStore();
  assertMemoryScope(scope);
  const counts = await Promise.all(FAMILIES.map((family) => refresh(family, scope)));
  return counts.reduce((sum, count) => sum + count, 0);
}

/** Velmo's own words about a report, by the name of the report; undefined for what the user said. */
export const reportRemembered = ({ tags, text }: MemoryEntry): string | undefined =>
  tags?.includes("cli") ? text.split("：")[0] : undefined;

/** Remembers what a report said, to come back to it tomorrow; once a week for each tool. */
export async function saveCliRevisitMemory(
  toolId: string,
  opening: string,
  summary: string,
  scope = captureMemoryScope(),
): Promise<void> {
  assertMemoryScope(scope);
  const whole = summary.trim();
  const cut = whole.slice(0, LONGEST_SUMMARY);
  const gist = cut === whole ? whole : (/^.*[。！？]/s.exec(cut)?.[0] ?? cut);
  if (!gist) return;
  const prefix = `cli_${toolId}_`;
  await upsertMemoryByKey(
    prefix + weekKey(),
    {
      text: `${opening}${gist}`,
      kind: "pattern",
      source: "sleep",
      salience: 0.72,
      tags: ["sleep", "cli", "followup"],
      followUpAt: morningOf(rollCivilDays(shanghaiToday(), 1)),
      followUpDone: false,
    },
    scope,
  );
  // Older reports are forgotten: after years they would take the place of what the user himself has said.
  const weeks = Array.from({ length: REVISITED_WEEKS }, (_, ago) => prefix + rollCivilDays(weekKey(), -7 * ago));
  await pruneDerivedMemories(prefix, new Set(weeks), scope);
}
