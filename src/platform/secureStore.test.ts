import { openTextStore } from "@simulator/textStore";
import { describe, expect, it } from "vitest";
import { createSecureStore } from "./secureStore";

const TOKEN = "sleep_api_token";

function setUp(withNative = true) {
  const plain = openTextStore("plain");
  const secret = openTextStore("secret");
  const { store } = secret;
  const native = { get: store.getItem, set: store.setItem, remove: store.removeItem };
  return { plain, secret, secure: createSecureStore(withNative ? native : null, plain.store) };
}

describe("secure store", () => {
  it("keeps the newer value when the secure store failed for a while, and moves it back", async () => {
    const { plain, secret, secure } = setUp();
    await secure.setItem("consent", "given");
    secret.faults.writes = true;
    await secure.setItem("consent", "withdrawn");
    expect(await secure.getItem("consent")).toBe("withdrawn");
    secret.faults.writes = false;
    expect(await secure.getItem("consent")).toBe("withdrawn");
    expect(await plain.store.getItem("consent")).toBeNull();
    expect(await secret.store.getItem("consent")).toBe("withdrawn");
  });

  it("never puts a token into the plain store", async () => {
    const { plain, secret, secure } = setUp();
    secret.faults.writes = true;
    await expect(secure.setItem(TOKEN, "t")).rejects.toThrow();
    await expect(setUp(false).secure.setItem(TOKEN, "t")).rejects.toThrow();
    expect(await plain.store.getAllKeys()).toEqual([]);
  });

  it("tells when a token could not be removed, and stays silent about other keys", async () => {
    const { secret, secure } = setUp();
    await secure.setItem(TOKEN, "t");
    secret.faults.writes = true;
    await expect(secure.removeItem(TOKEN)).rejects.toThrow();
    await expect(secure.removeItem("consent")).resolves.toBeUndefined();
  });

  it("takes over a token of an older install once", async () => {
    const { plain, secret, secure } = setUp();
    await plain.store.setItem(TOKEN, "old");
    expect(await secure.getItem(TOKEN)).toBe("old");
    expect(await secret.store.getItem(TOKEN)).toBe("old");
    expect(await plain.store.getItem(TOKEN)).toBeNull();
  });

  it("works on the plain store alone, and keeps an empty text", async () => {
    const { secure } = setUp(false);
    await secure.setItem("a", "");
    expect(await secure.getItem("a")).toBe("");
    await secure.removeItem("a");
    expect(await secure.getItem("a")).toBeNull();
    expect(await secure.getItem(TOKEN)).toBeNull();
  });
});
