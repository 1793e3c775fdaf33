/** One notification that waits for its time. */
export interface PlannedNotification {
  id: string;
  title: string;
  body: string;
  /** Comes back with the tap. */
  data?: Record<string, unknown>;
  channel?: string;
  /** At a moment, or every day at a time of day. */
  when: { at: number } | { hour: number; minute: number };
}

export interface NotificationTap {
  id: string;
  data: Record<string, unknown>;
}
