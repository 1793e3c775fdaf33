import { createLog } from "@/core/log";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { secureStorage } from "@/platform/secureStore";
import { sendJson } from "./request";
import { peekTokenSubject } from "./token";

/** A guest whose data on the server belongs to the user that he became. */
interface WaitingGuest {
  userId: string;
  guestToken: string;
}

const log = createLog("sleep-api");

const guests = createStoredState<WaitingGuest[]>({
  key: "sleep_guests_to_merge",
  storage: secureStorage,
  follows: "phone",
  empty: () => [],
  decode: (stored) =>
    asListOf(stored, (entry) => {
      const userId = asText(asRecord(entry)?.userId);
      const guestToken = asText(asRecord(entry)?.guestToken);
      return userId && guestToken ? { userId, guestToken } : undefined;
    }),
});

/** Notes a guest before his data are carried over: a call that fails must not part him from what he made as one. */
export const keepGuest = (guest: WaitingGuest): Promise<boolean> =>
  guests.change((list) => [...list.filter(({ guestToken }) => guestToken !== guest.guestToken), guest]);

async function merge(token: string, { guestToken }: WaitingGuest): Promise<boolean> {
  const answer = await sendJson({ path: "/auth/merge-guest", token, body: { guestToken } });
  // To the server this guest is nobody any more.
  if (typeof answer !== "string" && asRecord(answer.body)?.error === "invalid_guest") return true;
  const isMerged = typeof answer !== "string" && answer.isOk;
  if (!isMerged) log.warn("merge-guest failed");
  return isMerged;
}

/** Carries the data of every guest that became this user over to him. What fails is tried again at the next entry. */
export async function mergeWaitingGuests(token: string): Promise<void> {
  const { sub } = peekTokenSubject(token);
  for (const guest of await guests.load()) {
    // Whether a guest's own time is over is for the server to say: the phone's clock may be wrong.
    if (guest.userId === sub && (await merge(token, guest)))
      await guests.change((list) => list.filter(({ guestToken }) => guestToken !== guest.guestToken));
  }
}
