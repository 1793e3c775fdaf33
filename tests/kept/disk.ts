import { DatabaseSync, type SQLInputValue } from "node:sqlite";
import { databaseDisk } from "@tests/kits/database";
import type { Disk } from "@tests/phones";
import { parseJson } from "@/core/read";

/** What lies on a phone, so that people can read it. */
export interface KeptPhone {
  /** By the phone's storages and the keys of the stores. A text that is no JSON, or only a word of it, stands as it is. */
  texts: Record<string, Record<string, unknown>>;
  facts?: { table: string; rows: Record<string, SQLInputValue>[] };
}

const FACTS = "velmo_user_facts.db";

/** A stored text as its store understands it. */
export function readText(text: string): unknown {
  const value = parseJson(text);
  return value === undefined ? text : value;
}
const pack = (text: string) => (typeof readText(text) === "string" ? text : readText(text));
const unpack = (value: unknown) => (typeof value === "string" ? value : JSON.stringify(value));

export function packPhone(disk: Disk, isWanted: (key: string) => boolean): KeptPhone {
  const texts: KeptPhone["texts"] = {};
  for (const [storage, pairs] of disk) {
    const wanted = [...pairs].filter(([key]) => isWanted(key));
    texts[storage] = Object.fromEntries(wanted.map(([key, text]) => [key, pack(text)]));
  }
  const database = databaseDisk.databases?.get(FACTS);
  if (!database) return { texts };
  const table = String(database.prepare("SELECT sql FROM sqlite_master WHERE name = 'user_facts'").get()?.sql);
  const rows = database.prepare("SELECT * FROM user_facts LIMIT 9").all() as Record<string, SQLInputValue>[];
  return { texts, facts: { table, rows } };
}

export function unpackPhone({ texts, facts }: KeptPhone): Disk {
  const database = new DatabaseSync(":memory:");
  databaseDisk.databases = new Map(facts && [[FACTS, database]]);
  if (facts) database.exec(facts.table);
  for (const row of facts?.rows ?? []) {
    const names = Object.keys(row);
    const places = names.map(() => "?").join();
    database.prepare(`INSERT INTO user_facts (${names.join()}) VALUES (${places})`).run(...Object.values(row));
  }
  const toPairs = (values: Record<string, unknown>) =>
    Object.entries(values).map(([key, value]): [string, string] => [key, unpack(value)]);
  return new Map(Object.entries(texts).map(([storage, values]) => [storage, new Map(toPairs(values))]));
}
