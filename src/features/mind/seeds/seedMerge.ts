import { beyondHeld, countEach, type MergeShape, withHeld } from "@/features/user/sync/merge";
import type { GardenSeedsSyncPayload, LetterSeed, NightActRecord, NightActs } from "./types";

const ACT = "act:";
const LETTER = "letter:";
const REST = "rest:";

type Records = Omit<GardenSeedsSyncPayload, "inventory">;

/** How many of each kind the recorded acts and letters have brought. */
const countRecords = ({ nightActs, letterSeeds }: Records) =>
  countEach([...Object.values(nightActs), ...letterSeeds].map(({ seedId }) => seedId));

/** A seed's number travels as its acts, its letters and a rest: what was sown. */
export const gardenSeedsShape: MergeShape<GardenSeedsSyncPayload> = {
  blank: { inventory: {}, nightActs: {}, letterSeeds: [] },
  split: ({ inventory, ...records }) =>
    new Map<string, unknown>([
      ...Object.entries(records.nightActs).map(([key, act]) => [ACT + key, act] as const),
      // Phones that haven't met may both write a letter, each with a seed of its own.
      ...records.letterSeeds.map((seed) => [`${LETTER}${seed.reportId}:${seed.seedId}`, seed] as const),
      ...Object.entries(beyondHeld(inventory, countRecords(records))).map(([id, rest]) => [REST + id, rest] as const),
    ]),
  unite(pieces) {
    const nightActs: Record<string, NightActRecord> = {};
    const letterSeeds: LetterSeed[] = [];
    const rests: Record<string, number> = {};
    for (const [name, piece] of pieces) {
      if (name.startsWith(ACT)) nightActs[name.slice(ACT.length)] = piece as NightActRecord;
      else if (name.startsWith(LETTER)) letterSeeds.push(piece as LetterSeed);
      else rests[name.slice(REST.length)] = piece as number;
    }
    const records = { nightActs, letterSeeds };
    return { inventory: withHeld(rests, countRecords(records)), ...records };
  },
  // An empty bag beside its records would say that all was sown, a full one without them that all was found.
  afterLoss: ({ inventory: _, ...records }) => ({ inventory: countRecords(records), ...records }),
};

/** What the user wrote to put it away, taken out of what leaves the phone. */
export const withoutNotes = (held: GardenSeedsSyncPayload): GardenSeedsSyncPayload => ({
  ...held,
  nightActs: Object.fromEntries(Object.entries(held.nightActs).map(([key, { residueNote: _, ...act }]) => [key, act])),
});

/** The acts that came, each with the note that the phone has of it: a copy without notes takes none away. */
export const withOwnNotes = (came: NightActs, own: NightActs): NightActs =>
  Object.fromEntries(
    Object.entries(came).map(([key, act]) => {
      const residueNote = act.residueNote ?? own[key]?.residueNote;
      return [key, residueNote === undefined ? act : { ...act, residueNote }];
    }),
  );
