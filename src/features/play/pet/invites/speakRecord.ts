import { asArray, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import {
  canSpeakInvite,
  emptySpeakRecord,
  markInviteSpoken,
  type PetInvite,
  type PetInviteSpeakRecord,
  petInviteDayKey,
} from "./rules";

/** What was said today. It counts also where it can't be written. */
const spoken = createStoredState<PetInviteSpeakRecord>({
  key: "@velmo_pet_invite_speak_v1",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => emptySpeakRecord(""),
  decode(stored) {
    const { dayKey, spokenIds, spokenAt } = asRecord(stored) ?? {};
    if (!asArray(spokenIds) || !asArray(spokenAt)) return emptySpeakRecord("");
    return {
      dayKey: asText(dayKey) ?? "",
      spokenIds: asArray(spokenIds)?.flatMap((id) => asText(id) ?? []) ?? [],
      spokenAt: asArray(spokenAt)?.flatMap((at) => asNumber(at) ?? []) ?? [],
    };
  },
});

function ofDay(record: PetInviteSpeakRecord, now: number): PetInviteSpeakRecord {
  const dayKey = petInviteDayKey(now);
  return record.dayKey === dayKey ? record : emptySpeakRecord(dayKey);
}

export const loadPetInviteSpeakRecord = async (now = Date.now()): Promise<PetInviteSpeakRecord> =>
  ofDay(await spoken.load(), now);

/** True: the invitation may be said, and counts as said, all in one step, so that two at once keep to the budget. */
export async function trySpeakPetInvite(invite: PetInvite, now = Date.now()): Promise<boolean> {
  await spoken.load();
  if (!canSpeakInvite(invite, ofDay(spoken.get(), now), now)) return false;
  void spoken.change((record) => markInviteSpoken(ofDay(record, now), invite, now));
  return true;
}
