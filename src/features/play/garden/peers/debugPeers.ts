/*
 * Changes the locally kept gardens of others in bulk, for the developer options. Each action
 * gathers what it needs first and then passes a plain update to a common helper, which makes sure
 * that the gardens exist before it rewrites them all.
 */
import { gardenDay } from "@/core/days";
import { loadPressureSmashCounts } from "@/features/play/pressure/smashRecord";
import { seededBy, spawnGardenPests } from "../rules/pests";
import { dreamGarden } from "../store/dreamGarden";
import { ensureLocalPeerGardens, peerGardens, withDaysPests } from "./localGardens";
import type { PeerGarden } from "./types";

/** Each answers how many gardens it changed; they are those of the developer options. */
async function changeAll(update: (garden: PeerGarden) => PeerGarden): Promise<number> {
  // Without this step a phone that has no peer gardens yet would have nothing to change.
  await ensureLocalPeerGardens();
  await peerGardens.change((gardens) => gardens.map(update));
  return peerGardens.get().length;
}

export async function debugFillAllPeerPests(): Promise<number> {
  const smashCounts = await loadPressureSmashCounts();
  const day = gardenDay();
  return changeAll((garden) => {
    const { id, plants } = garden;
    const rand = seededBy(`debug:${id}:${day}`);
    const bad = { kind: "hurt", forceCount: 3, idPrefix: id } as const;
    const pests = spawnGardenPests({ ...bad, plants, day, smashCounts, rand });
    // Today's spawn day protects the forced pests: the daily roll leaves a garden alone when its
    // pests are from today.
    return { ...garden, pests, pestSpawnDay: day, nourishKind: "hurt" };
  });
}
export const debugFillAllPeerOverflowDew = debugFillAllPeerPests;

export async function debugCopyMyGardenToPeers(): Promise<number> {
  const [smashCounts] = await Promise.all([loadPressureSmashCounts(), dreamGarden.load()]);
  const day = gardenDay();
  /** As they stand when they are written: by then the phone may be somebody else's. */
  const copies = () =>
    dreamGarden.get().plants.map((plant, index) => ({
      ...plant,
      seedId: `copy_${plant.seedId}_${index}`,
      questId: "copied_from_self",
    }));
  // The pests are drawn anew because the plants they sit among have been replaced.
  return changeAll((garden) => withDaysPests({ ...garden, plants: copies(), overflowDewDay: day }, day, smashCounts));
}

export const debugResetGardenVisits = (): Promise<boolean> =>
  dreamGarden.change((state) => ({ ...state, dewVisits: 0, dewVisitsDay: gardenDay() }));
