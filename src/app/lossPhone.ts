import { DatabaseSync } from "node:sqlite";
import type { Shared } from "@server/http";
import { type Disk, startApp } from "@tests/phones";
import { vi } from "vitest";
import type { Database } from "@/platform/database";
import { askServer } from "./lossServer";

export interface PhoneDisk {
  texts: Disk;
  databases: Map<string, DatabaseSync>;
}
export const newDisk = (): PhoneDisk => ({ texts: new Map(), databases: new Map() });

/** What a step of the app can do to the world outside: its storage and the server. */
export type Step = "read" | "write" | "call";
/** How that step ends. "lost" is done, but the app hears of a failure; a killed app hears nothing any more. */
export type Fate = "done" | "failed" | "lost" | "killed before" | "killed after";
export type Weather = (step: Step) => Fate;

/** A new one each time: one for all would hold on to every dead app that waits for it. */
const never = () => new Promise<never>(() => {});

/** Each start of an app calls the server at an address of its own, so that a dead one can't be taken for the living. */
const callsFrom = new Map<string, (path: string, init?: RequestInit) => Promise<Response>>();
let starts = 0;
export const routeCalls = () =>
  vi.stubGlobal("fetch", (url: string, init?: RequestInit) => {
    const [, address = "", path = ""] = /^(.*?\/\d+)(\/.*)$/.exec(url) ?? [];
    return callsFrom.get(address)?.(path, init) ?? never();
  });

/** Starts the app on a disk; `weather` decides at each step how it goes on. */
export async function startLife(server: Shared, disk: PhoneDisk, weather: Weather) {
  starts += 1;
  const address = `http://localhost/${starts}`;
  let survivors: PhoneDisk | undefined;
  let announceDeath: (value: "killed") => void;
  const death = new Promise<"killed">((resolve) => {
    announceDeath = resolve;
  });
  const life = {
    death,
    isAlive: () => survivors === undefined,
    /** The disk as it stands at this very moment outlives the app. */
    end(): PhoneDisk {
      survivors ??= { ...disk, texts: new Map([...disk.texts].map(([name, texts]) => [name, new Map(texts)])) };
      callsFrom.delete(address);
      announceDeath("killed");
      return survivors;
    },
  };

  async function pass<T>(step: Step, run: () => T | Promise<T>): Promise<T> {
    if (survivors) return never();
    const fate = weather(step);
    if (fate === "failed") throw new Error(`${step} failed`);
    if (fate !== "killed before") {
      const result = await run();
      if (survivors) return never();
      if (fate === "done") return result;
      if (fate === "lost") throw new Error(`${step} lost`);
    }
    life.end();
    return never();
  }

  async function openDatabase(name: string): Promise<Database> {
    const file = disk.databases.get(name) ?? new DatabaseSync(":memory:");
    disk.databases.set(name, file);
    return {
      exec: (script) => pass("write", () => file.exec(script)),
      all: (query) => pass("read", () => file.prepare(query).all()),
      runForEach: (text, parameters) =>
        pass("write", () => {
          const statement = file.prepare(text);
          file.exec("BEGIN");
          for (const values of parameters) statement.run(...values);
          file.exec("COMMIT");
        }),
    };
  }
  vi.doMock("@/platform/database", () => ({ openDatabase }));

  callsFrom.set(address, (path, init) => pass("call", () => askServer(server, path, init)));

  const app = await startApp({ url: address }, disk.texts);
  for (const { store } of [app.hardware.storage, app.hardware.secure]) {
    const { getItem, getAllKeys, setItem, removeItem, multiSet, multiRemove } = store;
    Object.assign(store, {
      getItem: (key: string) => pass("read", () => getItem(key)),
      getAllKeys: () => pass("read", getAllKeys),
      setItem: (key: string, text: string) => pass("write", () => setItem(key, text)),
      removeItem: (key: string) => pass("write", () => removeItem(key)),
      multiSet: (pairs: [string, string][]) => pass("write", () => multiSet(pairs)),
      multiRemove: (keys: string[]) => pass("write", () => multiRemove(keys)),
    } satisfies typeof store);
  }
  const features = await Promise.all([
    import("@/features/talk/chat/model/chatStore"),
    import("@/features/user/energy/energyStore"),
    import("@/features/mind/memory/memoryOperations"),
    import("@/features/mind/memory/memoryStore"),
    import("@/features/user/profile/personaOptions"),
    import("@/features/nights/sleep"),
    import("@/features/nights/sleep/morningCheckIn"),
    import("@/features/nights/sleep/ringNightEntry"),
    import("@/features/mind/memory/facts/factBackfill"),
    import("@/features/mind/memory/facts/ledgerState"),
    import("@/features/mind/memory/facts/userFactLedger"),
    import("@/features/sound/voice/voicePrefs"),
  ]);
  const [chat, energy, memory, memories, persona, sleep, checkIn, ring, backfill, ledger, facts, voice] = features;
  const { startApp: enter } = await import("./bootstrap");
  const [mind, nights] = [
    { ...chat, ...memory, ...memories, ...backfill, ...ledger, ...facts },
    { ...sleep, ...checkIn },
  ];
  return { ...life, app: { ...app, ...mind, ...nights, ...ring, ...energy, ...persona, ...voice, enter } };
}

export type Life = Awaited<ReturnType<typeof startLife>>;
export type LivingApp = Life["app"];
