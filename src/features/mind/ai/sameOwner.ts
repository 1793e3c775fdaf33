import { getSleepInsightScope } from "@/features/user/account/insightScope";
import { ensureApiSession } from "@/features/user/account/session";

/**
 * For work of several requests: tells before the next one whether the phone still has the owner it had at the start.
 * Nobody's dream goes out under another's name.
 */
export async function holdOwner(): Promise<() => boolean> {
  await ensureApiSession();
  const owner = getSleepInsightScope()?.ownerKey;
  return () => getSleepInsightScope()?.ownerKey === owner;
}
