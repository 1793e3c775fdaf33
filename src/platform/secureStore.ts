import { createSerialQueue } from "@/core/async";
import type { TextStorage } from "@/core/storedState";
import { kv } from "./kv";
import { vlSecureStorage } from "./vlSecureStorage";
import type { VlSecureStorage } from "./vlSecureStorage.types";

/** Secrets that must never lie in the plain store, not even when the secure one fails. */
const NEVER_PLAIN = ["sleep_api_token", "sleep_guests_to_merge", "qel.wifi.creds.v1"];

type Read = (key: string) => Promise<string | null>;

/**
 * One door to the secure store. Values fall back to the plain store while the secure one fails; a copy found there is
 * therefore the newer one, and moves back as soon as it can.
 */
export function createSecureStore(native: VlSecureStorage | null, plain: TextStorage) {
  // A copy on its way back must not overtake a newer value.
  const steps = createSerialQueue();

  async function takePlainCopy(key: string): Promise<string | null> {
    const copy = await plain.getItem(key);
    if (copy === null || !native) return copy;
    try {
      await native.set(key, copy);
      await plain.removeItem(key);
    } catch {
      // The copy in the plain store stays, and moves at a later read.
    }
    return copy;
  }

  async function read(key: string, readNative: Read): Promise<string | null> {
    if (!NEVER_PLAIN.includes(key)) return (await takePlainCopy(key)) ?? readNative(key);
    return native && ((await readNative(key)) ?? takePlainCopy(key));
  }

  async function write(key: string, value: string): Promise<void> {
    try {
      if (!native) throw new Error("no secure store");
      await native.set(key, value);
      await plain.removeItem(key);
    } catch (failure) {
      if (NEVER_PLAIN.includes(key)) throw failure;
      await plain.setItem(key, value);
    }
  }

  async function remove(key: string, isStrict = NEVER_PLAIN.includes(key)): Promise<void> {
    const [removal] = await Promise.allSettled([native?.remove(key)]);
    await plain.removeItem(key);
    // A token that outlives the logout would open the account again.
    if (removal.status === "rejected" && isStrict) throw removal.reason;
  }

  const strict: Read = async (key) => (await native?.get(key)) ?? null;
  const secureSet = (key: string, value: string) => steps.run(() => write(key, value));
  const secureRemove = (key: string) => steps.run(() => remove(key));
  /** The secure store for stores: it rejects when the phone's fails, so that nobody takes that for an empty store. */
  const secureStorage: TextStorage = {
    isSecure: true,
    getItem: (key) => steps.run(() => read(key, strict)),
    setItem: secureSet,
    removeItem: (key) => steps.run(() => remove(key, true)),
  };
  return {
    secureStorage,
    /** A secure store that cannot be read counts as one without the value. */
    secureGet: (key: string) => steps.run(() => read(key, (name) => strict(name).catch(() => null))),
    secureSet,
    secureRemove,
  };
}

export const { secureStorage, secureGet, secureSet, secureRemove } = createSecureStore(vlSecureStorage, kv);
