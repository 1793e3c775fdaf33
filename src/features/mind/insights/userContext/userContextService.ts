import { filterFactsForAi } from "@/features/mind/memory/facts/factFilters";
import { getUserFactsSync } from "@/features/mind/memory/facts/ledgerState";
import { nightForAi } from "@/features/mind/memory/facts/nightForAi";
import { loadUserFactLedger } from "@/features/mind/memory/facts/userFactLedger";
import { assertMemoryScope, captureMemoryScope } from "@/features/mind/memory/memoryScope";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { type CompanionTrace, correlateWithNights } from "../correlations";
import { getActiveExperimentSync, loadSleepExperiment } from "../experiments/experimentStore";
import { assembleSnapshot } from "./assembleSnapshot";
import { buildChatStressHints, countChatStressNights, type SaidText } from "./chatStress";
import type { CollectedContextRaw, UserContextInput, UserContextScene, UserContextSnapshot } from "./types";
import { projectUserProfileSnapshot, type UserProfileViewModel } from "./userProfileView";

interface SnapshotRequest {
  scene: UserContextScene;
  input: UserContextInput;
}

/** What the conversation adds; it lies above, and is handed in. */
export interface Talked {
  said: readonly SaidText[];
  traces: readonly CompanionTrace[];
}

type Enrichment = Pick<CollectedContextRaw, "correlationDetails" | "chatStressHints" | "chatStressStreakNights">;
const NOTHING_MORE: Enrichment = { correlationDetails: [], chatStressHints: [], chatStressStreakNights: 0 };

/** The user's own page shows all that was answered. */
function readable({ scene, input }: SnapshotRequest): SnapshotRequest {
  if (scene === "user_profile_ui") return { scene, input };
  const lastNight = input.lastNight && nightForAi(input.lastNight);
  return { scene, input: { ...input, lastNight, recentNights: input.recentNights.map(nightForAi) } };
}

const assemble = ({ scene, input }: SnapshotRequest, enrichment: Enrichment): UserContextSnapshot =>
  assembleSnapshot(scene, {
    input,
    facts: filterFactsForAi(getUserFactsSync()),
    ...enrichment,
    activeExperimentTitle: getActiveExperimentSync()?.title ?? null,
  });

/** The picture from what is loaded already; without facts when that is nothing. */
export const buildUserContextSnapshotSync = (request: SnapshotRequest): UserContextSnapshot =>
  assemble(readable(request), NOTHING_MORE);

/** What the user keeps from the AI stays away from it, also where it could be found again. */
function enrich({ recentNights }: UserContextInput, { said, traces }: Talked): Enrichment {
  if (recentNights.length < 2) return NOTHING_MORE;
  const kept = getUserFactsSync().filter(({ aiEligible }) => !aiEligible);
  const isKept = (key: string, text: string) => kept.some((fact) => fact.key === key && fact.displayText === text);
  const hints = buildChatStressHints(recentNights, said);
  const open = hints.filter((hint) => !isKept("behavior.stress.mention", hint));
  return {
    correlationDetails: correlateWithNights(recentNights, traces)
      .filter(({ headline }) => !isKept("pattern.correlation.headline", headline))
      .map(({ headline, confidence }) => ({ headline, confidence })),
    chatStressHints: open,
    chatStressStreakNights: open.length < hints.length ? 0 : countChatStressNights(recentNights, said),
  };
}

/** The whole picture. Fails while the facts can't be read, and when another account takes over meanwhile. */
export async function buildUserContextSnapshot(asked: SnapshotRequest, talked: Talked): Promise<UserContextSnapshot> {
  const scope = captureMemoryScope();
  await Promise.all([loadUserFactLedger(scope), loadSleepExperiment()]);
  assertMemoryScope(scope);
  const request = readable(asked);
  return assemble(request, enrich(request.input, talked));
}

/** Fails while the facts or memories can't be read, and when another account takes over meanwhile. */
export async function buildUserProfileViewModel(input: UserContextInput): Promise<UserProfileViewModel> {
  const scope = captureMemoryScope();
  await Promise.all([loadUserFactLedger(scope), loadMemoryStore()]);
  assertMemoryScope(scope);
  return projectUserProfileSnapshot(buildUserContextSnapshotSync({ scene: "user_profile_ui", input }));
}
