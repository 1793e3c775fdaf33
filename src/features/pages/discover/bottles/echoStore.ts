/*
 * Holds what is stored about the user's bottles: those thrown, the echoes to them, and a nudge
 * that something waits. A server reply becomes an echo through toEcho and enters the state through
 * addEchoes, which tells new from known by the seen ids. Views then read the state through
 * newestFirst and countUnread. Changes are given as functions of the current state, so each builds
 * on the one before.
 */
import { cutText } from "@/core/cutText";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import type { BottleReply, SentBottle } from "@/features/play/social/api/types";
import { kv } from "@/platform/kv";
import type { BottleEcho, BottleEchoState, ThrownBottleRef } from "./types";

/**
 * The lists are cut to these lengths; the seen ids are not.
 */
const KEEP_THROWN = 12;
const KEEP_ECHOES = 30;
const SNIPPET = 48;

function readThrown(stored: unknown): ThrownBottleRef | undefined {
  const record = asRecord(stored);
  const id = asText(record?.id);
  // An id is the one thing an entry can't do without; other texts that are missing become blank.
  if (!record || !id) return undefined;
  const [snippet = "", thrownAt = "", mood = ""] = [record.snippet, record.thrownAt, record.mood].map(asText);
  return { id, snippet, thrownAt, mood };
}

/** Earlier versions made some echoes up. */
function readEcho(stored: unknown): BottleEcho | undefined {
  const record = asRecord(stored);
  const id = asText(record?.id);
  if (!record || !id || record.source !== "remote") return undefined;
  const { bottleId, bottleSnippet, replyText, createdAt } = record;
  const [bottle = "", snippet = "", text = "", at = ""] = [bottleId, bottleSnippet, replyText, createdAt].map(asText);
  return {
    ...{ id, bottleId: bottle, bottleSnippet: snippet, replyText: text, createdAt: at },
    ...{ read: record.read === true, source: "remote" },
  };
}

/**
 * State stored without a seen list takes the ids of its echoes instead, so that the next refresh
 * doesn't announce them again.
 */
function readState(stored: unknown): BottleEchoState | undefined {
  const record = asRecord(stored);
  const echoes = asListOf(record?.echoes, readEcho) ?? [];
  return (
    record && {
      thrown: asListOf(record.thrown, readThrown) ?? [],
      echoes,
      seen: asListOf(record.seen, asText) ?? echoes.map(({ id }) => id),
    }
  );
}

export const bottleEchoes = createStoredState<BottleEchoState>({
  key: "@velmo_bottle_echoes",
  storage: kv,
  follows: "account",
  empty: () => ({ thrown: [], echoes: [], seen: [] }),
  decode: readState,
});

/** Something waits at the strip: a bottle was thrown, or an answer came. Stored as the bare "1". */
export const bottleNudge = createStoredState<boolean>({
  key: "@velmo_discover_bottle_nudge",
  storage: kv,
  follows: "account",
  empty: () => false,
  // Number turns true into 1 and false into 0, so anything but the number 1 reads as no nudge.
  decode: (stored) => stored === 1,
  encode: Number,
});
export const setBottleNudgePending = () => bottleNudge.change(() => true);
export const clearBottleNudge = () => bottleNudge.change(() => false);

/**
 * The fallback steps in when the first line yields nothing, as with a text that starts with a line
 * break.
 */
const firstLine = (text: string, blank: string) => cutText(text.split("\n")[0] ?? "", SNIPPET) || blank;

/**
 * Registering an id again moves its bottle to the front instead of listing it twice. A thirteenth
 * bottle pushes the oldest out.
 */
export function registerThrownBottle(id: string, text: string, mood: string): Promise<boolean> {
  const bottle = { id, snippet: firstLine(text, "一只梦境漂流瓶"), thrownAt: new Date().toISOString(), mood };
  return bottleEchoes.change((state) => ({
    ...state,
    thrown: [bottle, ...state.thrown.filter((other) => other.id !== id)].slice(0, KEEP_THROWN),
  }));
}

/**
 * The id is built from the reply's own, so fetching the same reply again gives the same echo id,
 * on which addEchoes relies.
 */
export const toEcho = ({ id: bottleId, content }: SentBottle, reply: BottleReply): BottleEcho => ({
  id: `echo_remote_${reply.id}`,
  bottleId,
  bottleSnippet: firstLine(content, "你的漂流瓶"),
  replyText: reply.content,
  createdAt: reply.createdAt ?? new Date().toISOString(),
  read: false,
  source: "remote",
});

/** Takes in what is new, given in the order in which it came. */
export function addEchoes(state: BottleEchoState, found: readonly BottleEcho[]): BottleEchoState {
  const seen = new Set(state.seen);
  // Set.add returns the set, which is truthy, so the test also records the id. A reply that
  // appears twice in found passes once.
  const fresh = found.filter(({ id }) => !seen.has(id) && seen.add(id));
  if (!fresh.length) return state;
  // found runs from old to new, so it is reversed to stand before the older echoes. filter made a
  // new array, which leaves the caller's untouched.
  return { ...state, echoes: [...fresh.reverse(), ...state.echoes].slice(0, KEEP_ECHOES), seen: [...seen] };
}

/**
 * A date that can't be parsed counts as 0 and sorts behind later ones; NaN would make the
 * comparison meaningless.
 */
const timeOf = ({ createdAt }: BottleEcho) => Date.parse(createdAt) || 0;
export const newestFirst = ({ echoes }: BottleEchoState): BottleEcho[] =>
  [...echoes].sort((one, other) => timeOf(other) - timeOf(one));

export const countUnread = ({ echoes }: BottleEchoState): number => echoes.filter(({ read }) => !read).length;

/**
 * Copies the echoes that are meant and passes the others on as they are.
 */
const markRead = (isMeant: (echo: BottleEcho) => boolean) =>
  bottleEchoes.change((state) => ({
    ...state,
    echoes: state.echoes.map((echo) => (isMeant(echo) ? { ...echo, read: true } : echo)),
  }));
export const markEchoRead = (echoId: string) => markRead(({ id }) => id === echoId);
export const markAllEchoesRead = () => markRead(() => true);
