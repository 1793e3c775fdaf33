import type { SyncDomain } from "@/features/consent/types";

/** What a feature offers for the domain that carries its data. */
export interface SyncDomainOwner {
  collect(): Promise<unknown> | unknown;
  /** False for data that is not of this domain's form: it is left alone. */
  accepts(data: unknown): boolean;
  /**
   * Takes the server's data over. With `keepLocal` the phone holds changes that the server has not seen: they must
   * survive, so the two are merged.
   */
  apply(data: unknown, keepLocal: boolean): Promise<void> | void;
  /** True while the domain must not be sent. */
  isPaused?(): Promise<boolean> | boolean;
}

const owners = new Map<SyncDomain, SyncDomainOwner>();

export function registerSyncDomain(domain: SyncDomain, owner: SyncDomainOwner): void {
  owners.set(domain, owner);
}

export const syncDomainOwner = (domain: SyncDomain): SyncDomainOwner | undefined => owners.get(domain);

/** Both lists by record id, the phone's record where both have one; new records of the server come behind. */
export function mergeById<T>(local: readonly T[], remote: readonly T[], idOf: (record: T) => string): T[] {
  const known = new Set(local.map(idOf));
  return [...local, ...remote.filter((record) => !known.has(idOf(record)))];
}
