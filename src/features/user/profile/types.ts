export type Gender = "female" | "male" | "non_binary" | "secret";

export interface UserProfile {
  nickname: string;
  /** One emoji, shown while there is no picture. */
  avatar: string;
  avatarUri?: string;
  /** The account's picture, while `avatarUri` is a photo that only this phone can show. */
  sharedAvatarUri?: string;
  gender: Gender;
  bio: string;
  sleepType: string;
  sleepScore: number;
  points: number;
  /** Centimetres. */
  height: number;
  /** Kilograms. */
  weight: number;
  age: number;
  /** Centimetres. */
  stepsLength?: number;
}

export const SLEEP_TYPE_OPTIONS = ["浅睡易醒型", "深睡稳定型", "入睡困难型", "早醒型", "碎片化型"] as const;
export type SleepType = (typeof SLEEP_TYPE_OPTIONS)[number];

export type AgeRange = "under_18" | "18_24" | "25_34" | "35_44" | "45_plus" | "secret";
export type PersonalityTone = "gentle" | "rational" | "playful" | "reserved";
export type MainConcern = "racing_mind" | "onset" | "maintenance" | "early_wake" | "irregular";
export type BedtimeMood = "anxious" | "empty_tired" | "revenge_bedtime" | "calm";
export type CompanionStyle = "listen" | "comfort" | "guide" | "quiet";

/** The answers of the short sleep questionnaire; they count only once it is completed. */
export interface SleepPersona {
  nickname: string;
  sleepType: SleepType;
  gender: Gender;
  ageRange: AgeRange;
  personalityTone: PersonalityTone;
  mainConcern: MainConcern;
  bedtimeMood: BedtimeMood;
  companionStyle: CompanionStyle;
  completedAt?: string;
  skippedAt?: string;
  /** How often the questionnaire was put off. */
  timesSkipped?: number;
}
