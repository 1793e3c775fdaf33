import { coalesced } from "@/core/async";
import { asRecord } from "@/core/read";
import { utcDate } from "@/core/time";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { type ApiUserSession, captureApiUserSession } from "@/features/user/account/captures";
import { getPrivacyConsentSync } from "@/features/user/consent/consentStore";
import { GARDEN_DEW_PER_HARVEST_DAY } from "../rules/constants";
import { takeOverPlants } from "../rules/feeding";
import { readPests, repairGardenPests } from "../rules/pests";
import { readOwnPlants } from "../rules/plots";
import type { DreamGardenState, GardenPest } from "../rules/types";
import { dreamGarden, readNourishKind } from "./dreamGarden";
import { apiFetchMyGarden, apiUpsertGarden, type GardenPublishSnapshot } from "./gardenApi";

const PUBLISH_DELAY_MS = 1000;

export function snapshotForPublish(garden: DreamGardenState, replaces = false): GardenPublishSnapshot {
  const { plants, overflowDew, overflowDewDay, pests, pestSpawnDay, nourishKind } = garden;
  const today = utcDate();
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

/**
 * What the server keeps is heard before anything is sent, or an upload would empty it: once a user's plants, and each day
 * the pests that another phone of his has found. Answers whether the phone's garden is his.
 */
async function hearServer(session: ApiUserSession): Promise<boolean> {
  await dreamGarden.load();
  if (!dreamGarden.isLoaded()) return false;
  const { userId } = session;
  const today = utcDate();
  const asked = dreamGarden.get();
  if (asked.owner === userId && asked.pestsHeardDay === today) return true;
  const answer = await apiFetchMyGarden(session);
  if (!answer) return false;
  const theirs = asRecord(answer.garden);
  const plants = readOwnPlants(theirs?.plants) ?? [];
  const isOfToday = theirs?.pestSpawnDay === today;
  const isKept = await dreamGarden.change((state) => ({
    ...(state.owner === userId ? state : takeOverPlants(state, userId, plants, isOfToday ? today : undefined)),
    pestsHeardDay: today,
  }));
  if (isOfToday && !replacesPests) await applyServerPests(theirs.pests, asked, theirs.nourishKind);
  return isKept;
}

const upload = coalesced(async (): Promise<boolean> => {
  const session = await captureApiUserSession().catch(() => null);
  if (!session || !(await hearServer(session))) return false;
  const garden = dreamGarden.get();
  if (garden.owner !== session.userId) return false;
  const replaces = replacesPests;
  replacesPests = false;
  return (await apiUpsertGarden(snapshotForPublish(garden, replaces), session)) !== null;
});

let pending: ReturnType<typeof setTimeout> | undefined;
export const cancelGardenUpload = (): void => clearTimeout(pending);

/** Answers whether the server took the garden as it is now. */
export async function forcePublishGardenSnapshot(replace = false): Promise<boolean> {
  if (!isApiEnabled()) return false;
  replacesPests ||= replace;
  return upload();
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
  const today = utcDate();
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
  if (garden?.pestSpawnDay === utcDate()) await applyServerPests(garden.pests, asked, garden.nourishKind);
}
