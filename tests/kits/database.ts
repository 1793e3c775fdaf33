/*
 * Stands in for the phone's database with SQLite in memory. The open databases hang on
 * `globalThis`, so reloading the modules leaves their tables in place.
 */
import { DatabaseSync } from "node:sqlite";
import type { Database } from "@/platform/database";

/** For tests: the phone's database, on a disk that outlives a restart of the app. */
export const databaseDisk = globalThis as { databases?: Map<string, DatabaseSync>; isDatabaseDown?: boolean };

export async function openDatabase(name: string): Promise<Database> {
  // Asked again on each operation, so a test can fail a database that is already open.
  const check = () => {
    if (databaseDisk.isDatabaseDown) throw new Error("disk I/O error");
  };
  check();
  databaseDisk.databases ??= new Map();
  const file = databaseDisk.databases.get(name) ?? new DatabaseSync(":memory:");
  databaseDisk.databases.set(name, file);
  return {
    async exec(script) {
      check();
      file.exec(script);
    },
    async all(query) {
      check();
      return file.prepare(query).all();
    },
    async runForEach(text, parameters) {
      check();
      // Prepared before BEGIN, so that a faulty statement throws with no transaction left open.
      const statement = file.prepare(text);
      file.exec("BEGIN");
      try {
        for (const values of parameters) statement.run(...values);
        file.exec("COMMIT");
      } catch (failure) {
        file.exec("ROLLBACK");
        throw failure;
      }
    },
  };
}
