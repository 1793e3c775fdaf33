import type { GardenPest, GardenPlant, NourishKind, RosterPeer } from "../rules/types";

/** A classmate's garden that only this phone plays. */
export interface PeerGarden extends RosterPeer {
  plants: readonly GardenPlant[];
  overflowDew: number;
  overflowDewDay: string;
  pests: readonly GardenPest[];
  pestSpawnDay: string;
  nourishKind: NourishKind;
}

export interface VisitPeer extends RosterPeer {
  /** A real user, whose garden the server keeps. */
  remote: boolean;
  /** -1 when nobody can say. */
  pestLeft: number;
}

export interface PeerGardenView {
  peer: VisitPeer;
  plants: readonly GardenPlant[];
  pests: readonly GardenPest[];
  remote: boolean;
}

export type PeerSmashReason =
  "ok" | "daily_capped" | "no_pest" | "not_visitable" | "guest_not_allowed" | "peer_missing" | "error";

export interface PeerSmashResult {
  ok: boolean;
  reason: PeerSmashReason;
  /** SE; 0 unless ok. */
  earned: number;
  visits: number;
  visitsMax: number;
  /** The server has paid already. */
  remote: boolean;
}

export interface GardenVisitProgress {
  visits: number;
  max: number;
  remaining: number;
}

export type PeerGardenAccess =
  { status: "ok"; view: PeerGardenView } | { status: "not_visitable" | "peer_missing" | "unreachable" };
