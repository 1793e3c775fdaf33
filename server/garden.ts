/*
 * Keeps the garden that a user's phone publishes, and lets his neighbours look at it and drive
 * away its pests for energy. Owner and visitors both change the stored pests, so publish merges
 * what the phone sends with what is left here. Visits and help are kept under user and day, and so
 * start empty each garden day. A visit first passes openPeer, then changes the owner's garden, the
 * visitor's tally, the owner's list of helpers and the visitor's energy.
 */
import { gardenDay } from "@/core/days";
import { asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { readPests } from "@/features/play/garden/rules/pests";
import type { GardenPest } from "@/features/play/garden/rules/types";
import { credit } from "@/features/user/energy/energyRules";
import { serverNow } from "./clock";
import { moveEnergy, readEnergy, userOf } from "./energy";
import { type Answer, type Call, type Route, refuse, route, textOf } from "./http";
import { friendsOf, sharedPicture } from "./social/people";
import { squadMates } from "./social/squads";
import type { Store } from "./store";
import { readDomain } from "./sync";
import type { User } from "./users";

interface Garden {
  plants: Record<string, unknown>[];
  overflowDew: number;
  overflowDewDay: string | null;
  pests: GardenPest[];
  /**
   * The day that the pests belong to. On another day daysPests treats them as unknown.
   */
  pestSpawnDay: string;
  nourishKind: string | null;
}

interface Helper {
  peerId: string;
  alias: string;
  count: number;
}

const MOST_VISITS = 5;
const PAY = 3;
const MOST_PLANTS = 7;
const KINDS = ["harvest_rich", "harvest_care", "holding", "hurt"];

const today = (store: Store) => gardenDay(serverNow(store));
const gardenOf = (store: Store, user: string) => store.get<Garden>("garden", user);
/** Today's pests. Undefined until the owner has looked at his garden today: until then his visitors' phones make them up. */
const daysPests = (store: Store, garden: Garden | undefined) =>
  garden?.pestSpawnDay === today(store) ? garden.pests : undefined;
/** What a user has driven away today, as "peer pest". */
const drivenAway = (store: Store, user: string) => store.get<string[]>("gardenVisits", `${user}:${today(store)}`) ?? [];
/** Whom a user may visit: friends, this week's circle, and whom a test lets in. */
const neighboursOf = (store: Store, user: string) => [
  ...new Set([
    ...friendsOf(store, user),
    ...squadMates(store, user),
    ...(store.get<string[]>("neighbours", user) ?? []),
  ]),
];

/**
 * The nickname in the synced profile wins; an empty one gives way to that of the user record.
 */
function peerOf(store: Store, id: string) {
  const user = store.get<User>("user", id);
  const profile = asRecord(readDomain(store, "user", id, "profile")?.data);
  return {
    id,
    nickname: textOf(profile?.nickname) || user?.nickname,
    username: user?.username,
    avatarUrl: sharedPicture(profile?.avatarUri),
  };
}

/** Within a day only visitors and the owner take pests away, each where the other doesn't see it: what either misses is gone. */
function takePests(known: Garden | undefined, sent: Garden, replaces: boolean): Pick<Garden, "pests" | "pestSpawnDay"> {
  // Days are compared as text, so their form must sort by date. A later day, or an owner who asks
  // to replace, brings its own pests.
  if (!known || replaces || sent.pestSpawnDay > known.pestSpawnDay) return sent;
  // A phone that is still on an earlier day can't bring its old pests back; its plants are taken
  // all the same.
  if (sent.pestSpawnDay < known.pestSpawnDay) return known;
  // If a, b and c came up, a visitor took c and the owner took a, then b and a, b or b, c meet
  // here, and only b is left.
  return { ...sent, pests: known.pests.filter(({ id }) => sent.pests.some((pest) => pest.id === id)) };
}

function publish(call: Call): Answer {
  const { store, body } = call;
  const plants = asListOf(body.plants, asRecord)?.slice(0, MOST_PLANTS);
  const pestSpawnDay = textOf(body.pestSpawnDay);
  const pests = readPests(body.pests, pestSpawnDay);
  if (!plants || !pests || !pestSpawnDay) return refuse(400, "invalid_garden");
  // Dew is held between 0 and 3: 5 becomes 3, while -1 or a missing number becomes 0. A
  // nourishKind outside the list becomes null.
  const sent: Garden = {
    plants,
    overflowDew: Math.min(3, Math.max(0, asNumber(body.overflowDew) ?? 0)),
    overflowDewDay: asText(body.overflowDewDay) ?? null,
    pests,
    pestSpawnDay,
    nourishKind: asOneOf(textOf(body.nourishKind), KINDS) ?? null,
  };
  const { pests: left, pestSpawnDay: day } = takePests(gardenOf(store, userOf(call)), sent, body.pestsReplace === true);
  const garden = { ...sent, pests: left, pestSpawnDay: day };
  store.set("garden", userOf(call), garden);
  // The merged garden goes back, so the owner's phone learns which pests visitors took.
  return { json: { garden } };
}

function listPeers(call: Call): Answer {
  const { store } = call;
  const peers = neighboursOf(store, userOf(call)).flatMap((id) => {
    const garden = gardenOf(store, id);
    // Neighbours who haven't published a garden are left out. pestLeft is undefined, not 0, while
    // the day's pests are unknown.
    return garden ? { ...peerOf(store, id), pestLeft: daysPests(store, garden)?.length } : [];
  });
  return { json: { peers } };
}

/** The garden of somebody whom this user may visit, or why he may not. */
function openPeer(call: Call): { id: string; garden: Garden } | { refused: Answer } {
  const id = decodeURIComponent(call.params[0] ?? "");
  // Comes before the garden is looked up, so a stranger gets 403 whether or not there is one.
  if (!neighboursOf(call.store, userOf(call)).includes(id)) return { refused: refuse(403, "not_visitable") };
  const garden = gardenOf(call.store, id);
  return garden ? { id, garden } : { refused: refuse(404, "garden_missing") };
}

function showPeer(call: Call): Answer {
  const opened = openPeer(call);
  if ("refused" in opened) return opened.refused;
  const { id, garden } = opened;
  return {
    json: { peer: peerOf(call.store, id), garden: { plants: garden.plants, pests: daysPests(call.store, garden) } },
  };
}

function noteHelp(store: Store, owner: string, visitor: string): void {
  const key = `${owner}:${today(store)}`;
  const helpers = store.get<Helper[]>("gardenHelp", key) ?? [];
  const count = (helpers.find(({ peerId }) => peerId === visitor)?.count ?? 0) + 1;
  const alias = peerOf(store, visitor).nickname || "同学";
  // The visitor's old entry is taken out and put back at the end with its new count, so each
  // visitor stands in the list once.
  const others = helpers.filter(({ peerId }) => peerId !== visitor);
  store.set("gardenHelp", key, [...others, { peerId: visitor, alias, count }]);
}

/** A visitor drives away a pest. He is paid for it by the server, once for each pest and at most five times a day. */
function smashPeerPest(call: Call): Answer {
  const opened = openPeer(call);
  if ("refused" in opened) return opened.refused;
  const { store, body } = call;
  const { id, garden } = opened;
  const user = userOf(call);
  const pestId = textOf(body.pestId);
  // Read once and used for the cap, the repeat check and the new tally.
  const done = drivenAway(store, user);
  const count = { visits: done.length, visitsMax: MOST_VISITS };
  if (done.length >= MOST_VISITS) return { json: { ok: false, error: "daily_capped", ...count } };
  const pests = daysPests(store, garden);
  // Once the owner has published today, the pest must be in his list. Before that the server has
  // no list to check against, so a pest id just can't be empty, and the visitor's own tally stops
  // a second pay for it.
  const isThere = pests ? pests.some((pest) => pest.id === pestId) : pestId !== "";
  if (!isThere || done.includes(`${id} ${pestId}`)) return { json: { ok: false, error: "no_pest", pests, ...count } };
  const left = pests?.filter((pest) => pest.id !== pestId);
  // With the day's pests unknown, left is undefined and the stored garden stays as it is.
  if (left) store.set("garden", id, { ...garden, pests: left });
  // Owner and pest are noted together, since two gardens may hold pests with the same id.
  store.set("gardenVisits", `${user}:${today(store)}`, [...done, `${id} ${pestId}`]);
  noteHelp(store, id, user);
  const entry = { type: "earn", amount: PAY, description: "访园 · 赶走漏进来的压力" };
  moveEnergy(store, user, credit(readEnergy(store, user), PAY), entry);
  // visits stands after the spread count, which still holds the number from before this visit. The
  // fifth visit answers 5, and a sixth is capped, so a day pays at most 15.
  return { json: { ok: true, earned: PAY, pests: left, ...count, visits: done.length + 1 } };
}

function smashOwnPest(call: Call): Answer {
  const { store, body } = call;
  const garden = gardenOf(store, userOf(call));
  if (!garden) return refuse(404, "garden_missing");
  // The owner earns nothing and uses up no visit. An id that isn't there changes nothing and still
  // answers ok.
  const pests = garden.pests.filter(({ id }) => id !== textOf(body.pestId));
  store.set("garden", userOf(call), { ...garden, pests });
  return { json: { ok: true, pests } };
}

/**
 * The route admits guests as well, so they get this 403 with its own reason; a call without a
 * subject gets it too.
 */
const forUsers = (method: string, path: string, handle: Route["handle"]): Route =>
  route(method, `/social/garden${path}`, "any", (call) =>
    call.subject?.type === "user" ? handle(call) : refuse(403, "guest_not_allowed"),
  );

/** Routes with a fixed name stand before those with a user's id in that place. */
export const gardenRoutes = [
  forUsers("PUT", "", publish),
  forUsers("GET", "/me", (call) => ({ json: { garden: gardenOf(call.store, userOf(call)) ?? null } })),
  forUsers("GET", "/peers", listPeers),
  forUsers("GET", "/visits/today", (call) => ({
    json: { visits: { visits: drivenAway(call.store, userOf(call)).length, max: MOST_VISITS } },
  })),
  forUsers("GET", "/help/today", ({ store, ...call }) => {
    const day = today(store);
    return { json: { day, helpers: store.get("gardenHelp", `${call.subject?.sub}:${day}`) ?? [] } };
  }),
  forUsers("POST", "/me/smash", smashOwnPest),
  forUsers("POST", "/([^/]+)/smash", smashPeerPest),
  forUsers("GET", "/([^/]+)", showPeer),
  route("POST", "/_control/neighbours", "none", ({ store, body }) => {
    const users = asListOf(body.users, asText) ?? [];
    // Users a, b and c each get the other two. This replaces an earlier list, and users who aren't
    // named keep theirs.
    for (const id of users) store.set("neighbours", id, users.filter((other) => other !== id)); // biome-ignore format: short
    return { json: { users } };
  }),
];
