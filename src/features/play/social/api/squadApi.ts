/*
 * Calls the server's squad routes and reads squads and pending claims with the squad feature's own
 * readers. State, leaving and check-in use `socialCall`, where a no is a failure. Joining and
 * claiming use `socialCallAllowError`, so that the server's words about a refusal reach the caller
 * as data.
 */
import { asNumeric, asOneOf, asText } from "@/core/read";
import { readPendingClaim } from "../squad/readClaim";
import { readSquad } from "../squad/readSquad";
import { JOIN_STATUSES, type SleepSquad, type SquadJoinStatus, type SquadPendingClaim } from "../squad/types";
import { isDone, type SocialResult, socialCall, socialCallAllowError } from "./socialCall";

export interface SquadAnswer {
  squad: SleepSquad | null;
  joinStatus: SquadJoinStatus;
  joinMessage?: string;
  pendingClaim: SquadPendingClaim | null;
}

/**
 * An ok `SocialResult` around this doesn't mean that the user joined: a refusal arrives the same
 * way, with the server's `error` or `message` inside.
 */
export interface SquadJoinResult {
  squad: SleepSquad | null;
  error?: string;
  message?: string;
}

export interface SquadClaimResult {
  ok: boolean;
  message: string;
  rewardSe?: number;
  /** Undefined where the answer has none. */
  squad?: SleepSquad | null;
  /**
   * Left out where the answer doesn't mention it, so a caller can tell that from null, which says
   * there is no claim.
   */
  pendingClaim?: SquadPendingClaim | null;
}

export const fetchSleepSquadState = (): Promise<SocialResult<SquadAnswer>> =>
  socialCall({ path: "/squad/current", access: "any" }, (body) => {
    const squad = readSquad(body.squad) ?? null;
    const joinMessage = asText(body.joinMessage);
    // An unknown or missing status is derived from the squad: "joined" if one was read, otherwise
    // "none".
    return {
      squad,
      joinStatus: asOneOf(body.joinStatus, JOIN_STATUSES) ?? (squad ? "joined" : "none"),
      ...(joinMessage && { joinMessage }),
      pendingClaim: readPendingClaim(body.pendingClaim),
    };
  });

/**
 * No network, a ban or a changed session still come back as failures.
 */
export const apiJoinSleepSquad = (request: {
  sleepType: string;
  mainConcern?: string;
}): Promise<SocialResult<SquadJoinResult>> =>
  socialCallAllowError({ path: "/squad/join", body: request, access: "user" }, ({ squad, error, message }) => ({
    squad: readSquad(squad) ?? null,
    error: asText(error),
    message: asText(message),
  }));

export const apiLeaveSleepSquad = (): Promise<SocialResult<true>> =>
  socialCall({ path: "/squad/leave", method: "POST", access: "any" }, isDone);

/** Null when the user is in no squad. */
export const apiRecordSleepSquadCheckIn = (nightDate: string): Promise<SocialResult<SleepSquad | null>> =>
  socialCall({ path: "/squad/check-in", body: { nightDate }, access: "any" }, ({ squad }) =>
    squad === null ? null : readSquad(squad),
  );

export const apiClaimSleepSquadReward = (): Promise<SocialResult<SquadClaimResult>> =>
  socialCallAllowError({ path: "/squad/claim", method: "POST", access: "any" }, (body) => {
    // Taken from the body, not from the HTTP status. The outer result may be ok while this is
    // false, and it also picks the fallback text when the message is missing or empty.
    const ok = body.ok === true;
    return {
      ok,
      message: asText(body.message) || (ok ? "领取成功" : "领取失败"),
      rewardSe: asNumeric(body.rewardSe),
      ...("squad" in body && { squad: readSquad(body.squad) ?? null }),
      ...("pendingClaim" in body && { pendingClaim: readPendingClaim(body.pendingClaim) }),
    };
  });
