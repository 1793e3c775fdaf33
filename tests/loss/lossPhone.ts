import { DatabaseSync } from "node:sqlite";
import type { Shared } from "@server/http";
import { vi } from "vitest";
import type { Database } from "@/platform/database";
import type { KeyValueStore } from "@/platform/kv.types";
import type { StartApp } from "./lossBuild";
import { askServer } from "./lossServer";
import type { Step, Weather } from "./weatherTypes";

export interface PhoneDisk {
  plain: Map<string, string>;
  secure: Map<string, string>;
  databases: Map<string, DatabaseSync>;
}
/** A disk with these texts, or an empty one; what lies in databases stays behind. */
export const newDisk = ({ plain, secure }: Partial<PhoneDisk> = {}): PhoneDisk => ({
  plain: new Map(plain),
  secure: new Map(secure),
  databases: new Map(),
});

/** A promise that never ends, a new one each time: one for all would hold on to every dead app that waits for it. */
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
export function startLife(start: StartApp, server: Shared, disk: PhoneDisk, weather: Weather) {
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
      survivors ??= { ...disk, plain: new Map(disk.plain), secure: new Map(disk.secure) };
      callsFrom.delete(address);
      announceDeath("killed");
      return survivors;
    },
  };

  async function pass<T>(step: Step, run: () => T | Promise<T>, size = 0, key = ""): Promise<T> {
    if (survivors) return never();
    const fate = weather.at(step, size, key);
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
        pass(
          "write",
          () => {
            const statement = file.prepare(text);
            file.exec("BEGIN");
            for (const values of parameters) statement.run(...values);
            file.exec("COMMIT");
          },
          JSON.stringify(parameters).length,
        ),
    };
  }

  /** What fails as long as this app lives, in any weather: keys that find no place, and paths whose answers get lost. */
  const failing = new Set<string>();
  function openStore(texts: Map<string, string>): { store: KeyValueStore } {
    const set = (pairs: [string, string][]) =>
      pass(
        "write",
        () => {
          if (pairs.some(([key]) => failing.has(key))) throw new Error("no room");
          for (const [key, text] of pairs) texts.set(key, text);
        },
        pairs.flat().join("").length,
        pairs[0]?.[0],
      );
    const remove = (keys: string[]) =>
      pass("write", () => {
        for (const key of keys) texts.delete(key);
      });
    return {
      store: {
        getItem: (key) => pass("read", () => texts.get(key) ?? null),
        getAllKeys: () => pass("read", () => [...texts.keys()]),
        setItem: (key, text) => set([[key, text]]),
        removeItem: (key) => remove([key]),
        multiSet: set,
        multiRemove: remove,
      },
    };
  }

  let hearCall = () => {};
  callsFrom.set(address, (path, init) => {
    hearCall();
    return pass("call", async () => {
      const answer = await askServer(server, path, init, new URL(address));
      if (failing.has(path)) throw new Error("answer lost");
      const delayMs = weather.delayMs?.() ?? 0;
      if (delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs));
      return answer;
    });
  });
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", address);
  const notices: string[] = [];
  const app = start({
    openDatabase,
    keyValueStore: openStore(disk.plain),
    secureStore: openStore(disk.secure),
    notify: (text) => notices.push(text),
  });
  app.joinFeatures();
  /** Resolves when the app next asks the server for something. */
  const nextCall = () =>
    new Promise<void>((resolve) => {
      hearCall = resolve;
    });
  return { ...life, app: { ...app, notices, nextCall, failing } };
}

export type Life = ReturnType<typeof startLife>;
export type LivingApp = Life["app"];
