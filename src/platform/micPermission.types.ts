/** "blocked": refused for good; only the phone's settings can change it. */
export type MicPermission = "granted" | "denied" | "blocked";

/** What Android shows before it asks a second time. */
export interface MicRationale {
  title: string;
  message: string;
  buttonNeutral: string;
  buttonNegative: string;
  buttonPositive: string;
}
