import { findStores, type RegisteredStore } from "@/core/storeRegistry";
import type { SyncDomain } from "@/features/user/consent/domainTable";
import type { MergeShape } from "./merge";

/** What a feature offers for the domain that carries its data. */
export interface SyncDomainOwner<T> {
  collect(): Promise<T> | T;
  /** False for data that is not of this domain's form: it is left alone. */
  accepts(data: unknown): boolean;
  /** How changes of both sides are told apart. Left out where `apply` merges by rules of its own. */
  shape?: MergeShape<T>;
  /**
   * Takes the server's data over. Called inside the store's own change, `join` answers what is to be kept: the server's
   * copy, with the changes that the server has not seen. An owner that merges by rules of its own answers whether the
   * server should get the result.
   */
  apply(data: unknown, join: (local: T, remote: T) => T): unknown;
  /** True while the domain must not be sent. */
  isPaused?(): Promise<boolean> | boolean;
}

const owners = new Map<SyncDomain, SyncDomainOwner<unknown>>();

export function registerSyncDomain<T>(domain: SyncDomain, owner: SyncDomainOwner<T>): void {
  owners.set(domain, owner);
}

export const syncDomainOwner = (domain: SyncDomain): SyncDomainOwner<unknown> | undefined => owners.get(domain);

async function everyStore(domain: SyncDomain, test: (store: RegisteredStore) => Promise<boolean>): Promise<boolean> {
  const stores = await findStores(({ syncDomain }) => syncDomain === domain).catch(() => null);
  return stores !== null && (await Promise.all(stores.map(test))).every(Boolean);
}

/** A store that could not be read looks empty: it must neither be sent nor written over. */
export const isDomainReadable = (domain: SyncDomain) => everyStore(domain, (store) => store.isReadable());
export const isDomainSaved = (domain: SyncDomain) => everyStore(domain, (store) => store.isSaved());

/** An owner in a feature's `domains`, where `join` takes the type of the data that it is given. */
interface JoinedOwner extends Omit<SyncDomainOwner<unknown>, "apply"> {
  apply(data: unknown, join: <T>(local: T, remote: T) => T): unknown;
}

declare module "@/core/feature" {
  interface Feature {
    domains?: { [D in SyncDomain]?: JoinedOwner };
  }
}
