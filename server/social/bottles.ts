/*
 * Lets users throw short texts into a common sea, fish those of others and answer them without
 * learning who wrote them. Bottles and replies are separate records in the store, and a reply
 * belongs to its bottle only through its key. Invented strangers fill the sea when somebody fishes
 * and none of their bottles is there, and they answer old bottles when the sender lists what he
 * has sent. Those steps run inside the GET handlers, so reading can write too.
 */
import { asListOf, asText } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import { serverNow } from "../clock";
import { once, userOf } from "../energy";
import { type Answer, type Call, refuse, route, textOf } from "../http";
import type { Store } from "../store";
import { areStrangersThere } from "./people";
import { keyAt } from "./posts";

/**
 * Kept whole in the store; senderId and pickedBy are taken off by show before a bottle goes out.
 */
interface Bottle {
  id: string;
  senderId: string;
  content: string;
  moodTags: string[];
  createdAt: string;
  /** Everybody who has fished the bottle. */
  pickedBy: string[];
}

interface Reply {
  id: string;
  userId: string;
  content: string;
  createdAt: string;
}

/**
 * The position decides the sender: the first text is thrown by stranger-1, the second by
 * stranger-2.
 */
const ADRIFT: [content: string, mood: string][] = [
  ["一列没有终点的火车\n窗外的海一直亮着\n我忘了要在哪里下车", "平静"],
  ["楼梯往下长\n每一层都有人在等我\n却没有人叫我的名字", "困惑"],
  ["雨落在旧操场上\n我跑得很轻\n像终于原谅了谁", "愉快"],
];
/**
 * The position decides the stranger here as well, so a longer list would need more entries in
 * STRANGERS.
 */
const ECHOES = ["我也梦见过那扇门，它后来自己开了。", "读完你的瓶子，今晚好像没那么长了。", "愿你今晚睡得沉一点。"];
/** So long a bottle drifts until a stranger answers it. */
const DRIFT_MS = 2 * MINUTE_MS;

/**
 * Takes the content as it is; throwBottle trims it and refuses empty text beforehand. The id and
 * createdAt come from the same moment.
 */
export function saveBottle(store: Store, senderId: string, content: string, moodTags: string[]): Bottle {
  const now = serverNow(store);
  const bottle = { id: keyAt(now), senderId, content, moodTags, createdAt: new Date(now).toISOString(), pickedBy: [] };
  store.set("bottle", bottle.id, bottle);
  return bottle;
}

export function saveReply(store: Store, bottleId: string, userId: string, content: string): void {
  const now = serverNow(store);
  const reply: Reply = { id: keyAt(now), userId, content, createdAt: new Date(now).toISOString() };
  store.set("bottleReply", `${bottleId}:${reply.id}`, reply);
}

export const allBottles = (store: Store): Bottle[] => store.list<Bottle>("bottle").map(({ value }) => value);
/**
 * The colon ends the bottle's id within the key, so a bottle "a1" doesn't collect the replies of
 * "a12".
 */
const repliesTo = (store: Store, id: string) => store.list<Reply>("bottleReply", `${id}:`).map(({ value }) => value);
const sentBy = (store: Store, user: string) => allBottles(store).filter(({ senderId }) => senderId === user);

/** As strangers see it: nobody learns who threw it. */
const show = (store: Store, { pickedBy, senderId, ...bottle }: Bottle) => ({
  ...bottle,
  bottleType: "random",
  status: pickedBy.length ? "picked" : "floating",
  replyCount: repliesTo(store, bottle.id).length,
});

function throwBottle(call: Call): Answer {
  const { store, body } = call;
  const content = textOf(body.content).trim();
  if (!content) return refuse(400, "empty_bottle");
  const bottle = saveBottle(store, userOf(call), content, asListOf(body.moodTags, asText) ?? []);
  return { json: { ok: true, bottle: show(store, bottle) } };
}

/** Fishes somebody else's bottle, one that the user hasn't seen yet if there is any. */
function pick(call: Call): Answer {
  const [{ store }, user] = [call, userOf(call)];
  if (areStrangersThere(store) && !allBottles(store).some(({ senderId }) => senderId.startsWith("stranger-"))) {
    ADRIFT.forEach(([content, mood], index) => void saveBottle(store, `stranger-${index + 1}`, content, [mood]));
  }
  const others = allBottles(store).filter(({ senderId }) => senderId !== user);
  // Once the user has fished everything, the choice falls back to all bottles of others, so he may
  // meet one again.
  const unseen = others.filter(({ pickedBy }) => !pickedBy.includes(user));
  const sea = unseen.length ? unseen : others;
  // With an empty sea the index is 0 and the bottle undefined, which the next line answers with
  // 404.
  const bottle = sea[Math.floor(Math.random() * sea.length)];
  if (!bottle) return refuse(404, "empty_sea");
  // The Set keeps a user who fishes the same bottle twice from being listed twice.
  const picked = { ...bottle, pickedBy: [...new Set([...bottle.pickedBy, user])] };
  store.set("bottle", bottle.id, picked);
  return { json: { ok: true, bottle: show(store, picked) } };
}

function reply(call: Call): Answer {
  const { store, params, body } = call;
  const bottle = store.get<Bottle>("bottle", decodeURIComponent(params[0] ?? ""));
  const content = textOf(body.content).trim();
  if (!bottle) return refuse(404, "bottle_not_found");
  // Nobody can answer his own bottle.
  if (!content || bottle.senderId === userOf(call)) return refuse(400, "invalid_reply");
  saveReply(store, bottle.id, userOf(call), content);
  return { json: { ok: true } };
}

/** What is thrown comes back after a while, so that one person alone can see an echo. */
function letStrangersAnswer(store: Store, bottles: readonly Bottle[]): void {
  if (!areStrangersThere(store)) return;
  for (const { id, createdAt } of bottles) {
    // A bottle younger than DRIFT_MS or with any reply is passed over, so it gets no second echo
    // here, and none once a real person has answered.
    if (serverNow(store) - Date.parse(createdAt) < DRIFT_MS || repliesTo(store, id).length) continue;
    // The place in the sender's list picks both echo and stranger: the fifth bottle has index 4,
    // and 4 % 3 is 1, so stranger-2 sends the second echo.
    const turn = bottles.findIndex((bottle) => bottle.id === id) % ECHOES.length;
    saveReply(store, id, `stranger-${turn + 1}`, ECHOES[turn] ?? "");
  }
}

function listSent(call: Call): Answer {
  const bottles = sentBy(call.store, userOf(call));
  // This runs before show counts the replies, so a fresh echo is already in replyCount.
  letStrangersAnswer(call.store, bottles);
  return { json: { bottles: bottles.map((bottle) => show(call.store, bottle)) } };
}

/** Only who threw a bottle hears what came back. */
function listReplies(call: Call): Answer {
  const id = decodeURIComponent(call.params[0] ?? "");
  // Somebody else's bottle gets the same answer as one that doesn't exist.
  if (!sentBy(call.store, userOf(call)).some((bottle) => bottle.id === id)) return refuse(404, "bottle_not_found");
  return { json: { replies: repliesTo(call.store, id).map(({ userId, ...answer }) => answer) } };
}

export const bottleRoutes = [
  route("POST", "/social/bottles", "user", once(throwBottle)),
  route("GET", "/social/bottles/random", "user", pick),
  route("GET", "/social/bottles/sent", "any", listSent),
  route("GET", "/social/bottles/([^/]+)/replies", "any", listReplies),
  route("POST", "/social/bottles/([^/]+)/reply", "user", once(reply)),
];
