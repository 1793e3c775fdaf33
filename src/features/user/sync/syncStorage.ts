import { createSerialQueue } from "@/core/async";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState, type StoredState } from "@/core/storedState";
import { isAcknowledgedDomain, isSyncDomain, SYNC_DOMAINS, type SyncDomain } from "@/features/user/consent/domainTable";
import { kv } from "@/platform/kv";
import { type Base, syncFingerprint } from "./merge";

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
  versions.change((known) => (known[domain] === version ? known : { ...known, [domain]: version }));

interface Marks {
  /** Whose versions and marks these are. */
  owner: string;
  /** Domains with changes that the server has not taken yet. */
  unsent: SyncDomain[];
  /** Domains whose server copy has not met the phone's: it must come in before anything is sent over it. */
  unjoined: SyncDomain[];
  /** Unjoined domains of which a store was damaged. */
  lost: SyncDomain[];
}

const marks = createStoredState<Marks>({
  ...followsAccount,
  key: "@velmo_sync_marks",
  empty: () => ({ owner: "", unsent: [], unjoined: [], lost: [] }),
  decode(stored) {
    const record = asRecord(stored);
    const list = (names: unknown) => (Array.isArray(names) ? names.filter(isSyncDomain) : []);
    return (
      record && {
        owner: asText(record.owner) ?? "",
        unsent: list(record.unsent),
        unjoined: list(record.unjoined),
        lost: list(record.lost),
      }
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
export const isLost = (domain: SyncDomain): boolean => marks.get().lost.includes(domain);
export const loadUnsentDomains = async (): Promise<SyncDomain[]> => (await marks.load()).unsent;

/** Counts the changes of this run, to tell whether a payload that the server took was the newest one. */
const revisions = new Map<SyncDomain, number>();
export const revisionOf = (domain: SyncDomain): number => revisions.get(domain) ?? 0;

/** Answers whether the mark is stored. */
export function markUnsent(domain: SyncDomain): Promise<boolean> {
  revisions.set(domain, revisionOf(domain) + 1);
  return mark(({ unsent }) => ({ unsent: withDomain(unsent, domain) }));
}

export const markSent = (domain: SyncDomain) => mark(({ unsent }) => ({ unsent: without(unsent, domain) }));
export const markUnjoined = (domain: SyncDomain) =>
  mark(({ unjoined }) => ({ unjoined: withDomain(unjoined, domain) }));
export const markJoined = (domain: SyncDomain) =>
  mark(({ unjoined, lost }) => ({ unjoined: without(unjoined, domain), lost: without(lost, domain) }));

/** One store for each domain. */
const openEach = <T>(key: string, empty: () => T, decode: (stored: unknown) => T | undefined) =>
  new Map(
    SYNC_DOMAINS.map((domain): [SyncDomain, StoredState<T>] => [
      domain,
      createStoredState<T>({ ...followsAccount, key: `${key}:${domain}`, notesOn: domain, empty, decode }),
    ]),
  );

/** What phone and server last agreed on; null as long as they never did. */
const bases = openEach<Base | null>(
  "@velmo_sync_base",
  () => null,
  (stored) => (stored === null ? null : (asRecord(stored) as Base | undefined)),
);
export interface SentCopy {
  /** The name by which the server may say that it took the copy. */
  name: string;
  base: Base;
}

/** Early versions noted the pieces alone. */
function readSentCopy(stored: unknown): SentCopy | undefined {
  const record = asRecord(stored);
  const base = asRecord(record?.base) ?? record;
  return base && { name: asText(record?.name) ?? "", base: base as Base };
}

/** What was sent since the last agreement without hearing that it was taken: the server may hold it or not. */
const unanswered = openEach<SentCopy[]>(
  "@velmo_sync_unanswered",
  () => [],
  (stored) => asListOf(stored, readSentCopy),
);
const MOST_UNANSWERED = 8;
const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Fails when it can't be read: copies merged without it would bring removals back and lose edits. */
async function loadSurely<T>(store: StoredState<T> | undefined): Promise<T | undefined> {
  const value = await store?.load();
  if (store && !store.isLoaded()) throw new Error("sync notes not readable");
  return value;
}

export const loadBase = async (domain: SyncDomain): Promise<Base | null> =>
  (await loadSurely(bases.get(domain))) ?? null;
export const loadUnanswered = async (domain: SyncDomain): Promise<SentCopy[]> =>
  (await loadSurely(unanswered.get(domain))) ?? [];

/** In which order this run has sent its copies. */
const places = new WeakMap<SentCopy, number>();
let sentCopies = 0;
export const countSentCopies = (): number => sentCopies;

/**
 * For data that is about to change, and is then written in one with this. Were the app killed in between, what came from
 * the server would look edited here, and win over the next edit of another phone. `asked`: how many copies had been sent
 * when the server was asked for what came; it says nothing of later ones.
 */
export function noteBase(domain: SyncDomain, base: Base | null, asked = sentCopies): void {
  const isLater = (copy: SentCopy) => (places.get(copy) ?? 0) > asked;
  void unanswered.get(domain)?.change((sent) => (sent.every(isLater) ? sent : sent.filter(isLater)), { waits: true });
  void bases.get(domain)?.change((known) => (isSame(known, base) ? known : base), { waits: true });
}

/** Writes what still waits; answers whether all of it is stored. */
export async function saveNotes(domain: SyncDomain): Promise<boolean> {
  const isBaseStored = await bases.get(domain)?.change((known) => known);
  return Boolean(isBaseStored && (await unanswered.get(domain)?.change((sent) => sent)));
}

export async function setBase(domain: SyncDomain, base: Base | null): Promise<boolean> {
  await Promise.all([loadBase(domain), loadUnanswered(domain)]);
  noteBase(domain, base);
  return saveNotes(domain);
}

/** Notes a copy before it is sent; false when that could not be noted. */
export async function addUnanswered(domain: SyncDomain, copy: SentCopy): Promise<boolean> {
  sentCopies += 1;
  const place = sentCopies;
  const add = (sent: SentCopy[]) => {
    const known = sent.find((other) => isSame(other, copy));
    places.set(known ?? copy, place);
    return known ? sent : [...sent, copy].slice(-MOST_UNANSWERED);
  };
  return (await unanswered.get(domain)?.change(add)) ?? false;
}

/** The phone's copy is damaged: the server's comes in before anything is sent, and its gaps count as no removals. */
export async function markLost(domain: SyncDomain): Promise<void> {
  await setBase(domain, null);
  const isNoted = await mark(({ unsent, unjoined, lost }) => ({
    unsent: without(unsent, domain),
    unjoined: withDomain(unjoined, domain),
    lost: withDomain(lost, domain),
  }));
  if (!isNoted) throw new Error("sync notes not stored");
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

/** Nothing of this account has been here yet. */
export const isNeverPulled = async (): Promise<boolean> => !Object.keys(await versions.load()).length;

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

/** The server's copy is another one now. A domain that was never sent stays so. */
export const replaceAcknowledged = async (domain: SyncDomain, data: unknown) =>
  void (await acknowledgements.get(domain)?.change((known) => known && syncFingerprint(data)));

const lastPull = createStoredState<unknown>({
  ...followsAccount,
  key: "@velmo_sync_last_pull",
  empty: () => null,
  decode: (stored) => stored ?? null,
});
export const setLastPull = (serverTime: unknown): Promise<boolean> => lastPull.change(() => serverTime ?? null);
