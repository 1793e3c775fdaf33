/*
 * Runs the voice settings on a simulated phone whose storage is filled beforehand, and checks both
 * the settings that come out and the text left on disk. The settings module keeps its state at
 * module level, so each case resets the module registry and imports it only once the records are
 * in place. The last test makes writes fail, then lets them succeed.
 */
import { beforeEach, expect, it, vi } from "vitest";

const [KEY, SECOND, FIRST] = ["@velmo_voice_prefs_v3", "@velmo_voice_prefs_v2", "@velmo_voice_prefs"] as const;
const DEFAULTS = { schemaVersion: 3, autoPlayTts: true, useNeuralTts: true, voiceStyleId: "gentle_companion" };

vi.spyOn(console, "warn").mockImplementation(() => {});
// Globals outlive `vi.resetModules`, so the disk map is renewed here for each test.
beforeEach(() => {
  Object.assign(globalThis, { phoneDisk: new Map() });
});

/** The settings of an app that starts on a phone with these records. */
async function open(stored: Record<string, unknown> = {}) {
  vi.resetModules();
  const { storage } = (await import("@simulator/phone")).phone;
  for (const [key, value] of Object.entries(stored)) {
    await storage.store.setItem(key, typeof value === "string" ? value : JSON.stringify(value));
  }
  const prefs = await import("./voicePrefs");
  const loaded = await prefs.loadVoicePrefs();
  // Loading may still be writing the migrated record, so the keys are read only after this.
  await prefs.voicePrefs.drain();
  const keys = await storage.store.getAllKeys();
  return { ...prefs, storage, loaded, keys, text: () => storage.store.getItem(KEY) };
}

// A last entry of null marks the case where loading must write nothing. With two old records the
// v2 one wins whole: `useNeuralTts` stays true although the older record says false.
it.each<[string, Record<string, unknown>, object, null?]>([
  ["nothing", {}, {}, null],
  [
    "an early record",
    { [FIRST]: { autoPlayTts: false, voiceStyleId: "moon_rational" } },
    { autoPlayTts: false, voiceStyleId: "moon_rational" },
  ],
  ["two old records", { [SECOND]: { autoPlayTts: false }, [FIRST]: { useNeuralTts: false } }, { autoPlayTts: false }],
  ["a style that is gone", { [KEY]: { ...DEFAULTS, voiceStyleId: "gone" } }, {}],
  ["another order", { [KEY]: { extra: 1, ...DEFAULTS } }, {}],
  ["a voice that is gone", { [KEY]: { voice: "x:ANNA", voiceStyleId: "morning_light" } }, {}],
  ["a text for a switch", { [KEY]: { ...DEFAULTS, autoPlayTts: "false" } }, {}],
])("brings %s into today's form", async (_, stored, expected, untouched) => {
  const app = await open(stored);
  expect(app.loaded).toEqual({ ...DEFAULTS, ...expected });
  // Compared as text, so the order of the fields counts: the record that begins with `extra` must
  // be written anew.
  expect(await app.text()).toBe(untouched === null ? null : JSON.stringify({ ...DEFAULTS, ...expected }));
  expect(app.keys.filter((key) => key === FIRST || key === SECOND)).toEqual([]);
});

it("keeps what was read when it can't be written anew, and writes it later", async () => {
  vi.resetModules();
  const { storage } = (await import("@simulator/phone")).phone;
  await storage.store.setItem(FIRST, JSON.stringify({ voiceStyleId: "moon_rational" }));
  storage.faults.writes = true;
  const app = await import("./voicePrefs");
  expect(await app.loadVoicePrefs()).toMatchObject({ voiceStyleId: "moon_rational" });
  await expect(app.saveVoicePrefs({ autoPlayTts: false })).rejects.toThrow();
  storage.faults.writes = false;
  // The rejected change still holds in memory, so `autoPlayTts` stays false here, while the
  // unknown style falls back to the default.
  expect(await app.saveVoicePrefs({ voiceStyleId: "gone" })).toEqual({ ...DEFAULTS, autoPlayTts: false });
  expect(await app.getEffectiveVoiceConfig()).toMatchObject({
    voiceLabel: "棉被声线",
    chatSpeed: 0.9,
    nativeRate: 0.82,
  });
});
