import { coalesced, singleFlight } from "@/core/async";
import { localClock } from "@/core/time";
import { rescheduleDiscoverNotifications } from "@/features/mind/notices/discoverNotices";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import { isUnheard, type SocialResult } from "../api/socialCall";
import {
  apiClaimSleepSquadReward,
  apiJoinSleepSquad,
  apiLeaveSleepSquad,
  apiRecordSleepSquadCheckIn,
  fetchSleepSquadState,
} from "../api/squadApi";
import { createLocalSquad, rebuildLocalStats } from "./localSquad";
import { getWeekKey } from "./squadRules";
import { NO_SQUAD, openWeek, sleepSquad } from "./squadState";
import type { SleepSquad, SleepSquadState } from "./types";

export { sleepSquad };

export type SquadJoin = { ok: true; squad: SleepSquad } | { ok: false; message: string };

export interface SquadClaim {
  ok: boolean;
  message: string;
  rewardSe?: number;
}

const BLOCKED = "本周已退出眠友圈，不能再加入";
const NOT_JOINED = "加入眠友圈失败，请稍后重试";

/** Counts what the user did: an older answer no longer says how things stand. */
let deeds = 0;

function keep(update: (state: SleepSquadState) => SleepSquadState): Promise<boolean> {
  deeds += 1;
  return sleepSquad.change(update);
}

const inSquad = (state: SleepSquadState, squad: SleepSquad): SleepSquadState => {
  const { joinMessage, ...rest } = state;
  return { ...rest, squad, joinStatus: "joined", joinWeekKey: squad.weekKey };
};

const replanNotices = () => void rescheduleDiscoverNotifications().catch(() => undefined);

const withDate = (dates: readonly string[], date: string) => (dates.includes(date) ? dates : [...dates, date]);

/** Counts a date for the circle; the same state when it counts already. */
function contribute(state: SleepSquadState, kind: "userCheckInDates" | "feedDates", date: string): SleepSquadState {
  const { squad } = state;
  if (!squad || squad[kind].includes(date)) return state;
  return inSquad(state, rebuildLocalStats({ ...squad, [kind]: withDate(squad[kind], date) }));
}

async function contributeHere(kind: "userCheckInDates" | "feedDates", date: string): Promise<SleepSquad | null> {
  await loadSleepSquadState();
  await keep((state) => contribute(state, kind, date));
  return sleepSquad.get().squad;
}

/** A session that is over or a busy server says nothing of the night itself. */
const isHeard = (answer: SocialResult<unknown>) =>
  answer.ok || !(isUnheard(answer) || [0, 401, 408, 429].includes(answer.status));

/** Nights of which the server hasn't heard are told again, and counts on the phone meanwhile. */
const sendOwedNights = coalesced(async (): Promise<void> => {
  for (const night of sleepSquad.get().owedNights ?? []) {
    const answer = await apiRecordSleepSquadCheckIn(night);
    if (!answer.ok && answer.error === "session_changed") return;
    if (!isHeard(answer)) {
      await keep((state) => contribute(state, "userCheckInDates", night));
      return;
    }
    await keep(({ owedNights = [], ...state }) => {
      const left = owedNights.filter((owed) => owed !== night);
      const heard = { ...state, ...(left.length && { owedNights: left }) };
      return answer.ok && answer.data ? inSquad(heard, answer.data) : heard;
    });
  }
});

/** Asks the server; false when it wasn't reached, and the phone is left to what it knows. Never rejects. */
export async function refreshSleepSquad(): Promise<boolean> {
  await sleepSquad.load();
  let isReached = true;
  if (isApiEnabled()) {
    await sendOwedNights();
    const asked = deeds;
    const answer = await fetchSleepSquadState();
    if (answer.ok && asked === deeds) {
      const joinWeekKey = answer.data.squad?.weekKey ?? getWeekKey();
      await sleepSquad.change(({ owedNights }) => ({ ...answer.data, joinWeekKey, ...(owedNights && { owedNights }) }));
    }
    if (answer.ok) return true;
    isReached = !isUnheard(answer);
  }
  await sleepSquad.change((state) => openWeek(state, getWeekKey()));
  return isReached;
}

export async function loadSleepSquadState(): Promise<SleepSquadState> {
  await refreshSleepSquad();
  return sleepSquad.get();
}

/** What the phone knows, without a call. */
export async function getStoredSquad(): Promise<SleepSquad | null> {
  return openWeek(await sleepSquad.load(), getWeekKey()).squad;
}

export const loadSleepSquad = async (): Promise<SleepSquad | null> => (await loadSleepSquadState()).squad;

async function findSquad(sleepType: string, mainConcern?: string): Promise<SleepSquad | string> {
  if (isApiEnabled()) {
    const answer = await apiJoinSleepSquad({ sleepType, mainConcern });
    return (answer.ok && (answer.data.squad ?? answer.data.message)) || NOT_JOINED;
  }
  const { joinStatus } = await loadSleepSquadState();
  return joinStatus === "blocked" ? BLOCKED : createLocalSquad(sleepType, mainConcern, getWeekKey());
}

export async function joinSleepSquad(sleepType: string, mainConcern?: string): Promise<SquadJoin> {
  const squad = await findSquad(sleepType, mainConcern);
  if (typeof squad === "string") return { ok: false, message: squad };
  await keep((state) => inSquad(state, squad));
  replanNotices();
  return { ok: true, squad };
}

/** False when the server didn't let go. */
export async function leaveSleepSquad(): Promise<boolean> {
  await sleepSquad.load();
  if (isApiEnabled()) {
    const answer = await apiLeaveSleepSquad();
    // The user may have left the circle all the same.
    if (!answer.ok) return isUnheard(answer) && (await refreshSleepSquad()) && !sleepSquad.get().squad;
  }
  await keep(({ squad, joinStatus, pendingClaim }) => {
    const left = { ...NO_SQUAD, pendingClaim, joinWeekKey: getWeekKey() };
    return squad || joinStatus === "joined" ? { ...left, joinStatus: "blocked", joinMessage: BLOCKED } : left;
  });
  replanNotices();
  return true;
}

/** A night was shared; also as MM-DD of this year. */
export async function recordSquadUserCheckIn(nightDate: string): Promise<SleepSquad | null> {
  const night = nightDate.length <= 5 ? `${localClock().date.slice(0, 4)}-${nightDate}` : nightDate;
  if (!isApiEnabled()) return contributeHere("userCheckInDates", night);
  await keep((state) => ({ ...state, owedNights: withDate(state.owedNights ?? [], night) }));
  await sendOwedNights();
  return sleepSquad.get().squad;
}

/** A plain post was published; the server counts those by itself. */
export const recordSquadFeedContribution = async (): Promise<SleepSquad | null> =>
  isApiEnabled() ? sleepSquad.get().squad : contributeHere("feedDates", localClock().date);

/** Two presses are one claim. */
export const claimSquadWeeklyReward = singleFlight(async (): Promise<SquadClaim> => {
  if (!isApiEnabled()) return { ok: false, message: "周中只显示预计分成，周日 24:00 后结算入账" };
  const owed = sleepSquad.get().pendingClaim;
  const answer = await apiClaimSleepSquadReward();
  if (!answer.ok) {
    // The server may have paid all the same: then nothing waits there any more.
    const isPaid = owed && isUnheard(answer) && (await refreshSleepSquad()) && !sleepSquad.get().pendingClaim;
    if (!isPaid) return { ok: false, message: "领取失败，请稍后重试" };
    void fetchEnergyAccount();
    return { ok: true, message: "领取成功", rewardSe: owed.rewardSe };
  }
  const { ok, message, rewardSe, squad, pendingClaim } = answer.data;
  if (squad !== undefined || pendingClaim !== undefined) {
    await keep((state) => {
      const { joinMessage, ...rest } = squad ? inSquad(state, squad) : state;
      return { ...rest, pendingClaim: pendingClaim ?? null };
    });
  }
  // The server has paid; nobody waits for the wallet to hear of it.
  if (ok) void fetchEnergyAccount();
  return { ok, message, ...(rewardSe !== undefined && { rewardSe }) };
});
