import type { Follows } from "./accountReset";
import { createEmitter } from "./emitter";

/** What the account reset and the cloud sync need to know of a store, whichever feature owns it. */
export interface RegisteredStore {
  readonly key: string;
  readonly follows: Follows;
  readonly syncDomain: string | undefined;
  drain(): Promise<void>;
  forget(): void;
  /** False while the stored value can't be read: what is in memory then is no copy of it. */
  isReadable(): Promise<boolean>;
  /** Writes what is still unwritten; false while some of it is only in memory. */
  isSaved(): Promise<boolean>;
  /** The cloud domain on whose data it keeps notes, which are written in one with that data. */
  readonly notesOn?: string | undefined;
  unwritten?(): UnwrittenText | undefined;
}

export interface UnwrittenText {
  pair: [key: string, text: string];
  /** Called once the text has been written, or may have been. */
  settle(isWritten: boolean): void;
}

export interface StoreWatcher {
  /**
   * Called with every change that the cloud should get, at once; it is written only after the note that it is unsent.
   * False when that could not be noted: a change written all the same would fall to the cloud's older copy at the next
   * start.
   */
  willStore(domain: string): Promise<boolean>;
  /** Called after the change has been written. */
  stored(domain: string): void;
  /** The stored value was damaged, and the store starts empty: that is nobody's wish. */
  lost(domain: string): Promise<void>;
}

type Kind = Pick<RegisteredStore, "follows" | "syncDomain">;

/** Stores that are made as they are needed: an earlier run may have written some that nobody has asked for yet. */
export interface RegisteredFamily extends Kind {
  /** Registers the stores of earlier runs, too. Fails when the storage can't tell them. */
  registerAll(): Promise<void>;
}

/** Tells of every change of what any store shows. */
export const storeChanges = createEmitter();

const stores = new Map<string, RegisteredStore>();
const families: RegisteredFamily[] = [];
let watcher: StoreWatcher | undefined;

export function registerStore(store: RegisteredStore): void {
  if (stores.has(store.key)) throw new Error(`two stores use the key ${store.key}`);
  stores.set(store.key, store);
}

export const registerFamily = (family: RegisteredFamily): void => void families.push(family);

/** The stores of which something was read or written in this run. */
export const registeredStores = (): readonly RegisteredStore[] => [...stores.values()];

/** Every store of a kind, however long ago it was written. Fails when the storage can't tell. */
export async function findStores(isWanted: (store: Kind) => boolean): Promise<RegisteredStore[]> {
  await Promise.all(families.filter(isWanted).map((family) => family.registerAll()));
  return registeredStores().filter(isWanted);
}

/** Takes in the sync service, which watches all stores; `undefined` takes it away. */
export function watchStores(next: StoreWatcher | undefined): void {
  watcher = next;
}

export const storeWatcher = (): StoreWatcher | undefined => watcher;
