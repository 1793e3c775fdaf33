/*
 * Keeps user facts in an SQLite table and hands `createFactDb` the operations to load all of them,
 * write a batch and clear the table. One column map drives both directions, `factToRow` for
 * writing and `rowToFact` for reading, so that names and order agree. A batch travels as one JSON
 * text that SQLite itself takes apart; reading goes row by row and drops, with a warning, what
 * can't be a fact. The table is made before these operations are handed out, since each of them
 * needs it.
 */
import { createLog } from "@/core/log";
import { asRecord, asText, parseJson } from "@/core/read";
import { type DatabaseValue, openDatabase } from "@/platform/database";
import { createFactDb } from "./factDb";
import type { UserFact, UserFactDb } from "./types";

const log = createLog("user-facts");

/**
 * Runs at every opening. IF NOT EXISTS leaves an existing table as it is, so a column added here
 * alone would not reach a database made earlier. The upsert below needs the UNIQUE on `stable_key`
 * as its conflict target.
 */
const SCHEMA = `
  CREATE TABLE IF NOT EXISTS user_facts (
    id TEXT PRIMARY KEY NOT NULL,
    owner_id TEXT NOT NULL,
    domain TEXT NOT NULL,
    fact_key TEXT NOT NULL,
    value_json TEXT,
    value_type TEXT NOT NULL,
    unit TEXT,
    observed_at TEXT NOT NULL,
    recorded_at TEXT NOT NULL,
    expires_at TEXT,
    source_json TEXT NOT NULL,
    confidence TEXT NOT NULL,
    stable_key TEXT NOT NULL UNIQUE,
    ai_eligible INTEGER NOT NULL DEFAULT 1,
    display_text TEXT NOT NULL,
    content_hash TEXT,
    salience REAL NOT NULL DEFAULT 0.5,
    version INTEGER NOT NULL DEFAULT 1,
    archived INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS idx_facts_owner_domain ON user_facts (owner_id, domain);
  CREATE INDEX IF NOT EXISTS idx_facts_stable_key ON user_facts (stable_key);
  CREATE INDEX IF NOT EXISTS idx_facts_observed ON user_facts (observed_at DESC);
  CREATE INDEX IF NOT EXISTS idx_facts_ai ON user_facts (owner_id, ai_eligible, archived);
`;

/** The fields of a fact in the order of the table's columns. */
const COLUMNS = {
  id: "id",
  owner_id: "ownerId",
  domain: "domain",
  fact_key: "key",
  value_json: "value",
  value_type: "valueType",
  unit: "unit",
  observed_at: "observedAt",
  recorded_at: "recordedAt",
  expires_at: "expiresAt",
  source_json: "source",
  confidence: "confidence",
  stable_key: "stableKey",
  ai_eligible: "aiEligible",
  display_text: "displayText",
  content_hash: "contentHash",
  salience: "salience",
  version: "version",
  archived: "archived",
} as const satisfies Record<string, keyof UserFact>;
/**
 * The order matters: the value at place 3 of a row is read as `$[3]` and lands in `fact_key`, the
 * fourth name.
 */
const columns = Object.entries(COLUMNS);
const names = Object.keys(COLUMNS);

/**
 * A fact whose stable key is already stored overwrites that row but leaves its first id and owner.
 */
const replaced = names.filter((name) => !["id", "owner_id", "stable_key"].includes(name));
/** Takes all rows as one JSON text: a call for each would take many seconds for a history of years. */
const STORE = `
  INSERT INTO user_facts (${names.join(", ")})
  SELECT ${names.map((_, index) => `json_extract(value, '$[${index}]')`).join(", ")} FROM json_each(?) WHERE true
  ON CONFLICT (stable_key) DO UPDATE SET ${replaced.map((name) => `${name} = excluded.${name}`).join(", ")}`;

export const factToRow = (fact: UserFact): DatabaseValue[] =>
  columns.map(([name, field]) => {
    const value = fact[field];
    // An absent field and a null one are both stored as NULL.
    if (value === null || value === undefined) return null;
    // Even a plain text gets its JSON quotes, so that the text "72" and the number 72 come back as
    // different values.
    if (name.endsWith("_json")) return JSON.stringify(value);
    return typeof value === "boolean" ? Number(value) : (value as DatabaseValue);
  });

/** Damaged JSON costs its own field only; a row that names no fact is none. */
export function rowToFact(row: Record<string, unknown>): UserFact | undefined {
  const { id, stable_key: stableKey, observed_at: observedAt, value_json: value, source_json: source } = row;
  // An empty text counts as missing here.
  if (!asText(id) || !asText(stableKey) || !asText(observedAt)) return undefined;
  const parsed = typeof value === "string" ? parseJson(value) : null;
  // NULL columns are left out, so an optional field comes back absent, not null.
  const present = columns.flatMap(([name, field]) => (row[name] === null ? [] : [[field, row[name]]]));
  // The spread must come first: it still carries the raw JSON texts and the 0 or 1 of the flags,
  // which the fields after it replace. A value that parses to undefined stays as its raw text.
  return {
    ...Object.fromEntries(present),
    value: parsed === undefined ? value : parsed,
    source: asRecord(parseJson(String(source))) ?? { type: "system_inferred" },
    aiEligible: row.ai_eligible === 1,
    archived: row.archived === 1,
  } as UserFact;
}

/** Rejects where the database can't be opened or made. Its facts are there after `init`. */
export async function createSqliteUserFactDb(): Promise<UserFactDb> {
  const database = await openDatabase("velmo_user_facts.db");
  await database.exec(SCHEMA);
  return createFactDb(
    {
      async load() {
        const rows = await database.all("SELECT * FROM user_facts");
        return rows.flatMap((row) => {
          const fact = rowToFact(row);
          if (!fact) log.warn("invalid local record");
          return fact ?? [];
        });
      },
      // One parameter list with one text, however many facts there are; an empty batch is "[]" and
      // inserts nothing.
      write: (facts) => database.runForEach(STORE, [[JSON.stringify(facts.map(factToRow))]]),
      clear: () => database.exec("DELETE FROM user_facts"),
    },
    true,
  );
}
