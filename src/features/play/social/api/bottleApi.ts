/*
 * Calls the server's bottle routes through `socialCall` and turns the raw answers into typed
 * bottles and replies. A new bottle and a reply go through `sendOnce`, so a repeated try of the
 * same words carries the key of the first. Sending, picking and replying call `taskDone` only
 * after an answer that is ok. Some fields are read under a camelCase or a snake_case name, the
 * camelCase one first.
 */
import { asListOf, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { taskDone } from "./energyTasks";
import { sendOnce } from "./sendOnce";
import { readServerTime } from "./serverTime";
import { isDone, type SocialResult, socialCall } from "./socialCall";
import type { BottleReply, SentBottle, SocialBottle } from "./types";

const textOf = (value: unknown) => (value === undefined || value === null ? "" : String(value));
/**
 * Null becomes undefined first, so a field the server sends as null counts as absent.
 */
const optionalText = (value: unknown) => asText(value ?? undefined);

/** Null for a bottle that nobody could answer. */
export function normalizeBottleServer(value: unknown): SocialBottle | null {
  const sent = asRecord(value);
  // The id must already be text here; `findBottle` therefore converts it before it calls this
  // function. An empty id gives null too.
  const id = asText(sent?.id);
  if (!sent || !id) return null;
  // Missing or empty values stay out of the result: spreading undefined or "" adds no key, so
  // these optional fields are absent rather than present and empty.
  const [recipientId, pickedBy, pickedAt] = [
    sent.recipientId ?? sent.recipient_id,
    sent.pickedBy ?? sent.picked_by,
    sent.pickedAt ?? sent.picked_at,
  ].map(optionalText);
  // Tested against undefined below, not for truth, so a count of 0 is kept.
  const replyCount = asNumber(sent.replyCount ?? sent.reply_count);
  return {
    id,
    senderId: textOf(sent.senderId ?? sent.sender_id),
    content: textOf(sent.content),
    moodTags: asListOf(sent.moodTags ?? sent.mood_tags, asText) ?? [],
    bottleType: asText(sent.bottleType ?? sent.bottle_type) ?? "random",
    ...(recipientId && { recipientId }),
    status: asText(sent.status) ?? "floating",
    ...(pickedBy && { pickedBy }),
    ...(pickedAt && { pickedAt }),
    createdAt: asText(sent.createdAt ?? sent.created_at) ?? new Date().toISOString(),
    ...(replyCount !== undefined && { replyCount }),
  };
}

/**
 * `socialCall` takes only undefined as a no and would pass null on as data, hence the `??
 * undefined`. A yes without a usable bottle thus ends as the failure "refused".
 */
const readBottle = ({ ok, bottle }: JsonRecord) =>
  ok === true ? (normalizeBottleServer(bottle) ?? undefined) : undefined;

/** The user's own bottle of these words; one whose age nobody tells may be it. */
async function findBottle(content: string, after: number): Promise<SocialResult<SocialBottle | undefined>> {
  const answer = await socialCall({ path: "/bottles/sent", access: "any" }, ({ bottles }) =>
    asListOf(bottles, asRecord),
  );
  if (!answer.ok) return answer;
  // The negated comparison lets NaN through, which `> after` would not. With `after` at 1000, a
  // bottle of 1000 is too old, one of 1001 matches, and so does one without a readable time.
  const isIt = (sent: JsonRecord) => sent.content === content && !(readServerTime(sent) <= after);
  const found = answer.data.find(isIt);
  // A match without an id gets "" here, which `normalizeBottleServer` answers with null;
  // `sendOnce` then sees undefined, that is, not found.
  return { ok: true, data: (found && normalizeBottleServer({ ...found, id: textOf(found.id) })) ?? undefined };
}

/** Throws a bottle into the sea, under no name. */
export async function sendBottle(content: string, mood: string): Promise<SocialResult<SocialBottle>> {
  const body = { content, moodTags: [mood], bottleType: "random" };
  // All bottles share one `what`, so an unheard bottle with other words is looked for as well. If
  // it has arrived, the new one isn't sent, and the answer is a failure from which `earlierOf`
  // reads the earlier bottle.
  const answer = await sendOnce<SocialBottle>({
    what: "bottle",
    said: content,
    send: (key, session) => socialCall({ path: "/bottles", body, access: "user", session, key }, readBottle),
    find: findBottle,
  });
  // Also reached when `findBottle` discovers that an earlier try of the same words had arrived.
  if (answer.ok) taskDone("send_bottle");
  return answer;
}

/** A stranger's bottle; null when the sea is empty. */
export async function pickRandomBottle(): Promise<SocialResult<SocialBottle | null>> {
  const answer = await socialCall({ path: "/bottles/random", access: "user" }, readBottle);
  if (answer.ok) taskDone("pick_bottle");
  // Only a 404 becomes an ok answer with null; other failures go back unchanged. This comes after
  // the `taskDone` check, so an empty sea doesn't count as a picked bottle.
  return !answer.ok && answer.status === 404 ? { ok: true, data: null } : answer;
}

export async function replyToBottle(bottleId: string, content: string): Promise<SocialResult<true>> {
  // Encoding keeps the id within one path segment: "a/b" becomes "a%2Fb".
  const path = `/bottles/${encodeURIComponent(bottleId)}/reply`;
  // Without a `find`, a second try isn't looked up at the server, so only the repeated key guards
  // against a double reply. Other words to the same bottle count as a new deed with a new key.
  const answer = await sendOnce<true>({
    what: `echo:${bottleId}`,
    said: content,
    send: (key, session) => socialCall({ path, body: { content }, access: "user", session, key }, isDone),
  });
  if (answer.ok) taskDone("reply_bottle");
  return answer;
}

const readSent = (value: unknown): SentBottle | undefined => {
  const { id, content } = asRecord(value) ?? {};
  // Only a missing or null id drops the entry; the number 0 becomes "0".
  return id === undefined || id === null ? undefined : { id: String(id), content: textOf(content) };
};
const readReply = (value: unknown): BottleReply | undefined => {
  const { id, content, createdAt } = asRecord(value) ?? {};
  if (id === undefined || id === null) return undefined;
  return { id: String(id), content: textOf(content), ...(asText(createdAt) && { createdAt: String(createdAt) }) };
};

/** All bottles that the user ever sent, in the server's order; a guest may ask too. */
export const fetchSentBottles = (): Promise<SocialResult<readonly SentBottle[]>> =>
  socialCall({ path: "/bottles/sent", access: "any" }, ({ bottles }) => asListOf(bottles, readSent));

export const fetchBottleReplies = (bottleId: string): Promise<SocialResult<readonly BottleReply[]>> =>
  socialCall({ path: `/bottles/${encodeURIComponent(bottleId)}/replies`, access: "any" }, ({ replies }) =>
    asListOf(replies, readReply),
  );

/** Nothing opens received bottles yet. */
export const fetchReceivedBottles = (): Promise<SocialResult<readonly JsonRecord[]>> =>
  socialCall({ path: "/bottles/received", access: "any" }, ({ bottles }) => asListOf(bottles, asRecord));
/**
 * Answers the server's own record, not a `SocialBottle`: no defaults are filled in and field names
 * stay as sent.
 */
export const getBottleById = (bottleId: string): Promise<SocialResult<JsonRecord>> =>
  socialCall({ path: `/bottles/${encodeURIComponent(bottleId)}`, access: "any" }, ({ bottle }) => asRecord(bottle));
/**
 * There is no body, but the explicit method is enough for `socialCall` to add an idempotency key,
 * a fresh one for each call.
 */
export const markBottleRead = (bottleId: string): Promise<SocialResult<true>> =>
  socialCall({ path: `/bottles/${encodeURIComponent(bottleId)}/read`, method: "POST", access: "any" }, isDone);
