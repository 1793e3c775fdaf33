/*
 * Runs weekly circles in which members gather counts and split a pool by rank. Circles are stored
 * under the week's key and a number, so one prefix lists a week, and a user's circle is found by
 * searching its members. No timer closes a week: reading the state or claiming first settles the
 * circles that are over, and that writes one share per earning member. A share waits under the
 * user's id until a claim marks it and credits the energy. Changes to a circle replace the whole
 * record instead of editing it in place.
 */
import { isCivilDate, shanghaiClock } from "@/core/time";
import { mondayOf, rankSquad, SQUAD_MAX_MEMBERS } from "@/features/play/social/squad/squadRules";
import { credit } from "@/features/user/energy/energyRules";
import { serverNow } from "../clock";
import { moveEnergy, once, readEnergy, userOf } from "../energy";
import { type Answer, type Call, refuse, route, textOf } from "../http";
import type { Store } from "../store";
import { followCounts, isFollowing, personOf, STRANGERS, strangerIds } from "./people";

interface Member {
  id: string;
  joinedAt: string;
  nights: string[];
  feedDates: string[];
  /** How much a stranger has contributed, who shares no nights of his own. */
  deeds?: number;
}

/**
 * The id is the week key, a colon and the number, so week keys must stay unique and sortable as
 * text. `isSettled` is missing until the week has been shared out.
 */
interface Squad {
  id: string;
  squadNo: number;
  weekKey: string;
  sleepType: string;
  members: Member[];
  isSettled?: true;
}

/** A user's part of a week's pool, kept until he claims it, in whatever week. */
interface Share {
  squadId: string;
  rewardSe: number;
  /**
   * A claimed share is kept, not deleted: `show` reads it to report the week as claimed.
   */
  isClaimed?: true;
}

const BLOCKED = "本周已退出眠友圈，不能再加入";
/** A shorter post says nothing, and counts for nothing. */
const SHORTEST_POST = 4;

const today = (store: Store) => shanghaiClock(serverNow(store)).date;
const thisWeek = (store: Store) => mondayOf(today(store));
/**
 * Each night and each posting date is worth one: 3 nights and 2 dates make 5. A stranger with
 * empty lists counts by his `deeds` alone.
 */
const deedsOf = ({ nights, feedDates, deeds = 0 }: Member) => nights.length + feedDates.length + deeds;
const save = (store: Store, squad: Squad) => store.set("squad", squad.id, squad);
const squadsOf = (store: Store, weekKey: string) => store.list<Squad>("squad", `${weekKey}:`).map(({ value }) => value);
const hasMember = ({ members }: Squad, user: string) => members.some(({ id }) => id === user);
/**
 * Takes the first match, which is enough because `join` lets nobody into a second circle in the
 * same week.
 */
const currentOf = (store: Store, user: string) =>
  squadsOf(store, thisWeek(store)).find((squad) => hasMember(squad, user));
/**
 * Only the last week he left is stored, so the block ends by itself when the week key changes.
 */
const hasLeft = (store: Store, user: string) => store.get("squadLeft", user) === thisWeek(store);
const openShares = (store: Store, user: string) =>
  store.list<Share>("squadShare", `${user}:`).filter(({ value }) => !value.isClaimed);

export const squadMates = (store: Store, user: string): string[] =>
  (currentOf(store, user)?.members ?? []).map(({ id }) => id).filter((id) => id !== user);

/**
 * The member travels along with his count, so settling and showing read the same ranking and still
 * know whose row it is.
 */
const rank = (squad: Squad) =>
  rankSquad(squad.members.map((member) => ({ member, contributionCount: deedsOf(member) })));

/** Shares out the weeks that are over, when anybody asks. */
function settleWeeks(store: Store): void {
  for (const { value: squad } of store.list<Squad>("squad")) {
    // Week keys compare as text. The running week is skipped because its counts can still grow.
    if (squad.isSettled || squad.weekKey >= thisWeek(store)) continue;
    for (const { member, estimatedSe } of rank(squad).leaderboard) {
      // No share is written for a reward of zero or for a stranger, so a waiting share has
      // something to pay.
      if (!estimatedSe || STRANGERS[member.id]) continue;
      const share: Share = { squadId: squad.id, rewardSe: estimatedSe };
      store.set("squadShare", `${member.id}:${squad.weekKey}`, share);
    }
    // This mark stops a later pass from writing the shares again, which would turn claimed ones
    // back into open ones.
    save(store, { ...squad, isSettled: true });
  }
}

function show(store: Store, squad: Squad, user: string) {
  const { total, isOpen, leaderboard } = rank(squad);
  const rows = leaderboard.map(({ member, ...row }) => {
    // The nickname is taken out here so that it leaves only as `alias`. Fields written after the
    // spreads win over equal names within them.
    const { nickname, ...person } = personOf(store, member.id);
    return {
      ...row,
      ...person,
      ...followCounts(store, member.id),
      id: member.id,
      alias: nickname,
      lastNightCount: member.nights.length,
      feedCount: member.feedDates.length,
      isMe: member.id === user,
      followed: isFollowing(store, user, member.id),
    };
  });
  const mine = rows.find(({ isMe }) => isMe);
  // The row in `rows` has counts and rank, while the dates exist only on the member record. For a
  // user who is not a member the fallbacks below give a null rank, zeros and empty lists.
  const me = squad.members.find(({ id }) => id === user);
  const myCount = mine?.contributionCount ?? 0;
  // Looks only at the week of the circle shown. An older unclaimed share does not set `canClaim`
  // here; it appears as `pendingClaim` in `stateOf`.
  const share = store.get<Share>("squadShare", `${user}:${squad.weekKey}`);
  return {
    id: squad.id,
    squadNo: squad.squadNo,
    weekKey: squad.weekKey,
    sleepType: squad.sleepType,
    joinedAt: me?.joinedAt,
    members: rows.filter(({ isMe }) => !isMe).map(({ id, alias, avatar }) => ({ id, alias, avatar })),
    leaderboard: rows,
    memberCount: rows.length,
    totalContributions: total,
    poolOpened: isOpen,
    myCount,
    myRank: mine?.rank ?? null,
    estimatedSe: mine?.estimatedSe ?? 0,
    userCheckInDates: me?.nights ?? [],
    feedDates: me?.feedDates ?? [],
    anonCheckIns: total - myCount,
    settled: squad.isSettled === true,
    canClaim: share !== undefined && !share.isClaimed,
    ...(share?.isClaimed && { rewardClaimedWeek: squad.weekKey }),
  };
}

/** The circle of this week; without one, that of a week whose share still waits. */
function stateOf(store: Store, user: string) {
  // Must come before the shares are read, or a week that has just ended would show nothing to
  // claim.
  settleWeeks(store);
  const [waiting] = openShares(store, user);
  const squad = currentOf(store, user) ?? (waiting && store.get<Squad>("squad", waiting.value.squadId));
  // The block shows only when there is no circle to display. Someone who left this week but still
  // has an open share sees that older circle as joined until he claims.
  const isBlocked = !squad && hasLeft(store, user);
  return {
    squad: squad ? show(store, squad, user) : null,
    joinStatus: squad ? "joined" : isBlocked ? "blocked" : "none",
    ...(isBlocked && { joinMessage: BLOCKED }),
    pendingClaim: waiting ? { rewardSe: waiting.value.rewardSe } : null,
  };
}

const newMember = (store: Store, id: string): Member => ({
  id,
  joinedAt: new Date(serverNow(store)).toISOString(),
  nights: [],
  feedDates: [],
});

/** A new circle begins with the strangers, who have done a little already. */
function openSquad(store: Store, sleepType: string): Squad {
  // Only builds the circle; `join` saves it once the user is in it, so no circle of strangers
  // alone is stored.
  const weekKey = thisWeek(store);
  // Counting gives a free number as long as circles of a week are never deleted. Two existing ones
  // lead to number 3 and an id ending in ":0003".
  const squadNo = squadsOf(store, weekKey).length + 1;
  // The strangers start with 3, 2 and 1 deeds in the order of their ids.
  const members = strangerIds(store).map((id, index) => ({ ...newMember(store, id), deeds: 3 - index }));
  return { id: `${weekKey}:${String(squadNo).padStart(4, "0")}`, squadNo, weekKey, sleepType, members };
}

function join(call: Call): Answer {
  const [{ store, body }, user] = [call, userOf(call)];
  const sleepType = textOf(body.sleepType);
  if (!sleepType) return refuse(400, "invalid_sleep_type");
  // The block is tested before any search, so leaving cannot be used to change circles within a
  // week.
  if (hasLeft(store, user)) return refuse(409, "squad_blocked", BLOCKED, { squad: null });
  const known = currentOf(store, user);
  // Joining twice is harmless: he gets the circle he is in, even if he now asks for another sleep
  // type.
  if (known) return { json: { squad: show(store, known, user) } };
  const fits = (squad: Squad) => squad.sleepType === sleepType && squad.members.length < SQUAD_MAX_MEMBERS;
  const squad = squadsOf(store, thisWeek(store)).find(fits) ?? openSquad(store, sleepType);
  const joined = { ...squad, members: [...squad.members, newMember(store, user)] };
  save(store, joined);
  return { json: { squad: show(store, joined, user) } };
}

/** Takes the user out of his circle, and what he has given with him. */
export function leaveSquad(store: Store, user: string): void {
  const squad = currentOf(store, user);
  // Without a circle nothing is written, so a stray call does not block him for the week.
  if (!squad) return;
  // His nights go with his member record, but their `squadNight` marks remain, so they cannot be
  // counted a second time.
  save(store, { ...squad, members: squad.members.filter(({ id }) => id !== user) });
  store.set("squadLeft", user, thisWeek(store));
}

function changeMember(store: Store, user: string, change: (member: Member) => Member): void {
  const squad = currentOf(store, user);
  // Does nothing for a user without a circle; the other members are passed on unchanged.
  if (squad) save(store, { ...squad, members: squad.members.map((one) => (one.id === user ? change(one) : one)) });
}

export function countPost(store: Store, user: string, text: string): void {
  const date = today(store);
  if (text.length < SHORTEST_POST) return;
  // The set keeps each date once, so five posts in one day add one to his count.
  changeMember(store, user, (me) => ({ ...me, feedDates: [...new Set([...me.feedDates, date])] }));
}

/** Each night counts once, in whichever week it was shared first. */
function checkIn(call: Call): Answer {
  const [{ store, body }, user] = [call, userOf(call)];
  const night = textOf(body.nightDate);
  // Civil dates compare correctly as text. Tonight's date passes, tomorrow's is refused, and there
  // is no limit backwards.
  if (!isCivilDate(night) || night > today(store)) return refuse(400, "invalid_night");
  // This comes before the night is marked. Otherwise a night sent without a circle would be used
  // up and never count.
  if (!currentOf(store, user)) return { json: { squad: null } };
  // The mark is kept per user and night, apart from the circle, so it still holds when the week
  // and the circle have changed.
  if (!store.get("squadNight", `${user}:${night}`)) {
    store.set("squadNight", `${user}:${night}`, true);
    changeMember(store, user, (me) => ({ ...me, nights: [...me.nights, night] }));
  }
  return { json: { squad: stateOf(store, user).squad } };
}

function claim(call: Call): Answer {
  const [{ store }, user] = [call, userOf(call)];
  settleWeeks(store);
  // One call pays one share. The second open one is only reported, so that the caller can claim
  // again.
  const [waiting, next] = openShares(store, user);
  if (!waiting) return refuse(409, "nothing_to_claim", "没有可领取的分成", { ok: false, pendingClaim: null });
  const { squadId, rewardSe } = waiting.value;
  // Marked before the energy moves, so a later call no longer finds this share open.
  store.set("squadShare", waiting.key, { ...waiting.value, isClaimed: true });
  const entry = { type: "earn", amount: rewardSe, description: "眠友圈分成" };
  moveEnergy(store, user, credit(readEnergy(store, user), rewardSe), entry);
  const squad = currentOf(store, user) ?? store.get<Squad>("squad", squadId);
  return {
    json: {
      ok: true,
      message: `已领取上周分成 ${rewardSe} SE`,
      rewardSe,
      squad: squad && show(store, squad, user),
      pendingClaim: next ? { rewardSe: next.value.rewardSe } : null,
    },
  };
}

export function forgetMember(store: Store, user: string): void {
  for (const { value: squad } of store.list<Squad>("squad")) {
    // Goes through circles of all weeks, settled or not, where `leaveSquad` touches only the
    // current one.
    if (hasMember(squad, user)) save(store, { ...squad, members: squad.members.filter(({ id }) => id !== user) });
  }
  for (const kind of ["squadShare", "squadNight"]) store.removeAll(kind, `${user}:`);
  // This key is the bare user id, without a colon, so the prefix removal above does not reach it.
  store.remove("squadLeft", user);
}

/** What each stranger of this week's circles has done. */
export function setStrangersDeeds(store: Store, deeds: number): void {
  // Sets the number instead of adding to it, only in this week's circles; members who are not
  // strangers keep their counts.
  for (const squad of squadsOf(store, thisWeek(store))) {
    save(store, { ...squad, members: squad.members.map((one) => (STRANGERS[one.id] ? { ...one, deeds } : one)) });
  }
}

export const squadRoutes = [
  route("GET", "/social/squad/current", "any", (call) => ({ json: stateOf(call.store, userOf(call)) })),
  route("POST", "/social/squad/join", "user", join),
  route("POST", "/social/squad/leave", "any", (call) => {
    leaveSquad(call.store, userOf(call));
    return { json: { ok: true } };
  }),
  route("POST", "/social/squad/check-in", "any", checkIn),
  route("POST", "/social/squad/claim", "any", once(claim)),
];
