/*
 * Keeps the user's sleep partners in a stored list and offers the calls that add, remove and
 * encourage them. Entries read from storage pass through a reader that fills gaps and drops what
 * has no id. Changes are handed to the store as functions from the old list to the new one, while
 * the checks look at its current list.
 */
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { kv } from "@/platform/kv";

export interface StarMatchCandidate {
  id: string;
  avatar: string;
  name: string;
  sleepType: string;
  similarity: number;
  tag: string;
}

export interface SleepPartner extends StarMatchCandidate {
  connectedAt: number;
  encourageCount: number;
  lastEncourageAt: number | null;
}

export interface EncourageResult {
  success: boolean;
  message: string;
  /** The user has encouraged this partner today already. */
  isCooldown?: true;
  /** The energy that the caller has to credit. */
  energyReward?: number;
}

const REWARD = 10;

function readPartner(stored: unknown): SleepPartner | undefined {
  const record = asRecord(stored);
  const id = asText(record?.id);
  // The id is the one field that cannot be filled in, as every lookup goes by it; the others fall
  // back to an empty text, 0 or null.
  if (!record || !id) return undefined;
  // Names and values are paired by position, so both lists must keep the same order.
  const [avatar = "", name = "", sleepType = "", tag = ""] = [
    record.avatar,
    record.name,
    record.sleepType,
    record.tag,
  ].map(asText);
  return {
    ...{ id, avatar, name, sleepType, tag, similarity: asNumber(record.similarity) ?? 0 },
    connectedAt: asNumber(record.connectedAt) ?? 0,
    encourageCount: asNumber(record.encourageCount) ?? 0,
    lastEncourageAt: asNumber(record.lastEncourageAt) ?? null,
  };
}

/** The user's partners, in the order in which they were chosen. */
export const sleepPartners = createStoredState<readonly SleepPartner[]>({
  key: "@velmo_partners",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, readPartner),
});

const find = (id: string) => sleepPartners.get().find((partner) => partner.id === id);
/**
 * Ids are stored as text, so a number is converted first: 123 finds the partner "123".
 */
export const isPartner = (id: string | number): boolean => find(String(id)) !== undefined;

export function addPartner(candidate: StarMatchCandidate): Promise<boolean> {
  const partner = { ...candidate, connectedAt: Date.now(), encourageCount: 0, lastEncourageAt: null };
  // A known id returns the list as it was, so adding a partner again neither renames him nor
  // resets his count.
  return sleepPartners.change((partners) =>
    partners.some(({ id }) => id === partner.id) ? partners : [...partners, partner],
  );
}

export const removePartner = (id: string): Promise<boolean> =>
  sleepPartners.change((partners) => partners.filter((partner) => partner.id !== id));

export function hasEncouragedToday(id: string): boolean {
  const at = find(id)?.lastEncourageAt;
  // Compares local calendar days, not a span of 24 hours: after 23:50, the next encouragement is
  // possible at 00:10. An unknown partner and one never encouraged both give false.
  return typeof at === "number" && localClock(at).date === localClock().date;
}

/** Encourages a partner, once on each day of the calendar. */
export function sendEncourage(id: string): EncourageResult {
  // Has to be checked before the cooldown, which cannot tell an unknown partner from one not yet
  // encouraged today.
  const partner = find(id);
  if (!partner) return { success: false, message: "伙伴不存在" };
  if (hasEncouragedToday(id)) {
    return { success: false, message: "今天已经送过鼓励啦，明天再来吧~", isCooldown: true };
  }
  const lastEncourageAt = Date.now();
  const encouraged = { ...partner, encourageCount: partner.encourageCount + 1, lastEncourageAt };
  void sleepPartners.change((partners) => partners.map((other) => (other.id === id ? encouraged : other)));
  const message = `已向「${partner.name}」送出能量鼓励 ✨，你获得 ${REWARD} SE 善意奖励`;
  return { success: true, energyReward: REWARD, message };
}
