import { buildUserContextSnapshotSync } from "@/features/mind/insights/userContext/userContextService";
import { loadUserFactLedger } from "@/features/mind/memory/facts/userFactLedger";
import { getLastSleepNight, getRecentSleepNights, loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { projectCompanionSnapshot } from "./companionProjector";

const NIGHTS = 14;

/** What the app knows of its user, for a reply that is about them; empty while it can't be read. */
export async function readCompanionFacts(profile: UserProfile, sleepPersona: SleepPersona | null): Promise<string> {
  try {
    await Promise.all([loadSleepNights(), loadUserFactLedger()]);
    const input = {
      profile,
      sleepPersona,
      lastNight: getLastSleepNight(),
      recentNights: getRecentSleepNights(NIGHTS),
    };
    return projectCompanionSnapshot(buildUserContextSnapshotSync({ scene: "companion_chat", input })).factsBlock;
  } catch {
    return "";
  }
}
