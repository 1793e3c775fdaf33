import type { ApiSubjectType } from "./token";

interface SwitchQuestion {
  nextUserId: string | null;
  lastUserId: string | null;
  previousSessionType: ApiSubjectType | null;
  previousSessionId: string | null;
}

/** Whether the data on the phone belongs to somebody else than the user who logs in. */
export function shouldResetForAccountSwitch(question: SwitchQuestion): boolean {
  const { nextUserId, lastUserId, previousSessionType, previousSessionId } = question;
  if (!nextUserId) return false;
  if (lastUserId && lastUserId !== nextUserId) return true;
  return previousSessionType === "user" && Boolean(previousSessionId) && previousSessionId !== nextUserId;
}

/** Data of one owner each, whose name follows: it waits for his return, and goes when he deletes his account. */
const OWNER_PREFIXES = [
  "@velmo_sleep_experiments:v2:",
  "@velmo_cbti_plan_v2:",
  "@velmo_cbti_worries_v2:",
  "@velmo_energy_claims_v1:",
] as const;

declare module "@/core/storedFamily" {
  interface OwnerPrefixes extends Record<(typeof OWNER_PREFIXES)[number], true> {}
}

/** Every key that may hold data of this owner. Some stores know him by his key, others by his user id alone. */
export const ownedKeys = (ownerKey: string): string[] =>
  [ownerKey, ownerKey.replace(/^user:/, "")].flatMap((name) =>
    OWNER_PREFIXES.map((prefix) => prefix + encodeURIComponent(name)),
  );

/** Device-level state that outlives every account; a key counts when it begins with one of these. */
const PROTECTED_PREFIXES = ["@velmo_privacy_consent", "@velmo_legal_consent", "@velmo_debug", ...OWNER_PREFIXES];

const PROTECTED_KEYS = [
  "sleep_api_token",
  "sleep_api_subject_type",
  "sleep_device_id",
  "sleep_push_token",
  "sleep_push_platform",
  "sleep_push_provider",
  "sleep_push_vendor",
  "sleep_api_last_user_id",
  "@velmo_account_entry_v1",
  "@velmo_user_facts_reset_pending",
  "@velmo_voice_consent_defer_fix_v1",
  "@velmo_dev_tools_unlocked",
  "@velmo/pillow_auto_intervention",
  "lastConnectedMac",
  "lastConnectedAdapterId",
];

const ACCOUNT_PREFIXES = [
  "@velmo",
  "@sleep_app",
  "@sleep_sound_summary_v1:",
  "@dream_academy",
  "report-insight:",
  "sleep_",
  "lastMeasureVitals:",
];

const ACCOUNT_KEYS = [
  "shop_mvp_v1",
  "userDevices",
  "userDevices.removed.v1",
  "lastMeasureVitals",
  "lastMorningSleepSyncDate",
  "lastCrpTimingHistorySyncAt",
  "night_school_step_rewards_v1",
];

export const isProtectedAccountStorageKey = (key: string): boolean =>
  PROTECTED_KEYS.includes(key) || PROTECTED_PREFIXES.some((prefix) => key.startsWith(prefix));

export const isAccountScopedStorageKey = (key: string): boolean =>
  !isProtectedAccountStorageKey(key) &&
  (ACCOUNT_KEYS.some((exact) => key === exact || key === `${exact}.unreadable`) ||
    ACCOUNT_PREFIXES.some((prefix) => key.startsWith(prefix)));

/** Removed even when the phone can't list its keys: stores that were not opened in this run. */
export const KNOWN_ACCOUNT_KEYS = [
  "@velmo_sleep_nights",
  "@velmo_sleep_observations",
  "@velmo_user_profile",
  "@velmo_sleep_persona_v1",
  "@velmo_dreamDiary",
  "@velmo_dreamBottles",
  "@velmo_peer_gardens_v1",
  "@velmo_peer_pests_overlay_v1",
  "@velmo_home_daily_bundle_v5",
  "@velmo_daily_pipeline_prev_advice:v1",
  "@velmo_notification_inbox",
  "@velmo_sleep_squad",
  "@velmo_discover_published_nights",
  "@velmo_night_school",
  "@velmo_chapter7_session_v1",
  "@velmo_chapter7_seed_inventory_v1",
  "@velmo_pet_invite_speak_v1",
  "@velmo_user_memory",
  "@velmo_auto_memory_v1",
  "@velmo_user_facts_sync_deleted_v2",
  "@velmo_chat_messages_v1",
  "@velmo_cbti_plan_v1",
  "@velmo_cbti_worries_v1",
  "@sleep_app/task_runtime_v3",
  "shop_mvp_v1",
  "userDevices",
  "userDevices.removed.v1",
];
