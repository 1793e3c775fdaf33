import { createSerialQueue } from "@/core/async";
import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState, type StoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { isAcknowledgedDomain, isSyncDomain, SYNC_DOMAINS, type SyncDomain } from "./domainTable";
import type { Base } from "./merge";

const followsAccount = { storage: kv, follows: "account" } as const;

const versions = createStoredState<Partial<Record<SyncDomain, number>>>({
  ...followsAccount,
  key: "@velmo_sync_versions",
  empty: () => ({}),
  decode(stored) {
    const entries = Object.entries(asRecord(stored) ?? {});
    return Object.fromEntries(entries.filter(([name, version]) => isSyncDomain(name) && asNumber(version)));
  },
});

export const loadVersions = () => versions.load();
export const getLocalVersion = async (domain: SyncDomain): Promise<number> => (await versions.load())[domain] ?? 0;
export const setLocalVersion = (domain: SyncDomain, version: number): Promise<boolean> =>
  versions.change((known) => ({ ...known, [domain]: version }));

interface Marks {
  /** Whose versions and marks these are. */
  owner: string;
  /** Domains with changes that the server has not taken yet. */
  unsent: SyncDomain[];
  /** Domains whose server copy has not met the phone's: it must come in before anything is sent over it. */
  unjoined: SyncDomain[];
}

const marks = createStoredState<Marks>({
  ...followsAccount,
  key: "@velmo_sync_marks",
  empty: () => ({ owner: "", unsent: [], unjoined: [] }),
  decode(stored) {
    const record = asRecord(stored);
    const list = (names: unknown) => (Array.isArray(names) ? names.filter(isSyncDomain) : []);
    return (
      record && { owner: asText(record.owner) ?? "", unsent: list(record.unsent), unjoined: list(record.unjoined) }
    );
  },
});

const withDomain = (list: SyncDomain[], domain: SyncDomain) => (list.includes(domain) ? list : [...list, domain]);
const without = (list: SyncDomain[], domain: SyncDomain) =>
  list.includes(domain) ? list.filter((name) => name !== domain) : list;

function mark(update: (known: Marks) => Partial<Marks>): Promise<boolean> {
  return marks.change((known) => {
    const next = { ...known, ...update(known) };
    const isSame = (Object.keys(next) as (keyof Marks)[]).every((field) => next[field] === known[field]);
    return isSame ? known : next;
  });
}

export const isUnsent = (domain: SyncDomain): boolean => marks.get().unsent.includes(domain);
export const isUnjoined = (domain: SyncDomain): boolean => marks.get().unjoined.includes(domain);
export const loadUnsentDomains = async (): Promise<SyncDomain[]> => (await marks.load()).unsent;

/** Counts the changes of this run, to tell whether a payload that the server took was the newest one. */
const revisions = new Map<SyncDomain, number>();
export const revisionOf = (domain: SyncDomain): number => revisions.get(domain) ?? 0;

export async function markUnsent(domain: SyncDomain): Promise<void> {
  revisions.set(domain, revisionOf(domain) + 1);
  await mark(({ unsent }) => ({ unsent: withDomain(unsent, domain) }));
}

export const markSent = (domain: SyncDomain) => mark(({ unsent }) => ({ unsent: without(unsent, domain) }));
export const markUnjoined = (domain: SyncDomain) =>
  mark(({ unjoined }) => ({ unjoined: withDomain(unjoined, domain) }));
export const markJoined = (domain: SyncDomain) => mark(({ unjoined }) => ({ unjoined: without(unjoined, domain) }));

/** What phone and server last agreed on, domain by domain; null as long as they never did. */
const bases = new Map(
  SYNC_DOMAINS.map((domain): [SyncDomain, StoredState<Base | null>] => [
    domain,
    createStoredState<Base | null>({
      ...followsAccount,
      key: `@velmo_sync_base:${domain}`,
      empty: () => null,
      decode: (stored) => (stored === null ? null : (asRecord(stored) as Base | undefined)),
    }),
  ]),
);

export const loadBase = async (domain: SyncDomain): Promise<Base | null> => (await bases.get(domain)?.load()) ?? null;
export async function setBase(domain: SyncDomain, base: Base | null): Promise<void> {
  const isSame = (known: Base | null) => JSON.stringify(known) === JSON.stringify(base);
  await bases.get(domain)?.change((known) => (isSame(known) ? known : base));
}

/** The phone's copy is damaged: the server's comes in before anything is sent, and its gaps count as no removals. */
export async function markLost(domain: SyncDomain): Promise<void> {
  await setBase(domain, null);
  await mark(({ unsent, unjoined }) => ({ unsent: without(unsent, domain), unjoined: withDomain(unjoined, domain) }));
}

const adoptions = createSerialQueue();

/**
 * Versions count for one account only. What a guest made goes along into the account that he logs in to, but has to
 * meet that account's copy first. False while the phone's notes can't be read or written: nothing may be synced then.
 */
export const adoptOwner = (owner: string): Promise<boolean> =>
  adoptions.run(async () => {
    await marks.load();
    if (!marks.isLoaded()) return false;
    if (marks.get().owner === owner) return true;
    const held = Object.keys(await versions.load()).filter(isSyncDomain);
    for (const domain of held) await setBase(domain, null);
    const isMoved = await mark(({ unsent, unjoined }) => ({
      unsent: [],
      unjoined: [...new Set([...held, ...unsent, ...unjoined])],
    }));
    return isMoved && (await versions.change(() => ({}))) && mark(() => ({ owner }));
  });

const acknowledgements = new Map(
  SYNC_DOMAINS.filter(isAcknowledgedDomain).map((domain): [SyncDomain, StoredState<string>] => [
    domain,
    createStoredState<string>({
      ...followsAccount,
      key: `@velmo_sync_ack:${domain}`,
      empty: () => "",
      decode: asText,
    }),
  ]),
);

/** Domains that are told apart by their fingerprint, and of which this account has sent none yet. */
export async function loadNeverSentDomains(): Promise<SyncDomain[]> {
  const entries = [...acknowledgements];
  const known = await Promise.all(entries.map(([, store]) => store.load()));
  return entries.filter((_, index) => known[index] === "").map(([domain]) => domain);
}

export const getAcknowledged = async (domain: SyncDomain): Promise<string> =>
  (await acknowledgements.get(domain)?.load()) ?? "";
export async function setAcknowledged(domain: SyncDomain, fingerprint: string): Promise<void> {
  await acknowledgements.get(domain)?.change(() => fingerprint);
}

const lastPull = createStoredState<unknown>({
  ...followsAccount,
  key: "@velmo_sync_last_pull",
  empty: () => null,
  decode: (stored) => stored ?? null,
});
export const setLastPull = (serverTime: unknown): Promise<boolean> => lastPull.change(() => serverTime ?? null);
