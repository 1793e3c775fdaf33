/**
 * What stored data follows. The account's is forgotten when another account takes over the phone. An owner's has his
 * name in its key: it waits for his return, and goes when he deletes his account. The phone's stays.
 */
export type Follows = "account" | "owner" | "phone";

/**
 * Tells every store that data of the phone's former account is being removed: meanwhile nothing of that kind is written.
 * Only the account reset itself may begin one.
 */
const removals: Record<"account" | "owner", number> = { account: 0, owner: 0 };

export const isBeingRemoved = (follows: Follows): boolean => follows !== "phone" && removals[follows] > 0;
export const isAccountDataResetting = (): boolean => isBeingRemoved("account");

/** Returns the release; calling it again does nothing. */
export function beginAccountDataReset(follows: "account" | "owner" = "account"): () => void {
  removals[follows] += 1;
  let released = false;
  return () => {
    if (!released) removals[follows] -= 1;
    released = true;
  };
}
