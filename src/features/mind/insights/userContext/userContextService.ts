import { filterFactsForAi } from "@/features/mind/memory/facts/factFilters";
import { getUserFactsSync } from "@/features/mind/memory/facts/ledgerState";
import { loadUserFactLedger } from "@/features/mind/memory/facts/userFactLedger";
import { assertMemoryScope, captureMemoryScope } from "@/features/mind/memory/memoryScope";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { assembleSnapshot } from "./assembleSnapshot";
import type { UserContextInput, UserContextScene, UserContextSnapshot } from "./types";
import { projectUserProfileSnapshot, type UserProfileViewModel } from "./userProfileView";

interface SnapshotRequest {
  scene: UserContextScene;
  input: UserContextInput;
}

/** From what is loaded already; without facts when that is nothing. */
// TODO(insights): the running sleep experiment; `buildUserContextSnapshot` with correlations and hints from the chat
export const buildUserContextSnapshotSync = ({ scene, input }: SnapshotRequest): UserContextSnapshot =>
  assembleSnapshot(scene, {
    input,
    facts: filterFactsForAi(getUserFactsSync()),
    correlationDetails: [],
    chatStressHints: [],
    chatStressStreakNights: 0,
    activeExperimentTitle: null,
  });

/** Fails while the facts or memories can't be read, and when another account takes over meanwhile. */
export async function buildUserProfileViewModel(input: UserContextInput): Promise<UserProfileViewModel> {
  const scope = captureMemoryScope();
  await Promise.all([loadUserFactLedger(scope), loadMemoryStore()]);
  assertMemoryScope(scope);
  return projectUserProfileSnapshot(buildUserContextSnapshotSync({ scene: "user_profile_ui", input }));
}
