import { randomBase36 } from "@/core/ids";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { failed } from "@/features/user/account/serverRaw";
import { isRefused } from "@/features/user/energy/claims";
import { kv } from "@/platform/kv";
import { latestServerTime } from "./serverTime";
import type { SocialResult } from "./socialCall";

const KEEP = 40;
const SAID_BEFORE = "said_before";

/** What went out and isn't known to have arrived or to have been refused. */
interface Unheard {
  key: string;
  what: string;
  said: string;
  /** The moment after which it was first sent, by the server's clock. */
  at: number;
}

function readUnheard(value: unknown): Unheard | undefined {
  const record = asRecord(value);
  const [key, what, said, at] = [asText(record?.key), asText(record?.what), asText(record?.said), asNumber(record?.at)];
  return key && what && said !== undefined && at !== undefined ? { key, what, said, at } : undefined;
}

/** Each deed is written here before it is sent: the phone may end the app while it waits for the answer. */
const unheard = createStoredState<readonly Unheard[]>({
  key: "@velmo_social_unheard",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, readUnheard),
});

interface Deed<T> {
  /** What the deed's next try is known by: a draft, an answer to a post. */
  what: string;
  /** All that the deed says. What the user has changed since is another thing. */
  said: string;
  session?: ApiUserSession | undefined;
  send(key: string, session?: ApiUserSession): Promise<SocialResult<T>>;
  /** Looks for the deed at the server, which may not heed the key: it must be newer than `after`. */
  find?(said: string, after: number, session: ApiUserSession): Promise<SocialResult<T | undefined>>;
}

/**
 * What others read or get reaches them once, though its answer was lost, the app was ended and the user presses again: the
 * next try has the first one's key, and is looked for before.
 */
export async function sendOnce<T>({ what, said, send, find, ...given }: Deed<T>): Promise<SocialResult<T>> {
  const newKey = `${what}:${Date.now()}:${randomBase36()}`;
  const session = given.session ?? (await captureApiUserSession());
  if (!session) return send(newKey);
  const earlier = (await unheard.load()).filter((deed) => deed.what === what);
  const same = earlier.find((deed) => deed.said === said);
  const drop = (gone: readonly Unheard[]) =>
    unheard.change((deeds) => deeds.filter(({ key }) => !gone.some((deed) => deed.key === key)));
  if (find) {
    for (const deed of earlier) {
      const found = await find(deed.said, deed.at, session);
      if (!found.ok) return found;
      if (found.data === undefined) continue;
      void drop([deed]);
      return deed === same ? { ok: true, data: found.data } : failed(SAID_BEFORE, 0, found.data);
    }
    // The earlier tries never arrived, and this one takes their place.
    void drop(earlier.filter((deed) => deed !== same));
  }
  const deed = same ?? { key: newKey, what, said, at: latestServerTime() };
  if (!(await isApiUserSessionCurrent(session))) return failed("session_changed");
  if (!same) await unheard.change((deeds) => [...deeds, deed].slice(-KEEP));
  const answer = await send(deed.key, session);
  if (answer.ok || answer.error === "refused" || isRefused(answer)) void drop([deed]);
  return answer;
}

/** What an earlier try had said, which has arrived after all; what the user has made of it since was not sent. */
export const earlierOf = <T>(answer: SocialResult<T>): T | undefined =>
  !answer.ok && answer.error === SAID_BEFORE ? (answer.data as T) : undefined;
