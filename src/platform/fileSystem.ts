import { Directory, File, Paths, UploadType } from "expo-file-system";
import { unlessStalled } from "@/core/async";
import type { FileFacts, FileUpload, UploadAnswer } from "./fileSystem.types";

const folder = (directory: Directory) => directory.uri.replace(/\/*$/, "/");

/** The folder for what must stay; null where files cannot be kept. */
export const documentDirectory = (): string | null => folder(Paths.document);
/** The folder that the phone may empty when it runs out of room. */
export const cacheDirectory = (): string | null => folder(Paths.cache);

/** The bytes that still fit on the phone. */
export const freeSpace = (): number => Paths.availableDiskSpace ?? Number.POSITIVE_INFINITY;

export async function fileFacts(uri: string): Promise<FileFacts> {
  const { exists, size, modificationTime } = new File(uri).info();
  return { exists, size: size ?? 0, modifiedAt: modificationTime ?? 0 };
}

export async function makeDirectory(uri: string): Promise<void> {
  new Directory(uri).create({ intermediates: true, idempotent: true });
}

/** The names in a folder; none when there is no such folder. */
export async function listDirectory(uri: string): Promise<string[]> {
  const directory = new Directory(uri);
  return directory.exists ? directory.list().map(({ name }) => name) : [];
}

export const readTextFile = (uri: string): Promise<string> => new File(uri).text();
export const readFileBytes = (uri: string): Promise<Uint8Array> => new File(uri).bytes();
export const writeFile = (uri: string, content: string | Uint8Array): Promise<void> => new File(uri).write(content);
export const copyFile = (from: string, to: string): Promise<void> => new File(from).copy(new File(to));
export const moveFile = (from: string, to: string): Promise<void> =>
  new File(from).move(new File(to), { overwrite: true });

/** Removes a file or a folder with all that is in it; one that is missing is no failure. */
export async function removeFile(uri: string): Promise<void> {
  const item = uri.endsWith("/") ? new Directory(uri) : new File(uri);
  if (item.exists) item.delete();
}

/**
 * Rejects unless the server answered with the whole file, and when nothing comes for `stallMs`; a part of it may then be
 * left at `uri`.
 */
export async function downloadFile(address: string, uri: string, stallMs: number): Promise<void> {
  await unlessStalled(stallMs, (signal, alive) =>
    File.downloadFileAsync(address, new File(uri), { idempotent: true, signal, onProgress: alive }),
  );
}

/** Sends the file as the one part "file" of a form. Rejects when no answer came. */
export async function uploadFile(address: string, uri: string, options: FileUpload): Promise<UploadAnswer> {
  const { status, body } = await new File(uri).upload(address, {
    ...options,
    uploadType: UploadType.MULTIPART,
    fieldName: "file",
    sessionType: "foreground",
  });
  return { status, body };
}
