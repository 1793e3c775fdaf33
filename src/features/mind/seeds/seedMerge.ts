import { beyondHeld, countEach, type MergeShape, withHeld } from "@/features/user/sync/merge";
import type { GardenSeedsSyncPayload, NightActRecord, NightActs } from "./types";

const ACT = "act:";
const REST = "rest:";

/** How many of each kind the recorded acts have brought. */
const countActs = (acts: GardenSeedsSyncPayload["nightActs"]) =>
  countEach(Object.values(acts).map(({ seedId }) => seedId));

/** A seed's number travels as its acts and a rest, sown or given. */
export const gardenSeedsShape: MergeShape<GardenSeedsSyncPayload> = {
  blank: { inventory: {}, nightActs: {} },
  split: ({ inventory, nightActs }) =>
    new Map<string, unknown>([
      ...Object.entries(nightActs).map(([key, act]) => [ACT + key, act] as const),
      ...Object.entries(beyondHeld(inventory, countActs(nightActs))).map(([id, rest]) => [REST + id, rest] as const),
    ]),
  unite(pieces) {
    const nightActs: Record<string, NightActRecord> = {};
    const rests: Record<string, number> = {};
    for (const [name, piece] of pieces) {
      if (name.startsWith(ACT)) nightActs[name.slice(ACT.length)] = piece as NightActRecord;
      else rests[name.slice(REST.length)] = piece as number;
    }
    return { inventory: withHeld(rests, countActs(nightActs)), nightActs };
  },
  // An empty bag beside its acts would say that all was sown, a full one without them that all was found.
  afterLoss: ({ nightActs }) => ({ inventory: countActs(nightActs), nightActs }),
};

/** What the user wrote to put it away, taken out of what leaves the phone. */
export const withoutNotes = ({ inventory, nightActs }: GardenSeedsSyncPayload): GardenSeedsSyncPayload => ({
  inventory,
  nightActs: Object.fromEntries(Object.entries(nightActs).map(([key, { residueNote: _, ...act }]) => [key, act])),
});

/** The acts that came, each with the note that the phone has of it: a copy without notes takes none away. */
export const withOwnNotes = (came: NightActs, own: NightActs): NightActs =>
  Object.fromEntries(
    Object.entries(came).map(([key, act]) => {
      const residueNote = act.residueNote ?? own[key]?.residueNote;
      return [key, residueNote === undefined ? act : { ...act, residueNote }];
    }),
  );
