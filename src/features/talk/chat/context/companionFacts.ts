import { buildUserContextSnapshot } from "@/features/mind/insights/userContext/userContextService";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { loadChatMessagesForContext } from "../model/chatStore";
import { projectCompanionSnapshot } from "./companionProjector";
import { readTalk } from "./companionTraces";

const NIGHTS = 14;

/** What the app knows of its user, for a reply that is about them; empty while it can't be read. */
export async function readCompanionFacts(profile: UserProfile, sleepPersona: SleepPersona | null): Promise<string> {
  try {
    const [messages] = await Promise.all([loadChatMessagesForContext(), loadSleepNights()]);
    const { lastNight, recentNights } = buildConsumptionSleepState();
    const input = { profile, sleepPersona, lastNight, recentNights: recentNights.slice(-NIGHTS) };
    const snapshot = await buildUserContextSnapshot({ scene: "companion_chat", input }, readTalk(messages));
    return projectCompanionSnapshot(snapshot).factsBlock;
  } catch {
    return "";
  }
}
