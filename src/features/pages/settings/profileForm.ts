import { defaultProfile } from "@/features/user/profile/profileStore";
import type { UserProfile } from "@/features/user/profile/types";

export const AVATAR_EMOJIS = ["🌙", "🌟", "🐼", "🦊", "🐱", "🦉", "🐉", "🌸", "🔥", "💎"];

export const GENDER_CHOICES = [
  { value: "female", label: "女" },
  { value: "male", label: "男" },
  { value: "non_binary", label: "其他" },
  { value: "secret", label: "保密" },
] as const;

/** What the profile page edits: numbers as they are typed. */
export interface ProfileForm
  extends Pick<UserProfile, "avatar" | "avatarUri" | "gender" | "bio" | "nickname" | "sleepType"> {
  height: string;
  weight: string;
  age: string;
}

const RANGES = { height: [100, 250], weight: [30, 200], age: [5, 120] } as const;

export const openProfileForm = (profile: UserProfile): ProfileForm => ({
  avatar: profile.avatar,
  avatarUri: profile.avatarUri,
  gender: profile.gender || "secret",
  bio: profile.bio || "",
  nickname: profile.nickname,
  sleepType: profile.sleepType,
  height: String(profile.height || defaultProfile.height),
  weight: String(profile.weight || defaultProfile.weight),
  age: String(profile.age || defaultProfile.age),
});

/** A number that can't be read keeps the profile's own; one out of range is brought into it. */
export function closeProfileForm(form: ProfileForm, profile: UserProfile): UserProfile {
  const read = (field: keyof typeof RANGES) => {
    const [least, most] = RANGES[field];
    const value = Number.parseInt(form[field], 10) || profile[field] || defaultProfile[field];
    return Math.min(Math.max(value, least), most);
  };
  const { avatarUri, ...rest } = profile;
  return {
    ...rest,
    avatar: form.avatar,
    ...(form.avatarUri && { avatarUri: form.avatarUri }),
    gender: form.gender,
    bio: form.bio.trim(),
    nickname: form.nickname.trim() || profile.nickname,
    sleepType: form.sleepType,
    height: read("height"),
    weight: read("weight"),
    age: read("age"),
  };
}
