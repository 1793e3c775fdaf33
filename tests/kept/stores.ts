import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Disk } from "@tests/phones";
import { vi } from "vitest";
import type { StoredFamily } from "@/core/storedFamily";
import type { StoredState, StoredStateOptions } from "@/core/storedState";

interface OpenStore {
  load(): Promise<unknown>;
  /** What the store would write now. */
  written(): unknown;
  change?(update: () => unknown): Promise<boolean>;
}

const root = join(import.meta.dirname, "../../src");
const sources = readdirSync(root, { recursive: true, encoding: "utf8" }).filter(
  (path) => /\.tsx?$/.test(path) && !path.includes(".test."),
);

/** Runs all that keeps a store, on this disk; answers the stores by their keys, and how those of families begin. */
export async function openStores(disk: Disk) {
  vi.resetModules();
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  const stores = new Map<string, OpenStore>();
  const families: { prefix: string; follows: string; open: StoredFamily<unknown> }[] = [];
  vi.doMock("@/core/storedState", async (load) => {
    const core = await load<typeof import("@/core/storedState")>();
    const createStoredState = <T>(options: StoredStateOptions<T>) => {
      const store = core.createStoredState(options);
      const { encode = (value: T) => value } = options;
      stores.set(options.key, { ...(store as StoredState<unknown>), written: () => encode(store.get()) });
      return store;
    };
    return { ...core, createStoredState };
  });
  vi.doMock("@/core/storedFamily", async (load) => {
    const core = await load<typeof import("@/core/storedFamily")>();
    const createStoredFamily = (options: Parameters<typeof core.createStoredFamily>[0]) => {
      const open = core.createStoredFamily(options);
      families.push({ ...options, open: open as StoredFamily<unknown> });
      return open;
    };
    return { ...core, createStoredFamily };
  });
  for (const file of sources.map((path) => join(root, path))) {
    if (readFileSync(file, "utf8").includes("createStored")) await import(/* @vite-ignore */ file);
  }
  vi.doUnmock("@/core/storedState");
  vi.doUnmock("@/core/storedFamily");
  const memory = await import("@/features/mind/memory/memoryStore");
  stores.set("@velmo_user_memory", { load: memory.loadMemoryStore, written: memory.getMemoriesForSync });

  /** The store of a key. One of a family is there once it is asked for. */
  function find(key: string): OpenStore | undefined {
    const family = families.find(({ prefix }) => key.startsWith(prefix));
    const id = key.slice(family?.prefix.length);
    family?.open(family.follows === "owner" ? decodeURIComponent(id) : id);
    return stores.get(key);
  }
  return { find, keys: () => [...stores.keys()], prefixes: families.map(({ prefix }) => prefix) };
}
