import { beginAccountDataReset } from "@/core/accountReset";
import { asListOf, asText } from "@/core/read";
import { createStoredState, SET_ASIDE } from "@/core/storedState";
import { registeredStores } from "@/core/storeRegistry";
import { kv } from "@/platform/kv";
import { secureStorage } from "@/platform/secureStore";
import { ownedKeys } from "./accountKeys";

/** Who deleted his account, as long as the phone may hold data that waited for his return. */
const owners = createStoredState<string[]>({
  key: "vl_deleted_owners_v1",
  storage: kv,
  follows: "phone",
  empty: () => [],
  decode: (stored) => asListOf(stored, asText),
});

/** His data goes with the next account reset. */
export const noteDeletedOwner = (ownerKey: string): Promise<boolean> =>
  owners.change((known) => (known.includes(ownerKey) ? known : [...known, ownerKey]));

/** Fails while something is left; the next reset then tries again. */
export async function removeDeletedOwners(): Promise<void> {
  const deleted = await owners.load();
  if (!deleted.length) return;
  const keys = new Set(deleted.flatMap(ownedKeys));
  const release = beginAccountDataReset("owner");
  try {
    const stores = registeredStores().filter(({ key }) => keys.has(key));
    await Promise.all(stores.map((store) => store.drain()));
    for (const key of [...keys].flatMap((name) => [name, name + SET_ASIDE])) await secureStorage.removeItem(key);
    for (const store of stores) store.forget();
  } finally {
    release();
  }
  const isNoted = await owners.change((known) => known.filter((owner) => !deleted.includes(owner)));
  if (!isNoted) throw new Error("deleted owners not noted");
}
