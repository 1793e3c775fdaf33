import type { Feature } from "@/core/feature";
import type { CbtiOpenIntent } from "@/features/mind/cbti/types";
import { reconcile } from "./lifecycle";

declare module "@/ui/pages" {
  interface Pages {
    /** Read-only it is the introduction alone. */
    cbtiJoin: { readOnly?: boolean; onJoined?: () => void };
    cbtiManage: undefined;
    cbtiReview: undefined;
    /** What the account's devices can do for the plan, and the wake alarm that they keep. */
    cbtiDevices: undefined;
    /** Last night's when no other is named. */
    cbtiDiary: { nightDate?: string; onSaved?: (message: string, energyEarned: number) => void };
    cbtiQuestionnaire: { phase: "baseline" | "final" };
    cbtiLessons: { onAction: (intent: CbtiOpenIntent) => void };
    cbtiNight: { startBreathing: boolean; onOpenChat: () => void };
  }
}

/** The sheets of the six-week programme. `CbtiHost` opens them. */
export const cbtiPages: Feature = {
  // Nobody waits for it: it asks the server several times.
  afterSession: () => void reconcile(),
  onReturn: reconcile,
  pages: {
    cbtiJoin: () => import("./join/CbtiJoinFlow"),
    cbtiManage: () => import("./manage/CbtiManageSheet"),
    cbtiReview: () => import("./review/CbtiReviewSheet"),
    cbtiNight: () => import("./nightMode/CbtiNightMode"),
    cbtiDevices: () => import("./devices/CbtiDeviceCapabilitiesSheet"),
    cbtiDiary: () => import("./diary/CbtiDiarySheet"),
    cbtiQuestionnaire: () => import("./questionnaire/CbtiQuestionnaireSheet"),
    cbtiLessons: () => import("./lessons/CbtiLessonsSheet"),
  },
};
