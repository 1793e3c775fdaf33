/*
 * Tests how `createSecureStore` moves values between a secure and a plain store, both made anew by
 * `setUp`. A test switches `faults` on to make reads or writes of one store fail, then looks into
 * both stores directly to see where a value lies.
 */
import { openTextStore } from "@simulator/textStore";
import { describe, expect, it } from "vitest";
import { createSecureStore } from "./secureStore";

/**
 * This key and the next are among those barred from the plain store, and are read from the secure
 * store first. Others, such as "consent", are looked up in the plain store first.
 */
const TOKEN = "sleep_api_token";
const WIFI = "qel.wifi.creds.v1";

function setUp(withNative = true) {
  const plain = openTextStore("plain");
  const secret = openTextStore("secret");
  const { store } = secret;
  const native = { get: store.getItem, set: store.setItem, remove: store.removeItem };
  return { plain, secret, ...createSecureStore(withNative ? native : null, plain.store) };
}

describe("secure store", () => {
  it("keeps the newer value when the secure store failed for a while, and moves it back", async () => {
    const { plain, secret, secureGet, secureSet } = setUp();
    await secureSet("consent", "given");
    secret.faults.writes = true;
    // This write falls back to the plain store while the secure one still holds "given", so a read
    // has to prefer the plain copy.
    await secureSet("consent", "withdrawn");
    expect(await secureGet("consent")).toBe("withdrawn");
    secret.faults.writes = false;
    // This read also moves the copy back, which the next two checks show.
    expect(await secureGet("consent")).toBe("withdrawn");
    expect(await plain.store.getItem("consent")).toBeNull();
    expect(await secret.store.getItem("consent")).toBe("withdrawn");
  });

  it("never lets a copy on its way back overtake a newer value", async () => {
    const { plain, secret, secureGet, secureSet } = setUp();
    await plain.store.setItem(TOKEN, "old");
    // The read is queued first and carries "old" over; only then is "new" written. Unqueued, the
    // move could end last and bring "old" back.
    await Promise.all([secureGet(TOKEN), secureSet(TOKEN, "new")]);
    expect(await secret.store.getItem(TOKEN)).toBe("new");
  });

  it.each([TOKEN, WIFI])("never puts %s into the plain store", async (key) => {
    const { plain, secret, secureSet } = setUp();
    secret.faults.writes = true;
    await expect(secureSet(key, "secret")).rejects.toThrow();
    expect(await plain.store.getAllKeys()).toEqual([]);
    const without = setUp(false);
    await expect(without.secureSet(key, "secret")).rejects.toThrow();
    // Without a secure store such a key reads as null, and the plain store isn't even asked.
    expect(await without.secureGet(key)).toBeNull();
    expect(await without.plain.store.getAllKeys()).toEqual([]);
  });

  it("tells when a token could not be removed, and stays silent about other keys", async () => {
    const { plain, secret, secureSet, secureRemove } = setUp();
    await secureSet(TOKEN, "t");
    // A plain copy has to go even when the removal from the secure store fails.
    await plain.store.setItem("consent", "given");
    secret.faults.writes = true;
    await expect(secureRemove(TOKEN)).rejects.toThrow();
    await secureRemove("consent");
    expect(await plain.store.getAllKeys()).toEqual([]);
  });

  it("takes over a token of an older install once", async () => {
    const { plain, secret, secureGet } = setUp();
    await plain.store.setItem(TOKEN, "old");
    expect(await secureGet(TOKEN)).toBe("old");
    expect(await secret.store.getItem(TOKEN)).toBe("old");
    expect(await plain.store.getItem(TOKEN)).toBeNull();
  });

  it("takes a secure store that cannot be read for an empty one only where no store is behind it", async () => {
    const { secret, plain, secureGet, secureSet, secureStorage } = setUp();
    await secureSet("plan", "week 3");
    secret.faults.reads = true;
    expect(await secureGet("plan")).toBeNull();
    await expect(secureStorage.getItem("plan")).rejects.toThrow();
    // `secureGet` forgives only the secure store's failure; one of the plain store, which is asked
    // first for this key, comes through.
    plain.faults.reads = true;
    await expect(secureGet("plan")).rejects.toThrow();
  });

  it("works on the plain store alone, and keeps an empty text", async () => {
    const { secureGet, secureSet, secureRemove } = setUp(false);
    // An empty text is a value: only null counts as missing.
    await secureSet("a", "");
    expect(await secureGet("a")).toBe("");
    await secureRemove("a");
    expect(await secureGet("a")).toBeNull();
  });
});
