import type { SyncDomain } from "@/features/consent/types";

/** The order in which domains are pushed. */
export const SYNC_DOMAINS: readonly SyncDomain[] = [
  "privacy_consent",
  "profile",
  "persona",
  "dream_diary",
  "dream_bottles",
  "interpret",
  "standin",
  "bedtime_story",
  "chat_messages",
  "voice_prefs",
  "user_memory",
  "user_facts",
  "sleep_nights",
  "attributions",
  "device_registry",
  "sleep_audio_clips",
  "health_measure_summaries",
  "ecg_summaries",
  "garden_seeds",
  "sleep_atlas",
  "consult_summaries",
];

const USER_ONLY: readonly string[] = [
  "privacy_consent",
  "chat_messages",
  "user_memory",
  "user_facts",
  "consult_summaries",
];

/** Large or frequent payloads that are sent only when they differ from what the server last took. */
export const ACKNOWLEDGED = ["user_memory", "user_facts", "privacy_consent"] as const;

export const isUserOnlyDomain = (domain: string): boolean => USER_ONLY.includes(domain);
export const isAcknowledgedDomain = (domain: string): domain is (typeof ACKNOWLEDGED)[number] =>
  (ACKNOWLEDGED as readonly string[]).includes(domain);
export const isSyncDomain = (domain: string): domain is SyncDomain =>
  (SYNC_DOMAINS as readonly string[]).includes(domain);
