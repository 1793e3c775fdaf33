import { createEmitter } from "@/core/emitter";
import { removeFile } from "@/platform/fileSystem";

/** How many hold each file. */
const holders = new Map<string, number>();
const resets = createEmitter();

/** Phones name files by bare paths too. Files that another app lends keep their own address. */
export const voiceFileUri = (uri: string): string => (uri.startsWith("/") ? `file://${uri}` : uri);

const isLent = (uri: string) => uri.startsWith("content://");

function decoded(uri: string): string {
  try {
    return decodeURI(uri);
  } catch {
    return uri;
  }
}

/** One name for each file: an iPhone has two paths to the same folder, and a path may come encoded or not. */
export const normalizeVoiceFileUri = (uri: string): string =>
  decoded(voiceFileUri(uri)).replace(/^file:\/\/\/private\/var\//, "file:///var/");

/** Protects a file from being cleaned up until the returned function is called. */
export function retainVoiceFile(uri: string): () => void {
  const name = normalizeVoiceFileUri(uri);
  holders.set(name, (holders.get(name) ?? 0) + 1);
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    const others = (holders.get(name) ?? 1) - 1;
    if (others > 0) holders.set(name, others);
    else holders.delete(name);
  };
}

export const isVoiceFileInUse = (uri: string): boolean => holders.has(normalizeVoiceFileUri(uri));

/** All recordings are about to be deleted: who holds one lets go of it at once. */
export const invalidateVoiceRecordings = resets.emit;
export const subscribeVoiceRecordingReset = resets.subscribe;

/** Never fails: what stays behind is found by the next clean-up. */
export async function deleteTemporaryClip(uri: string): Promise<void> {
  if (!uri || isLent(uri)) return;
  await removeFile(voiceFileUri(uri)).catch(() => undefined);
}
