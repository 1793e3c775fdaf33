/*
 * Joins the inputs of the home texts and of a snapshot into strings that can be compared to see
 * whether something changed. The home fingerprint is a part of the context one, so whatever alters
 * the first alters the second too.
 */
import { fnv1a32 } from "@/core/hash";
import type { UserFact } from "@/features/mind/memory/facts/types";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { SleepNight } from "@/features/nights/sleep/types";
import { pickNightsWindow } from "./contextNights";
import type { UserContextInput } from "./types";

interface HomeBundleSources {
  recentNights: readonly SleepNight[];
  todayCheckIn?: string;
  personaCompletedAt?: string;
}

/** Changes with every night and answer that home's texts are made from. */
export function buildHomeBundleFingerprint(sources: HomeBundleSources): string {
  // Missing fields become empty strings between the commas, so each value keeps its place.
  const nights = pickNightsWindow(sources.recentNights, 7).map((night) =>
    [
      night.nightDate,
      night.score,
      night.durationMinutes,
      night.deepMinutes,
      night.remMinutes,
      night.awakeMinutes,
      night.primarySource,
      night.synthesizedAt,
    ].join(","),
  );
  return ["v6", nights.join("|"), sources.todayCheckIn, sources.personaCompletedAt].join(":");
}

/** Changes with everything that a snapshot is made from; `extra` names what else it depends on. */
export function buildContextFingerprint(input: UserContextInput, facts: readonly UserFact[], extra?: string): string {
  const { recentNights, sleepPersona } = input;
  const today = getNightDateFromDate();
  // The check-in is looked up in all recent nights, not in the window: a night with nothing but a
  // check-in isn't valid and would otherwise leave no trace.
  const home = buildHomeBundleFingerprint({
    recentNights,
    todayCheckIn: recentNights.find(({ nightDate }) => nightDate === today)?.checkInAt,
    personaCompletedAt: sleepPersona?.completedAt,
  });
  // Archived facts don't count. The result is a new array, so sorting it below leaves `facts`
  // alone, and the sorting makes their order irrelevant.
  const versions = facts.filter(({ archived }) => !archived).map(({ stableKey, version }) => `${stableKey}@${version}`);
  return ["ctx-v3", home, fnv1a32(versions.sort().join("|")), extra].join(":");
}
