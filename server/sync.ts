/*
 * Keeps one versioned copy of each domain of a guest's or user's data, so that several phones can
 * share it. A phone fetches its domains through bootstrap and sends changes through push, naming
 * the version it started from. When a guest becomes a user, or accounts are joined,
 * copyDomainsToUser carries the data over under the new owner's keys.
 */
import { isSyncDomain, isUserOnlyDomain } from "@/features/user/consent/domainTable";
import { nameCopy } from "@/features/user/sync/merge";
import { serverNow } from "./clock";
import { readEnergy } from "./energy";
import { type Answer, type Call, refuse, route } from "./http";
import type { Store } from "./store";
import type { Subject } from "./tokens";

export interface StoredDomain {
  domain: string;
  version: number;
  data: unknown;
  /** The names of the last copies that were taken, for the phone that never heard so of its own. */
  taken?: string[];
}

const MOST_TAKEN = 8;

const keyOf = (type: string, owner: string, domain: string) => `${type}:${owner}:${domain}`;

export const readDomain = (store: Store, type: string, owner: string, domain: string): StoredDomain | undefined =>
  store.get("domain", keyOf(type, owner, domain));

/** Whether it holds nothing, like what an untouched store sends, such as `{ sessions: [], totalInterprets: 0 }`. */
const isEmpty = (data: unknown): boolean =>
  typeof data === "object" && data !== null ? Object.values(data).every(isEmpty) : !data;

/** What a guest or another account brought goes only where the user has nothing of his own. */
export function copyDomainsToUser(store: Store, from: Subject, userId: string): void {
  // The colon at the end keeps owner 4 from also matching the keys of owner 42.
  for (const { value } of store.list<StoredDomain>("domain", `${from.type}:${from.sub}:`)) {
    const known = readDomain(store, "user", userId, value.domain);
    if (known && !isEmpty(known.data)) continue;
    // Counts on from the user's own version, not the one brought along: an empty domain at 3
    // becomes 4, so a phone that still holds 3 meets a conflict instead of overwriting the new
    // data.
    store.set("domain", keyOf("user", userId, value.domain), { ...value, version: (known?.version ?? 0) + 1 });
  }
}

function bootstrap({ store, subject }: Call): Answer {
  if (!subject) return refuse(401, "unauthorized");
  const { type, sub } = subject;
  const domains = store.list<StoredDomain>("domain", `${type}:${sub}:`).map(({ value }) => value);
  // Energy is read just for users who already have a record of it; otherwise the field is left out
  // of the answer.
  const energy = type === "user" && store.get("energy", sub) ? readEnergy(store, sub) : undefined;
  return {
    json: {
      ownerId: sub,
      ownerType: type,
      domains,
      ...(energy !== undefined && { energy }),
      serverTime: new Date(serverNow(store)).toISOString(),
    },
  };
}

function push({ store, subject, params, body }: Call): Answer {
  const [domain = ""] = params;
  if (!subject || !isSyncDomain(domain)) return refuse(404, "unknown_domain");
  if (isUserOnlyDomain(domain) && subject.type !== "user") return refuse(403, "user_only");
  const key = keyOf(subject.type, subject.sub, domain);
  const { version, taken = [] } = store.get<StoredDomain>("domain", key) ?? { version: 0 };
  // A domain not yet stored has version 0, so the first push must send 0. If two phones both hold
  // 4, the first push makes it 5 and the second gets a 409 that tells it 5.
  if (body.version !== version) return refuse(409, "version_conflict", undefined, { version });
  // JSON drops undefined fields, so missing data is kept as null.
  const data = body.data ?? null;
  const next = {
    domain,
    version: version + 1,
    data,
    taken: [...taken, nameCopy(version + 1, data)].slice(-MOST_TAKEN),
  };
  store.set("domain", key, next);
  return { json: { version: next.version } };
}

export const syncRoutes = [
  route("GET", "/sync/bootstrap", "any", bootstrap),
  route("PUT", "/sync/([a-z_]+)", "any", push),
];
