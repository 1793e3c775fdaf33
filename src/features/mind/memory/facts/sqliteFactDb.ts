/*
 * Keeps user facts in one SQLite table and turns them into rows and back. The column map drives
 * the writing side: it names the inserted columns, gives the order of a row's values and decides
 * what an update replaces. Opening runs the schema, adds the late column where it is missing and
 * hands three functions to `createFactDb`: load, write and clear. Loading reads the whole table
 * through one row reader, whose caches live for that load only.
 */
import { createLog } from "@/core/log";
import { asRecord, asText, parseJson } from "@/core/read";
import { type DatabaseValue, openDatabase } from "@/platform/database";
import { createFactDb } from "./factDb";
import type { FactValue, UserFact, UserFactDb, UserFactSource } from "./types";

const log = createLog("user-facts");

/** Large pages: a browser takes a millisecond to read one, whatever its size. */
const SCHEMA = `
  PRAGMA page_size = 32768;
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
    archived INTEGER NOT NULL DEFAULT 0,
    ai_decided_at TEXT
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
  ai_decided_at: "aiDecidedAt",
} as const satisfies Record<string, keyof UserFact>;
/**
 * `factToRow` and `STORE` both follow this order, so the position in a row is the link between
 * them: index 0 is `id`, index 4 is `value_json`. A field moved in the map moves on both sides.
 */
const columns = Object.entries(COLUMNS);
const names = Object.keys(COLUMNS);

/**
 * A fact stored under a known stable key keeps the `id` and `owner_id` that its row already has,
 * whatever the new fact says.
 */
const replaced = names.filter((name) => !["id", "owner_id", "stable_key"].includes(name));
/** Takes all rows as one JSON text: a call for each would take many seconds for a history of years. */
const STORE = `
  INSERT INTO user_facts (${names.join(", ")})
  SELECT ${names.map((_, index) => `json_extract(value, '$[${index}]')`).join(", ")} FROM json_each(?) WHERE true
  ON CONFLICT (stable_key) DO UPDATE SET ${replaced.map((name) => `${name} = excluded.${name}`).join(", ")}`;

const factToRow = (fact: UserFact): DatabaseValue[] =>
  columns.map(([name, field]) => {
    // The values travel inside the JSON of the batch. A value of 20 becomes the text "20" here,
    // and `json_extract` gives back that same text for `value_json`.
    const value = fact[field];
    // A withdrawn value of null becomes SQL NULL, not the JSON text "null"; `readValue` turns it
    // back into null.
    if (value === null || value === undefined) return null;
    if (name.endsWith("_json")) return JSON.stringify(value);
    return typeof value === "boolean" ? Number(value) : (value as DatabaseValue);
  });

/** Reads rows of one table. They repeat most of their texts, which are held once: a history of years fills the memory. */
function createRowReader(): (row: Record<string, unknown>) => UserFact | undefined {
  // Maps each text to the first equal one that was read, so later rows point to that one and their
  // own copies can be freed.
  const texts = new Map<unknown, unknown>();
  const sources = new Map<unknown, UserFactSource>();
  const shared = <T>(text: unknown): T => {
    if (!texts.has(text)) texts.set(text, text);
    return texts.get(text) as T;
  };
  // SQL NULL becomes undefined, as the optional fields of a fact expect.
  const optional = (text: unknown): string | undefined => (text === null ? undefined : shared(text));
  /** Damaged JSON costs its own field only. */
  function readValue(json: unknown): FactValue {
    if (typeof json !== "string") return null;
    const value = parseJson(json);
    // Text that can't be parsed is handed on as it stands, so the fact keeps a readable value.
    return value === undefined ? json : (value as FactValue);
  }
  function readSource(json: unknown): UserFactSource {
    // Rows with equal source text share one object, so changing the source of one loaded fact
    // would change it for the others. Text that holds no record falls back to an inferred source.
    const source =
      sources.get(json) ??
      ((asRecord(parseJson(String(json))) ?? { type: "system_inferred" }) as unknown as UserFactSource);
    sources.set(json, source);
    return source;
  }
  return (row) => {
    const id = asText(row.id);
    const stableKey = asText(row.stable_key);
    // A row that names no fact is none.
    if (!id || !stableKey || !asText(row.observed_at)) return undefined;
    // Ids, stable keys and display texts skip the cache, while domains, units and times go through
    // it.
    return {
      id,
      ownerId: shared(row.owner_id),
      domain: shared(row.domain),
      key: shared(row.fact_key),
      value: readValue(row.value_json),
      valueType: shared(row.value_type),
      unit: optional(row.unit),
      observedAt: shared(row.observed_at),
      recordedAt: shared(row.recorded_at),
      expiresAt: optional(row.expires_at),
      source: readSource(row.source_json),
      confidence: shared(row.confidence),
      stableKey,
      aiEligible: row.ai_eligible === 1,
      displayText: row.display_text as string,
      contentHash: optional(row.content_hash),
      salience: row.salience as number,
      version: row.version as number,
      archived: row.archived === 1,
      aiDecidedAt: optional(row.ai_decided_at),
    };
  };
}

/** Rejects where the database can't be opened or made. Its facts are there after `init`. */
export async function createSqliteUserFactDb(): Promise<UserFactDb> {
  const database = await openDatabase("velmo_user_facts.db");
  await database.exec(SCHEMA);
  // `CREATE TABLE IF NOT EXISTS` leaves an existing table as it is, so its real columns have to be
  // asked for.
  const known = await database.all("SELECT name FROM pragma_table_info('user_facts')");
  // Tables of early versions end before this column.
  if (!known.some(({ name }) => name === "ai_decided_at")) {
    await database.exec("ALTER TABLE user_facts ADD COLUMN ai_decided_at TEXT");
  }
  return createFactDb(
    {
      async load() {
        const rows = await database.all("SELECT * FROM user_facts");
        const readRow = createRowReader();
        // An unreadable row yields an empty list, which `flatMap` drops: one bad row costs a
        // warning, not the whole load.
        return rows.flatMap((row) => {
          const fact = readRow(row);
          if (!fact) log.warn("invalid local record");
          return fact ?? [];
        });
      },
      // The outer list holds a single set of parameters, so the statement runs once for the whole
      // batch, with every row inside its one JSON text.
      write: (facts) => database.runForEach(STORE, [[JSON.stringify(facts.map(factToRow))]]),
      clear: () => database.exec("DELETE FROM user_facts"),
    },
    true,
  );
}
