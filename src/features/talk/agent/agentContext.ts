import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import type { PersonalitySnapshot } from "@/features/mind/velmo/persona/personalitySnapshot";
import type { SleepPersona } from "@/features/user/profile/types";

/** Who asks, and how Velmo is while it answers. */
export interface AgentContext {
  phase: CircadianPhase;
  personality?: PersonalitySnapshot;
  sleepPersona?: SleepPersona | null;
  pendingNotes?: string[];
}

export const createAgentContext = (
  phase: CircadianPhase,
  personality?: PersonalitySnapshot,
  extras: Pick<AgentContext, "sleepPersona" | "pendingNotes"> = {},
): AgentContext => ({ phase, personality, ...extras });
