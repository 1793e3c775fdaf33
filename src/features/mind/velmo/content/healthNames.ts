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
