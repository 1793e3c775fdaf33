import { coalesced } from "@/core/async";
import { gardenDay } from "@/core/days";
import { asRecord } from "@/core/read";
import { loadSeedInventory, returnSeeds } from "@/features/mind/seeds/bag";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { getPrivacyConsentSync } from "@/features/user/consent/consentStore";
import { pullBootstrap } from "@/features/user/sync/pull";
import { pushDomain } from "@/features/user/sync/push";
import { holdsUnsentEdit } from "@/features/user/sync/syncService";
import { GARDEN_DEW_PER_HARVEST_DAY } from "../rules/constants";
import { findUnseated, takeOverPlants } from "../rules/feeding";
import { readPests, repairGardenPests } from "../rules/pests";
import { plantKey, readOwnPlants } from "../rules/plots";
import type { DreamGardenState, GardenPest, GardenPlant } from "../rules/types";
import { dreamGarden, readNourishKind } from "./dreamGarden";
import { apiFetchMyGarden, apiUpsertGarden, type GardenPublishSnapshot } from "./gardenApi";

const PUBLISH_DELAY_MS = 1000;

export function snapshotForPublish(garden: DreamGardenState, replaces = false): GardenPublishSnapshot {
  const { plants, overflowDew, overflowDewDay, pests, pestSpawnDay, nourishKind } = garden;
  const today = gardenDay();
  return {
    plants,
    overflowDew: overflowDewDay === today ? Math.min(overflowDew, GARDEN_DEW_PER_HARVEST_DAY) : 0,
    overflowDewDay: overflowDewDay ?? null,
    pests: repairGardenPests(pests, plants),
    pestSpawnDay: pestSpawnDay ?? today,
    // How somebody slept is for the cloud only when he allows it.
    nourishKind: (getPrivacyConsentSync().cloudHealthSync && nourishKind) || null,
    ...(replaces && { pestsReplace: true }),
  };
}

/** The next upload is to bring its own pests, whatever the server has. */
let replacesPests = false;

/** A seed whose plant finds no plot is the user's all the same: it lies in his bag again, in one write with the garden. */
async function seat(joined: DreamGardenState, unseated: readonly GardenPlant[]): Promise<boolean> {
  if (!unseated.length) return dreamGarden.change(() => joined);
  void dreamGarden.change(() => joined, { waits: true });
  return returnSeeds(unseated.map(({ seedId }) => seedId));
}

const agrees = ({ agreed = [] }: DreamGardenState, plant: GardenPlant) => agreed.includes(plantKey(plant));

/** What was sown on another phone has left the bag there: it would lie in this one's still, and be sown again. */
async function hearBag(sown: readonly GardenPlant[], session: ApiUserSession): Promise<boolean> {
  const state = dreamGarden.get();
  const own = new Set(state.plants.map(plantKey));
  if (sown.every((plant) => own.has(plantKey(plant)) || agrees(state, plant))) return true;
  return (await pullBootstrap()) && isApiUserSessionCurrent(session);
}

/**
 * What the server keeps is heard before anything is sent, or an upload would undo what another phone of the user's has sown
 * and harvested since; and once a day the pests that it has found. Answers whether the phone's garden is his.
 */
async function hearServer(session: ApiUserSession): Promise<boolean> {
  await Promise.all([dreamGarden.load(), loadSeedInventory()]);
  if (!dreamGarden.isLoaded()) return false;
  const { userId } = session;
  const today = gardenDay();
  const asked = dreamGarden.get();
  const answer = await apiFetchMyGarden(session);
  if (!answer) return false;
  const theirs = asRecord(answer.garden);
  const isOfToday = theirs?.pestSpawnDay === today;
  const plants = readOwnPlants(theirs?.plants);
  if (!(await hearBag(plants ?? [], session))) return false;
  const state = dreamGarden.get();
  // A server that has no garden of his has removed nothing from it.
  const known = plants ? state : { ...state, agreed: undefined };
  const joined = takeOverPlants(known, userId, plants ?? [], isOfToday ? today : undefined);
  const isKept = await seat({ ...joined, pestsHeardDay: today }, findUnseated(known, joined));
  const isHeard = asked.owner === userId && asked.pestsHeardDay === today;
  if (isOfToday && !isHeard && !replacesPests) await applyServerPests(theirs.pests, asked, theirs.nourishKind);
  return isKept;
}

const upload = coalesced(async (): Promise<boolean> => {
  const session = await captureApiUserSession().catch(() => null);
  if (!session || !(await hearServer(session))) return false;
  const garden = dreamGarden.get();
  if (garden.owner !== session.userId) return false;
  // Whoever sees the plants must find the bag without their seeds.
  const bag = (await holdsUnsentEdit("garden_seeds")) ? await pushDomain("garden_seeds") : "sent";
  if (bag !== "sent" && bag !== "refused") return false;
  const replaces = replacesPests;
  replacesPests = false;
  if (!(await apiUpsertGarden(snapshotForPublish(garden, replaces), session))) return false;
  const agreed = garden.plants.map(plantKey);
  await dreamGarden.change((state) => (state.owner === garden.owner ? { ...state, agreed } : state));
  return true;
});

let pending: ReturnType<typeof setTimeout> | undefined;
export const cancelGardenUpload = (): void => clearTimeout(pending);

/** Answers whether the server took the garden as it is now. */
export async function forcePublishGardenSnapshot(replace = false): Promise<boolean> {
  if (!isApiEnabled()) return false;
  replacesPests ||= replace;
  return upload();
}

/** What was sown or removed here and the server hasn't heard of: nothing else would send it before the next look. */
export async function sendWaitingPlants(): Promise<void> {
  const state = await dreamGarden.load();
  const isHeard =
    state.plants.length === (state.agreed ?? []).length && state.plants.every((one) => agrees(state, one));
  if (!isHeard) await forcePublishGardenSnapshot();
}

/** Soon, and once for several changes. */
export function publishGardenSnapshot(delayMs = PUBLISH_DELAY_MS, replace = false): void {
  if (!isApiEnabled()) return;
  cancelGardenUpload();
  pending = setTimeout(() => void forcePublishGardenSnapshot(replace), delayMs);
}

const idsOf = (pests: readonly GardenPest[]) => pests.map(({ id }) => id).join();

/** The day's pests as the server knows them, without those that were driven away here since it was `asked`. */
export function applyServerPests(list: unknown, asked: DreamGardenState, kind?: unknown): Promise<boolean> {
  const today = gardenDay();
  const theirs = readPests(list, today);
  return dreamGarden.change((state) => {
    const isIn = (garden: DreamGardenState, id: string) => garden.pests.some((pest) => pest.id === id);
    const standing = theirs?.filter(({ id }) => isIn(state, id) || !isIn(asked, id));
    const pests = repairGardenPests(standing, state.plants);
    if (!theirs || (idsOf(pests) === idsOf(state.pests) && state.pestSpawnDay === today)) return state;
    return { ...state, pests, pestSpawnDay: today, nourishKind: readNourishKind(kind) ?? state.nourishKind };
  });
}

/** Takes over which pests visitors have driven away today. `asked` is the garden as it was before it was last uploaded. */
export async function syncOwnGardenFromServer(asked: DreamGardenState, session?: ApiUserSession): Promise<void> {
  const garden = asRecord((await apiFetchMyGarden(session))?.garden);
  if (garden?.pestSpawnDay === gardenDay()) await applyServerPests(garden.pests, asked, garden.nourishKind);
}
