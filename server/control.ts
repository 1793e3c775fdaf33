/*
 * Lets a caller script what the server does next: faults for coming calls, texts for the AI and
 * for recordings, and users. The handlers change the queues and the store that come with the call,
 * so later calls meet the result.
 */
import { asArray } from "@/core/read";
import type { SentCode } from "./auth";
import type { Fault } from "./faults";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import { findUser, hashPassword, saveUser } from "./users";

function addFault({ body, faults }: Call): Answer {
  if (!textOf(body.on)) return refuse(400, "invalid_fault", '"on" names the calls, as in "PUT /sync/profile"');
  try {
    // Throws when "on" doesn't fit the pattern for calls, which becomes a 400 here.
    faults.add(body as unknown as Fault);
    return { json: { ok: true } };
  } catch (failure) {
    return refuse(400, "invalid_fault", String(failure));
  }
}

/** Makes a user, or changes the one with this phone or name. */
function changeUser({ body, store }: Call): Answer {
  const phone = textOf(body.phone) || undefined;
  const username = textOf(body.username) || undefined;
  if (!phone && !username) return refuse(400, "invalid_user");
  // The phone goes first. If it finds nobody, the name is tried, so a known name with a new phone
  // changes that user's phone.
  const known = findUser(store, "phone", phone ?? "") ?? findUser(store, "username", username ?? "");
  // Fields left out keep their known value. Nickname and ban go by type, so "" empties the
  // nickname and false lifts the ban.
  const { id } = saveUser(store, {
    ...known,
    ...(phone && { phone }),
    ...(username && { username }),
    ...(textOf(body.password) && { password: hashPassword(textOf(body.password)) }),
    ...(typeof body.nickname === "string" && { nickname: body.nickname }),
    ...(typeof body.banned === "boolean" && { banned: body.banned }),
  });
  return { json: { id } };
}

/** Scripts the AI's next texts, or the words that the next recordings are taken for. */
function queueTexts({ body, aiTexts, heardTexts }: Call): Answer {
  // Adds behind what still waits; the answer counts the whole queue.
  aiTexts.push(...(asArray(body.texts) ?? []).map(String));
  heardTexts.push(...(asArray(body.heard) ?? []).map(String));
  return { json: { texts: aiTexts.length, heard: heardTexts.length } };
}

/** How people and tests outside this process steer the server; those inside use the running server itself. */
export const controlRoutes = [
  route("POST", "/_control", "none", addFault),
  route("DELETE", "/_control", "none", ({ faults, aiTexts, heardTexts }) => {
    // The arrays are emptied in place, as others may hold the same ones. The log of calls stays.
    faults.clear();
    aiTexts.length = 0;
    heardTexts.length = 0;
    return { json: { ok: true } };
  }),
  route("GET", "/_control/log", "none", ({ faults }) => ({ json: faults.log })),
  route("GET", "/_control/sms", "none", ({ store }) => ({
    json: store.list<SentCode>("sms").map(({ key, value }) => ({ phone: key, code: value.code, sentAt: value.sentAt })),
  })),
  route("POST", "/_control/users", "none", changeUser),
  route("POST", "/_control/ai", "none", queueTexts),
];
