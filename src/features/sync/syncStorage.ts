import { fnv1a32 } from "@/core/hash";
import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState, type StoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { ACKNOWLEDGED } from "./domainNames";

const followsAccount = { storage: kv, follows: "account" } as const;

const versions = createStoredState<Record<string, number>>({
  ...followsAccount,
  key: "@velmo_sync_versions",
  empty: () => ({}),
  decode(stored) {
    const known: Record<string, number> = {};
    for (const [domain, version] of Object.entries(asRecord(stored) ?? {})) known[domain] = asNumber(version) ?? 0;
    return known;
  },
});

export const getLocalVersion = async (domain: string): Promise<number> => (await versions.load())[domain] ?? 0;
export const setLocalVersion = (domain: string, version: number): Promise<boolean> =>
  versions.change((known) => ({ ...known, [domain]: version }));

interface Marks {
  /** Domains with changes that the server has not taken yet. */
  unsent: string[];
  /** Domains whose server copy a missing consent kept away: it must come in before anything is sent over it. */
  unjoined: string[];
}

const marks = createStoredState<Marks>({
  ...followsAccount,
  key: "@velmo_sync_marks",
  empty: () => ({ unsent: [], unjoined: [] }),
  decode(stored) {
    const list = (field: string) => {
      const names = asRecord(stored)?.[field];
      return Array.isArray(names) ? names.filter((name) => typeof name === "string") : [];
    };
    return asRecord(stored) && { unsent: list("unsent"), unjoined: list("unjoined") };
  },
});

export const loadMarks = (): Promise<Marks> => marks.load();

export async function setMark(kind: keyof Marks, domain: string, isSet: boolean): Promise<void> {
  await marks.change((known) => {
    if (known[kind].includes(domain) === isSet) return known;
    const names = isSet ? [...known[kind], domain] : known[kind].filter((name) => name !== domain);
    return { ...known, [kind]: names };
  });
}

/** Counts the changes of this run, to tell whether a payload that the server took was the newest one. */
const revisions = new Map<string, number>();
export const revisionOf = (domain: string): number => revisions.get(domain) ?? 0;

export async function markUnsent(domain: string): Promise<void> {
  revisions.set(domain, revisionOf(domain) + 1);
  await setMark("unsent", domain, true);
}

const acknowledgements = Object.fromEntries(
  ACKNOWLEDGED.map((domain): [string, StoredState<string>] => [
    domain,
    createStoredState<string>({
      ...followsAccount,
      key: `@velmo_sync_ack:${domain}`,
      empty: () => "",
      decode: asText,
    }),
  ]),
);

export const getAcknowledged = async (domain: (typeof ACKNOWLEDGED)[number]): Promise<string | undefined> =>
  acknowledgements[domain]?.load();
export async function setAcknowledged(domain: (typeof ACKNOWLEDGED)[number], fingerprint: string): Promise<void> {
  await acknowledgements[domain]?.change(() => fingerprint);
}

const lastPull = createStoredState<unknown>({
  ...followsAccount,
  key: "@velmo_sync_last_pull",
  empty: () => null,
  decode: (stored) => stored ?? null,
});
export const setLastPull = (serverTime: unknown): Promise<boolean> => lastPull.change(() => serverTime ?? null);

export function syncFingerprint(payload: unknown): string {
  const text = JSON.stringify(payload) ?? "";
  return `${text.length}:${fnv1a32(text)}`;
}
