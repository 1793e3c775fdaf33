/*
 * Holds files and folders by their uri in memory and hands each change on to the backend, from
 * which `readKept` fills the memory again at the next start. Wait for `ready` before using the
 * disk, since kept files are missing until then. Folder uris end with a slash, and several methods
 * tell folders from files by it.
 */
import { openBackend } from "./textStore";

interface StoredFile {
  bytes: Uint8Array<ArrayBuffer>;
  modifiedAt: number;
}

const ROOT = "file:///phone/";
const OWN_FOLDERS = [`${ROOT}documents/`, `${ROOT}cache/`];
const MOUNTED = "phone.disk";
const page = typeof sessionStorage === "undefined" ? undefined : sessionStorage;

/**
 * The phone's disk, which outlives the app. A browser has none for the app, so it stays away until somebody puts it in.
 * Files are in memory too, so that tests can look at them at once.
 */
export function createDisk() {
  const files = new Map<string, StoredFile>();
  const folders = new Set<string>();
  // By the file object and not by its uri, so new content under an old uri gets a new address.
  const addresses = new Map<StoredFile, string>();
  const kept = openBackend<StoredFile | true>("velmo-files");
  const faults = { writes: false };
  const room = { bytes: Number.POSITIVE_INFINITY };
  const free = () => [...files.values()].reduce((left, { bytes }) => left - bytes.length, room.bytes);
  let isMounted = page?.getItem(MOUNTED) === "in";

  async function readKept() {
    for (const uri of await kept.keys()) {
      const item = await kept.get(uri);
      // A folder is kept as plain `true`, since it has no content.
      if (item === true) folders.add(uri);
      else if (item) files.set(uri, item);
    }
  }
  const ready = readKept();

  const passFaults = () => {
    if (faults.writes) throw new Error("the disk is full");
  };
  // Parents of a known folder count too: after `documents/a/b/` is made, `documents/a/` also
  // passes.
  const isFolder = (uri: string) => [...OWN_FOLDERS, ...folders].some((folder) => folder.startsWith(uri));
  const forget = (uri: string) => {
    const address = addresses.get(files.get(uri) as StoredFile);
    if (address) URL.revokeObjectURL(address);
    files.delete(uri);
  };
  // The checks all come before the first change, so a refused write leaves the old file as it was.
  // Its bytes count as free: with room for 100 and an old file of 60, a new one of 90 fits.
  function keep(uri: string, file: StoredFile) {
    passFaults();
    if (!isFolder(uri.slice(0, uri.lastIndexOf("/") + 1))) throw new Error("no such folder");
    if (file.bytes.length > free() + (files.get(uri)?.bytes.length ?? 0)) throw new Error("the disk is full");
    forget(uri);
    files.set(uri, file);
    return kept.apply({ set: [[uri, file]], remove: [] });
  }
  function read(uri: string): StoredFile {
    const file = files.get(uri);
    if (!file) throw new Error("no such file");
    return file;
  }
  function remove(uri: string) {
    // A uri with a slash at its end takes the folder and everything below it, any other just that
    // one path.
    const removed = uri.endsWith("/") ? [...files.keys(), ...folders].filter((path) => path.startsWith(uri)) : [uri];
    for (const path of removed) {
      forget(path);
      folders.delete(path);
    }
    return kept.apply({ set: [], remove: removed });
  }

  return {
    faults,
    /** What fits on it. */
    room,
    free,
    ready,
    mount(next = true) {
      isMounted = next;
      page?.setItem(MOUNTED, next ? "in" : "out");
    },
    folder: (name: "documents" | "cache") => (isMounted ? `${ROOT}${name}/` : null),
    get: (uri: string) => files.get(uri),
    read: (uri: string) => read(uri).bytes,
    write: (uri: string, bytes: Uint8Array) => keep(uri, { bytes: new Uint8Array(bytes), modifiedAt: Date.now() }),
    async move(from: string, to: string) {
      // The copy matters: `remove` revokes the address of the old object, and `address` would hand
      // out that dead one again for the same object.
      const file = { ...read(from) };
      await remove(from);
      await keep(to, file);
    },
    makeFolder(uri: string) {
      passFaults();
      folders.add(uri);
      return kept.apply({ set: [[uri, true]], remove: [] });
    },
    /** The names of what lies in the folder itself. */
    list(folder: string): string[] {
      const inside = [...files.keys(), ...folders].filter((path) => path.startsWith(folder) && path !== folder);
      // For `documents/`, the paths `documents/a/x` and `documents/a/y` both give `a`, which the
      // set tells once.
      return [...new Set(inside.map((path) => path.slice(folder.length).split("/")[0] ?? ""))];
    },
    remove,
    clear: () => remove(ROOT),
    /** Where the browser can play or load a file of this disk; any other address as it is. */
    address(uri: string): string {
      const file = files.get(uri);
      if (!file) return uri;
      const address = addresses.get(file) ?? URL.createObjectURL(new Blob([file.bytes]));
      addresses.set(file, address);
      return address;
    },
  };
}
