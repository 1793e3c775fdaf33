/*
 * Keeps records as JSON text in a SQLite table, reached through statements that are prepared once
 * when the store opens. Calls are synchronous: a write is done when it returns, and the next read
 * sees it.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";

/** Everything the server keeps: JSON records by kind and key, in one table. */
export interface Store {
  /**
   * The type is the caller's claim; nothing compares it with what was stored.
   */
  get<T>(kind: string, key: string): T | undefined;
  set(kind: string, key: string, value: unknown): void;
  remove(kind: string, key: string): void;
  /**
   * An empty prefix removes the whole kind.
   */
  removeAll(kind: string, prefix: string): void;
  /** All records of a kind whose key begins so. */
  list<T>(kind: string, prefix?: string): { key: string; value: T }[];
  close(): void;
}

export function openStore(dataDir: string | undefined): Store {
  if (dataDir) mkdirSync(dataDir, { recursive: true });
  // Without a directory the records live in memory and are gone once the store closes.
  const db = new DatabaseSync(dataDir ? join(dataDir, "server.db") : ":memory:");
  db.exec(
    "CREATE TABLE IF NOT EXISTS records (kind TEXT, key TEXT, value TEXT, PRIMARY KEY (kind, key)) WITHOUT ROWID",
  );
  const get = db.prepare("SELECT value FROM records WHERE kind = ? AND key = ?");
  const set = db.prepare("INSERT OR REPLACE INTO records VALUES (?, ?, ?)");
  const remove = db.prepare("DELETE FROM records WHERE kind = ? AND key = ?");
  // Compares the beginning literally, where LIKE would read the "_" in a key as a wildcard. The
  // prefix is bound twice, and an empty one matches every key.
  const isBelow = "kind = ? AND substr(key, 1, length(?)) = ?";
  const removeAll = db.prepare(`DELETE FROM records WHERE ${isBelow}`);
  const list = db.prepare(`SELECT key, value FROM records WHERE ${isBelow} ORDER BY key`);
  return {
    get<T>(kind: string, key: string) {
      const row = get.get(kind, key) as { value: string } | undefined;
      return row && (JSON.parse(row.value) as T);
    },
    set: (kind, key, value) => void set.run(kind, key, JSON.stringify(value)),
    remove: (kind, key) => void remove.run(kind, key),
    removeAll: (kind, prefix) => void removeAll.run(kind, prefix, prefix),
    list: <T>(kind: string, prefix = "") =>
      (list.all(kind, prefix, prefix) as { key: string; value: string }[]).map(({ key, value }) => ({
        key,
        value: JSON.parse(value) as T,
      })),
    close: () => db.close(),
  };
}
