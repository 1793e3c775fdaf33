import { afterEach, describe, expect, it, vi } from "vitest";
import { beginAccountDataReset } from "./accountReset";
import { createStoredState, type TextStorage } from "./storedState";
import { watchStores } from "./storeRegistry";

const asList = (stored: unknown) => (Array.isArray(stored) ? (stored as string[]) : undefined);
const add = (item: string) => (list: string[]) => [...list, item];
let stores = 0;

/** A storage whose reads and writes can be made to fail or to wait. */
function setUp(stored?: string) {
  const key = `test-${++stores}`;
  const texts = new Map<string, string>(stored === undefined ? [] : [[key, stored]]);
  const faults = { read: false, write: false, answer: false, hold: undefined as Promise<void> | undefined };
  const writes: string[] = [];
  const storage: TextStorage = {
    async getItem(name) {
      if (faults.read) throw new Error("no read");
      return texts.get(name) ?? null;
    },
    async setItem(name, text) {
      await faults.hold;
      if (faults.write) throw new Error("no write");
      writes.push(text);
      texts.set(name, text);
      if (faults.answer) throw new Error("no answer");
    },
    async removeItem(name) {
      texts.delete(name);
    },
  };
  const state = createStoredState<string[]>({
    key,
    storage,
    follows: "account",
    empty: () => [],
    decode: asList,
    syncDomain: "list",
  });
  return { key, texts, storage, faults, writes, state, saved: () => texts.get(key) };
}

function gate() {
  let open = () => {};
  const held = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { held, open };
}

vi.spyOn(console, "warn").mockImplementation(() => {});
afterEach(() => watchStores(undefined));

describe("stored state", () => {
  it("never writes over what could not be read, and lays the changes over it later", async () => {
    const { state, faults, saved } = setUp('["old"]');
    faults.read = true;
    expect(await state.load()).toEqual([]);
    expect(await state.change(add("new"))).toBe(false);
    expect(state.get()).toEqual(["new"]);
    expect(saved()).toBe('["old"]');
    faults.read = false;
    expect(await state.load()).toEqual(["old", "new"]);
    await state.drain();
    expect(saved()).toBe('["old","new"]');
  });

  it("sets unreadable text aside before it writes", async () => {
    const { state, key, texts, saved } = setUp("{half");
    await state.change(add("a"));
    expect(texts.get(`${key}.unreadable`)).toBe("{half");
    expect(saved()).toBe('["a"]');
  });

  it("merges waiting changes into one write and tells each caller its own write's fate", async () => {
    const { state, faults, writes, saved } = setUp();
    await state.load();
    const { held, open } = gate();
    faults.hold = held;
    const first = state.change(add("a"));
    await Promise.resolve().then(() => {});
    await new Promise((resolve) => setTimeout(resolve));
    const later = [state.change(add("b")), state.change(add("c"))];
    expect(state.get()).toEqual(["a", "b", "c"]);
    open();
    expect(await first).toBe(true);
    faults.write = true;
    expect(await Promise.all(later)).toEqual([false, false]);
    expect(saved()).toBe('["a"]');
    faults.write = false;
    expect(await state.change(add("d"))).toBe(true);
    expect(writes).toEqual(['["a"]', '["a","b","c","d"]']);
  });

  it("takes a change back that was stored though the storage said no", async () => {
    const { state, faults, saved } = setUp('["old"]');
    const before = await state.load();
    faults.answer = true;
    expect(await state.change(() => [])).toBe(false);
    faults.answer = false;
    expect([saved(), await state.change(() => before), saved()]).toEqual(["[]", true, '["old"]']);
  });

  it("lets nothing of a former generation through", async () => {
    const { state, faults, saved } = setUp('["old"]');
    await state.load();
    const { held, open } = gate();
    faults.hold = held;
    const running = state.change(add("a"));
    await new Promise((resolve) => setTimeout(resolve));
    const waiting = state.change(add("b"));
    state.forget();
    expect(state.get()).toEqual([]);
    open();
    expect(await Promise.all([running, waiting])).toEqual([false, false]);
    expect(saved()).toBe('["old","a"]');
    expect(await state.change(add("c"))).toBe(true);
    expect(saved()).toBe('["old","a","c"]');
  });

  it("writes nothing while an account reset runs, and goes on afterwards", async () => {
    const { state, saved } = setUp();
    await state.load();
    const early = state.change(add("a"));
    const release = beginAccountDataReset();
    expect(await early).toBe(false);
    expect(await state.change(add("b"))).toBe(false);
    release();
    expect(await state.change(add("c"))).toBe(true);
    expect(saved()).toBe('["a","c"]');
  });

  it("notes a change as unsent before it writes, and not when it came from the cloud", async () => {
    const { state, saved } = setUp();
    const seen: string[] = [];
    watchStores({
      willStore: async () => seen.push(`will ${saved()}`) > 0,
      stored: () => void seen.push(`stored ${saved()}`),
      lost: async () => void seen.push("lost"),
    });
    await state.change(add("a"));
    await state.change(add("b"), { push: false });
    expect(seen).toEqual(["will undefined", 'stored ["a"]']);
  });

  it("is not written while that can't be noted, and goes with the next try", async () => {
    const { state, saved } = setUp();
    let isNoted = false;
    watchStores({ willStore: async () => isNoted, stored() {}, lost: async () => undefined });
    expect(await state.change(add("a"))).toBe(false);
    expect(saved()).toBeUndefined();
    isNoted = true;
    expect(await state.change((list) => list)).toBe(true);
    expect(saved()).toBe('["a"]');
  });

  it("goes to the cloud with the write that makes up for a failed one", async () => {
    const { state, faults } = setUp();
    const stored = vi.fn();
    watchStores({ willStore: async () => true, stored, lost: async () => undefined });
    faults.write = true;
    await state.change(add("a"));
    expect(stored).not.toHaveBeenCalled();
    faults.write = false;
    await state.change((list) => list);
    expect(stored).toHaveBeenCalledOnce();
  });

  it("refuses a place that no account reset reaches for what must go with its account", () => {
    const storage: TextStorage = { ...setUp().storage, isSecure: true };
    const open = (key: string, follows: "account" | "phone") =>
      createStoredState({ key, follows, storage, empty: () => [], decode: asList });
    expect(() => open("secret", "account")).toThrow();
    expect(() => open("secret", "phone")).not.toThrow();
  });

  it("calls every listener although one throws", async () => {
    const { state } = setUp();
    const heard = vi.fn();
    state.subscribe(() => {
      throw new Error("broken listener");
    });
    state.subscribe(heard);
    await state.change(add("a"));
    expect(heard).toHaveBeenLastCalledWith(["a"]);
  });
});
