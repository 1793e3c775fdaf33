import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import {
  documentDirectory,
  downloadFile,
  fileFacts,
  listDirectory,
  makeDirectory,
  moveFile,
  removeFile,
  writeFile,
} from "@/platform/fileSystem";

const log = createLog("DreamImageStore");
const FOLDER = "dream-images/";
const SVG = "data:image/svg+xml";
const ATTEMPTS = 2;
const PAUSE_MS = 600;
const STALL_MS = 15_000;

export const isRemoteDreamImageUri = (uri: string): boolean => /^https?:\/\//.test(uri);
/** Whether the phone drew the picture itself, since nobody painted one. */
export const isProceduralImageUri = (uri: string): boolean => uri.startsWith(SVG) || uri.startsWith("procedural-seed:");
export const isPersistedDreamImageUri = (uri: string): boolean =>
  !isRemoteDreamImageUri(uri) && (/^(?:file:\/\/|\/(?!\/))/.test(uri) || uri.includes(`/${FOLDER}`));
export const isSvgDreamImage = (uri: string): boolean => uri.endsWith(".svg") || isProceduralImageUri(uri);
/** The drawing itself, of an address that holds it. */
export const svgInAddress = (uri: string): string => decodeURIComponent(uri.slice(uri.indexOf(",") + 1));

function ownFolder(): string | null {
  const documents = documentDirectory();
  return documents && documents + FOLDER;
}

const stemOf = (entryId: string) => entryId.replace(/[^A-Za-z0-9_-]/g, "_");

/** A file takes its name only when it is whole. */
async function download(uri: string, file: string): Promise<void> {
  const part = `${file}.part`;
  for (let attempt = 1; ; attempt++) {
    try {
      await downloadFile(uri, part, STALL_MS);
      return await moveFile(part, file);
    } catch (failure) {
      log.warn("下载失败:", failure);
      await removeFile(part).catch(() => undefined);
      if (attempt === ATTEMPTS) throw failure;
      await wait(PAUSE_MS);
    }
  }
}

/** Where the picture now lies on the phone; its old address where it could not be kept. */
export async function persistDreamImageUri(uri: string, entryId: string, index: number): Promise<string> {
  const folder = ownFolder();
  const isSvg = uri.startsWith(SVG);
  if (!folder || !(isSvg || isRemoteDreamImageUri(uri))) return uri;
  const file = `${folder}${stemOf(entryId)}_${index}.${isSvg ? "svg" : "png"}`;
  try {
    await makeDirectory(folder);
    await (isSvg ? writeFile(file, svgInAddress(uri)) : download(uri, file));
    return file;
  } catch (failure) {
    log.warn("本地保存失败，使用原图链接:", failure);
    return uri;
  }
}

/** Keeps pictures one after another: a phone that just woke up is busy. None once its user has gone. */
export async function persistDreamImageUris(uris: readonly string[], entryId: string): Promise<string[]> {
  const scope = captureMemoryScope();
  const kept: string[] = [];
  for (const [index, uri] of uris.entries())
    kept.push(isMemoryScopeCurrent(scope) ? await persistDreamImageUri(uri, entryId, index) : uri);
  return kept;
}

/**
 * Where the picture can be seen; null for one that another phone keeps. The phone moves the app's folder with an update, so
 * that of a stored address only the name counts.
 */
export async function findDreamImage(uri: string): Promise<string | null> {
  if (!isPersistedDreamImageUri(uri)) return uri;
  const folder = ownFolder();
  const name = uri.split(`/${FOLDER}`)[1];
  const address = folder && name ? folder + name : uri;
  const { exists } = await fileFacts(address).catch(() => ({ exists: false }));
  return exists ? address : null;
}

/** Removes the pictures of dreams that are deleted. */
export async function deleteDreamImages(entryIds: readonly string[]): Promise<void> {
  const folder = ownFolder();
  if (!folder) return;
  const stems = new Set(entryIds.map(stemOf));
  const names = (await listDirectory(folder)).filter((name) => stems.has(name.replace(/_\d+\.\w+$/, "")));
  await Promise.all(names.map((name) => removeFile(folder + name)));
}

/** Removes all pictures with the account whose dreams they were: nobody can paint them again. */
export async function dropDreamImages(): Promise<void> {
  const folder = ownFolder();
  if (folder) await removeFile(folder);
}
