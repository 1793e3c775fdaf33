import { MINUTE_MS } from "@/core/time";
import { isUnheard, type SocialResult } from "./socialCall";

/** Server and phone don't agree on the second. */
const CLOCKS_APART_MS = 5 * MINUTE_MS;

/** When it was first sent, for what was never answered. */
const unheard = new Map<string, number>();

/**
 * What went out and was never answered may have arrived. When the user sends the same again it is looked for first, so that
 * others don't read it twice.
 */
export async function sendOnce<T>(
  what: string,
  send: () => Promise<SocialResult<T>>,
  find: (since: number) => Promise<SocialResult<T | undefined>>,
): Promise<SocialResult<T>> {
  const firstSent = unheard.get(what);
  if (firstSent !== undefined) {
    const found = await find(firstSent - CLOCKS_APART_MS);
    if (!found.ok) return found;
    if (found.data !== undefined) {
      unheard.delete(what);
      return { ok: true, data: found.data };
    }
  }
  const sentAt = firstSent ?? Date.now();
  const answer = await send();
  if (isUnheard(answer)) unheard.set(what, sentAt);
  else unheard.delete(what);
  return answer;
}
