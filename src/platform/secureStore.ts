import type { TextStorage } from "@/core/storedState";
import { kv } from "./kv";
import { vlSecureStorage } from "./vlSecureStorage";
import type { VlSecureStorage } from "./vlSecureStorage.types";

/** Secrets that must never lie in the plain store, not even when the secure one fails. */
const NEVER_PLAIN = ["sleep_api_token", "qel.wifi.creds.v1"];

/**
 * One door to the secure store. Values fall back to the plain store while the secure one fails; a copy found there is
 * therefore the newer one, and moves back as soon as it can.
 */
export function createSecureStore(native: VlSecureStorage | null, plain: TextStorage): TextStorage {
  const readNative = async (key: string) => (await native?.get(key).catch(() => null)) ?? null;

  async function takePlainCopy(key: string): Promise<string | null> {
    const copy = await plain.getItem(key);
    if (copy === null || !native) return copy;
    try {
      await native.set(key, copy);
      await plain.removeItem(key);
    } catch {
      // The copy stays and moves at a later read.
    }
    return copy;
  }

  return {
    async getItem(key) {
      if (!NEVER_PLAIN.includes(key)) return (await takePlainCopy(key)) ?? readNative(key);
      return native && ((await readNative(key)) ?? takePlainCopy(key));
    },

    async setItem(key, value) {
      if (NEVER_PLAIN.includes(key)) {
        if (!native) throw new Error("no secure store");
        await native.set(key, value);
        await plain.removeItem(key);
        return;
      }
      try {
        if (!native) throw new Error("no secure store");
        await native.set(key, value);
        await plain.removeItem(key);
      } catch {
        await plain.setItem(key, value);
      }
    },

    async removeItem(key) {
      const failure = await native?.remove(key).then(
        () => undefined,
        (reason: unknown) => reason ?? new Error("not removed"),
      );
      await plain.removeItem(key);
      // A token that outlives the logout would open the account again.
      if (failure && NEVER_PLAIN.includes(key)) throw failure;
    },
  };
}

export const secureStorage = createSecureStore(vlSecureStorage, kv);
export const secureGet = (key: string) => secureStorage.getItem(key);
export const secureSet = (key: string, value: string) => secureStorage.setItem(key, value);
export const secureRemove = (key: string) => secureStorage.removeItem(key);
