/** What the account reset and the cloud sync need to know of a store, whichever feature owns it. */
export interface RegisteredStore {
  readonly key: string;
  readonly follows: "account" | "phone";
  readonly syncDomain: string | undefined;
  drain(): Promise<void>;
  forget(): void;
}

export interface StoreWatcher {
  /** Before a change that the cloud should get is written: the place to note that it is unsent. */
  willStore(domain: string): Promise<void>;
  /** After it has been written. */
  stored(domain: string): void;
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
