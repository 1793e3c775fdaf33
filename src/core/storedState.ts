import { type Follows, isBeingRemoved } from "./accountReset";
import { createSerialQueue } from "./async";
import { createEmitter } from "./emitter";
import { createLog } from "./log";
import { parseJson } from "./read";
import { registeredStores, registerStore, storeChanges, storeWatcher } from "./storeRegistry";

const log = createLog("store");
/** The end of the key under which a text is set aside that could not be understood. */
export const SET_ASIDE = ".unreadable";

export interface TextStorage {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, text: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  /** Writes all pairs or none. */
  multiSet?(pairs: [key: string, text: string][]): Promise<void>;
  /** The secure storage, which the account reset doesn't reach. */
  isSecure?: true;
}

export interface ListedStorage extends TextStorage {
  getAllKeys(): Promise<string[]>;
}

export interface StoredStateOptions<T> {
  key: string;
  storage: TextStorage;
  follows: Follows;
  empty: () => T;
  /** Strict about form: `undefined` for anything that is no value of this store. */
  decode: (stored: unknown) => T | undefined;
  /** Brings a value that was just read up to date; a changed one is written back, without a push. */
  migrate?: (value: T) => T;
  /** The form to store, when it differs from the value. */
  encode?: (value: T) => unknown;
  /** Shows changes before the stored value is read: right for settings, wrong for lists that somebody counts. */
  showsEarly?: boolean;
  /** The cloud domain that carries this store's data. */
  syncDomain?: string;
  /** The cloud domain on whose data this store keeps notes: a change that `waits` is written in one with that data. */
  notesOn?: string;
}

export interface ChangeOptions {
  /** False for data that came from the cloud: it need not go back there. */
  push?: boolean;
  /** The change is only shown for now: see `notesOn`. */
  waits?: boolean;
}

export interface StoredState<T> {
  /** The stored value; the empty one when it could not be read. Never rejects. */
  load(): Promise<T>;
  /** The copy in memory, at once. */
  get(): T;
  /** True once a read has succeeded. */
  isLoaded(): boolean;
  /**
   * Replaces the value by `update` of the newest one. `update` must not alter its argument and may run again when
   * the stored value becomes readable only later. Answers whether the change was written.
   */
  change(update: (current: T) => T, options?: ChangeOptions): Promise<boolean>;
  subscribe(listener: (value: T) => void): () => void;
  /** Resolves when nothing is being read or written any more. */
  drain(): Promise<void>;
  /** Drops the copy in memory; reads and writes under way end without effect. The stored text stays. */
  forget(): void;
}

/**
 * One value in a text storage, with the life cycle that every store of the app shares. A read that failed never
 * counts as an empty store: changes made meanwhile are kept in memory and laid over the stored value once it can be read.
 */
export function createStoredState<T>(options: StoredStateOptions<T>): StoredState<T> {
  const { key, storage, follows, empty, decode, migrate, encode = (value: T) => value } = options;
  const { showsEarly = false, syncDomain, notesOn } = options;
  if (follows === "account" && storage.isSecure) throw new Error(`${key} would outlive its account`);
  const writes = createSerialQueue();
  const changed = createEmitter<[T]>();
  let generation = 0;
  let value = empty();
  /** What surely lies in the storage. */
  let written: T | undefined;
  let loaded = false;
  let loading: Promise<void> | undefined;
  let unreadChanges: ((current: T) => T)[] = [];
  /** The write that has not yet taken its text: later changes travel with it. */
  let openWrite: Promise<boolean> | undefined;
  let pushWanted = false;
  let unsentNote: Promise<boolean> | undefined;

  const isBlocked = () => isBeingRemoved(follows);

  function show(next: T) {
    if (next === value) return;
    value = next;
    changed.emit(value);
    storeChanges.emit();
  }

  function noteUnsent() {
    unsentNote = syncDomain ? storeWatcher()?.willStore(syncDomain) : undefined;
    return unsentNote;
  }

  function wantPush() {
    pushWanted = true;
    void noteUnsent();
  }

  /** An earlier note may have failed with the storage. */
  const isUnsentNoted = async () => !pushWanted || (await unsentNote) !== false || (await noteUnsent()) !== false;

  function replay(base: T): T {
    return unreadChanges.reduce((current, update) => {
      try {
        return update(current);
      } catch (failure) {
        log.warn(key, "a change failed", failure);
        return current;
      }
    }, base);
  }

  async function readStored(): Promise<T> {
    const text = await storage.getItem(key);
    if (text === null) return empty();
    let decoded: T | undefined;
    try {
      decoded = decode(parseJson(text));
    } catch (failure) {
      log.warn(key, "could not be decoded", failure);
    }
    if (decoded !== undefined) return decoded;
    log.warn(key, "is not readable and was set aside");
    await storage.setItem(key + SET_ASIDE, text);
    if (syncDomain) await storeWatcher()?.lost(syncDomain);
    return empty();
  }

  async function read(): Promise<void> {
    const started = generation;
    try {
      const base = await readStored();
      if (started !== generation) return;
      loaded = true;
      written = base;
      show(replay(migrate ? migrate(base) : base));
      unreadChanges = [];
      if (value !== written) void store();
    } catch (failure) {
      if (started !== generation) return;
      log.warn(key, "could not be read", failure);
      show(replay(empty()));
    }
  }

  async function load(): Promise<T> {
    if (!loaded) {
      loading ??= read();
      const mine = loading;
      await mine;
      if (loading === mine) loading = undefined;
    }
    return value;
  }

  function store(): Promise<boolean> {
    const started = generation;
    openWrite ??= writes.run(() => write(started));
    return openWrite;
  }

  async function write(started: number): Promise<boolean> {
    if (started !== generation) return false;
    const isNoted = await isUnsentNoted();
    if (started !== generation) return false;
    openWrite = undefined;
    if (!isNoted) return false;
    const taken = value;
    const push = pushWanted;
    pushWanted = false;
    if (isBlocked()) return false;
    if (taken === written) return true;
    const notes = storage.multiSet ? waitingNotes(syncDomain ?? notesOn, key) : [];
    try {
      const text = JSON.stringify(encode(taken));
      if (notes.length) await storage.multiSet?.([[key, text], ...notes.map((note) => note.pair)]);
      else await storage.setItem(key, text);
    } catch (failure) {
      log.warn(key, "could not be written", failure);
      // The text may have landed all the same: whatever comes next is written, even the value from before.
      for (const note of notes) note.settle(false);
      if (started !== generation) return false;
      written = undefined;
      pushWanted ||= push;
      return false;
    }
    if (started !== generation) return false;
    written = taken;
    for (const note of notes) note.settle(true);
    if (push && syncDomain) storeWatcher()?.stored(syncDomain);
    return true;
  }

  async function change(update: (current: T) => T, options: ChangeOptions = {}): Promise<boolean> {
    const { push = true, waits = false } = options;
    const started = generation;
    if (isBlocked()) return false;
    if (loaded) {
      const next = update(value);
      if (push && next !== value) wantPush();
      show(next);
    } else {
      unreadChanges.push(update);
      if (push) wantPush();
      if (showsEarly) show(replay(empty()));
      await load();
      if (started !== generation || !loaded) return false;
    }
    return waits || store();
  }

  const state: StoredState<T> = {
    load,
    get: () => value,
    isLoaded: () => loaded,
    change,
    subscribe: changed.subscribe,
    async drain() {
      await loading;
      await writes.drain();
    },
    forget() {
      generation += 1;
      loaded = false;
      loading = undefined;
      unreadChanges = [];
      openWrite = undefined;
      pushWanted = false;
      written = undefined;
      show(empty());
    },
  };
  registerStore({
    key,
    follows,
    syncDomain,
    drain: state.drain,
    forget: state.forget,
    async isReadable() {
      await load();
      return loaded;
    },
    isSaved: () => state.change((current) => current),
    notesOn,
    unwritten() {
      const taken = value;
      if (!loaded || taken === written || isBlocked()) return undefined;
      const settle = (isWritten: boolean) => {
        written = isWritten ? taken : undefined;
      };
      return { pair: [key, JSON.stringify(encode(taken))], settle };
    },
  });
  return state;
}

/**
 * Changes a store, or takes the change out of memory when it wasn't written: the user is told that it failed, and tries
 * again.
 */
export async function changeOrTakeBack<T>(state: StoredState<T>, update: (current: T) => T): Promise<boolean> {
  let last: { before: T; after: T } | undefined;
  const isWritten = await state.change((before) => {
    last = { before, after: update(before) };
    return last.after;
  });
  if (!isWritten) void state.change((current) => (last && current === last.after ? last.before : current));
  return isWritten;
}

/** What other stores want written in one with this domain's data, or with a note on it. */
const waitingNotes = (domain: string | undefined, key: string) =>
  registeredStores().flatMap((store) =>
    domain !== undefined && store.notesOn === domain && store.key !== key ? (store.unwritten?.() ?? []) : [],
  );
