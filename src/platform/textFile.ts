import { openDatabaseAsync } from "expo-sqlite";
import { once } from "@/core/async";
import type { KeyValueStore } from "./kv.types";

/**
 * Texts by key in an SQLite file, without a limit on their length. Every change is one statement on one connection:
 * it is kept whole or not at all, and never finds the file locked by another.
 */
export function openTextFile(name: string): KeyValueStore {
  const open = once(async () => {
    const database = await openDatabaseAsync(name);
    await database.execAsync(`
      PRAGMA journal_mode = WAL;
      PRAGMA secure_delete = ON;
      CREATE TABLE IF NOT EXISTS texts (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL);
    `);
    return database;
  });
  const run = async (statement: string, parameters: string[]) => {
    if (parameters.length) await (await open()).runAsync(statement, parameters);
  };
  const set = (pairs: [string, string][]) =>
    run(
      `INSERT INTO texts VALUES ${pairs.map(() => "(?, ?)").join()}
       ON CONFLICT (key) DO UPDATE SET value = excluded.value`,
      pairs.flat(),
    );
  const remove = (keys: string[]) => run(`DELETE FROM texts WHERE key IN (${keys.map(() => "?").join()})`, keys);

  return {
    async getItem(key) {
      const row = await (await open()).getFirstAsync<{ value: string }>("SELECT value FROM texts WHERE key = ?", [key]);
      return row?.value ?? null;
    },
    async getAllKeys() {
      const rows = await (await open()).getAllAsync<{ key: string }>("SELECT key FROM texts");
      return rows.map(({ key }) => key);
    },
    setItem: (key, text) => set([[key, text]]),
    removeItem: (key) => remove([key]),
    multiSet: set,
    async multiRemove(keys) {
      await remove(keys);
      // The journal still holds the removed texts, on a full phone maybe for long: the keys are gone all the same.
      await (await open()).execAsync("PRAGMA wal_checkpoint(TRUNCATE)").catch(() => undefined);
    },
  };
}
