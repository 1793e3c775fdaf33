import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { dreamInterprets } from "@/features/mind/dreams/interpret/interpretStore";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { type ParallelPair, resolveParallelPair } from "@/features/mind/dreams/proxy/imagery";
import { PERSONA_ARC_STAGES, PERSONA_LABELS } from "@/features/mind/dreams/proxy/personaArcs";
import { getSeasonalContext } from "@/features/mind/dreams/proxy/season";
import { standinProfile, standinReports } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinProfile, StandinReport } from "@/features/mind/dreams/proxy/types";
import { toTool } from "@/features/talk/intents/toTool";
import { openPage } from "@/ui/pages";
import { useLive } from "@/ui/useLive";
import {
  handleDreamCompletion,
  handleFabricationChoice,
  handleInterpretDispatch,
  handleInterpretSaveDiary,
  handleStandinBranch,
  handleStandinMerge,
  handleStandinSaveDiary,
} from "./controller/deeds";

/** What the views of dreams set going. What isn't there yet has no button. */
export interface DreamDeeds {
  /** Null when it could not be kept. */
  handleStandinSaveDiary: (reportId: string) => Promise<true | null>;
  /** Null when there was no dream to merge with. */
  handleStandinMerge: (reportId: string) => Promise<string | null>;
  handleStandinBranch: (missionId: string, choice: "a" | "b") => Promise<void>;
  handleFabricationChoice: (reportId: string, accepted: boolean) => Promise<void>;
  handleDreamCompletion: (dream: { entryId?: string; text: string }) => Promise<void>;
  /** Null when Velmo could not go. */
  handleInterpretDispatch: (sessionId: string) => Promise<true | null>;
  handleInterpretSaveDiary: (sessionId: string) => Promise<true | null>;
  /** Puts the card of her next journey into the conversation. */
  readonly openStandinTool: () => void;
  openDreamArchive: () => void;
}

export const deeds: DreamDeeds = {
  handleStandinSaveDiary: async (reportId) => (await handleStandinSaveDiary(reportId)) || null,
  handleStandinMerge,
  handleStandinBranch,
  handleFabricationChoice,
  handleDreamCompletion,
  handleInterpretDispatch: async (sessionId) => (await handleInterpretDispatch(sessionId)) || null,
  handleInterpretSaveDiary: async (sessionId) => (await handleInterpretSaveDiary(sessionId)) || null,
  openStandinTool: toTool("dream_standin"),
  openDreamArchive: () => openPage("dreamArchive"),
};

/** The newest first, as the stores keep them. */
export const useLetters = (): readonly StandinReport[] => useStored(standinReports);
export const useDiary = (): readonly DreamEntry[] => useStored(dreamDiary);
export const useInterpretations = (): readonly DreamInterpretSession[] => useStored(dreamInterprets).sessions;
export const useStandinProfile = (): StandinProfile => useStored(standinProfile);
export const useSeasonLabel = (): string => useLive(() => getSeasonalContext().label);

/** How far she has come in one of her shapes; `next` is missing at the last level. */
export interface PersonaArc {
  label: string;
  stage: string;
  nights: number;
  next?: number;
}

export function usePersonaArcs(): readonly PersonaArc[] {
  const { personaArcProgress } = useStored(standinProfile);
  return (["adventurer", "child_self", "cat"] as const).map((persona) => {
    const nights = personaArcProgress[persona] ?? 0;
    const stages = PERSONA_ARC_STAGES[persona];
    const stage = stages.findLast(({ level }) => level <= nights) ?? stages[0];
    const next = stages.find(({ level }) => level > nights)?.level;
    return { label: PERSONA_LABELS[persona], stage: stage?.title ?? "", nights, next };
  });
}

/** The letter and the dream to set side by side; null while one of them is missing. */
export function useParallelPair(reportId?: string, dreamEntryId?: string): ParallelPair | null {
  return resolveParallelPair(reportId, dreamEntryId, useLetters(), useDiary());
}
