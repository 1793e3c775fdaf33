import { createLog } from "@/core/log";
import { asArray, asFlag, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import type { ApiUserSession } from "@/features/user/account/captures";
import { callServer, type ServerRequest } from "@/features/user/account/serverCall";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import type { GardenPest, GardenPlant, NourishKind } from "../rules/types";

const log = createLog("garden-api");

/** What others see of the garden. */
export interface GardenPublishSnapshot {
  plants: readonly GardenPlant[];
  overflowDew: number;
  overflowDewDay: string | null;
  pests: readonly GardenPest[];
  pestSpawnDay: string;
  nourishKind: NourishKind | null;
  /** These pests become the server's, whatever visitors have driven away. */
  pestsReplace?: true;
}

export interface GardenSmashAnswer {
  ok: boolean;
  error?: string;
  earned?: number;
  /** Unread; undefined when the answer had no list. */
  pests?: unknown[];
  visits?: number;
  visitsMax?: number;
}

/** The garden belongs to users; a guest's call ends here. With a session it goes out under no other. */
type Call = Pick<ServerRequest, "path" | "method" | "body"> & { session?: ApiUserSession };

async function gardenFetch({ path, ...call }: Call) {
  const answer = await callServer({ ...call, path: `/social/garden${path}`, access: "user" });
  if (!answer.ok && answer.status) log.warn(path, "failed:", answer.status, answer.error);
  return answer;
}

async function read(path: string, session?: ApiUserSession): Promise<JsonRecord | null> {
  const answer = await gardenFetch({ path, session });
  return (answer.ok && asRecord(answer.data)) || null;
}

/** The garden as the server holds it now; null when it was not taken. */
export async function apiUpsertGarden(
  body: GardenPublishSnapshot,
  session?: ApiUserSession,
): Promise<JsonRecord | null> {
  const answer = await gardenFetch({ path: "", method: "PUT", body, session });
  return (answer.ok && asRecord(asRecord(answer.data)?.garden)) || null;
}

export const apiFetchMyGarden = (session?: ApiUserSession) => read("/me", session);
export const apiFetchGardenHelp = (session?: ApiUserSession) => read("/help/today", session);
export const apiFetchGardenPeers = () => read("/peers");
export const apiFetchGardenVisits = async () => asRecord((await read("/visits/today"))?.visits) ?? null;
export const apiFetchPeerGarden = (peerId: string) => read(`/${encodeURIComponent(peerId)}`);

async function smash(whose: string, pestId: string, session?: ApiUserSession): Promise<GardenSmashAnswer | null> {
  const answer = await gardenFetch({ path: `/${whose}/smash`, method: "POST", body: { pestId }, session });
  if (!answer.ok && answer.error === "api_disabled") return null;
  const body = asRecord(answer.data) ?? {};
  const ok = answer.ok && asFlag(body.ok) === true;
  // The server has paid; nobody waits for the wallet to hear of it.
  if (ok) void fetchEnergyAccount();
  return {
    ok,
    ...(!ok && { error: answer.ok ? asText(body.error) || "error" : answer.error }),
    earned: asNumber(body.earned),
    pests: asArray(body.pests),
    visits: asNumber(body.visits),
    visitsMax: asNumber(body.visitsMax),
  };
}

export const apiSmashPeerPest = (peerId: string, pestId: string) => smash(encodeURIComponent(peerId), pestId);
export const apiSmashOwnPest = (pestId: string, session?: ApiUserSession) => smash("me", pestId, session);
