import type { MergeShape } from "@/features/user/sync/merge";
import type { GardenSeedsSyncPayload, NightActRecord } from "./types";

const ACT = "act:";
const REST = "rest:";

/** How many of each kind the recorded acts have brought. */
function countActs(acts: readonly NightActRecord[]): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const { seedId } of acts) counts[seedId] = (counts[seedId] ?? 0) + 1;
  return counts;
}

/**
 * A seed's number travels as its acts and a rest, sown or given: as one number, the evenings of two phones would become
 * one.
 */
export const gardenSeedsShape: MergeShape<GardenSeedsSyncPayload> = {
  blank: { inventory: {}, nightActs: {} },
  split({ inventory, nightActs }) {
    const earned = countActs(Object.values(nightActs));
    const rests = Object.keys({ ...earned, ...inventory }).map((id) => [id, (inventory[id] ?? 0) - (earned[id] ?? 0)]);
    return new Map<string, unknown>([
      ...Object.entries(nightActs).map(([key, act]) => [ACT + key, act] as const),
      ...rests.filter(([, rest]) => rest !== 0).map(([id, rest]) => [`${REST}${id}`, rest] as const),
    ]);
  },
  unite(pieces) {
    const nightActs: Record<string, NightActRecord> = {};
    const rests: Record<string, number> = {};
    for (const [name, piece] of pieces) {
      if (name.startsWith(ACT)) nightActs[name.slice(ACT.length)] = piece as NightActRecord;
      else rests[name.slice(REST.length)] = piece as number;
    }
    const earned = countActs(Object.values(nightActs));
    const counts = Object.keys({ ...earned, ...rests }).map(
      (id) => [id, (earned[id] ?? 0) + (rests[id] ?? 0)] as const,
    );
    return { inventory: Object.fromEntries(counts.filter(([, count]) => count > 0)), nightActs };
  },
};
