import { createEmitter } from "@/core/emitter";
import { kv } from "@/platform/kv";

/** How the user last entered: "pending" asks at the next start. */
export type AccountEntryMode = "guest" | "user" | "pending";

const KEY = "@velmo_account_entry_v1";
const changes = createEmitter<[AccountEntryMode]>();

export const subscribeAccountEntryMode = changes.subscribe;

export async function getAccountEntryMode(): Promise<AccountEntryMode> {
  const stored = await kv.getItem(KEY);
  return stored === "guest" || stored === "user" ? stored : "pending";
}

export async function setAccountEntryMode(mode: AccountEntryMode): Promise<void> {
  try {
    await kv.setItem(KEY, mode);
  } finally {
    changes.emit(mode);
  }
}
