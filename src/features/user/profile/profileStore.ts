import { isAccountDataResetting } from "@/core/accountReset";
import { createEmitter } from "@/core/emitter";
import { isRemoteMediaUri, normalizeAvatarUri } from "@/core/mediaAddress";
import { asNumberFrom, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getPerson } from "@/features/user/account/insightScope";
import type { AuthProfile } from "@/features/user/account/sessionHooks";
import { kv } from "@/platform/kv";
import { currentPhotoAddress, dropPhotos, keepPhoto } from "./photoFile";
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

const isOnlyHere = (address: string | undefined): address is string =>
  address !== undefined && !isRemoteMediaUri(address);

/** The profile with the picture that the account's other phones can show as well. */
export function toSharedProfile({ avatarUri, sharedAvatarUri, ...profile }: UserProfile): UserProfile {
  const picture = normalizeAvatarUri(isOnlyHere(avatarUri) ? sharedAvatarUri : avatarUri);
  return { ...profile, ...(picture && { avatarUri: picture }) };
}

/** A photo of this phone covers the account's picture and leaves it as it is. */
function withPhotoOf({ avatarUri: photo }: Pick<UserProfile, "avatarUri">, shared: UserProfile): UserProfile {
  if (!isOnlyHere(photo)) return shared;
  const { avatarUri, ...profile } = shared;
  return { ...profile, avatarUri: photo, ...(avatarUri && { sharedAvatarUri: avatarUri }) };
}

const asBodyNumber = asNumberFrom(0, 1_000_000);

/** Fields of the wrong kind are left out, so that the value under them stays. */
function readFields(value: unknown): Partial<UserProfile> | undefined {
  const record = asRecord(value);
  if (!record) return undefined;
  const sample: Record<string, unknown> = { ...defaultProfile, avatarUri: "", sharedAvatarUri: "", stepsLength: 0 };
  const isSound = ([field, entry]: [string, unknown]) =>
    typeof entry === typeof sample[field] && (typeof entry !== "number" || asBodyNumber(entry) !== undefined);
  return Object.fromEntries(Object.entries(record).filter(isSound));
}

export const userProfile = createStoredState<UserProfile>({
  key: "@velmo_user_profile",
  storage: kv,
  follows: "account",
  syncDomain: "profile",
  empty: () => defaultProfile,
  decode(stored) {
    const fields = readFields(stored);
    const avatarUri = currentPhotoAddress(normalizeAvatarUri(fields?.avatarUri));
    return fields && withPhotoOf({ avatarUri }, toSharedProfile({ ...defaultProfile, ...fields, avatarUri }));
  },
});

const saves = createEmitter<[UserProfile]>();
/** Called with every profile that was saved for the account that is still in. */
export const subscribeSavedProfile = saves.subscribe;

export const loadUserProfile = (): Promise<UserProfile> => userProfile.load();
export const subscribeUserProfile = (listener: () => void): (() => void) => userProfile.subscribe(() => listener());
export const drainProfilePersistence = () => userProfile.drain();

/** Answers whether the account is still the one that was in at the call. */
function holdAccount(): () => boolean {
  const generation = getPerson();
  return () => generation === getPerson() && !isAccountDataResetting();
}

/** Lays the change over the newest profile, unless the account changed since the caller began. */
async function change(update: (current: UserProfile) => UserProfile, isSameAccount = holdAccount()): Promise<void> {
  await userProfile.load();
  if (!isSameAccount()) return;
  const isStored = await userProfile.change(update);
  if (!isSameAccount()) return;
  if (!isStored) throw new Error("profile not stored");
  saves.emit(userProfile.get());
}

export async function saveUserProfile(next: UserProfile): Promise<void> {
  const isSameAccount = holdAccount();
  const address = normalizeAvatarUri(next.avatarUri);
  const avatarUri = isOnlyHere(address) ? await keepPhoto(address) : address;
  const update = (current: UserProfile) => {
    const { avatarUri: picture } = isOnlyHere(avatarUri) ? toSharedProfile(current) : { avatarUri };
    return withPhotoOf({ avatarUri }, toSharedProfile({ ...next, avatarUri: picture }));
  };
  await change(update, isSameAccount);
  await dropPhotos(userProfile.get().avatarUri).catch(() => undefined);
}

/** Takes the account's name and picture over. A picture that the server names as empty is removed. */
export async function mergeAuthProfileIntoLocal(hints: AuthProfile): Promise<void> {
  const nickname = hints.nickname?.trim();
  const avatarUri = normalizeAvatarUri(hints.avatarUrl);
  const current = toSharedProfile(await userProfile.load());
  const isRenamed = Boolean(nickname) && nickname !== current.nickname;
  const isRepainted = "avatarUrl" in hints && avatarUri !== current.avatarUri;
  if (!isRenamed && !isRepainted) return;
  await change((known) => {
    const shared = { ...toSharedProfile(known), ...(isRenamed && nickname && { nickname }) };
    return withPhotoOf(known, isRepainted ? toSharedProfile({ ...shared, avatarUri }) : shared);
  });
}

export const isProfileRecord = (value: unknown): boolean => asRecord(value) !== undefined;

/** The pulled fields are laid over the phone's; `join` keeps what the server has not seen. */
export async function applyProfileFromSync(
  pulled: unknown,
  join: (local: UserProfile, remote: UserProfile) => UserProfile,
): Promise<void> {
  const { avatarUri, sharedAvatarUri: _, ...fields } = readFields(pulled) ?? {};
  // A whole profile without a picture has none any more; a part of one, or another phone's own address, says nothing.
  const isNamed = avatarUri === undefined ? "avatar" in fields : isRemoteMediaUri(avatarUri);
  const isStored = await userProfile.change(
    (current) => {
      const local = toSharedProfile(current);
      const remote = { ...local, ...fields, avatarUri: isNamed ? avatarUri : local.avatarUri };
      const joined = join(local, toSharedProfile(remote));
      return joined === local ? current : withPhotoOf(current, joined);
    },
    { push: false },
  );
  if (!isStored) throw new Error("profile not stored");
  saves.emit(userProfile.get());
}
