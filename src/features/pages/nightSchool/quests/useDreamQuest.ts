/*
 * Leads through the phases of one quest and plants its seed near the end. Everything hangs on the
 * phase: advance goes one step along the fixed order, selectClue keeps the clue and goes to its
 * lesson, and plantSeed ends in done once the garden has answered. The guide's sentence is worked
 * out from the phase on each render and needs no state of its own.
 */
import { useState } from "react";
import { plantSeedFromQuest } from "@/features/play/garden/store/deeds";
import { dreamGarden } from "@/features/play/garden/store/dreamGarden";
import { tonightNightDate } from "@/features/play/nightSchool/switches";
import { mayGoToBed } from "@/features/play/ritual/flow/cues";
import type { DreamQuest, DreamQuestClue } from "./types";

export const DREAM_QUEST_PHASE_ORDER = [
  "enter",
  "clues",
  "lesson",
  "classmate",
  "minigame",
  "ceremony",
  "seed",
  "done",
] as const;
export type DreamQuestPhase = (typeof DREAM_QUEST_PHASE_ORDER)[number];

/** What the garden has answered. Who isn't to go to bed yet isn't sent there. */
function tellPlanting(seedLabel: string, refusal?: "already_planted_tonight" | "garden_full" | "not_stored"): string {
  // Comes before the other answers, so that a seed which wasn't stored isn't told as planted.
  if (refusal === "not_stored") return "今晚先记下这一页，种子稍后再埋。";
  const sleep = mayGoToBed() ? "睡吧，" : "";
  if (refusal === "garden_full") return "花园已满。完课奖励照常，空位需等枯死后再取种。";
  return refusal ? `今晚已种过一株。${sleep}让花园跟你一起过夜。` : `${seedLabel}已种下。${sleep}让它跟你一起过夜。`;
}

/** One evening's way through a quest, of which only the seed is kept. */
export function useDreamQuest(quest: DreamQuest) {
  const [phase, setPhase] = useState<DreamQuestPhase>("enter");
  const [selectedClue, setSelectedClue] = useState<DreamQuestClue>();
  const [plantMessage, setPlantMessage] = useState<string>();
  const [busy, setBusy] = useState(false);
  const phaseIndex = DREAM_QUEST_PHASE_ORDER.indexOf(phase);

  // The lesson has no line until a clue is chosen, nor has done until the garden has answered;
  // guideLine is empty then.
  const guideLines: Record<DreamQuestPhase, string | undefined> = {
    enter: quest.enterLines[0],
    clues: "点一条你最在意的线索。",
    lesson: selectedClue?.lessonLines[0],
    classmate: quest.classmatePrompt,
    minigame: quest.minigameIntro,
    ceremony: quest.ceremonyLines[0],
    seed: quest.seedHint,
    done: plantMessage,
  };

  async function plantSeed(): Promise<void> {
    if (busy) return;
    setBusy(true);
    const { seedId, seedLabel, id: questId } = quest;
    const seed = { seedId, seedLabel, questId, nightDate: tonightNightDate() };
    const planted = await plantSeedFromQuest(seed).catch(() => undefined);
    // On a full phone the seed is written later.
    const isKept = await dreamGarden.change((garden) => garden);
    setBusy(false);
    // The planting was rejected: the phase stays at seed, and as busy is off again, plantSeed can
    // be called once more.
    if (!planted) return;
    // A seed that was planted in a garden that couldn't be kept counts as not_stored; a refusal
    // keeps its own reason.
    setPlantMessage(tellPlanting(seedLabel, planted.ok ? (isKept ? undefined : "not_stored") : planted.reason));
    setPhase("done");
  }

  return {
    phase,
    phaseIndex,
    selectedClue,
    busy,
    guideLine: guideLines[phase] ?? "",
    // At done, index 7, there is no next entry, and the phase stays as it is.
    advance: () => setPhase(DREAM_QUEST_PHASE_ORDER[phaseIndex + 1] ?? phase),
    selectClue(clue: DreamQuestClue) {
      setSelectedClue(clue);
      setPhase("lesson");
    },
    plantSeed,
  };
}
