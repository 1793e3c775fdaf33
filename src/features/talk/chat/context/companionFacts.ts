import { buildUserContextSnapshot } from "@/features/mind/insights/userContext/userContextService";
import { getLastSleepNight, getRecentSleepNights, loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { loadChatMessagesForContext } from "../model/chatStore";
import { projectCompanionSnapshot } from "./companionProjector";
import { readTalk } from "./companionTraces";

const NIGHTS = 14;

/** What the app knows of its user, for a reply that is about them; empty while it can't be read. */
export async function readCompanionFacts(profile: UserProfile, sleepPersona: SleepPersona | null): Promise<string> {
  try {
    const [messages] = await Promise.all([loadChatMessagesForContext(), loadSleepNights()]);
    const input = {
      profile,
      sleepPersona,
      lastNight: getLastSleepNight(),
      recentNights: getRecentSleepNights(NIGHTS),
    };
    const snapshot = await buildUserContextSnapshot({ scene: "companion_chat", input }, readTalk(messages));
    return projectCompanionSnapshot(snapshot).factsBlock;
  } catch {
    return "";
  }
}
