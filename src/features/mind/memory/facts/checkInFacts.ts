/*
 * Turns the answers of a morning check-in into ledger facts, and for a saved check-in adds the
 * facts of the night itself. Both batches build stable keys from fact key and night, so where they
 * overlap the later one wins.
 */
import type { CheckInAnswers } from "@/features/nights/sleep/checkInAnswers";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { emitUserFacts } from "./emitUserFacts";
import { answerFacts, emitFactsFromSleepNight, morningOf } from "./nightFacts";
import type { UserFactInput } from "./types";

export async function emitFactsFromCheckIn(answers: Partial<CheckInAnswers>, nightDate: NightDate): Promise<void> {
  // The suffix keeps tags apart: behavior.attribution.tag@2026-06-08:易醒 doesn't replace the same
  // night's 做梦多.
  const facts = answerFacts(answers).map(
    ({ key, value, displayText, confidence = "high", suffix = "" }): UserFactInput => ({
      key,
      domain: "behavior",
      value,
      displayText,
      confidence,
      stableKey: `${key}@${nightDate}${suffix}`,
      observedAt: morningOf(nightDate),
      source: { type: "checkin", refType: "checkin", refId: nightDate, label: "晨间打卡" },
    }),
  );
  await emitUserFacts(facts);
}

/** The night's own facts come last: they know whether it was measured as well. */
export async function emitFactsFromSavedCheckIn(night: SleepNight, answers: Partial<CheckInAnswers>): Promise<void> {
  // Awaited before the next call, since the order of the writes decides which nap or caffeine fact
  // remains.
  await emitFactsFromCheckIn(answers, night.nightDate);
  await emitFactsFromSleepNight(night);
}
