import { isAccountDataResetting } from "@/core/accountReset";
import { createEmitter } from "@/core/emitter";
import { normalizeAvatarUri } from "@/core/mediaAddress";
import { asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getSleepInsightGeneration } from "@/features/user/account/insightScope";
import type { AuthProfile } from "@/features/user/account/sessionHooks";
import { kv } from "@/platform/kv";
import type { UserProfile } from "./types";

export const defaultProfile: UserProfile = {
  nickname: "Velmo用户",
  avatar: "🌟",
  gender: "secret",
  bio: "和Velmo一起，把每个夜晚睡成温柔的故事。",
  sleepType: "浅睡易醒型",
  sleepScore: 87,
  points: 1000,
  height: 170,
  weight: 65,
  age: 30,
};

function withNormalAvatar({ avatarUri, ...profile }: UserProfile): UserProfile {
  const address = normalizeAvatarUri(avatarUri);
  return { ...profile, ...(address && { avatarUri: address }) };
}

/** Fields of the wrong kind are left out, so that the value under them stays. */
function readFields(value: unknown): Partial<UserProfile> | undefined {
  const record = asRecord(value);
  if (!record) return undefined;
  const sample: Record<string, unknown> = { ...defaultProfile, avatarUri: "", stepsLength: 0 };
  return Object.fromEntries(Object.entries(record).filter(([field, entry]) => typeof entry === typeof sample[field]));
}

const profile = createStoredState<UserProfile>({
  key: "@velmo_user_profile",
  storage: kv,
  follows: "account",
  syncDomain: "profile",
  empty: () => defaultProfile,
  decode(stored) {
    const fields = readFields(stored);
    return fields && withNormalAvatar({ ...defaultProfile, ...fields });
  },
});

const saves = createEmitter<[UserProfile]>();
/** Called with every profile that was saved for the account that is still in. */
// TODO(wearables): send the body data to a connected ring
export const subscribeSavedProfile = saves.subscribe;

export const loadUserProfile = (): Promise<UserProfile> => profile.load();
export const subscribeUserProfile = (listener: () => void): (() => void) => profile.subscribe(() => listener());
export const drainProfilePersistence = () => profile.drain();

/** Lays the change over the newest profile, unless the account changed since the caller began. */
async function change(update: (current: UserProfile) => UserProfile, push = true): Promise<void> {
  const generation = getSleepInsightGeneration();
  await profile.load();
  if (generation !== getSleepInsightGeneration() || isAccountDataResetting()) return;
  const isStored = await profile.change(update, { push });
  if (generation !== getSleepInsightGeneration() || isAccountDataResetting()) return;
  if (!isStored) throw new Error("profile not stored");
  saves.emit(profile.get());
}

export const saveUserProfile = (next: UserProfile): Promise<void> => change(() => withNormalAvatar(next));

/** Takes the account's name and picture over. A picture that the server names as empty is removed. */
export async function mergeAuthProfileIntoLocal(hints: AuthProfile): Promise<void> {
  const nickname = hints.nickname?.trim();
  const avatarUri = normalizeAvatarUri(hints.avatarUrl);
  const current = await profile.load();
  const isRenamed = Boolean(nickname) && nickname !== current.nickname;
  const isRepainted = "avatarUrl" in hints && avatarUri !== current.avatarUri;
  if (!isRenamed && !isRepainted) return;
  await change((known) =>
    withNormalAvatar({ ...known, ...(isRenamed && nickname && { nickname }), ...(isRepainted && { avatarUri }) }),
  );
}

export const isProfileRecord = (value: unknown): boolean => asRecord(value) !== undefined;

/** The pulled fields are laid over the phone's; `join` keeps what the server has not seen. */
export const applyProfileFromSync = (pulled: unknown, join: (local: UserProfile, remote: UserProfile) => UserProfile) =>
  change((current) => {
    const { avatarUri, ...fields } = readFields(pulled) ?? {};
    const remote = { ...current, ...fields, avatarUri: normalizeAvatarUri(avatarUri) ?? current.avatarUri };
    return join(current, withNormalAvatar(remote));
  }, false);
