/** What people worry about at night and only a doctor may judge, or what helps everybody. */
export const HEALTH_MATTERS = [
  "baby",
  "mother",
  "alcoholWithMedicine",
  "driving",
  "medicine",
  "breath",
  "alcohol",
  "old",
  "sleepless",
  "body",
  "child",
  "breathingDevice",
  "heart",
  "shift",
  "jetLag",
  "legs",
  "sweat",
  "stomach",
  "strange",
  "howMuch",
] as const;
export type HealthMatter = (typeof HEALTH_MATTERS)[number];

/**
 * What anybody asks about sleep, or about a trifle that keeps him awake, and for which she has tips. Most are topics of
 * `knowledgeReplies.ts`, by their names there.
 */
export const SLEEP_QUESTIONS = [
  "onset",
  "waking",
  "deepSleep",
  "dreams",
  "caffeine",
  "stress",
  "bedroom",
  "catchingUp",
  "schedule",
  "exercise",
  "naps",
  "children",
  "snoring",
  "warmth",
  "posture",
  "food",
  "screens",
  "noise",
  "bruise",
  "cramp",
  "nose",
  "itch",
  "cough",
  "hiccups",
] as const;
export type SleepQuestion = (typeof SLEEP_QUESTIONS)[number];
