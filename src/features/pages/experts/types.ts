/** A human expert, as his page shows him. */
export interface Expert {
  remoteId: string;
  name: string;
  title: string;
  emoji: string;
  avatarBg: string;
  avatarUri?: string;
  specialties: string[];
  intro: string;
  /** Empty when the server names none. */
  serviceMethods: string[];
  /**
   * Text ready to show, such as "¥199/次", not a number to reckon with.
   */
  price: string;
}

const PREFERRED_TIMES = ["anytime", "weekday_evening", "weekend_daytime"] as const;
export type PreferredTime = (typeof PREFERRED_TIMES)[number];

/**
 * readConsultation refuses a record whose status is not listed here.
 */
export const CONSULTATION_STATUSES = ["submitted", "accepted", "replied", "completed", "cancelled"] as const;

export interface ExpertConsultation {
  id: string;
  expertId: string;
  expertName?: string;
  question: string;
  /**
   * Any text the server holds, not narrowed to PreferredTime.
   */
  preferredTime: string;
  status: (typeof CONSULTATION_STATUSES)[number];
  expertReply: string | null;
  createdAt: string;
  /**
   * Equals createdAt when the server gives no update time.
   */
  updatedAt: string;
}
