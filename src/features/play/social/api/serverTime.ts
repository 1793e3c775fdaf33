import { MINUTE_MS } from "@/core/time";

/** Where the server has told no time yet, the phone's clock must do. */
const CLOCKS_APART_MS = 5 * MINUTE_MS;

/** The newest moment that the server has told of: phones are minutes ahead, and some by years. */
let newest = 0;

/** When something was made, by the server's clock; NaN when it doesn't say. */
export function readServerTime(made: { createdAt?: unknown; created_at?: unknown } = {}): number {
  const at = Date.parse(String(made.createdAt ?? made.created_at));
  if (at > newest) newest = at;
  return at;
}

/** The server's time, as far as it is known: what is sent now is newer there. */
export const latestServerTime = (): number => newest || Date.now() - CLOCKS_APART_MS;
