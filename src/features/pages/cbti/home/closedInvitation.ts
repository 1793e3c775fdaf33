/*
 * Keeps the day on which the invitation was closed, either in the programme's UI state when the
 * runtime has an owner or, without one, in a stored value of its own; one call writes just one.
 */
import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getCbtiRuntimeSnapshot, updateCbtiUi } from "@/features/mind/cbti/store/planStore";
import { kv } from "@/platform/kv";

/** When a guest closed the invitation: nobody else's programme could keep it. */
export const closedByGuest = createStoredState<string | null>({
  key: "@velmo_cbti_invitation_closed",
  storage: kv,
  follows: "account",
  empty: () => null,
  decode: (stored) => (stored === null ? null : asText(stored)),
});

export function closeInvitation(today: string): void {
  if (getCbtiRuntimeSnapshot().ownerId) updateCbtiUi({ inviteDismissedOn: today });
  else void closedByGuest.change(() => today);
}
