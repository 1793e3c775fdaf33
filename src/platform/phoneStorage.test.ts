/*
 * Tests the sealed storage and the key-value store on real SQLite files in a temporary folder,
 * with Node's SQLite behind the mock of expo-sqlite and a map as the keystore. `phone` outlives
 * the modules that `startApp` loads, so a second `startApp` within a test is a restart on the same
 * disk and keys. Each test begins with an empty folder and keystore.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

/** The phone's disk and keystore, which outlive the app. */
const phone = vi.hoisted(() => ({
  folder: "",
  files: new Map<string, DatabaseSync>(),
  keystore: new Map<string, string>(),
  isLocked: false,
}));

// The rest of expo-crypto is real.
vi.mock("expo", () => ({
  NativeModule: class {},
  CodedError: Error,
  registerWebModule: (Module: new () => object) => new Module(),
}));
vi.mock("expo-sqlite", () => ({
  async openDatabaseAsync(name: string) {
    // One connection for each file, kept across restarts; through it the tests also look into a
    // file or damage it.
    const file = phone.files.get(name) ?? new DatabaseSync(join(phone.folder, name));
    phone.files.set(name, file);
    return {
      execAsync: async (script: string) => file.exec(script),
      runAsync: async (statement: string, values: string[]) => file.prepare(statement).run(...values),
      // Node answers undefined where there is no row; the mock turns that into null.
      getFirstAsync: async (query: string, values: string[]) => file.prepare(query).get(...values) ?? null,
      getAllAsync: async (query: string) => file.prepare(query).all(),
    };
  },
}));
vi.mock("expo-secure-store", () => ({
  AFTER_FIRST_UNLOCK: 0,
  async getItemAsync(name: string) {
    // A locked keystore rejects, while a missing key gives null: the code has to tell the two
    // apart.
    if (phone.isLocked) throw new Error("the phone is locked");
    return phone.keystore.get(name) ?? null;
  },
  setItemAsync: async (name: string, value: string) => void phone.keystore.set(name, value),
}));
vi.spyOn(console, "warn").mockImplementation(() => undefined);

/** The phone's own files, which the browser's twins hide from other tests. */
async function startApp() {
  // Without this the second start would get the modules of the first, with all they hold in
  // memory, and prove nothing about a restart.
  vi.resetModules();
  const [{ vlSecureStorage }, { kv }] = await Promise.all([
    vi.importActual<typeof import("./vlSecureStorage")>("./vlSecureStorage.ts"),
    vi.importActual<typeof import("./kv")>("./kv.ts"),
  ]);
  if (!vlSecureStorage) throw new Error("no secure store");
  return { secure: vlSecureStorage, kv };
}

beforeEach(() => {
  phone.folder = mkdtempSync(join(tmpdir(), "phone-"));
  // Forgetting the connections makes the next test open its files in the new folder.
  phone.files.clear();
  phone.keystore.clear();
  phone.isLocked = false;
});

afterEach(() => rmSync(phone.folder, { recursive: true }));

it("keeps texts of any length and name, sealed, through a restart", async () => {
  const long = "梦".repeat(100_000);
  const { secure } = await startApp();
  await Promise.all([secure.set("@plan:%E5%B0%8F 夜", long), secure.set("empty", "")]);
  // One entry for two texts: the texts themselves lie in the database, not in the keystore.
  expect(phone.keystore.size).toBe(1);
  const stored = phone.files.get("velmo-secure")?.prepare("SELECT value FROM texts").all();
  expect(JSON.stringify(stored)).not.toContain("梦");
  const again = await startApp();
  expect(await again.secure.get("@plan:%E5%B0%8F 夜")).toBe(long);
  expect(await again.secure.get("empty")).toBe("");
  await again.secure.remove("empty");
  expect(await again.secure.get("empty")).toBeNull();
});

it.each([
  ["is lost", () => phone.keystore.clear()],
  ["is damaged", () => phone.keystore.forEach((_key, name) => void phone.keystore.set(name, "?"))],
  ["fits no longer", () => phone.files.get("velmo-secure")?.exec("UPDATE texts SET value = 'AAAA'")],
])("forgets what it kept when the key %s, and goes on", async (_case, damage) => {
  await (await startApp()).secure.set("plan", "week 3");
  // The damage falls between two starts, so the second app can't go on with a key that it still
  // has in memory.
  damage();
  const { secure } = await startApp();
  expect(await secure.get("plan")).toBeNull();
  await secure.set("plan", "week 4");
  expect(await secure.get("plan")).toBe("week 4");
});

it("takes a keystore that is locked for the moment for no loss", async () => {
  await (await startApp()).secure.set("plan", "week 3");
  const { secure } = await startApp();
  // Locked before the restarted app first reads. If it took the failure for a missing key and made
  // a new one, "week 3" could not be opened any more.
  phone.isLocked = true;
  await expect(secure.get("plan")).rejects.toThrow();
  await expect(secure.set("plan", "")).rejects.toThrow();
  phone.isLocked = false;
  expect(await secure.get("plan")).toBe("week 3");
});

it("changes several keys of the key-value store at once, or none", async () => {
  const { kv } = await startApp();
  // An empty list would make an INSERT without rows, which is no valid SQL, so the store has to
  // skip it.
  await kv.multiSet([]);
  await kv.multiRemove([]);
  // 600 pairs make one statement with 1200 parameters.
  const pairs = Array.from({ length: 600 }, (_, number): [string, string] => [`key ${number}`, `${number}`]);
  await Promise.all([kv.multiSet(pairs), kv.setItem("other", "1")]);
  await kv.multiSet([
    ["key 0", "new"],
    ["other", "2"],
  ]);
  // The second pair has no value: three parameters meet four placeholders, the last stays NULL,
  // and NOT NULL refuses the whole statement. "key 1" therefore keeps "1".
  await expect(kv.multiSet([["key 1", "new"], ["key 2"] as unknown as [string, string]])).rejects.toThrow();
  expect(await Promise.all(["key 0", "key 1", "other"].map(kv.getItem))).toEqual(["new", "1", "2"]);
  await kv.multiRemove(pairs.map(([key]) => key));
  expect(await kv.getAllKeys()).toEqual(["other"]);
});

it("leaves nothing on the disk of the texts that it removed or replaced", async () => {
  const { kv } = await startApp();
  await kv.multiSet([
    ["diary", "what nobody may read ".repeat(1000)],
    ["kept", "what stays"],
  ]);
  // The replaced text has 21,000 characters, more than one page of the file, so the pages it
  // leaves have to be wiped too.
  await kv.setItem("diary", "nothing");
  await kv.multiRemove(["diary"]);
  // Reads every file in the folder, so that a journal beside the database counts as well.
  const disk = readdirSync(phone.folder).map((name) => readFileSync(join(phone.folder, name), "latin1"));
  // Shows that kept texts can be found in these bytes; without it the next check could pass for
  // the wrong reason.
  expect(disk.join()).toContain("what stays");
  expect(disk.join()).not.toContain("nobody may read");
});
