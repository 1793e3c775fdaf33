/** When a notification comes. Times of day are those of the phone's own clock; weekdays run from 1 (Sunday) to 7. */
export type NotificationTime =
  { at: number } | { inSeconds: number } | { hour: number; minute: number; weekday?: number };

export interface PlannedNotification {
  /** Replaces the notification with the same id; without one the phone gives it a new one. */
  id?: string;
  title: string;
  body: string;
  /** Comes back with the tap. */
  data?: Record<string, unknown>;
  channel?: string;
  /** Sounds while the app is open, too. */
  isLoud?: boolean;
  /** When it comes: at once when missing; every day or week for a time of day. */
  when?: NotificationTime;
}

/** A notification that has arrived. */
export interface ShownNotification {
  id: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  arrivedAt: number;
}

/** "askable": the user has not decided yet. */
export type NotificationPermission = "granted" | "askable" | "refused";

/** How Android presents a kind of notifications. What is left out is the phone's choice. */
export interface NotificationChannel {
  id: string;
  name: string;
  importance: "none" | "min" | "low" | "default" | "high" | "max";
  isSilent?: boolean;
  vibrates?: boolean;
  /** Pauses and pulses in turn, in milliseconds. */
  vibration?: number[];
  /** Hides the content on a locked screen. */
  isPrivate?: boolean;
}
