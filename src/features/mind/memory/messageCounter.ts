import { createStoredState } from "@/core/storedState";
import { unlockAchievement } from "@/features/user/energy/achievements";
import { kv } from "@/platform/kv";

const BADGE_FROM = 100;

/** How many messages the user and Velmo have exchanged. */
const counter = createStoredState<number>({
  key: "@velmo_companion_message_count",
  storage: kv,
  follows: "account",
  empty: () => 0,
  decode: (stored) => (Number.isInteger(stored) ? Math.max(0, Number(stored)) : 0),
});

export const loadCompanionMessageCount = (): Promise<number> => counter.load();
export const getCompanionMessageCount = (): number => counter.get();
export const isCompanionBadgeUnlocked = (): boolean => counter.get() >= BADGE_FROM;

export async function incrementCompanionMessages(n = 1): Promise<number> {
  void counter.change((current) => current + n);
  const count = await counter.load();
  if (count >= BADGE_FROM) void unlockAchievement("companion");
  return count;
}
