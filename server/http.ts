import type { IncomingMessage, ServerResponse } from "node:http";
import type { Model } from "./ai/model";
import type { Fault, Faults } from "./faults";
import type { Store } from "./store";
import type { Subject } from "./tokens";

/** What all calls of one server share. */
export interface Shared {
  store: Store;
  faults: Faults;
  /** Every phone's code, so that nobody has to read it. */
  fixedCode: string;
  /** What the AI says next, in this order, instead of a text of its own. */
  aiTexts: string[];
  /** What the next recordings are recognised as. */
  heardTexts: string[];
  /** What the AI has said to each user, the newest last. */
  saidTexts: Map<string, string[]>;
  /** Asked before the server says something of its own. */
  model?: Model;
}

export interface Call extends Shared {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: IncomingMessage["headers"];
  /** The JSON body, or an empty record. */
  body: Record<string, unknown>;
  raw: Buffer;
  params: string[];
  subject: Subject | null;
  /** What this call was told to suffer; a handler that answers by itself heeds it by itself. */
  fault: Fault | undefined;
  request: IncomingMessage;
  response: ServerResponse;
}

/** What a handler answers: JSON with a status, bytes, or nothing when it has answered by itself. */
export type Answer =
  | { status?: number; json: unknown; headers?: Record<string, string> }
  | { status?: number; bytes: Buffer; type: string; headers?: Record<string, string> }
  | undefined;

export interface Route {
  method: string;
  /** Parts in parentheses become `params`. */
  path: RegExp;
  access: "none" | "any" | "user";
  handle(call: Call): Answer | Promise<Answer>;
}

export const route = (method: string, path: string, access: Route["access"], handle: Route["handle"]): Route => ({
  method,
  path: new RegExp(`^${path}$`),
  access,
  handle,
});

export const refuse = (
  status: number,
  error: string,
  message?: string,
  more: Record<string, unknown> = {},
): Answer => ({
  status,
  json: { error, ...(message && { message }), ...more },
});

export const textOf = (value: unknown): string => (typeof value === "string" ? value : "");

const LOOPBACK = /^(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/;

/**
 * Pages of this machine may call, and no other that its browser shows: neither under its own name, nor under one that it
 * has pointed at this machine.
 */
export const isFromHere = ({ headers: { host = "", origin } }: IncomingMessage): boolean =>
  LOOPBACK.test(host) && (origin === undefined || LOOPBACK.test(origin.replace(/^https?:\/\//, "")));
