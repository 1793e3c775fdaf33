/*
 * Finds out whose garden can be visited, gets that garden and drives pests out of it, within a
 * daily number of visits. The server is asked first, and the classmates on the phone stand in when
 * it gives nothing. smashPeerPest then follows the garden's remote flag: a remote pest goes only
 * with the server's consent, a local one is removed from peerGardens right here. Both ways record
 * the visit in dreamGarden through countVisits, so the two kinds of garden share one daily count.
 */
import { gardenDay } from "@/core/days";
import { asNumber } from "@/core/read";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { getApiSubjectType } from "@/features/user/account/session";
import { GARDEN_DEW_VISIT_DAILY_MAX, GARDEN_PEST_SMASH_SE } from "../rules/constants";
import { removePestById } from "../rules/pests";
import { dreamGarden, visitsOn } from "../store/dreamGarden";
import { apiFetchGardenVisits, apiSmashPeerPest } from "../store/gardenApi";
import { ensureLocalPeerGardens, peerGardens } from "./localGardens";
import { fetchRemoteGarden, fetchRemotePeers, keepPests, readRemotePests } from "./remoteGardens";
import type {
  GardenVisitProgress,
  PeerGarden,
  PeerGardenAccess,
  PeerGardenView,
  PeerSmashReason,
  PeerSmashResult,
  VisitPeer,
} from "./types";

export const GARDEN_VISIT_DAILY_MAX = GARDEN_DEW_VISIT_DAILY_MAX;
export const GARDEN_VISIT_SE = GARDEN_PEST_SMASH_SE;

/** So long one answer serves all who only ask whether somebody can be visited. */
const SHARED_MS = 10_000;
/**
 * Holds the promise, not its result, so that those who ask while the request is still running wait
 * for the same one.
 */
let shared: { at: number; scope: number; peers: Promise<VisitPeer[]> } | undefined;

const localPeer = ({ id, alias, avatar, avatarUri, pests }: PeerGarden): VisitPeer => ({
  ...{ id, alias, avatar, ...(avatarUri && { avatarUri }) },
  remote: false,
  pestLeft: pests.length,
});

/** Friends and this week's squad; without an answer of the server, the classmates on the phone. */
export function listVisitPeers(): Promise<VisitPeer[]> {
  // The callback runs only after this function has returned, so its reset of `shared` comes after
  // the assignment below and is not overwritten by it.
  const peers = fetchRemotePeers().then(async (remote) => {
    if (remote) return remote;
    // The next caller asks the server again: the network may be back.
    shared = undefined;
    return (await ensureLocalPeerGardens()).map((garden) => localPeer(garden));
  });
  // Each call asks anew and replaces the shared answer; only isPeerVisitable reads it.
  shared = { at: Date.now(), scope: captureMemoryScope(), peers };
  return peers;
}

export async function isPeerVisitable(peerId: string): Promise<boolean> {
  if (!peerId) return false;
  // An answer fetched under another memory scope is not reused. Math.abs matters when the clock is
  // set back: an hour back gives -3,600,000, which would otherwise pass as younger than 10,000.
  const isFresh = shared && isMemoryScopeCurrent(shared.scope) && Math.abs(Date.now() - shared.at) < SHARED_MS;
  const peers = await (isFresh && shared ? shared.peers : listVisitPeers());
  return peers.some(({ id }) => id === peerId);
}

export async function getPeerGarden(peerId: string): Promise<PeerGardenView | null> {
  const remote = await fetchRemoteGarden(peerId);
  if (remote) return remote;
  const garden = (await ensureLocalPeerGardens()).find(({ id }) => id === peerId);
  return garden ? { peer: localPeer(garden), plants: garden.plants, pests: garden.pests, remote: false } : null;
}

export async function resolvePeerGardenAccess(peerId: string): Promise<PeerGardenAccess> {
  const isVisitable = await isPeerVisitable(peerId);
  const view = isVisitable ? await getPeerGarden(peerId) : null;
  if (view) return { status: "ok", view };
  // Of a user's neighbours only the server knows, and it may be out of reach.
  const isUser = isApiEnabled() && (await getApiSubjectType()) === "user";
  // The list is asked for again, since the fallback to local classmates hides whether the server
  // answered.
  if (isUser && !(await fetchRemotePeers())) return { status: "unreachable" };
  return { status: isVisitable ? "peer_missing" : "not_visitable" };
}

/** Counts today's visits up to this number at least. */
async function countVisits(atLeast: (local: number) => number): Promise<number> {
  // The count only rises within a day: with 2 on the phone, atLeast giving 4 makes it 4, and
  // atLeast giving 1 leaves it at 2.
  const today = gardenDay();
  const written = dreamGarden.change((state) => {
    const dewVisits = Math.max(visitsOn(state, today), atLeast(visitsOn(state, today)));
    // The day is compared too, so a new day is written down even when its count is 0.
    const isSame = state.dewVisitsDay === today && state.dewVisits === dewVisits;
    return isSame ? state : { ...state, dewVisits, dewVisitsDay: today };
  });
  // Taken before the wait, so changes that come in while the write is running do not get into the
  // result.
  const visits = visitsOn(dreamGarden.get(), today);
  await written;
  return visits;
}

const progressOf = (visits: number, max: number): GardenVisitProgress => ({
  visits,
  max,
  remaining: Math.max(0, max - visits),
});

export async function getGardenVisitProgress(): Promise<GardenVisitProgress> {
  await dreamGarden.load();
  await countVisits(() => 0);
  const answer = await apiFetchGardenVisits();
  const local = visitsOn(dreamGarden.get(), gardenDay());
  // The larger count wins: 2 here and 3 on the server make 3. Without an answer, the phone's count
  // and the built-in maximum stand.
  return progressOf(Math.max(local, asNumber(answer?.visits) ?? 0), asNumber(answer?.max) ?? GARDEN_VISIT_DAILY_MAX);
}

/**
 * Translates the server's error codes; one that is not listed ends up as "error" where the table
 * is used.
 */
const REASONS: Readonly<Record<string, PeerSmashReason>> = {
  daily_capped: "daily_capped",
  no_pest: "no_pest",
  not_visitable: "not_visitable",
  guest_not_allowed: "guest_not_allowed",
  garden_missing: "peer_missing",
};

async function smashPeerPestRemote({ peer, plants, pests }: PeerGardenView, pestId: string): Promise<PeerSmashResult> {
  const progress = await getGardenVisitProgress();
  // Passing undefined brings in the defaults, so a refusal without numbers from the server shows
  // the progress fetched before.
  const refuse = (reason: PeerSmashReason, visits = progress.visits, visitsMax = progress.max) => {
    return { ok: false, reason, earned: 0, visits, visitsMax, remote: true };
  };
  if (!progress.remaining) return refuse("daily_capped");
  if (!pests.some(({ id }) => id === pestId)) return refuse("no_pest");
  // Captured before the request and compared after it, so that an answer arriving under another
  // scope is not written into the stores.
  const scope = captureMemoryScope();
  const answer = await apiSmashPeerPest(peer.id, pestId);
  if (!answer?.ok) return refuse(REASONS[answer?.error ?? ""] ?? "error", answer?.visits, answer?.visitsMax);
  if (!isMemoryScopeCurrent(scope)) return refuse("error");
  // The server's remaining pests take precedence; if they cannot be read, the shown list without
  // this pest is kept.
  void keepPests(peer.id, plants, readRemotePests(answer.pests, plants) ?? removePestById(pests, pestId));
  return {
    ok: true,
    reason: "ok",
    earned: answer.earned ?? GARDEN_VISIT_SE,
    visits: await countVisits((local) => answer.visits ?? local + 1),
    visitsMax: answer.visitsMax ?? GARDEN_VISIT_DAILY_MAX,
    remote: true,
  };
}

/**
 * Drives a pest out of a classmate's garden. The caller pays for it: this phone plays the classmate. Nothing is waited
 * for once the garden is there.
 */
async function smashPeerPestLocal(peerId: string, pestId: string): Promise<PeerSmashResult> {
  const [gardens] = await Promise.all([ensureLocalPeerGardens(), dreamGarden.load()]);
  const visits = visitsOn(dreamGarden.get(), gardenDay());
  const result = { visits, visitsMax: GARDEN_VISIT_DAILY_MAX, remote: false };
  const refuse = (reason: PeerSmashReason) => ({ ok: false, reason, earned: 0, ...result });
  if (visits >= GARDEN_VISIT_DAILY_MAX) return refuse("daily_capped");
  const garden = gardens.find(({ id }) => id === peerId);
  if (!garden) return refuse("peer_missing");
  // The pest is looked up in the store as it stands now. No wait lies between this check and the
  // change below, so a second tap on the same pest finds it gone and is not paid.
  if (!peerGardens.get().some(({ id, pests }) => id === peerId && pests.some((pest) => pest.id === pestId))) {
    return refuse("no_pest");
  }
  const gone = peerGardens.change((stored) =>
    stored.map((other) => (other.id === peerId ? { ...other, pests: removePestById(other.pests, pestId) } : other)),
  );
  const [counted] = await Promise.all([countVisits((local) => local + 1), gone]);
  // `visits` comes after the spread to replace the count from before the smash: 2 becomes 3.
  return { ok: true, reason: "ok", earned: GARDEN_VISIT_SE, ...result, visits: counted };
}

/** `shown`: the garden as the user sees it, so that it needn't be asked for again. */
export async function smashPeerPest(peerId: string, pestId: string, shown?: PeerGardenView): Promise<PeerSmashResult> {
  // A shown garden of another peer is ignored and the right one is fetched.
  const view = shown?.peer.id === peerId ? shown : await getPeerGarden(peerId);
  if (view) return view.remote ? smashPeerPestRemote(view, pestId) : smashPeerPestLocal(peerId, pestId);
  const { visits, max } = await getGardenVisitProgress();
  return { ok: false, reason: "peer_missing", earned: 0, visits, visitsMax: max, remote: isApiEnabled() };
}

export const resetGardenVisitMemory = (): void => {
  shared = undefined;
};
