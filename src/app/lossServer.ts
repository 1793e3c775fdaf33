/*
 * Answers a fetch-like call by running the server's routes in this process. The call becomes a
 * Node request stream for serve, and what is written to a minimal response object becomes a fetch
 * Response. The store lives in the Shared object, so successive calls given the same one share
 * their state.
 */
import { EventEmitter } from "node:events";
import type { IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { routes } from "@server/app";
import { createFaults } from "@server/faults";
import type { Shared } from "@server/http";
import { serve } from "@server/serve";
import { openStore } from "@server/store";

export const openServer = (fixedCode: string): Shared => ({
  store: openStore(undefined),
  faults: createFaults(),
  fixedCode,
  aiTexts: [],
  heardTexts: [],
});

/** Without a network, whose timing would make every run of a seed another one. */
export function askServer(server: Shared, url: string, init: RequestInit = {}): Promise<Response> {
  // Only string bodies are carried over; any other kind arrives as an empty body.
  const body = typeof init.body === "string" ? [Buffer.from(init.body)] : [];
  const headers = Object.fromEntries(new Headers(init.headers));
  const request = Object.assign(Readable.from(body), { method: init.method, url, headers });
  return new Promise((resolve, reject) => {
    const response = Object.assign(new EventEmitter(), {
      statusCode: 200,
      setHeader() {},
      writeHead(status: number) {
        response.statusCode = status;
        return response;
      },
      // The status is read here, so it must be set before the end. Headers are dropped by
      // setHeader and writeHead.
      end: (bytes?: Uint8Array<ArrayBuffer>) => resolve(new Response(bytes, { status: response.statusCode })),
    });
    serve(request as unknown as IncomingMessage, response as unknown as ServerResponse, routes, server).catch(reject);
  });
}
