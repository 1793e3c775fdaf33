import { buildUserContextSnapshotSync } from "@/features/insights/userContext/userContextService";
import type { SleepPersona, UserProfile } from "@/features/profile/types";
import { getLastSleepNight, getRecentSleepNights, loadSleepNights } from "@/features/sleep/nightStore";
import { loadUserFactLedger } from "@/features/userFacts/userFactLedger";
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
