/*
 * Sets tonight's stored session by hand, to the first step or straight to a drawn act, without
 * building a portrait.
 */
import { getNightEventById } from "@/features/mind/seeds/events";
import { setGardenDebugSeedId } from "@/features/play/garden/debug/settings";
import { saveChapter7Session } from "./session";

/** For the developer options: the ritual begins anew tonight. */
export const resetChapter7SessionForDebug = () =>
  saveChapter7Session({
    step: "intro",
    mood: undefined,
    smash: undefined,
    residueIds: [],
    freeText: "",
    portrait: undefined,
    features: undefined,
    drawnEventId: undefined,
    seedId: undefined,
    redrawUsed: false,
  });

/** The ritual waits with this event drawn. */
export async function debugJumpChapter7ToEvent(drawnEventId: string): Promise<void> {
  // An unknown id gives undefined here, and the patch then removes the seed of the earlier act.
  const seedId = getNightEventById(drawnEventId)?.seedId;
  await saveChapter7Session({ step: "draw", drawnEventId, seedId, redrawUsed: false });
  if (seedId) await setGardenDebugSeedId(seedId);
}
