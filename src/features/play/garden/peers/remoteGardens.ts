/*
 * Asks the server for the peers one can visit and for their gardens, and checks the answers before
 * handing them on. Within a garden the plants are read first, because the pests are repaired
 * against them. Where the answer has no readable pest list, the phone makes up the day's pests and
 * keeps them in a stored overlay, so that a later look on the same day starts from the same list.
 * keepPests also records there what is left after a pest was driven away.
 */
import { gardenDay } from "@/core/days";
import { splitAvatarFields } from "@/core/mediaAddress";
import { asArray, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { rollCivilDays } from "@/core/time";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { loadPressureSmashCounts } from "@/features/play/pressure/smashRecord";
import { kv } from "@/platform/kv";
import { inferNourishKindFromPlants, readPests, repairGardenPests, seededBy, spawnGardenPests } from "../rules/pests";
import { isPlot } from "../rules/places";
import { readPlant } from "../rules/plots";
import type { GardenPest, GardenPlant, NourishKind } from "../rules/types";
import { readNourishKind } from "../store/dreamGarden";
import { apiFetchGardenPeers, apiFetchPeerGarden } from "../store/gardenApi";
import type { PeerGardenView, VisitPeer } from "./types";

interface DaysPests {
  day: string;
  pests: readonly GardenPest[];
  kind: NourishKind;
}
type Overlay = Readonly<Record<string, DaysPests>>;

function readDaysPests(value: unknown): DaysPests | undefined {
  const record = asRecord(value);
  const day = asText(record?.day);
  const pests = day === undefined ? undefined : readPests(record?.pests, day);
  if (day === undefined || !pests) return undefined;
  return { day, pests, kind: readNourishKind(record?.kind) ?? "holding" };
}

/** Today's pests of gardens for which the server tells none. */
const overlay = createStoredState<Overlay>({
  key: "@velmo_peer_pests_overlay_v1",
  storage: kv,
  follows: "account",
  empty: () => ({}),
  // An entry that cannot be read is dropped and the others stay; when byPeer itself is no record,
  // nothing is returned rather than an empty overlay.
  decode(stored) {
    const byPeer = asRecord(asRecord(stored)?.byPeer);
    const entries = Object.entries(byPeer ?? {}).map(([id, entry]) => [id, readDaysPests(entry)] as const);
    return byPeer && (Object.fromEntries(entries.filter(([, entry]) => entry)) as Overlay);
  },
  encode: (byPeer) => ({ byPeer }),
});

/** Keeps a garden's pests of today; those of other days go. */
export const keepPests = (peerId: string, plants: readonly GardenPlant[], pests: readonly GardenPest[]) => {
  const day = gardenDay();
  const kind = inferNourishKindFromPlants(plants);
  return overlay.change((known) => ({
    ...Object.fromEntries(Object.entries(known).filter(([, entry]) => entry.day === day)),
    [peerId]: { day, pests, kind },
  }));
};

async function resolveOverlayPests(peerId: string, plants: readonly GardenPlant[]): Promise<GardenPest[]> {
  const [known, smashCounts] = await Promise.all([overlay.load(), loadPressureSmashCounts()]);
  const day = gardenDay();
  // Only own keys count: an id such as "constructor" would otherwise find what plain objects
  // inherit.
  const kept = Object.hasOwn(known, peerId) ? known[peerId] : undefined;
  // A kept list counts even when it is empty, so pests driven away today do not come back at the
  // next look.
  if (kept?.day === day) return repairGardenPests(kept.pests, plants);
  const kind = inferNourishKindFromPlants(plants);
  // The seed names peer and day, so a garden's draws can be repeated within a day and do not
  // depend on when it is opened.
  const rand = seededBy(`remote:${peerId}:${day}`);
  const pests = spawnGardenPests({ plants, kind, day, smashCounts, rand, idPrefix: `remote_${peerId}` });
  void keepPests(peerId, plants, pests);
  return pests;
}

/**
 * A count given by the caller wins over the server's. The server's is raised to -1 at least: -4
 * and a missing number both become -1, while 0 stays 0 and means that no pest is left.
 */
function readPeer(value: unknown, pestLeft?: number): VisitPeer | undefined {
  const record = asRecord(value);
  const id = asText(record?.id);
  if (!record || !id) return undefined;
  return {
    id,
    alias: asText(record.nickname) || asText(record.username) || "同学",
    ...splitAvatarFields("", asText(record.avatarUrl)),
    remote: true,
    pestLeft: pestLeft ?? Math.max(-1, asNumber(record.pestLeft) ?? -1),
  };
}

/** Null without an answer. */
export async function fetchRemotePeers(): Promise<VisitPeer[] | null> {
  return asListOf((await apiFetchGardenPeers())?.peers, (entry) => readPeer(entry)) ?? null;
}

/**
 * An empty array is truthy, so an empty list stands as an answer; only a missing result sends the
 * callers to their fallback.
 */
export const readRemotePests = (list: unknown, plants: readonly GardenPlant[]): GardenPest[] | undefined => {
  const pests = readPests(list, gardenDay());
  return pests && repairGardenPests(pests, plants);
};

export async function fetchRemoteGarden(peerId: string): Promise<PeerGardenView | null> {
  const answer = await apiFetchPeerGarden(peerId);
  const garden = asRecord(answer?.garden);
  const entries = asArray(garden?.plants);
  if (!readPeer(answer?.peer) || !entries) return null;
  const given = {
    seedPrefix: "remote",
    questId: "remote_garden",
    plantedNightDate: rollCivilDays(getNightDateFromDate(), -2),
    plantedAt: new Date().toISOString(),
  };
  const plants = entries
    .flatMap((entry, index) => readPlant(entry, index, given) ?? [])
    .filter(({ plotIndex }) => isPlot(plotIndex));
  const pests = readRemotePests(garden?.pests, plants) ?? (await resolveOverlayPests(peerId, plants));
  // Read a second time because the count is known only now: it has to match the list that is
  // returned, whatever number the server sent.
  const peer = readPeer(answer?.peer, pests.length);
  return peer ? { peer, plants, pests, remote: true } : null;
}
