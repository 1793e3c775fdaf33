import { createLog } from "@/core/log";
import { storeWatcher } from "@/core/storeRegistry";
import { kv } from "@/platform/kv";
import { createMemoryUserFactDb } from "./factDb";
import { createSqliteUserFactDb } from "./sqliteFactDb";
import type { UserFact, UserFactDb } from "./types";

/** The list in which older versions of the app kept the facts. */
export const LEGACY_STORAGE_KEY = "@velmo_user_facts_v1";
export const MIGRATION_FLAG_KEY = "@velmo_user_facts_sqlite_migrated";
/** Set while the former account's facts may still lie in the database, also across restarts. */
export const FACT_RESET_PENDING_KEY = "@velmo_user_facts_reset_pending";
/** Set when the database may lack what the cloud was told: facts were learned without it, or it is being emptied. */
const APART_KEY = "@velmo_user_facts_apart";

const log = createLog("user-facts");
let opening: Promise<UserFactDb> | undefined;

async function openSqlite(): Promise<UserFactDb> {
  const db = await createSqliteUserFactDb();
  if ((await kv.getItem(FACT_RESET_PENDING_KEY)) !== null) {
    await db.reset();
    await kv.removeItem(FACT_RESET_PENDING_KEY);
  }
  await db.init();
  return db;
}

async function importLegacyFacts(db: UserFactDb): Promise<void> {
  if ((await kv.getItem(MIGRATION_FLAG_KEY)) === "1") return;
  try {
    const stored = await kv.getItem(LEGACY_STORAGE_KEY);
    if (stored !== null) {
      const facts: unknown = JSON.parse(stored);
      if (Array.isArray(facts)) await db.upsertMany(facts as UserFact[]);
      await kv.removeItem(LEGACY_STORAGE_KEY);
    }
    await kv.setItem(MIGRATION_FLAG_KEY, "1");
  } catch {
    // The old list stays where it is, and the next start tries again.
  }
}

async function open(): Promise<UserFactDb> {
  const db = await openSqlite().catch(createMemoryUserFactDb);
  if (db.isDurable) await importLegacyFacts(db);
  else await kv.setItem(APART_KEY, "1");
  if ((await kv.getItem(APART_KEY)) === null) return db;
  // These facts must meet the cloud's before they may go there.
  await storeWatcher()?.lost("user_facts");
  if (db.isDurable) await kv.removeItem(APART_KEY);
  return db;
}

/** The facts of this run of the app; opened by the first caller, and again after a failure. */
export function getUserFactDb(): Promise<UserFactDb> {
  opening ??= open().catch((failure: unknown) => {
    opening = undefined;
    throw failure;
  });
  return opening;
}

/** Removes the former account's facts; what can't be removed now goes before the next use. */
export async function resetUserFactDbForAccountSwitch(): Promise<void> {
  const opened = await opening?.catch(() => undefined);
  try {
    // The sync's notes go later than the facts. Were the app to end in between, nothing would be sent over the cloud's.
    await kv.multiSet([
      [APART_KEY, "1"],
      [FACT_RESET_PENDING_KEY, "1"],
    ]);
    try {
      await opened?.reset();
      await (await createSqliteUserFactDb()).reset();
      await kv.removeItem(FACT_RESET_PENDING_KEY);
    } catch {
      log.warn("native cleanup deferred");
    }
  } finally {
    opening = undefined;
  }
}
