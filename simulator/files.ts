interface StoredFile {
  bytes: Uint8Array;
  modifiedAt: number;
}

const ROOT = "file:///phone/";

/** The phone's disk. A browser has none for the app, so it stays away until somebody puts it in. */
export function createDisk() {
  const files = new Map<string, StoredFile>();
  const folders = new Set<string>();
  let isMounted = false;
  const within = (uri: string) => [...files.keys()].filter((path) => path.startsWith(uri));

  return {
    faults: { writes: false },
    mount(next = true) {
      isMounted = next;
    },
    folder: (name: "documents" | "cache") => (isMounted ? `${ROOT}${name}/` : null),
    get: (uri: string) => files.get(uri),
    read(uri: string): Uint8Array {
      const file = files.get(uri);
      if (!file) throw new Error("no such file");
      return file.bytes;
    },
    write(uri: string, bytes: Uint8Array) {
      if (this.faults.writes) throw new Error("the disk is full");
      const folder = uri.slice(0, uri.lastIndexOf("/") + 1);
      if (!folders.has(folder)) throw new Error("no such folder");
      files.set(uri, { bytes, modifiedAt: Date.now() });
    },
    makeFolder(uri: string) {
      if (this.faults.writes) throw new Error("the disk is full");
      folders.add(uri);
    },
    list: (folder: string) => within(folder).map((path) => path.slice(folder.length)),
    remove(uri: string) {
      if (uri.endsWith("/")) folders.delete(uri);
      for (const path of uri.endsWith("/") ? within(uri) : [uri]) files.delete(path);
    },
    clear() {
      files.clear();
      folders.clear();
    },
  };
}
