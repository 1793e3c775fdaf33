/** What somebody can want of Velmo, as the ear for requests tells it apart. Once they change, `npm run weigh requests` must run. */
export const REQUEST_LABELS = [
  "last_night",
  "nights",
  "report",
  "enter_sleep",
  "sound_on",
  "sound_change",
  "sound_off",
  "story",
  "practice",
  "dream_keep",
  "dream_read",
  "dream_send",
  "dream_diary",
  "remember",
  "forget",
  "recall",
  "device_connect",
  "device_how",
  "device_status",
  "measure",
  "tasks",
  "shop",
  "wake",
  "leave",
  "sleep_help",
] as const;

export type RequestLabel = (typeof REQUEST_LABELS)[number];

export interface HeardRequest {
  label: RequestLabel;
  /** How sure the ear is, from 0 to 1. */
  sureness: number;
}
