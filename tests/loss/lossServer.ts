import { EventEmitter } from "node:events";
import type { IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { routes } from "@server/app";
import { createFaults } from "@server/faults";
import type { Shared } from "@server/http";
import { serve } from "@server/serve";
import type { Store } from "@server/store";

/** The server's records as texts, which a round can copy to begin where another began. */
export type Records = Map<string, string>;

function openStore(records: Records): Store {
  const place = (kind: string, key: string) => `${kind} ${key}`;
  const below = (start: string) => [...records].filter(([name]) => name.startsWith(start)).sort();
  return {
    get<T>(kind: string, key: string) {
      const text = records.get(place(kind, key));
      return text === undefined ? undefined : (JSON.parse(text) as T);
    },
    set: (kind, key, value) => void records.set(place(kind, key), JSON.stringify(value)),
    remove: (kind, key) => void records.delete(place(kind, key)),
    removeAll(kind, prefix) {
      for (const [name] of below(place(kind, prefix))) records.delete(name);
    },
    list: <T>(kind: string, prefix = "") =>
      below(place(kind, prefix)).map(([name, text]) => ({
        key: name.slice(kind.length + 1),
        value: JSON.parse(text) as T,
      })),
    close() {},
  };
}

export const openServer = (fixedCode: string, records: Records): Shared => ({
  store: openStore(records),
  faults: createFaults(),
  fixedCode,
  aiTexts: [],
  heardTexts: [],
  saidTexts: new Map(),
});

/** Asks the server without a network, whose timing would make every run of a seed another one. */
export function askServer(server: Shared, url: string, init: RequestInit = {}, at?: URL): Promise<Response> {
  const body = typeof init.body === "string" ? [Buffer.from(init.body)] : [];
  const headers = { ...Object.fromEntries(new Headers(init.headers)), host: at && at.host + at.pathname };
  const request = Object.assign(Readable.from(body), { method: init.method, url, headers });
  return new Promise((resolve, reject) => {
    const response = Object.assign(new EventEmitter(), {
      statusCode: 200,
      setHeader() {},
      writeHead(status: number) {
        response.statusCode = status;
        return response;
      },
      end: (bytes?: Uint8Array<ArrayBuffer>) => resolve(new Response(bytes, { status: response.statusCode })),
    });
    serve(request as unknown as IncomingMessage, response as unknown as ServerResponse, routes, server).catch(reject);
  });
}
