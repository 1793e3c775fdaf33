import type { createDisk } from "./files";

/** Keeps what was recorded in the phone's cache and answers where. */
export const clipKeeper =
  (disk: ReturnType<typeof createDisk>) =>
  async (name: string, type: string, bytes: Uint8Array<ArrayBuffer>): Promise<string> => {
    const folder = disk.folder("cache");
    // A browser gives the clip an address instead; the name after the # tells what it is.
    if (!folder) return `${URL.createObjectURL(new Blob([bytes], { type }))}#${name}`;
    await disk.write(folder + name, bytes);
    return folder + name;
  };
