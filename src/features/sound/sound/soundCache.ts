import { createLog } from "@/core/log";
import { asNumber, asRecord, parseJson } from "@/core/read";
import type { BundledSound } from "@/platform/audio.types";
import { bundledAddress } from "@/platform/audioPlayer";
import {
  documentDirectory,
  downloadFile,
  fileFacts,
  listDirectory,
  makeDirectory,
  moveFile,
  readTextFile,
  removeFile,
  writeFile,
} from "@/platform/fileSystem";

const log = createLog("soundCache");
const MAX_FILES = 30;
const MAX_BYTES = 80 * 1024 * 1024;
/** Anything smaller is a broken download or an error page. */
const MIN_BYTES = 80_000;

interface Entry {
  lastAccessAt: number;
  size: number;
}

let index: Map<string, Entry> | undefined;
let folderMade: Promise<void> | undefined;
const downloads = new Map<string, Promise<string>>();
const bundled = new Map<BundledSound["resource"], string>();

function cacheFolder(): string | null {
  const documents = documentDirectory();
  return documents && `${documents}sounds/`;
}

const safeFileName = (id: string) => `${id.replace(/[^A-Za-z0-9_-]/g, "_")}.mp3`;

async function readIndex(folder: string): Promise<Map<string, Entry>> {
  const text = await readTextFile(`${folder}cache_index.json`).catch(() => "");
  const stored = Object.entries(asRecord(parseJson(text)) ?? {});
  return new Map(
    stored.map(([name, entry]) => {
      const { lastAccessAt, size } = asRecord(entry) ?? {};
      return [name, { lastAccessAt: asNumber(lastAccessAt) ?? 0, size: asNumber(size) ?? 0 }];
    }),
  );
}

async function openIndex(folder: string): Promise<Map<string, Entry>> {
  const read = index ?? (await readIndex(folder));
  index ??= read;
  return index;
}

async function writeIndex(folder: string): Promise<void> {
  if (!index) return;
  await writeFile(`${folder}cache_index.json`, JSON.stringify(Object.fromEntries(index))).catch(() => undefined);
}

async function evictOldFilesIfNeeded(folder: string, entries: Map<string, Entry>): Promise<void> {
  let total = [...entries.values()].reduce((sum, { size }) => sum + size, 0);
  if (entries.size <= MAX_FILES && total <= MAX_BYTES) return;
  const oldestFirst = [...entries].sort(([, a], [, b]) => a.lastAccessAt - b.lastAccessAt);
  for (const [name, { size }] of oldestFirst) {
    if (entries.size <= MAX_FILES && total <= MAX_BYTES) break;
    await removeFile(folder + name).catch(() => undefined);
    entries.delete(name);
    total -= size;
  }
  await writeIndex(folder);
}

/** The file takes its name only when it is whole. */
async function download(folder: string, name: string, address: string): Promise<string> {
  const file = folder + name;
  const unfinished = `${file}.part`;
  try {
    await downloadFile(address, unfinished);
    const { size } = await fileFacts(unfinished);
    if (size < MIN_BYTES) throw new Error(`only ${size} bytes`);
    await moveFile(unfinished, file);
    const entries = await openIndex(folder);
    entries.set(name, { lastAccessAt: Date.now(), size });
    await writeIndex(folder);
    void evictOldFilesIfNeeded(folder, entries);
    return file;
  } catch (failure) {
    await removeFile(unfinished).catch(() => undefined);
    throw failure;
  }
}

async function openFolder(folder: string): Promise<void> {
  await makeDirectory(folder);
  // The app may have ended in the middle of a download.
  const unfinished = (await listDirectory(folder)).filter((name) => name.endsWith(".part"));
  await Promise.all(unfinished.map((name) => removeFile(folder + name).catch(() => undefined)));
}

async function resolveCached(folder: string, name: string, address: string): Promise<string> {
  folderMade ??= openFolder(folder);
  await folderMade.catch((failure) => {
    folderMade = undefined;
    throw failure;
  });
  const { exists, size } = await fileFacts(folder + name);
  if (exists && size >= MIN_BYTES) {
    (await openIndex(folder)).set(name, { lastAccessAt: Date.now(), size });
    void writeIndex(folder);
    return folder + name;
  }
  const running = downloads.get(name) ?? download(folder, name, address);
  downloads.set(name, running);
  return running.finally(() => downloads.delete(name));
}

/** Where to play a sound from: its file on the phone, or the address while there is none. */
export async function resolveSoundUri(id: string, address: string): Promise<string> {
  const folder = cacheFolder();
  if (!folder) return address;
  try {
    return await resolveCached(folder, safeFileName(id), address);
  } catch (failure) {
    log.warn("缓存失败，回退远程 URI:", id, failure);
    return address;
  }
}

export async function resolveBundledAssetUri(sound: BundledSound): Promise<string | BundledSound> {
  const known = bundled.get(sound.resource);
  if (known) return known;
  try {
    const address = await bundledAddress(sound);
    if (address) bundled.set(sound.resource, address);
    return address ?? sound;
  } catch (failure) {
    log.warn("内置音源解析失败，回退模块 ID:", failure);
    return sound;
  }
}

export async function isSoundCached(id: string): Promise<boolean> {
  const folder = cacheFolder();
  if (!folder) return false;
  return fileFacts(folder + safeFileName(id)).then(
    ({ exists }) => exists,
    () => false,
  );
}

export async function clearSoundCache(): Promise<void> {
  const folder = cacheFolder();
  if (!folder) return;
  try {
    await removeFile(folder);
    index = new Map();
    folderMade = undefined;
  } catch {
    // What is on the disk stays known.
  }
}
