/*
 * Keeps spoken sounds as files in the phone's cache folder, beside an index of when each was last
 * used and how large it is. The index is read from disk once, then lives in memory, shared by all
 * functions here, and is written back through a queue after changes. Storing a sound also starts a
 * pruning, which goes by the files really in the folder and takes only times and missing sizes
 * from the index. Pruning and deletion by prefix log their failures, while a failed write of a
 * sound reaches the caller.
 */
import { createSerialQueue, singleFlight } from "@/core/async";
import { createLog } from "@/core/log";
import { asNumber, asRecord, parseJson } from "@/core/read";
import { DAY_MS } from "@/core/time";
import {
  cacheDirectory,
  documentDirectory,
  fileFacts,
  listDirectory,
  makeDirectory,
  moveFile,
  readTextFile,
  removeFile,
  writeFile,
} from "@/platform/fileSystem";

const FOLDER = "tts-cache/";
const INDEX_NAME = "index.json";
const ENDING = ".mp3";
/**
 * Applied only when pruning runs, so the folder may exceed them for a while. The bytes come to
 * 83,886,080.
 */
const LIMITS = { maxAgeMs: 14 * DAY_MS, maxBytes: 80 * 1024 * 1024, maxFiles: 200 };

interface TtsCacheIndexEntry {
  lastAccessAt: number;
  size: number;
}
type Index = Map<string, TtsCacheIndexEntry>;

const log = createLog("TtsAudioStore");
const indexWrites = createSerialQueue();
let index: Index | undefined;

const cacheFolder = () => {
  const parent = cacheDirectory();
  return parent && parent + FOLDER;
};
/** Where early versions kept the sounds; the phone never cleaned up there. */
const legacyFolder = () => {
  const parent = documentDirectory();
  return parent && parent + FOLDER;
};

/**
 * The keys chat:1 and chat/1 both become chat_1, so keys must differ in more than the replaced
 * characters.
 */
const fileSafe = (key: string) => key.replace(/[^a-zA-Z0-9_-]/g, "_");
const errorName = (failure: unknown) => (failure instanceof Error ? failure.name : "unknown");

/**
 * An entry without a numeric access time is dropped, so that the file's own time is used; a
 * missing size becomes 0. Text that holds no record gives an empty index.
 */
function decodeIndex(text: string): Index {
  return new Map(
    Object.entries(asRecord(parseJson(text)) ?? {}).flatMap(([name, stored]) => {
      const entry = asRecord(stored);
      const lastAccessAt = asNumber(entry?.lastAccessAt);
      return lastAccessAt === undefined ? [] : [[name, { lastAccessAt, size: asNumber(entry?.size) ?? 0 }]];
    }),
  );
}

async function openIndex(folder: string): Promise<Index> {
  if (!index) {
    const text = await readTextFile(folder + INDEX_NAME).catch(() => "");
    // Another caller may have set the index during the read; replacing it here would lose the
    // entries added since.
    index ??= decodeIndex(text);
  }
  return index;
}

/** A lost index costs nothing: the files' own times stand in. */
const keepIndex = (folder: string): Promise<void> =>
  indexWrites
    .run(async () => {
      // The map is turned into text only when its turn comes, so it includes changes made while
      // the write was waiting.
      if (index) await writeFile(folder + INDEX_NAME, JSON.stringify(Object.fromEntries(index)));
    })
    .catch(() => undefined);

export const arrayBufferToBlobUrl = (bytes: Uint8Array): string =>
  URL.createObjectURL(new Blob([new Uint8Array(bytes)], { type: "audio/mpeg" }));

export function revokeBlobUrl(uri: string): void {
  // File addresses pass through untouched, so whatever writeTtsCache returned can be handed in.
  if (uri.startsWith("blob:")) URL.revokeObjectURL(uri);
}

/** Where the sound lies, or null when it must be made anew. */
export async function readTtsCache(key: string): Promise<string | null> {
  const folder = cacheFolder();
  if (!folder) return null;
  const name = fileSafe(key) + ENDING;
  try {
    const { exists, size } = await fileFacts(folder + name);
    // An empty file counts as missing, so the sound is made again.
    if (!exists || !size) return null;
    // Each read renews the access time, which puts the sound among the last to be pruned.
    (await openIndex(folder)).set(name, { lastAccessAt: Date.now(), size });
    void keepIndex(folder);
    return folder + name;
  } catch {
    return null;
  }
}

/**
 * Keeps a sound and answers from where it can be played; null when nobody wants it any more. Without a folder the sound
 * stays in memory, at an address that the caller must give back.
 */
export async function writeTtsCache(key: string, bytes: Uint8Array, isCurrent = () => true): Promise<string | null> {
  if (!isCurrent()) return null;
  const folder = cacheFolder();
  if (!folder) return arrayBufferToBlobUrl(bytes);
  await makeDirectory(folder);
  if (!isCurrent()) return null;
  const name = fileSafe(key) + ENDING;
  // A write that is cut short must not pass for the sound.
  const draft = `${folder}${fileSafe(key)}.part${ENDING}`;
  // For the key chat_1 the draft is chat_1.part.mp3. It ends like a sound, so pruning also finds
  // one that was left behind.
  await writeFile(draft, bytes);
  const entries = await openIndex(folder);
  // Asked again after the slow steps and directly before the move, so a sound that is no longer
  // wanted never gets its final name.
  if (!isCurrent()) {
    await removeFile(draft);
    return null;
  }
  await moveFile(draft, folder + name);
  entries.set(name, { lastAccessAt: Date.now(), size: bytes.length });
  await keepIndex(folder);
  void pruneInBackground();
  return folder + name;
}

export async function deleteTtsCachePrefix(prefix: string): Promise<void> {
  const folder = cacheFolder();
  if (!folder) return;
  try {
    const names = await listDirectory(folder);
    // The prefix is changed just as the keys were, so "chat:" finds chat_1.mp3. The index file has
    // another ending and stays.
    const removed = names.filter((name) => name.endsWith(ENDING) && name.startsWith(fileSafe(prefix)));
    await Promise.all(removed.map((name) => removeFile(folder + name)));
    const entries = await openIndex(folder);
    for (const name of removed) entries.delete(name);
    await keepIndex(folder);
  } catch (failure) {
    log.warn("清理缓存失败", errorName(failure));
  }
}

interface CachedFile extends TtsCacheIndexEntry {
  name: string;
}

async function lookAt(folder: string, name: string, known: TtsCacheIndexEntry | undefined): Promise<CachedFile> {
  const { size, modifiedAt } = await fileFacts(folder + name);
  // Some phones tell seconds.
  const writtenAt = modifiedAt < 1e12 ? modifiedAt * 1000 : modifiedAt;
  // The index knows the last use, the file only its last change, so the index goes first. A file
  // with neither time counts as used now and isn't deleted for its age.
  return { name, size: size || (known?.size ?? 0), lastAccessAt: known?.lastAccessAt ?? (writtenAt || Date.now()) };
}

/** The newest files that fit the limits. */
function selectKept(files: CachedFile[], limits: typeof LIMITS, now: number): CachedFile[] {
  let total = 0;
  return files
    .filter(({ lastAccessAt }) => now - lastAccessAt <= limits.maxAgeMs)
    .sort((a, b) => b.lastAccessAt - a.lastAccessAt)
    .filter(({ size }, position) => {
      // Files that are dropped count too, so after the first one over the limit all older ones go:
      // with 80 MB allowed, sizes of 50, 40 and 10 keep only the first.
      total += size;
      return position < limits.maxFiles && total <= limits.maxBytes;
    });
}

export async function pruneTtsCache(limits: Partial<typeof LIMITS> = {}): Promise<void> {
  const folder = cacheFolder();
  if (!folder) return;
  try {
    const legacy = legacyFolder();
    // If both folders were the same, this would delete the sounds in use.
    if (legacy && legacy !== folder) await removeFile(legacy);
    const entries = await openIndex(folder);
    const names = (await listDirectory(folder)).filter((name) => name.endsWith(ENDING));
    const now = Date.now();
    const files = await Promise.all(names.map((name) => lookAt(folder, name, entries.get(name))));
    const kept = selectKept(files, { ...LIMITS, ...limits }, now);
    const isKept = new Set(kept.map(({ name }) => name));
    await Promise.all(names.filter((name) => !isKept.has(name)).map((name) => removeFile(folder + name)));
    // Rebuilt from the kept files, which also drops entries whose files the system has removed.
    index = new Map(kept.map(({ name, lastAccessAt, size }) => [name, { lastAccessAt, size }]));
    await keepIndex(folder);
  } catch (failure) {
    log.warn("缓存维护失败", errorName(failure));
  }
}
const pruneInBackground = singleFlight(pruneTtsCache);

export async function clearAllTtsCache(): Promise<void> {
  // An empty map, not undefined, or the next use would read the old index file back if it could
  // not be deleted.
  index = new Map();
  // The folders are cleared independently: a failure in one neither stops the other nor reaches
  // the caller.
  await Promise.allSettled([cacheFolder(), legacyFolder()].map(async (folder) => folder && removeFile(folder)));
}
