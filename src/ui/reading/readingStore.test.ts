/*
 * Runs the stored reading preferences against a simulated storage, through saving, failing and
 * reading damaged text. Each test opens a phone of its own, as the store keeps its state in the
 * module.
 */
import { expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});

/**
 * Both imports come after the reset, so that the store and the test share one fresh storage.
 */
async function openPhone() {
  vi.resetModules();
  const [reading, { keyValueStore }] = await Promise.all([import("./readingStore"), import("@simulator/storage")]);
  return { reading, ...keyValueStore };
}

it("shows a choice at once and lays it over what was stored", async () => {
  const { reading, store } = await openPhone();
  await store.setItem(reading.READING_PREFERENCES_KEY, '{"size":"small","weight":"bold","other":1}');
  // Not awaited yet: the next line must see the choice before the storage has answered.
  const saved = reading.updateReadingPreferences({ size: "large" });
  expect(reading.getReadingPreferences().size).toBe("large");
  await saved;
  // The stored weight survives, and the unknown "other" is dropped.
  expect(reading.getReadingPreferences()).toEqual({ size: "large", weight: "bold" });
  expect(await store.getItem(reading.READING_PREFERENCES_KEY)).toBe('{"size":"large","weight":"bold"}');
});

it("keeps a choice on screen that cannot be saved, and saves it with the next one", async () => {
  const { reading, store, faults } = await openPhone();
  faults.reads = true;
  await expect(reading.updateReadingPreferences({ size: "large" })).rejects.toThrow("reading_preferences_unavailable");
  expect(reading.getReadingPreferences().size).toBe("large");
  faults.reads = false;
  await reading.updateReadingPreferences({ weight: "bold" });
  expect(await store.getItem(reading.READING_PREFERENCES_KEY)).toBe('{"size":"large","weight":"bold"}');
});

// Broken JSON, a value that is no record, and a record with unknown values.
it.each(["{half", "[]", '{"size":"huge","weight":"heavy"}'])("reads %s as the standard look", async (text) => {
  const { reading, store } = await openPhone();
  await store.setItem(reading.READING_PREFERENCES_KEY, text);
  await reading.loadReadingPreferences();
  expect(reading.getReadingPreferences()).toEqual(reading.DEFAULT_READING_PREFERENCES);
});
