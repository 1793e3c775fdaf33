import { parseJson } from "@/core/read";
import { API_BASE_URL } from "./apiConfig";
import { watchAccount } from "./deletionNote";
import { type Limits, type NoAnswer, startLimits } from "./requestLimits";

export interface HttpRequest {
  path: string;
  /** GET without a body, POST with one, unless named. */
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  /** Sent as JSON. */
  body?: unknown;
  form?: FormData;
  token?: string | null;
  /** The route answers nobody but the token's user: its yes tells that his account lives, as no open shop window's does. */
  isOfUser?: boolean;
  headers?: Record<string, string>;
  /** The time for the whole answer, its body too. */
  timeoutMs?: number;
  signal?: AbortSignal;
}

export interface OpenAnswer {
  response: Response;
  /** Call it when the body has been read or given up: it ends the time limit and whatever still comes. */
  release(): void;
  /** Why the body could not be read. */
  reason(): NoAnswer;
  /** The server itself has said yes. */
  noteAlive(): void;
}

/** The one place that sends anything to the maker's server. */
export async function openRequest(
  request: HttpRequest,
  limits: Limits = startLimits(request),
): Promise<OpenAnswer | NoAnswer> {
  const { path, body, form, token, isOfUser, headers } = request;
  const { signal, release, reason } = limits;
  const hasJson = body !== undefined;
  const noteAlive = watchAccount(isOfUser ? token : null);
  try {
    const response = await fetch(`${API_BASE_URL}${path}`, {
      method: request.method ?? (hasJson || form ? "POST" : "GET"),
      headers: {
        ...(hasJson && { "Content-Type": "application/json" }),
        ...(token && { Authorization: `Bearer ${token}` }),
        ...headers,
      },
      body: hasJson ? JSON.stringify(body) : form,
      signal,
    });
    return { response, release, reason, noteAlive };
  } catch {
    release();
    return reason();
  }
}

export interface JsonAnswer {
  status: number;
  isOk: boolean;
  /** Undefined when the body is no JSON. */
  body: unknown;
}

/** "invalid_body": a network on the way put a page of its own in the answer's place. */
export async function readJson({
  response,
  release,
  reason,
  noteAlive,
}: OpenAnswer): Promise<JsonAnswer | NoAnswer | "invalid_body"> {
  try {
    const text = await response.text();
    const body = parseJson(text);
    if (response.ok && text && body === undefined) return "invalid_body";
    if (response.ok && body !== undefined) noteAlive();
    return { status: response.status, isOk: response.ok, body };
  } catch {
    return reason();
  } finally {
    release();
  }
}

export async function sendJson(request: HttpRequest): ReturnType<typeof readJson> {
  const opened = await openRequest(request);
  return typeof opened === "string" ? opened : readJson(opened);
}
