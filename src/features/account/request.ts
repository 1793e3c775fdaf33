import { parseJson } from "@/core/read";
import { API_BASE_URL } from "./apiConfig";

export const REQUEST_LIMIT_MS = 15_000;

export interface HttpRequest {
  path: string;
  /** GET without a body, POST with one, unless named. */
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  /** Sent as JSON. */
  body?: unknown;
  form?: FormData;
  token?: string | null;
  headers?: Record<string, string>;
  timeoutMs?: number;
  signal?: AbortSignal;
}

export type NoAnswer = "timeout" | "aborted" | "network";

export interface OpenAnswer {
  response: Response;
  /** Ends the time limit; call it when the body has been read or given up. */
  release(): void;
}

/** The one place that sends anything to the maker's server. The time limit covers the body too. */
export async function openRequest(request: HttpRequest): Promise<OpenAnswer | NoAnswer> {
  const { path, body, form, token, headers, timeoutMs = REQUEST_LIMIT_MS, signal } = request;
  const controller = new AbortController();
  const abort = () => controller.abort();
  let timedOut = false;
  const timer = setTimeout(() => {
    timedOut = true;
    abort();
  }, timeoutMs);
  const release = () => {
    clearTimeout(timer);
    signal?.removeEventListener("abort", abort);
  };
  if (signal?.aborted) abort();
  signal?.addEventListener("abort", abort);
  const hasJson = body !== undefined;
  try {
    const response = await fetch(`${API_BASE_URL}${path}`, {
      method: request.method ?? (hasJson || form ? "POST" : "GET"),
      headers: {
        ...(hasJson && { "Content-Type": "application/json" }),
        ...(token && { Authorization: `Bearer ${token}` }),
        ...headers,
      },
      body: hasJson ? JSON.stringify(body) : form,
      signal: controller.signal,
    });
    return { response, release };
  } catch {
    release();
    return timedOut ? "timeout" : signal?.aborted ? "aborted" : "network";
  }
}

export interface JsonAnswer {
  status: number;
  isOk: boolean;
  /** Undefined when the body is no JSON. */
  body: unknown;
}

export async function sendJson(request: HttpRequest): Promise<JsonAnswer | NoAnswer> {
  const opened = await openRequest(request);
  if (typeof opened === "string") return opened;
  const { response, release } = opened;
  try {
    const text = await response.text();
    return { status: response.status, isOk: response.ok, body: parseJson(text) };
  } catch {
    return request.signal?.aborted ? "aborted" : "network";
  } finally {
    release();
  }
}
