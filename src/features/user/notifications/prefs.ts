/*
 * Keeps the account's notification switches in one stored state, where a switch that was never
 * stored counts as on. Reading and changing both go through that state, and callers get copies of
 * it.
 */
import { asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";

/**
 * The type and the decoding both build on this object, so a switch added here is on for records
 * stored without it.
 */
const DEFAULTS = {
  morningStory: true,
  eveningRitual: true,
  bottleEcho: true,
  squadWeekly: true,
  morningCheckIn: true,
  reportChapter: true,
  eveningReportNudge: true,
  experimentComplete: true,
  portraitUnlock: true,
  gapRecall: true,
  trendInflection: true,
  nightSchoolOpen: true,
  nightSchoolProphecy: true,
  radarLocalAlerts: true,
  cbtiPlan: true,
};
/** The user's switches, one for each kind of notice. */
export type NotificationPrefs = typeof DEFAULTS;

export const notificationPrefs = createStoredState<NotificationPrefs>({
  key: "@velmo_notification_prefs",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => DEFAULTS,
  // Values that aren't booleans fall back to the default: `{ morningStory: false, gapRecall: "no"
  // }` turns off only `morningStory`.
  decode(stored) {
    const record = asRecord(stored);
    if (!record) return undefined;
    // A later version may know more switches.
    const switches = Object.entries(record).filter(([, value]) => typeof value === "boolean");
    return { ...DEFAULTS, ...Object.fromEntries(switches) };
  },
});

export const loadNotificationPrefs = async (): Promise<NotificationPrefs> => ({ ...(await notificationPrefs.load()) });

export async function saveNotificationPrefs(next: NotificationPrefs): Promise<void> {
  await notificationPrefs.change(() => ({ ...next }));
}

/**
 * Merges into the value that `change` hands over, so switches not named in `changes` keep their
 * state.
 */
export async function updateNotificationPrefs(changes: Partial<NotificationPrefs>): Promise<NotificationPrefs> {
  await notificationPrefs.change((current) => ({ ...current, ...changes }));
  return { ...notificationPrefs.get() };
}

/** Writes what is still unwritten; false while a switch holds only until the app ends. */
export const areNotificationPrefsSaved = (): Promise<boolean> => notificationPrefs.change((current) => current);
