import { randomBase36 } from "@/core/ids";
import { asListOf, asRecord, asText } from "@/core/read";
import { changeOrTakeBack, createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { byId, type MergeShape } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import { aiAnonymizeDream } from "./poem";
import type { DreamBottleRecord, DreamEntry } from "./types";

const KEEP = 20;

function readBottle(stored: unknown): DreamBottleRecord | undefined {
  const record = asRecord(stored);
  const [id, content] = [record?.id, record?.content].map(asText);
  if (!record || !id || !content) return undefined;
  return { ...record, id, content, thrownAt: asText(record.thrownAt) ?? "", mood: asText(record.mood) ?? "" };
}
const readBottles = (stored: unknown) => asListOf(stored, readBottle)?.slice(-KEEP);

/** The bottles that the user threw from this account, the oldest first. */
export const dreamBottles = createStoredState<readonly DreamBottleRecord[]>({
  key: "@velmo_dreamBottles",
  storage: kv,
  follows: "account",
  syncDomain: "dream_bottles",
  empty: () => [],
  decode: readBottles,
});

/** What the user fished last from everybody's sea: a stranger's dream, beside which his own can be read. */
export const fishedDream = createStoredState<string>({
  key: "@velmo_fished_dream",
  storage: kv,
  follows: "account",
  empty: () => "",
  decode: asText,
});
export const rememberFished = (content: string): Promise<boolean> => fishedDream.change(() => content);

/**
 * Throws a dream into the sea. Takes as long as the poem, unless one is there already; null when the phone changed
 * hands meanwhile, or could not keep it.
 */
export async function throwBottle(
  dream: Pick<DreamEntry, "text" | "tags" | "mood">,
  poem?: string,
): Promise<DreamBottleRecord | null> {
  const scope = captureMemoryScope();
  const content = poem || (await aiAnonymizeDream(dream));
  if (!isMemoryScopeCurrent(scope)) return null;
  const id = `bottle_${Date.now()}_${randomBase36(6)}`;
  const bottle = { id, content, thrownAt: new Date().toISOString(), mood: dream.mood };
  return (await changeOrTakeBack(dreamBottles, (bottles) => [...bottles, bottle].slice(-KEEP))) ? bottle : null;
}

/** Any of the user's bottles; it stays in the sea. */
export async function pickBottle(): Promise<DreamBottleRecord | null> {
  const bottles = await dreamBottles.load();
  return bottles[Math.floor(Math.random() * bottles.length)] ?? null;
}

export async function retractBottle(id: string): Promise<boolean> {
  const isKnown = (await dreamBottles.load()).some((bottle) => bottle.id === id);
  return isKnown && dreamBottles.change((bottles) => bottles.filter((bottle) => bottle.id !== id));
}

export const bottlesShape: MergeShape<readonly DreamBottleRecord[]> = byId(
  ({ id }) => id,
  (bottles) => bottles.sort((one, other) => one.thrownAt.localeCompare(other.thrownAt)).slice(-KEEP),
);

export async function applyBottlesFromSync(
  data: unknown,
  join: (local: readonly DreamBottleRecord[], remote: readonly DreamBottleRecord[]) => readonly DreamBottleRecord[],
): Promise<void> {
  await dreamBottles.change((bottles) => join(bottles, readBottles(data) ?? []), { push: false });
}
