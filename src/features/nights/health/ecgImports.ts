import { asNumber } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";

/**
 * A band keeps its ECGs, and whoever links it next would get them. What began before this moment was deleted here or
 * belongs to the phone's former user. Its key is none that the account reset removes.
 */
const importsFrom = createStoredState<number>({
  key: "ecgImportsFrom",
  storage: kv,
  follows: "phone",
  empty: () => 0,
  decode: asNumber,
});

/** Keeps ECGs from before this moment out; answers whether that is noted for good. */
export const closeImports = (until = Date.now()): Promise<boolean> =>
  importsFrom.change((from) => Math.max(from, until));

export async function mayImport(startedAt: number): Promise<boolean> {
  const from = await importsFrom.load();
  return importsFrom.isLoaded() && startedAt > from;
}
