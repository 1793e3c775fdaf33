import type { CbtiCurrent, CbtiOpenIntent } from "@/features/mind/cbti/types";
import type { PlanMode } from "@/features/user/planMode/planPolicy";

/** A sheet of the programme, with what it is told. */
export type Surface =
  | { name: "join" }
  | { name: "manage" }
  | { name: "review" }
  | { name: "diary"; nightDate?: string }
  | { name: "questionnaire"; phase: "baseline" | "final" }
  | { name: "night"; startBreathing: boolean };

/** The server keeps the user's health data for the programme, also when no plan runs. */
export const hasCbtiConsent = (current: CbtiCurrent | null): boolean =>
  Boolean(current?.consent && !current.consent.withdrawnAt);

/** The maker has switched the programme off, for everybody or for this user. */
export const isCbtiSwitchedOff = (current: CbtiCurrent | null): boolean =>
  Boolean(current?.flags.modeKillSwitch || current?.plan?.modeDisabled);

/** Without a plan the way in leads to joining; where there is a consent to withdraw, or no joining, to the plan's page. */
function wayIn(kind: CbtiOpenIntent["kind"], current: CbtiCurrent | null): Surface {
  if (isCbtiSwitchedOff(current)) return { name: "manage" };
  return { name: kind !== "join" && hasCbtiConsent(current) ? "manage" : "join" };
}

/** What answers a request; null when there is nothing to show. */
export function surfaceFor(intent: CbtiOpenIntent, current: CbtiCurrent | null, mode: PlanMode): Surface | null {
  const { kind, nightDate, phase, breathing = false } = intent;
  const plan = mode.level === "off" ? null : current?.plan;
  if (kind === "entry" || kind === "join" || kind === "manage") return plan ? { name: "manage" } : wayIn(kind, current);
  if (!plan) return null;
  switch (kind) {
    case "diary":
      return { name: "diary", nightDate };
    case "questionnaire": {
      const isOver = plan.isiBaseline != null && (plan.status === "completed" || plan.status === "maintenance");
      return { name: "questionnaire", phase: phase === "final" || isOver ? "final" : "baseline" };
    }
    case "night_mode":
      return { name: "night", startBreathing: breathing };
    default:
      return { name: kind };
  }
}
