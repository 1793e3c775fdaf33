/*
 * Condenses the stored state into a small snapshot: whose programme it is, the mode that follows
 * from the plan, and rounded averages of recent nights. The averages come from the server's night
 * facts or from the confirmed diary, depending on the plan's fact policy. The last snapshot is
 * kept with the state it was made from, and the same state object gets the same snapshot back.
 * This relies on each change producing a new state object.
 */
import { type CbtiDiaryCore, periodStats, rollingWindow } from "@/features/user/planMode/diaryRules";
import { addCivilDays } from "@/features/user/planMode/planClock";
import type { PlanAiFacts } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF, type PlanMode, planModeFromState } from "@/features/user/planMode/planPolicy";
import type { CbtiDiaryEntry, CbtiState } from "../types";
import { summarizeNightFacts } from "./nightFacts";
import { cbtiToday } from "./settling";
import { getCbtiOwnerId, getCbtiStateSync } from "./state";

/** The programme as the rest of the app reads it. */
export interface CbtiRuntimeSnapshot {
  ownerId: string | null;
  cycleId: number | null;
  planVersion: number | null;
  mode: PlanMode;
  /**
   * Null without a plan or while the mode is off; otherwise present even if no recent night is
   * valid.
   */
  aiFacts: PlanAiFacts | null;
}

export const diaryToCore = (entry: CbtiDiaryEntry): CbtiDiaryCore => ({
  nightDate: entry.nightDate,
  bedTime: entry.bedTime,
  wakeTime: entry.wakeTime,
  preLightsMin: entry.preLightsMin ?? null,
  solMin: entry.solMin,
  wasoMin: entry.wasoMin,
  emaMin: entry.emaMin,
  sleepiness: entry.sleepiness ?? null,
  special: entry.special ?? null,
});

function recentFigures({ current, nightFacts, confirmedDiary }: CbtiState, today: string) {
  const plan = current?.plan;
  if (!plan) return null;
  if ((plan.factPolicyVersion ?? 1) >= 2) {
    // Both ends count, which makes seven dates: on the 10th, those from the 4th to the 10th.
    const from = addCivilDays(today, -6);
    return summarizeNightFacts(nightFacts.filter(({ nightDate }) => nightDate >= from && nightDate <= today));
  }
  const { wakeAnchor, earliestBedTime = null } = plan;
  return periodStats(rollingWindow(confirmedDiary, today).map(diaryToCore), { wakeAnchor, earliestBedTime });
}

function aiFactsOf(state: CbtiState, mode: PlanMode, today: string): PlanAiFacts | null {
  const figures = mode.level === "off" ? null : recentFigures(state, today);
  if (!figures) return null;
  const { validNights, avgTibMin, avgTstMin, avgSolMin } = figures;
  // With no valid night the averages are left out, but the reason of the last settlement is still
  // given. A missing average for falling asleep stays null, so that it is not read as zero
  // minutes.
  return {
    lastSettlementReason: state.current?.lastSettlement?.reason ?? null,
    recent: validNights
      ? {
          validNights,
          avgTibMin: Math.round(avgTibMin ?? 0),
          avgTstMin: Math.round(avgTstMin ?? 0),
          avgSolMin: avgSolMin === null ? null : Math.round(avgSolMin),
        }
      : null,
  };
}

/** Who left in danger reads no more of bed times, whether or not the server knows it yet. */
const planIn = ({ pendingExit, current }: CbtiState) => (pendingExit ? null : current);

let last: { state: CbtiState | null; snapshot: CbtiRuntimeSnapshot } = {
  state: null,
  snapshot: { ownerId: null, cycleId: null, planVersion: null, mode: PLAN_MODE_OFF, aiFacts: null },
};

/** Asked many times while a screen is drawn: anew only when the state has changed. */
export function getCbtiRuntimeSnapshot(): CbtiRuntimeSnapshot {
  const state = getCbtiStateSync();
  if (state === last.state) return last.snapshot;
  const { current } = state;
  // The mode depends only on the plan as shown here, so a change elsewhere, such as in the outbox,
  // keeps the same mode object. While an exit is pending both sides are null and the mode is kept
  // as well.
  const isSame = last.state !== null && planIn(last.state) === planIn(state);
  const mode = isSame ? last.snapshot.mode : planModeFromState(planIn(state));
  // Cycle and version are read from the plan itself, so they remain while a pending exit hides it
  // from the mode.
  const snapshot = {
    ownerId: getCbtiOwnerId(),
    cycleId: current?.plan?.cycleId ?? null,
    planVersion: current?.plan?.version ?? null,
    mode,
    aiFacts: aiFactsOf(state, mode, cbtiToday()),
  };
  // State and snapshot are replaced together, since the next call trusts the one to vouch for the
  // other.
  last = { state, snapshot };
  return snapshot;
}
