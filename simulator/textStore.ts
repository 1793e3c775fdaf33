/**
 * A named store of texts: IndexedDB in the browser, memory where there is none (tests in Node).
 * `faults` lets people and tests break it as a phone's storage breaks.
 */
export interface TextStore {
  /**
   * Null only for a key that isn't there: an empty text comes back as itself, because the backends
   * replace nothing but null and undefined.
   */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, text: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  getAllKeys(): Promise<string[]>;
  multiSet(pairs: [string, string][]): Promise<void>;
  multiRemove(keys: string[]): Promise<void>;
}

/**
 * These are looked up at every call, so a change takes effect without opening the store again.
 * Change the fields of the object that `openTextStore` returns; another object in its place would
 * not be seen by `pass`.
 */
export interface StoreFaults {
  reads: boolean;
  writes: boolean;
  delayMs: number;
}

/**
 * Both backends set first and remove afterwards, so a key that stands in both lists ends up gone.
 */
type Change<T> = { set: [string, T][]; remove: string[] };
interface Backend<T> {
  get(key: string): Promise<T | null>;
  keys(): Promise<string[]>;
  /** All of it or nothing. */
  apply(change: Change<T>): Promise<void>;
}

/** Tests put a phone's disk here, to start the app on it again or to change phones. */
const disks = globalThis as { phoneDisk?: Map<string, Map<string, unknown>> };

/**
 * Stores opened under one name share their texts only while `phoneDisk` exists; without it each
 * opening starts with an empty map of its own.
 */
function memoryBackend<T>(name: string): Backend<T> {
  const texts = (disks.phoneDisk?.get(name) as Map<string, T> | undefined) ?? new Map<string, T>();
  disks.phoneDisk?.set(name, texts);
  return {
    get: async (key) => texts.get(key) ?? null,
    keys: async () => [...texts.keys()],
    apply: async ({ set, remove }) => {
      for (const [key, text] of set) texts.set(key, text);
      for (const key of remove) texts.delete(key);
    },
  };
}

/**
 * The handlers must be attached in the same task that made the request, before its event can fire.
 */
const settled = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/**
 * The database is opened once, at creation, and each operation awaits that one promise; if the
 * opening fails, each of them rejects with its error.
 */
function indexedDbBackend<T>(name: string): Backend<T> {
  const opening = new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(name, 1);
    // Runs only for a database that is new or has a lower version, so another object store needs a
    // higher number in `open`. There is no key path, which is why `put` is given the key as its
    // second argument.
    request.onupgradeneeded = () => request.result.createObjectStore("texts");
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  // Each read gets a new transaction, since one without pending requests commits by itself and
  // can't be kept for later.
  const read = async () => (await opening).transaction("texts").objectStore("texts");
  return {
    get: async (key) => ((await settled((await read()).get(key))) as T | undefined) ?? null,
    keys: async () => (await settled((await read()).getAllKeys())) as string[],
    apply: async ({ set, remove }) => {
      const transaction = (await opening).transaction("texts", "readwrite");
      const texts = transaction.objectStore("texts");
      for (const [key, text] of set) texts.put(text, key);
      for (const key of remove) texts.delete(key);
      // Waits for the whole transaction and not for its single requests: a request can succeed and
      // still be undone when the transaction aborts.
      await new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve();
        transaction.onabort = transaction.onerror = () => reject(transaction.error);
      });
    },
  };
}

/** Outlives the page, where there is one. */
export const openBackend = <T>(name: string): Backend<T> =>
  typeof indexedDB === "undefined" ? memoryBackend(name) : indexedDbBackend(name);

export function openTextStore(name: string): { store: TextStore; faults: StoreFaults } {
  const backend = openBackend<string>(name);
  const faults: StoreFaults = { reads: false, writes: false, delayMs: 0 };
  // The delay comes first and the fault is looked up after it, so a fault that is set while a call
  // waits still makes that call fail.
  const pass = async (kind: "reads" | "writes") => {
    if (faults.delayMs > 0) await new Promise((resolve) => setTimeout(resolve, faults.delayMs));
    if (faults[kind]) throw new Error(`${name}: ${kind} fail`);
  };
  const apply = async (change: Partial<Change<string>>) => {
    await pass("writes");
    await backend.apply({ set: [], remove: [], ...change });
  };
  const store: TextStore = {
    async getItem(key) {
      await pass("reads");
      return backend.get(key);
    },
    async getAllKeys() {
      await pass("reads");
      return backend.keys();
    },
    setItem: (key, text) => apply({ set: [[key, text]] }),
    removeItem: (key) => apply({ remove: [key] }),
    multiSet: (set) => apply({ set }),
    multiRemove: (remove) => apply({ remove }),
  };
  return { store, faults };
}
