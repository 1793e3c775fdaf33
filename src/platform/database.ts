export type DatabaseValue = string | number | null;

export interface Database {
  /** Runs a script of several statements. */
  exec(script: string): Promise<void>;
  /** Every row of a query, as records by column. */
  all(query: string): Promise<Record<string, unknown>[]>;
  /** Runs the statement once for each list of parameters: for all of them or, after a failure, for none. */
  runForEach(statement: string, parameters: DatabaseValue[][]): Promise<void>;
}

/**
 * Opens a database file of the phone, or makes it; a browser keeps it among its own files, for one tab at a time.
 * Calls of `runForEach` must not overlap. Rejects where there is no SQLite.
 */
export async function openDatabase(name: string): Promise<Database> {
  if (process.env.EXPO_OS === "web" && typeof Worker === "undefined") throw new Error("no SQLite here");
  // The library is loaded only now: in a browser it is a large file of its own.
  const { openDatabaseAsync } = await import("expo-sqlite");
  const database = await openDatabaseAsync(name);
  // Without this, whoever reads the file finds what was deleted.
  await database.execAsync("PRAGMA secure_delete = ON");
  return {
    exec: (script) => database.execAsync(script),
    all: (query) => database.getAllAsync(query),
    async runForEach(text, parameters) {
      const statement = await database.prepareAsync(text);
      try {
        await database.withTransactionAsync(async () => {
          for (const values of parameters) await statement.executeAsync(values);
        });
      } finally {
        await statement.finalizeAsync();
      }
    },
  };
}
