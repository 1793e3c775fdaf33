import { createLog } from "@/core/log";
import { DAY_MS } from "@/core/time";
import { type FileCacheLimits, openFileCache } from "@/platform/fileCache";
import { cacheDirectory, documentDirectory, removeFile, writeFile } from "@/platform/fileSystem";

const FOLDER = "tts-cache";
const log = createLog("TtsAudioStore");

const sounds = openFileCache({
  folder: FOLDER,
  ending: ".mp3",
  index: "index.json",
  limits: { maxFiles: 200, maxBytes: 80 * 1024 * 1024, maxAgeMs: 14 * DAY_MS },
});

/** Where early versions kept the sounds; the phone never cleaned up there. */
async function removeLegacyFolder(): Promise<void> {
  const documents = documentDirectory();
  if (documents) await removeFile(`${documents}${FOLDER}/`);
}

const errorName = (failure: unknown) => (failure instanceof Error ? failure.name : "unknown");

export const arrayBufferToBlobUrl = (bytes: Uint8Array): string =>
  URL.createObjectURL(new Blob([new Uint8Array(bytes)], { type: "audio/mpeg" }));

export function revokeBlobUrl(uri: string): void {
  if (uri.startsWith("blob:")) URL.revokeObjectURL(uri);
}

/** Where the sound lies, or null when it must be made anew. */
export const readTtsCache = sounds.find;

/**
 * Keeps a sound and answers from where it can be played; null when nobody wants it any more. Without a folder the sound
 * stays in memory, at an address that the caller must give back.
 */
export async function writeTtsCache(key: string, bytes: Uint8Array, isCurrent = () => true): Promise<string | null> {
  if (isCurrent() && !cacheDirectory()) return arrayBufferToBlobUrl(bytes);
  return sounds.keep(key, (uri) => writeFile(uri, bytes), isCurrent);
}

export const deleteTtsCachePrefix = (prefix: string): Promise<void> =>
  sounds.removeAll(prefix).catch((failure) => log.warn("清理缓存失败", errorName(failure)));

export async function pruneTtsCache(limits: Partial<FileCacheLimits> = {}): Promise<void> {
  try {
    await removeLegacyFolder();
    await sounds.prune(limits);
  } catch (failure) {
    log.warn("缓存维护失败", errorName(failure));
  }
}

export async function clearAllTtsCache(): Promise<void> {
  await Promise.allSettled([sounds.clear(), removeLegacyFolder()]);
}
