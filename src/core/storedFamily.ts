import {
  createStoredState,
  type ListedStorage,
  SET_ASIDE,
  type StoredState,
  type StoredStateOptions,
} from "./storedState";
import { registerFamily } from "./storeRegistry";

/**
 * How the keys of one owner's data begin. Whoever adds such a family names it where the account reset spares it: its code
 * may not have run yet when another account takes over the phone.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the account fills it
export interface OwnerPrefixes {}

interface OwnersOptions<T> extends Omit<StoredStateOptions<T>, "key" | "syncDomain"> {
  follows: "owner";
  prefix: keyof OwnerPrefixes;
}

interface DevicesOptions<T> extends Omit<StoredStateOptions<T>, "key"> {
  follows: "account" | "phone";
  prefix: string;
  storage: ListedStorage;
}

/** The store of one owner or one device, whose id ends its key: the same one whenever it is asked for. */
export type StoredFamily<T> = (id: string) => StoredState<T>;

/** Stores of one kind, made as they are needed. Account reset and sync find those of earlier runs by themselves. */
export function createStoredFamily<T>(options: OwnersOptions<T> | DevicesOptions<T>): StoredFamily<T> {
  const { prefix } = options;
  const members = new Map<string, StoredState<T>>();

  function open(key: string): StoredState<T> {
    const member = members.get(key) ?? createStoredState<T>({ ...options, key });
    members.set(key, member);
    return member;
  }

  if (options.follows === "owner") return (owner) => open(prefix + encodeURIComponent(owner));
  const { storage, follows, syncDomain } = options;
  registerFamily({
    follows,
    syncDomain,
    async registerAll() {
      const keys = await storage.getAllKeys();
      for (const key of keys) if (key.startsWith(prefix) && !key.endsWith(SET_ASIDE)) open(key);
    },
  });
  return (id) => open(prefix + id);
}
