import { createSerialQueue, once, singleFlight } from "@/core/async";
import { asNumber, asRecord, parseJson } from "@/core/read";
import { HOUR_MS } from "@/core/time";
import {
  cacheDirectory,
  documentDirectory,
  fileFacts,
  freeSpace,
  listDirectory,
  makeDirectory,
  moveFile,
  readTextFile,
  removeFile,
  writeFile,
} from "./fileSystem";

export interface FileCacheLimits {
  maxFiles: number;
  maxBytes: number;
  /** How old a file may be since its last use. */
  maxAgeMs: number;
}

interface FileCacheOptions {
  folder: string;
  /** How the names of the cache's files end. */
  ending: string;
  index: string;
  limits: FileCacheLimits;
  /** The phone must not empty the cache by itself: who lies in bed without a network finds it there. */
  stays?: boolean;
  /** A smaller file is broken. */
  leastBytes?: number;
}

type Fill = (uri: string) => Promise<void>;

interface Entry {
  lastAccessAt: number;
  size: number;
}

interface CachedFile extends Entry {
  name: string;
}

/** On a phone with less room than this, old files give way to what can't be fetched again. */
const LEAST_FREE_BYTES = 100 * 1024 * 1024;
/** What was in use since last night may be wanted tonight. */
const RECENT_MS = 36 * HOUR_MS;

const fileSafe = (key: string) => key.replace(/[^A-Za-z0-9_-]/g, "_");

function decodeIndex(text: string): Map<string, Entry> {
  const stored = Object.entries(asRecord(parseJson(text)) ?? {});
  return new Map(
    stored.flatMap(([name, value]) => {
      const lastAccessAt = asNumber(asRecord(value)?.lastAccessAt);
      return lastAccessAt === undefined ? [] : [[name, { lastAccessAt, size: asNumber(asRecord(value)?.size) ?? 0 }]];
    }),
  );
}

/** The files that may stay. Those used last come first. */
function selectKept(files: CachedFile[], { maxFiles, maxBytes, maxAgeMs }: FileCacheLimits): CachedFile[] {
  const now = Date.now();
  const held = files.reduce((sum, { size }) => sum + size, 0);
  const affordable = held - Math.max(0, LEAST_FREE_BYTES - freeSpace());
  let total = 0;
  return files
    .filter(({ lastAccessAt }) => now - lastAccessAt <= maxAgeMs)
    .sort((a, b) => b.lastAccessAt - a.lastAccessAt)
    .filter(({ size, lastAccessAt }, position) => {
      total += size;
      const isAffordable = total <= affordable || now - lastAccessAt <= RECENT_MS;
      return position < maxFiles && total <= maxBytes && isAffordable;
    });
}

/** Files that can be fetched again. They may be gone at any time, and a phone that keeps none has none. */
export function openFileCache(options: FileCacheOptions) {
  const { ending, limits: standard, stays = false, leastBytes = 1 } = options;
  const indexWrites = createSerialQueue();
  const fetches = new Map<string, Promise<string | null>>();
  let index: Map<string, Entry> | undefined;
  let drafts = 0;

  function findFolder(): string | null {
    const parent = stays ? documentDirectory() : cacheDirectory();
    return parent && `${parent}${options.folder}/`;
  }
  const nameOf = (key: string) => fileSafe(key) + ending;

  async function openIndex(folder: string): Promise<Map<string, Entry>> {
    if (!index) {
      const text = await readTextFile(folder + options.index).catch(() => "");
      index ??= decodeIndex(text);
    }
    return index;
  }

  /** A lost index costs nothing: the files' own times stand in. */
  const keepIndex = (folder: string): Promise<void> =>
    indexWrites
      .run(async () => {
        if (index) await writeFile(folder + options.index, JSON.stringify(Object.fromEntries(index)));
      })
      .catch(() => undefined);

  async function note(folder: string, name: string, size: number): Promise<void> {
    (await openIndex(folder)).set(name, { lastAccessAt: Date.now(), size });
    await keepIndex(folder);
  }

  /** The app may have ended in the middle of a file. */
  const removeDrafts = once(async () => {
    const folder = findFolder();
    if (!folder) return;
    const unfinished = (await listDirectory(folder)).filter((name) => name.endsWith(".part"));
    await Promise.all(unfinished.map((name) => removeFile(folder + name).catch(() => undefined)));
  });

  async function lookAt(folder: string, name: string, known: Entry | undefined): Promise<CachedFile> {
    const { size, modifiedAt } = await fileFacts(folder + name);
    // Some phones tell seconds.
    const writtenAt = modifiedAt < 1e12 ? modifiedAt * 1000 : modifiedAt;
    return { name, size: size || (known?.size ?? 0), lastAccessAt: known?.lastAccessAt ?? (writtenAt || Date.now()) };
  }

  /** Answers whether anything went. */
  async function prune(limits: Partial<FileCacheLimits> = {}): Promise<boolean> {
    const folder = findFolder();
    if (!folder) return false;
    const entries = await openIndex(folder);
    const known = [...entries.keys()];
    const names = (await listDirectory(folder)).filter((name) => name.endsWith(ending));
    const files = await Promise.all(names.map((name) => lookAt(folder, name, entries.get(name))));
    const kept = new Set(selectKept(files, { ...standard, ...limits }).map(({ name }) => name));
    const removed = names.filter((name) => !kept.has(name));
    await Promise.all(removed.map((name) => removeFile(folder + name)));
    const gone = known.filter((name) => !kept.has(name));
    for (const name of gone) entries.delete(name);
    if (gone.length) await keepIndex(folder);
    return removed.length > 0;
  }
  const pruneInBackground = singleFlight(() => prune().catch(() => false));

  /** Where the file lies, or null when it must be fetched. Never fails. */
  async function find(key: string): Promise<string | null> {
    const folder = findFolder();
    if (!folder) return null;
    const name = nameOf(key);
    const { exists, size } = await fileFacts(folder + name).catch(() => ({ exists: false, size: 0 }));
    if (!exists || size < leastBytes) return null;
    void note(folder, name, size);
    return folder + name;
  }

  /** Fills a file, on a full phone once more with the room that older files give back. */
  async function fillDraft(draft: string, fill: Fill): Promise<number> {
    try {
      await fill(draft);
    } catch (failure) {
      if (freeSpace() >= LEAST_FREE_BYTES || !(await prune())) throw failure;
      await fill(draft);
    }
    const { size } = await fileFacts(draft);
    if (size < leastBytes) throw new Error(`only ${size} bytes`);
    return size;
  }

  /**
   * Keeps what `fill` puts at the address that it is given, and answers where it lies; null when nobody wants it any more,
   * or where no files are kept. The file takes its name only when it is whole.
   */
  async function keep(key: string, fill: Fill, isWanted = () => true): Promise<string | null> {
    const folder = findFolder();
    if (!folder || !isWanted()) return null;
    await makeDirectory(folder);
    await removeDrafts();
    drafts += 1;
    const draft = `${folder}${drafts}.part`;
    const name = nameOf(key);
    try {
      const size = await fillDraft(draft, fill);
      if (!isWanted()) {
        await removeFile(draft);
        return null;
      }
      await moveFile(draft, folder + name);
      await note(folder, name, size);
    } catch (failure) {
      await removeFile(draft).catch(() => undefined);
      throw failure;
    }
    void pruneInBackground();
    return folder + name;
  }

  return {
    find,
    keep,

    /** Finds the file or keeps a new one, once for all who ask at the same time. */
    async fetch(key: string, fill: Fill): Promise<string | null> {
      const found = await find(key);
      if (found) return found;
      const name = nameOf(key);
      const fetching = fetches.get(name) ?? keep(key, fill).finally(() => fetches.delete(name));
      fetches.set(name, fetching);
      return fetching;
    },

    prune,

    /** Removes every file whose key begins so. */
    async removeAll(prefix: string): Promise<void> {
      const folder = findFolder();
      if (!folder) return;
      const names = await listDirectory(folder);
      const removed = names.filter((name) => name.endsWith(ending) && name.startsWith(fileSafe(prefix)));
      await Promise.all(removed.map((name) => removeFile(folder + name)));
      const entries = await openIndex(folder);
      for (const name of removed) entries.delete(name);
      await keepIndex(folder);
    },

    async clear(): Promise<void> {
      const folder = findFolder();
      index = new Map();
      if (folder) await removeFile(folder);
    },
  };
}
