/*
 * Leads a tapped notification to the screen that fits it now. The tap is tied to the user's
 * session, the local plan is loaded, and the notice is resolved against it; night and device
 * notices are also checked with the server. A notice that no longer holds ends at home. Since each
 * wait leaves time for another tap or another user, the checks are repeated before anything opens.
 */
import { fetchCbtiCurrent, fetchCbtiNightStatus } from "@/features/mind/cbti/api/cbtiClient";
import { openCbti } from "@/features/mind/cbti/openCbti";
import {
  getCbtiPlanSync,
  getCbtiRuntimeSnapshot,
  getCbtiStateSync,
  loadCbtiState,
  refreshCbti,
} from "@/features/mind/cbti/store/planStore";
import type { CbtiCurrent } from "@/features/mind/cbti/types";
import { getPlanMode, isInNightWindow } from "@/features/mind/cbti/usePlanMode";
import { captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import type { NotificationRoute } from "@/features/user/notifications/taps";
import type { ShownNotification } from "@/platform/notifications.types";
import { openPage } from "@/ui";
import {
  isCbtiNotification,
  isCurrentCbtiNightNotice,
  type NoticeTarget,
  resolveCbtiNotificationIntent,
} from "./noticeTargets";
import { isCbtiSwitchedOff } from "./surfaces";

/** Of several taps only the last leads anywhere. */
let latest: ShownNotification | undefined;

/**
 * Withdrawn consent and consent due for renewal both count; no consent record at all does not.
 */
const isConsentOpen = ({ consent }: CbtiCurrent) => Boolean(consent?.withdrawnAt || consent?.needsReconsent);

/** Whether the night screen still answers the notice. */
async function isStillInBed(target: Extract<NoticeTarget, { kind: "night" }>): Promise<boolean> {
  const answer = await fetchCbtiNightStatus();
  return (
    answer.ok && isInNightWindow(getPlanMode()) && isCurrentCbtiNightNotice(target, answer.data.status, Date.now())
  );
}

/** Whether the server still wants a device looked at. */
async function isDeviceAsked(data: ShownNotification["data"]): Promise<boolean> {
  const answer = await fetchCbtiCurrent();
  // A failed request counts as no, just like a missing plan.
  if (!answer.ok || !answer.data.plan || isCbtiSwitchedOff(answer.data) || isConsentOpen(answer.data)) return false;
  return resolveCbtiNotificationIntent(data, answer.data.plan, Date.now()).kind === "devices";
}

async function open(notice: ShownNotification): Promise<void> {
  // Set before the first wait, so an older tap still under way finds itself replaced at its next
  // check.
  latest = notice;
  const { data } = notice;
  const session = await captureApiUserSession();
  if (!session) return;
  const isCurrent = async () => latest === notice && (await isApiUserSessionCurrent(session));
  await loadCbtiState(session);
  // The server is asked here only if the device holds no plan.
  if (!getCbtiPlanSync() && (await isCurrent())) await refreshCbti();
  // The loaded state must belong to the user of this session, or the notice would be resolved
  // against somebody else's plan.
  const isMine = () => getCbtiRuntimeSnapshot().ownerId === session.userId;
  if (!(await isCurrent()) || !isMine()) return;

  const { current } = getCbtiStateSync();
  // Without a usable plan there is no target, and the tap goes no further than home.
  const plan = getPlanMode().level === "off" || !current || isConsentOpen(current) ? null : current.plan;
  const target = plan && resolveCbtiNotificationIntent(data, plan, Date.now());
  // If the server says no, neither this branch nor the next returns, and the tap falls through to
  // home.
  if (target?.kind === "night" && (await isStillInBed(target))) {
    if (await isCurrent()) openCbti({ kind: "night_mode" });
    return;
  }
  if (target?.kind === "devices" && (await isDeviceAsked(data))) {
    if (await isCurrent()) openPage("devices");
    return;
  }
  if (!(await isCurrent())) return;
  openPage("home");
  // Home comes first, then the target on it. Night and device targets that got this far open
  // nothing more.
  if (target?.kind === "open") openCbti(target.target);
}

/** Never leads to a sheet that no longer applies, and without a user nowhere. */
export const cbtiNoticeRoute: NotificationRoute = { knows: isCbtiNotification, open };
