import type { NotificationTime } from "@/platform/notifications.types";

/** What a notice is about: which switch governs it, and how the six-week plan treats it. */
export type NotificationKind =
  | "morningStory"
  | "eveningRitual"
  | "squadWeekly"
  | "bottleEcho"
  | "morningCheckIn"
  | "reportChapter"
  | "eveningReportNudge"
  | "gapRecall"
  | "experimentComplete"
  | "portraitUnlock"
  | "trendInflection"
  | "nightSchoolOpen"
  | "nightSchoolProphecy"
  | "nightSchoolNudge"
  | "radarLocalAlerts";

export interface LocalNotificationRequest {
  /** The notice's id: fixed for those that repeat; the phone gives the others one. */
  identifier?: string;
  content: {
    title: string;
    body: string;
    /** Comes back with the tap; `action` says where it leads. */
    data: { action: string; [field: string]: unknown };
    /** The channel, which must have been made before. */
    channelId: string;
    /** The notice is heard while the app is open, too. */
    isLoud?: boolean;
  };
  /** When the notice comes; at once when missing. */
  trigger?: NotificationTime;
}

export type PolicyTrigger =
  | { type: "immediate" }
  | { type: "daily"; hour: number; minute: number }
  | { type: "weekly"; weekday: number; hour: number; minute: number }
  | { type: "date"; at: number };

export type NotificationDecision =
  | { action: "schedule"; trigger: PolicyTrigger }
  | { action: "skip"; reason: "plan_replaced" | "night_window" | "daily_cap" };

export interface DecisionContext {
  now: number;
  /** The plan's own reminders of today. */
  planCountToday: number;
  /** Repeating notices that go before this one. */
  higherRepeatingCount: number;
  immediateSentToday: number;
}

export type PlanNotificationKind =
  | "cbtiSettlement"
  | "cbtiDiary"
  | "cbtiBedtime"
  | "cbtiGapRecall"
  | "cbtiQuestionnaire"
  | "cbtiCare"
  | "cbtiWorry"
  | "cbtiMaintenance";

export interface PlanNotification {
  id: string;
  kind: PlanNotificationKind;
  at: number;
  title: string;
  body: string;
  data: { action: "cbti"; kind: PlanNotificationKind; date: string };
}
