/*
 * Does the file operations in a browser on the simulated phone's disk. Operations on stored files
 * wait through `opened` until the disk is ready, while the folder addresses and `freeSpace` answer
 * at once. Addresses in the browser's memory take another way: their facts and bytes are fetched,
 * and removing one revokes it.
 */
import { phone } from "@simulator/phone";
import { unlessStalled } from "@/core/async";
import type { FileFacts, FileUpload, UploadAnswer } from "./fileSystem.types";

const { disk } = phone;
const opened = () => disk.ready.then(() => disk);

export const documentDirectory = (): string | null => disk.folder("documents");
export const cacheDirectory = (): string | null => disk.folder("cache");

export const freeSpace = (): number => disk.free();

/** What was recorded lives in the browser's memory, under an address of its own. */
const isInMemory = (uri: string) => uri.startsWith("blob:");

export async function fileFacts(uri: string): Promise<FileFacts> {
  if (isInMemory(uri)) return { exists: true, size: (await (await fetch(uri)).blob()).size, modifiedAt: 0 };
  // A missing file is no failure here: it has size 0 and time 0.
  const file = (await opened()).get(uri);
  return { exists: file !== undefined, size: file?.bytes.length ?? 0, modifiedAt: file?.modifiedAt ?? 0 };
}

export const makeDirectory = async (uri: string): Promise<void> => (await opened()).makeFolder(uri);
export const listDirectory = async (uri: string): Promise<string[]> => (await opened()).list(uri);
export const readFileBytes = async (uri: string): Promise<Uint8Array> =>
  isInMemory(uri) ? new Uint8Array(await (await fetch(uri)).arrayBuffer()) : (await opened()).read(uri);
export const readTextFile = async (uri: string): Promise<string> => new TextDecoder().decode(await readFileBytes(uri));
export const writeFile = async (uri: string, content: string | Uint8Array): Promise<void> =>
  (await opened()).write(uri, typeof content === "string" ? new TextEncoder().encode(content) : content);
/**
 * Goes through `readFileBytes`, so a recording in memory can be copied to the disk; `moveFile`
 * knows only the disk.
 */
export const copyFile = async (from: string, to: string): Promise<void> => writeFile(to, await readFileBytes(from));
export const moveFile = async (from: string, to: string): Promise<void> => (await opened()).move(from, to);
export async function removeFile(uri: string): Promise<void> {
  // The address may carry a name after "#", which isn't part of what the browser registered.
  if (isInMemory(uri)) URL.revokeObjectURL(uri.split("#")[0]!);
  else await (await opened()).remove(uri);
}

export async function downloadFile(address: string, uri: string, stallMs: number): Promise<void> {
  const file = await unlessStalled(stallMs, async (signal, alive) => {
    const response = await fetch(address, { signal });
    // `fetch` also resolves for a 404, whose error page would otherwise be stored as the file.
    if (!response.ok) throw new Error(`http_${response.status}`);
    const watch = new TransformStream({
      transform(bytes, passed) {
        // Each piece that arrives counts as a sign of life, so a slow download may take longer
        // than `stallMs` in all.
        alive();
        passed.enqueue(bytes);
      },
    });
    return new Response(response.body?.pipeThrough(watch)).arrayBuffer();
  });
  // Written only when the whole body is there, so a broken download leaves an earlier file as it
  // was.
  await writeFile(uri, new Uint8Array(file));
}

export async function uploadFile(address: string, uri: string, options: FileUpload): Promise<UploadAnswer> {
  const { headers, mimeType, signal } = options;
  const stored = (await opened()).get(uri);
  // What the disk doesn't hold, such as a recording in memory, is fetched from its own address.
  const content = stored?.bytes ?? (await (await fetch(uri)).arrayBuffer());
  const form = new FormData();
  // The name is what follows the last "/" or "#": "rain/a.mp3" gives "a.mp3", and
  // "blob:1#night.m4a" gives "night.m4a".
  form.append("file", new Blob([content], { type: mimeType }), uri.split(/[/#]/).at(-1));
  const response = await fetch(address, { method: "POST", headers, body: form, signal });
  return { status: response.status, body: await response.text() };
}
