/*
 * Keeps a stored garden for each person of the user's circle, made up on the phone. The main call
 * gathers the roster and the smash counts, then brings every garden to the present day: a new
 * person gets template plants and pests, a known one gets new pests once the day has changed.
 * Helpers return the very same object when nothing is different, and the final comparison relies
 * on that to avoid needless writes. Stored data passes through a repairing reader before it is
 * used.
 */
import { gardenDay } from "@/core/days";
import { splitAvatarFields } from "@/core/mediaAddress";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { rollCivilDays } from "@/core/time";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { loadPressureSmashCounts } from "@/features/play/pressure/smashRecord";
import { getStoredSquad } from "@/features/play/social/squad/squadStore";
import { kv } from "@/platform/kv";
import { localClassmateRoster } from "../rules/help";
import { peerSleepKind, repairGardenPests, seededBy, spawnGardenPests } from "../rules/pests";
import { readOwnPlants, repairPlots } from "../rules/plots";
import type { GardenPlant, RosterPeer, SmashCounts, Vigor } from "../rules/types";
import { readNourishKind } from "../store/dreamGarden";
import type { PeerGarden } from "./types";

interface Row {
  plot: number;
  label: string;
  vigor: Vigor;
  daysAgo: number;
  wither?: number;
  isHarvested?: true;
}

/**
 * Within a template no plot occurs twice, and the row's plot, not its place in the list, becomes
 * the plotIndex.
 */
const TEMPLATES: readonly (readonly Row[])[] = [
  [
    { plot: 0, label: "月光芽", vigor: "bud", daysAgo: 2 },
    { plot: 2, label: "半开露", vigor: "half", daysAgo: 3 },
    { plot: 3, label: "可采露", vigor: "bloom", daysAgo: 4 },
    { plot: 5, label: "已采露", vigor: "bloom", daysAgo: 4, isHarvested: true },
  ],
  [
    { plot: 1, label: "幼苗", vigor: "bud", daysAgo: 1 },
    { plot: 2, label: "半开", vigor: "half", daysAgo: 2 },
    { plot: 4, label: "盛开", vigor: "bloom", daysAgo: 3 },
    { plot: 6, label: "轻枯", vigor: "half", daysAgo: 5, wither: 1 },
  ],
  [
    { plot: 0, label: "种子伴", vigor: "bud", daysAgo: 0 },
    { plot: 3, label: "可采", vigor: "bloom", daysAgo: 3 },
    { plot: 4, label: "半开", vigor: "half", daysAgo: 2 },
    { plot: 5, label: "幼苗", vigor: "bud", daysAgo: 2 },
  ],
];

/**
 * The length of the id picks the template, so a person gets the same set each time:
 * "local_peer_moon" has 15 characters, and 15 % 3 is 0, the first one. Plot and row go into the
 * seed id, which keeps the ids within a garden distinct.
 */
const templatePlants = (peerId: string, today: string): GardenPlant[] =>
  (TEMPLATES[peerId.length % TEMPLATES.length] ?? []).map(
    ({ plot, label, vigor, daysAgo, wither = 0, isHarvested }, row) => ({
      plotIndex: plot,
      seedId: `${peerId}_peer_plant_${plot}_${row}`,
      seedLabel: label,
      questId: "peer_garden",
      plantedNightDate: rollCivilDays(getNightDateFromDate(), -daysAgo),
      plantedAt: new Date().toISOString(),
      ...{ vigor, wither },
      ...(isHarvested && { lastHarvestDay: today }),
    }),
  );

/**
 * An entry without a readable id is given up, while other missing fields get defaults. The plants
 * are repaired first because the repair of the pests is given them.
 */
function readPeerGarden(value: unknown): PeerGarden | undefined {
  const record = asRecord(value);
  const id = asText(record?.id);
  if (!record || id === undefined) return undefined;
  const plants = repairPlots(readOwnPlants(record.plants) ?? []);
  return {
    id,
    alias: asText(record.alias) ?? "同学",
    ...splitAvatarFields(asText(record.avatar), asText(record.avatarUri)),
    plants,
    overflowDew: 0,
    overflowDewDay: asText(record.overflowDewDay) ?? "",
    pests: repairGardenPests(record.pests, plants),
    // Without a list the day's pests are still to come.
    pestSpawnDay: Array.isArray(record.pests) ? (asText(record.pestSpawnDay) ?? "") : "",
    nourishKind: readNourishKind(record.nourishKind) ?? "holding",
  };
}

export const peerGardens = createStoredState<readonly PeerGarden[]>({
  key: "@velmo_peer_gardens_v1",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(asRecord(stored)?.peers, readPeerGarden),
  encode: (peers) => ({ peers }),
});

/** The garden with the pests that this day brings it: the same ones whenever it is asked. */
export function withDaysPests(garden: PeerGarden, today: string, smashCounts?: SmashCounts): PeerGarden {
  const { id, plants } = garden;
  const kind = peerSleepKind(id, today);
  const rand = seededBy(`${id}:${today}`);
  const pests = spawnGardenPests({ plants, kind, day: today, smashCounts, rand, idPrefix: id });
  return { ...garden, pests, pestSpawnDay: today, nourishKind: kind };
}

function createPeerRecord(peer: RosterPeer, today: string): PeerGarden {
  const plants = templatePlants(peer.id, today);
  // Placeholders to complete the record: the pests, their day and the kind of night are
  // overwritten at once by the day's own.
  const blank = { overflowDew: 0, overflowDewDay: today, pests: [], pestSpawnDay: "", nourishKind: "holding" } as const;
  return withDaysPests({ ...peer, plants, ...blank }, today);
}

/**
 * A garden without plants gets the template again, even if its pests are from today. When neither
 * plants nor pests need renewal, the same object comes back.
 */
function rollPeerPests(garden: PeerGarden, today: string, smashCounts: SmashCounts): PeerGarden {
  const planted = garden.plants.length ? garden : { ...garden, plants: templatePlants(garden.id, today) };
  return planted.pestSpawnDay === today ? planted : withDaysPests(planted, today, smashCounts);
}

/** This week's circle as the phone knows it: whoever is here has no answer from the server. Else the made-up classmates. */
async function loadRoster(): Promise<RosterPeer[]> {
  // Members without an alias are left out. If no squad is stored or nobody remains, the made-up
  // classmates step in.
  const members = (await getStoredSquad())?.members.filter(({ alias }) => alias) ?? [];
  const roster = members.map(({ id, alias, avatar }) => ({ id, alias, ...splitAvatarFields(avatar, undefined) }));
  return roster.length ? roster : localClassmateRoster();
}

function named(garden: PeerGarden, { alias, avatar, avatarUri }: RosterPeer): PeerGarden {
  if (garden.alias === alias && garden.avatar === avatar && garden.avatarUri === avatarUri) return garden;
  // The old picture address is taken out first. Spreading the new fields over the garden would
  // otherwise keep it for someone who no longer has one.
  const { avatarUri: _, ...rest } = garden;
  return { ...rest, alias, avatar, ...(avatarUri && { avatarUri }) };
}

/** The roster's gardens, then those of former classmates, who stay. Written only when something is new. */
export async function ensureLocalPeerGardens(): Promise<readonly PeerGarden[]> {
  // All waiting is done before the change, whose update must work in one go. The stored gardens
  // are loaded here too, so that known ones are not taken for new.
  const [roster, smashCounts] = await Promise.all([loadRoster(), loadPressureSmashCounts(), peerGardens.load()]);
  const today = gardenDay();
  void peerGardens.change((stored) => {
    const current = roster.map((peer) => {
      const known = stored.find(({ id }) => id === peer.id);
      return known ? named(rollPeerPests(known, today, smashCounts), peer) : createPeerRecord(peer, today);
    });
    const former = stored.filter(({ id }) => !roster.some((peer) => peer.id === id));
    const next = [...current, ...former.map((garden) => rollPeerPests(garden, today, smashCounts))];
    // Compares by identity and position, so a changed order counts as news as well. If three
    // gardens are all from today with the same names and order, the stored list itself is
    // returned.
    return next.length === stored.length && next.every((garden, index) => garden === stored[index]) ? stored : next;
  });
  return peerGardens.get();
}
