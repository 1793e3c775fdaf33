/*
 * Follows one phone through clearing its sleep history, as a single story whose steps build on
 * each other. Two nights and two memories are stored and then cleared; the same facts come back
 * from another phone, a new night is added, and at last the boundary is lifted. After the steps it
 * compares what is shown here with what is still handed to sync. The clock is set by hand because
 * the boundary works by time.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { setSleepHistoryBoundary } from "@/features/nights/sleep/historyBoundary";
import { clearLocalSleepHistory } from "@/features/nights/sleep/historyClear";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { syncDerivedPatternMemories } from "./derivedMemories";
import { filterFactsForAi } from "./facts/factFilters";
import { getUserFactsSync, queryUserFacts } from "./facts/ledgerState";
import { emitFactsFromSleepNight } from "./facts/nightFacts";
import { archiveExpiredFacts, drainFactPersistence, mergeRemoteFacts } from "./facts/userFactLedger";
import { getUserFactsForSync } from "./facts/userFactsSync";
import type { MemoryInput } from "./memoryChanges";
import { addMemory, upsertMemoryByKey } from "./memoryOperations";
import { retrieveRelevantMemories } from "./memoryRetrieval";
import { getMemoriesForSync, getMemoriesSync } from "./memoryStore";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const setClock = (time: string) => vi.setSystemTime(new Date(`2026-06-${time}+08:00`));
// Just Date is faked; real timers keep running, so awaited work that depends on them still
// finishes.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

async function sleepOn(nightDate: string, durationMinutes: number) {
  const slept = { sleepStartTimeMs: Date.now() - 8 * 3_600_000, primarySource: "device_sleep" } as const;
  const night = await upsertSleepNight({ nightDate, durationMinutes, ...slept });
  if (night) await emitFactsFromSleepNight(night);
}
/**
 * The default is evaluated at each call, so it reads the facts of that moment. sort() compares as
 * text, which is right here because all values have three digits.
 */
const durations = (facts = filterFactsForAi(getUserFactsSync())) =>
  facts
    .filter(({ key }) => key.endsWith("duration_min"))
    .map(({ value }) => value)
    .sort();
const told = () => retrieveRelevantMemories("睡眠不好喝茶，评分平均低").map(({ text }) => text);

it("lets what is known of cleared nights rest on this phone until they are fetched back", async () => {
  setClock("08T08:00:00");
  await sleepOn("2026-06-07", 401);
  await sleepOn("2026-06-08", 437);
  await addMemory({ text: "睡眠不好就喝茶", kind: "preference", source: "user", salience: 0.7 });
  const trend = { kind: "pattern", source: "sleep", salience: 0.7, tags: ["sleep"] } satisfies Omit<
    MemoryInput,
    "text"
  >;
  // The key starts with pattern_sleep_trend_, which marks the memory as drawn from nights, so it
  // comes to rest after the clearing. The tea preference has neither such a key nor the source
  // "sleep" and stays.
  await upsertMemoryByKey("pattern_sleep_trend_2026-W23", { text: "近 7 晚评分平均低 4 分", ...trend });
  const known = getMemoriesSync();
  expect([durations(), told().length, known.length]).toEqual([[401, 437], 2, 2]);

  setClock("08T10:00:00");
  await clearLocalSleepHistory();
  const isSilent = () => [durations(), durations(queryUserFacts()), told(), getMemoriesSync().length];
  expect(isSilent()).toEqual([[], [], ["睡眠不好就喝茶"], 1]);
  // The other phone still has the nights, and goes on telling of them.
  setClock("08T11:00:00");
  // The facts are recorded anew an hour after the clearing, so their time no longer hides them;
  // the night they refer to has to.
  const again = (await getUserFactsForSync()).facts.map((fact) => ({ ...fact, recordedAt: new Date().toISOString() }));
  await mergeRemoteFacts(again, new Set());
  expect(isSilent()[0]).toEqual([]);
  // This phone takes nothing away from the other one either.
  await syncDerivedPatternMemories();
  // Resting must not turn into deletion: nothing is archived, and no entry for sync is marked
  // inactive.
  expect([archiveExpiredFacts(), getMemoriesForSync().entries.some(({ inactive }) => inactive)]).toEqual([0, false]);

  setClock("09T08:00:00");
  await sleepOn("2026-06-09", 420);
  // Here the new night stands alone, while sync still carries all three.
  expect([durations(), durations((await getUserFactsForSync()).facts)]).toEqual([[420], [401, 420, 437]]);

  // Without a boundary everything is back at once, with nothing fetched or derived again.
  await setSleepHistoryBoundary(null);
  expect([durations(), told().length, getMemoriesSync().length]).toEqual([[401, 420, 437], 2, 2]);
  await drainFactPersistence();
});
