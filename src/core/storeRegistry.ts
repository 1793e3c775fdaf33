/** What the account reset and the cloud sync need to know of a store, whichever feature owns it. */
export interface RegisteredStore {
  readonly key: string;
  readonly follows: "account" | "phone";
  readonly syncDomain: string | undefined;
  drain(): Promise<void>;
  forget(): void;
  /** False while the stored value can't be read: what is in memory then is no copy of it. */
  isReadable(): Promise<boolean>;
  /** Writes what is still unwritten; false while some of it is only in memory. */
  isSaved(): Promise<boolean>;
}

export interface StoreWatcher {
  /**
   * With every change that the cloud should get, at once; it is written only after the note that it is unsent. False when
   * that could not be noted: a change written all the same would fall to the cloud's older copy at the next start.
   */
  willStore(domain: string): Promise<boolean>;
  /** After it has been written. */
  stored(domain: string): void;
  /** The stored value was damaged, and the store starts empty: that is nobody's wish. */
  lost(domain: string): Promise<void>;
}

const stores = new Map<string, RegisteredStore>();
let watcher: StoreWatcher | undefined;

export function registerStore(store: RegisteredStore): void {
  if (stores.has(store.key)) throw new Error(`two stores use the key ${store.key}`);
  stores.set(store.key, store);
}

export const registeredStores = (): readonly RegisteredStore[] => [...stores.values()];

/** The sync service's place; `undefined` takes it away. */
export function watchStores(next: StoreWatcher | undefined): void {
  watcher = next;
}

export const storeWatcher = (): StoreWatcher | undefined => watcher;
