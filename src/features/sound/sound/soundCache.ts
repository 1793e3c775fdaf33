import { createLog } from "@/core/log";
import type { BundledSound } from "@/platform/audio.types";
import { bundledAddress } from "@/platform/audioPlayer";
import { openFileCache } from "@/platform/fileCache";
import { downloadFile } from "@/platform/fileSystem";

const log = createLog("soundCache");
const STALL_MS = 20_000;

const sounds = openFileCache({
  folder: "sounds",
  ending: ".mp3",
  index: "cache_index.json",
  limits: { maxFiles: 30, maxBytes: 80 * 1024 * 1024, maxAgeMs: Number.POSITIVE_INFINITY },
  stays: true,
  // Less is a download cut short, or an error page.
  leastBytes: 80_000,
});
const bundled = new Map<BundledSound["resource"], string>();

/** Where to play a sound from: its file on the phone, or the address while there is none. */
export async function resolveSoundUri(id: string, address: string): Promise<string> {
  try {
    return (await sounds.fetch(id, (uri) => downloadFile(address, uri, STALL_MS))) ?? address;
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

export const isSoundCached = async (id: string): Promise<boolean> => (await sounds.find(id)) !== null;
export const pruneSoundCache = () => sounds.prune();
export const clearSoundCache = (): Promise<void> => sounds.clear().catch(() => undefined);
