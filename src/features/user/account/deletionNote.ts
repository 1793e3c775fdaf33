import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { insightOwnerKey, isTokenExpired } from "./token";

/** Whose deletion was asked for, as long as nobody knows whether the server has done it. */
const asked = createStoredState<string>({
  key: "vl_deletion_asked_v1",
  storage: kv,
  follows: "phone",
  empty: () => "",
  decode: asText,
});
/** Raised when a deletion's call begins and when it has ended: an odd number while one is under way. */
let changes = 0;

export const isAskingForDeletion = (): boolean => changes % 2 === 1;
export const whoseDeletion = (): Promise<string> => asked.load();
export const forgetDeletion = (): Promise<boolean> => asked.change(() => "");

/**
 * Whether a refusal of this token means that a deletion, whose answer was lost, was done. A session that has run out is
 * refused anyway, and one whose account has answered since then was ended by something else.
 */
export const wasDeleted = async (token: string): Promise<boolean> =>
  (await asked.load()) === insightOwnerKey(token) && !isTokenExpired(token);

/** Runs the call that deletes the token's account, and says what its answer means. */
export async function askForDeletion<T>(
  token: string,
  call: () => Promise<T>,
  isNo: (answer: T) => boolean,
): Promise<{ answer: T; isRepeated: boolean; isRefused: boolean }> {
  // Its refusal would then tell that the account is gone already.
  const isRepeated = await wasDeleted(token);
  changes += 1;
  try {
    await asked.change(() => insightOwnerKey(token) ?? "");
    const answer = await call();
    const isRefused = isNo(answer);
    if (isRefused) await forgetDeletion();
    return { answer, isRepeated, isRefused };
  } finally {
    changes += 1;
  }
}

/** Taken before a call, run when the server has answered it: the token's account lives, unless it was deleted in between. */
export function watchAccount(token: string | null | undefined): () => void {
  const before = changes;
  return () => {
    if (!token || isAskingForDeletion() || changes !== before) return;
    const owner = insightOwnerKey(token);
    void asked.change((current) => (current === owner ? "" : current));
  };
}
