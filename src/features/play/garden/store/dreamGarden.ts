/*
 * Holds the state of the user's own garden, keeps it on the phone and reads it back with care.
 * What was stored goes through `readGarden`, which checks the known fields one by one and lets
 * unknown ones through. Counts lie beside the day they belong to and aren't reset when it turns:
 * `earnedOn` and `visitsOn` answer 0 for another day instead.
 */
import { asListOf, asNumberFrom, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { repairGardenPests } from "../rules/pests";
import { readOwnPlants, repairPlots } from "../rules/plots";
import type { DreamGardenState, Feeding, NourishKind } from "../rules/types";

const KINDS: readonly NourishKind[] = ["harvest_rich", "harvest_care", "holding", "hurt"];
/**
 * What can't be read as a count becomes 0, so that sums and caps have a number to work with.
 */
const readCount = (value: unknown) => asNumberFrom(0, 1e6)(value) ?? 0;
export const readNourishKind = (value: unknown): NourishKind | undefined => asOneOf(value, KINDS);

const emptyGarden = (): DreamGardenState => ({
  plants: [],
  overflowDew: 0,
  gardenSeEarned: 0,
  dewVisits: 0,
  pests: [],
});

function readFeeding(value: unknown): Feeding | undefined {
  const record = asRecord(value);
  const nightDate = asText(record?.nightDate);
  // The night's date is what a feeding is known by. Without it the whole record is dropped, while
  // the other fields fall back to empty ones.
  if (!nightDate) return undefined;
  const { verdict, before, infested } = record ?? {};
  return {
    nightDate,
    verdict: asText(verdict) ?? "",
    before: readOwnPlants(before) ?? [],
    infested: asListOf(infested, asText) ?? [],
  };
}

/** What a newer build has added stays. */
function readGarden(stored: unknown): DreamGardenState | undefined {
  const record = asRecord(stored);
  if (!record) return undefined;
  // Plots are repaired first, because the pests below are checked against the repaired plants.
  const plants = repairPlots(readOwnPlants(record.plants) ?? []);
  return {
    ...record,
    plants,
    overflowDew: readCount(record.overflowDew),
    overflowDewDay: asText(record.overflowDewDay),
    gardenSeEarned: readCount(record.gardenSeEarned),
    gardenSeEarnedDay: asText(record.gardenSeEarnedDay),
    dewVisits: readCount(record.dewVisits),
    dewVisitsDay: asText(record.dewVisitsDay),
    pests: repairGardenPests(record.pests, plants),
    pestSpawnDay: asText(record.pestSpawnDay),
    pestsHeardDay: asText(record.pestsHeardDay),
    nourishKind: readNourishKind(record.nourishKind),
    lastNourishDay: asText(record.lastNourishDay),
    fed: readFeeding(record.fed),
    owner: asText(record.owner),
    agreed: asListOf(record.agreed, asText),
  };
}

/** The user's own garden. For screens, through `useStored`. What is sown is written in one with the bag. */
export const dreamGarden = createStoredState<DreamGardenState>({
  key: "@velmo_dream_garden_v1",
  storage: kv,
  follows: "account",
  notesOn: "garden_seeds",
  empty: emptyGarden,
  decode: readGarden,
});

export const loadDreamGardenState = (): Promise<DreamGardenState> => dreamGarden.load();
export const getDreamGardenStateSync = (): DreamGardenState => dreamGarden.get();
export const getDreamGardenSnapshot = loadDreamGardenState;

/** For the developer options: whatever stood there is gone. */
export async function replaceDreamGardenState(state: Partial<DreamGardenState>): Promise<DreamGardenState> {
  // Owner, `agreed` and `pestsHeardDay` outlive the replacement unless `state` names them, as it
  // is spread last. Going through `readGarden` repairs plots and pests of a state put together by
  // hand.
  await dreamGarden.change((current) => {
    const { owner, agreed, pestsHeardDay } = current;
    return readGarden({ ...emptyGarden(), owner, agreed, pestsHeardDay, ...state }) ?? current;
  });
  return dreamGarden.get();
}

/** What harvests have brought on this garden day. */
export const earnedOn = ({ gardenSeEarned, gardenSeEarnedDay }: DreamGardenState, day: string): number =>
  gardenSeEarnedDay === day ? gardenSeEarned : 0;

/** The pests driven out of others' gardens on this garden day. */
export const visitsOn = ({ dewVisits, dewVisitsDay }: DreamGardenState, day: string): number =>
  dewVisitsDay === day ? dewVisits : 0;
