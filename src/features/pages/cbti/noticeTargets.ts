/*
 * Turns the raw data of a tapped notice into the place it opens, and tells later whether a night
 * notice still holds. The resolver checks plan, expiry and round first, then lets `type` and after
 * it `kind` choose; what fails a check ends at HOME. A night target carries its event and expiry
 * along, so that they can be compared with the bed's status later. The time is handed in by the
 * caller.
 */
import { asNumber, asText, type JsonRecord } from "@/core/read";
import { rollCivilDays } from "@/core/time";
import type { CbtiNightStatus, CbtiOpenIntent, CbtiPlan } from "@/features/mind/cbti/types";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { getSleepNightDate } from "@/features/nights/sleep/nightDate";

/** Where a tapped notice of the programme leads. */
export type NoticeTarget =
  | { kind: "home" | "devices" }
  | { kind: "night"; nightDate: string; eventId: string; expiresAt: number }
  | { kind: "open"; target: CbtiOpenIntent };

const HOME: NoticeTarget = { kind: "home" };
/** The actions of two notices that come from the server. */
const LEAVE_BED = "cbti_leave_bed_prompt";
const DEVICE_CHECK = "cbti_device_check";

export const isCbtiNotification = ({ action, type }: JsonRecord): boolean =>
  action === "cbti" || type === LEAVE_BED || type === DEVICE_CHECK;

type KnownPlan = Pick<CbtiPlan, "planId" | "cycleId" | "status" | "startDate" | "isiBaseline" | "essBaseline">;

function nightTarget(data: JsonRecord, expiresAt: number, now: number): NoticeTarget {
  const nightDate = asText(data.nightDate);
  const eventId = asText(data.eventId);
  // Only the night that runs at `now` counts; without an event there is nothing to compare with
  // the status later.
  return eventId && nightDate === getSleepNightDate(now) ? { kind: "night", nightDate, eventId, expiresAt } : HOME;
}

/** The diary takes the last three nights. */
function diaryTarget(date: string | undefined, startDate: string, now: number): NoticeTarget {
  const last = getLastNightDate(now);
  // Dates are compared as text. With a last night of 10 March the 8th, 9th and 10th are open; a
  // plan begun on the 9th leaves two of them.
  const isOpen = date !== undefined && date >= startDate && date >= rollCivilDays(last, -2) && date <= last;
  return isOpen ? { kind: "open", target: { kind: "diary", nightDate: date } } : HOME;
}

/** Where a notice leads: home for all that no longer applies: another plan or round, a night that is over. */
export function resolveCbtiNotificationIntent(data: JsonRecord, plan: KnownPlan, now: number): NoticeTarget {
  const { planId, cycleId, status, startDate, isiBaseline, essBaseline } = plan;
  // The expiry may come as a number or as text. What cannot be read becomes NaN, and since `NaN <=
  // now` is false, the finite check below must reject it.
  const expiresAt = asNumber(data.expiresAt) ?? Number(asText(data.expiresAt) || Number.NaN);
  if (data.planId !== planId || !Number.isFinite(expiresAt) || expiresAt <= now) return HOME;
  // Compared as text, so that "2" matches 2. A plan without a round skips this check; a notice
  // without one fails it where the plan has one.
  if (cycleId != null && String(data.cycleId ?? "") !== String(cycleId)) return HOME;
  const isRunning = status === "baseline" || status === "active";
  if (data.type === LEAVE_BED) return isRunning ? nightTarget(data, expiresAt, now) : HOME;
  if (data.type === DEVICE_CHECK) return isRunning ? { kind: "devices" } : HOME;
  switch (data.kind) {
    case "cbtiDiary":
    case "cbtiGapRecall":
      return isRunning ? diaryTarget(asText(data.date), startDate, now) : HOME;
    case "cbtiQuestionnaire": {
      // One missing score is enough; a score of 0 counts as answered.
      const isOpen = status === "baseline" && (isiBaseline == null || essBaseline == null);
      return isOpen ? { kind: "open", target: { kind: "questionnaire", phase: "baseline" } } : HOME;
    }
    case "cbtiMaintenance": {
      const isOver = status === "maintenance" || status === "completed";
      return isOver ? { kind: "open", target: { kind: "manage" } } : HOME;
    }
    default:
      return HOME;
  }
}

/** Whether the bed still sees what the notice spoke of. */
export function isCurrentCbtiNightNotice(
  { nightDate, eventId, expiresAt }: Extract<NoticeTarget, { kind: "night" }>,
  status: CbtiNightStatus | null,
  now: number,
): boolean {
  // The expiry is checked again because time has passed since the target was made.
  if (!status || expiresAt <= now || status.nightDate !== nightDate || status.prompt?.eventId !== eventId) return false;
  const { inWindow, promptsEnabled, shadow, state, userOutByButton, source } = status;
  return inWindow && promptsEnabled && !shadow && state === "in_bed" && !userOutByButton && source?.fresh === true;
}
