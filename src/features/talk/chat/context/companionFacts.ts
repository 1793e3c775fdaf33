import type { UserContextSnapshot } from "@/features/mind/insights/userContext/types";
import { buildUserContextSnapshot } from "@/features/mind/insights/userContext/userContextService";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { loadChatMessagesForContext } from "../model/chatStore";
import { readTalk } from "./companionTraces";

const NIGHTS = 14;
const LONGEST = 3500;

function tellFacts({ factsBlock, behaviors }: UserContextSnapshot): string {
  const { stress, correlations } = behaviors;
  const lines = [factsBlock];
  if (stress.hints.length) lines.push("", `【对话压力线索】${stress.hints.join("；")}`);
  if (correlations.length) {
    const headlines = correlations.slice(0, 3).map(({ headline }) => headline);
    lines.push("", `【睡眠关联】${headlines.join("；")}`);
  }
  const block = lines.join("\n");
  return block.length > LONGEST ? `${block.slice(0, LONGEST - 1)}…` : block;
}

/** What the app knows of its user, for a reply that is about them; empty while it can't be read. */
export async function readCompanionFacts(profile: UserProfile, sleepPersona: SleepPersona | null): Promise<string> {
  try {
    const [messages] = await Promise.all([loadChatMessagesForContext(), loadSleepNights()]);
    const { lastNight, recentNights } = buildConsumptionSleepState();
    const input = { profile, sleepPersona, lastNight, recentNights: recentNights.slice(-NIGHTS) };
    return tellFacts(await buildUserContextSnapshot({ scene: "companion_chat", input }, readTalk(messages)));
  } catch {
    return "";
  }
}
