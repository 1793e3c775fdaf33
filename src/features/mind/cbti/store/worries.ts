/*
 * Keeps a list of worries for each user in secure storage, and every read or change of it goes
 * through withList. That finds out who is signed in, loads this user's list, runs the step only if
 * the same user is still in, and checks once more before it gives out the result. epoch is shared
 * by all steps: resetWorryMemory raises it, and steps begun before then end with null. opened
 * collects the lists that were used, so that drainWorryPersistence can wait for them.
 */
import { isAccountDataResetting } from "@/core/accountReset";
import { randomBase36 } from "@/core/ids";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { changeOrTakeBack, type StoredState } from "@/core/storedState";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { secureStorage } from "@/platform/secureStore";
import type { CbtiWorry } from "../types";

const LONGEST = 500;
const MOST_KEPT = 100;

/**
 * Without a text or an id that isn't empty there is no worry; the text itself may be empty. The
 * other fields fall back to null or "".
 */
function readWorry(value: unknown): CbtiWorry | undefined {
  const record = asRecord(value);
  const [id, text] = [asText(record?.id), asText(record?.text)];
  if (!record || !id || text === undefined) return undefined;
  const [nightDate = null, createdAt = "", reviewedAt = null] = [
    asText(record.nightDate),
    asText(record.createdAt),
    asText(record.reviewedAt),
  ];
  return { id, text, nightDate, createdAt, reviewedAt };
}

/** Oldest first. */
const lists = createStoredFamily<CbtiWorry[]>({
  prefix: "@velmo_cbti_worries_v2:",
  follows: "owner",
  storage: secureStorage,
  empty: () => [],
  decode: (stored) => asListOf(stored, readWorry),
});
const opened = new Set<StoredState<CbtiWorry[]>>();
let epoch = 0;

/** The steps of a user who has left end without effect. */
export function resetWorryMemory(): void {
  epoch += 1;
}

export async function drainWorryPersistence(): Promise<void> {
  await Promise.all([...opened].map((list) => list.drain()));
}

/** Works on the list of whoever is in; null when nobody is, or no longer the same. */
async function withList<T>(
  step: (list: StoredState<CbtiWorry[]>) => Promise<T>,
  session?: ApiUserSession,
): Promise<T | null> {
  const started = epoch;
  const user = session ?? (await captureApiUserSession().catch(() => null));
  if (!user) return null;
  const isHeld = () => started === epoch && !isAccountDataResetting();
  // isHeld is asked again after the wait, because the user can leave during it. A session check
  // that throws counts as no.
  const isCurrent = async () => isHeld() && (await isApiUserSessionCurrent(user).catch(() => false)) && isHeld();
  const list = lists(user.userId);
  opened.add(list);
  await list.load();
  if (!(await isCurrent())) return null;
  const result = await step(list);
  // The step has already run: null here withholds its result but doesn't undo its change.
  return (await isCurrent()) ? result : null;
}

export const loadWorries = async (session?: ApiUserSession): Promise<CbtiWorry[]> =>
  (await withList(async (list) => list.get(), session)) ?? [];

/** The new note, or null when it could not be kept: "noted" would then be a lie. */
export async function addWorry(
  text: string,
  nightDate: string | null,
  session?: ApiUserSession,
): Promise<CbtiWorry | null> {
  const now = new Date();
  const worry: CbtiWorry = {
    id: `w_${now.getTime()}_${randomBase36(6)}`,
    text: text.trim().slice(0, LONGEST),
    nightDate,
    createdAt: now.toISOString(),
    reviewedAt: null,
  };
  // With 100 notes kept, the next one pushes out the oldest.
  const isKept = await withList((list) => changeOrTakeBack(list, (all) => [...all, worry].slice(-MOST_KEPT)), session);
  return isKept ? worry : null;
}

export const unreviewedNightWorries = async (session?: ApiUserSession): Promise<CbtiWorry[]> =>
  (await loadWorries(session)).filter(({ nightDate, reviewedAt }) => nightDate && !reviewedAt);

export async function markWorriesReviewed(ids: readonly string[], session?: ApiUserSession): Promise<void> {
  const reviewedAt = new Date().toISOString();
  const mark = (worry: CbtiWorry) => (ids.includes(worry.id) ? { ...worry, reviewedAt } : worry);
  await withList((list) => list.change((all) => all.map(mark)), session);
}

export async function clearCbtiWorries(session?: ApiUserSession): Promise<void> {
  await withList((list) => list.change(() => []), session);
}
