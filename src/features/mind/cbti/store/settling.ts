/*
 * Has the server settle the plan and fetches its facts about the nights, storing both through the
 * operation handed in. After each request the operation is asked again whether its user is still
 * in, and if not, the answer is dropped. Sending comes first, since a settlement is held back
 * while a night of the plan waits in the outbox. Night facts are fetched last and report whether a
 * device added something that could change the result.
 */
import { programmeDay } from "@/core/days";
import { civilDaysBetween, rollCivilDays } from "@/core/time";
import { fetchCbtiNightFacts, runCbtiSettlement } from "../api/cbtiClient";
import type { CbtiNightFact, CbtiSettlement, CbtiState, CbtiUiMarks } from "../types";
import { belongsToPlan, cycleOf, samePlanCycle } from "./pendingWrites";
import { drainOutbox } from "./sending";
import { type CbtiOperation, getCbtiPlanSync, getCbtiStateSync } from "./state";

/** What the server makes of the nights: its weekly settlements, and its verdict on each night. */
const FACT_DAYS = 60;

export const cbtiToday = (date: Date | number = Date.now()): string => programmeDay(Number(date));

/**
 * Day and kind together identify a settlement, so a repeated run replaces the earlier result
 * instead of adding a second one.
 */
const sameSettlementDay = (a: CbtiSettlement, b: CbtiSettlement): boolean =>
  a.planDay === b.planDay && a.kind === b.kind;

/** A settlement that late nights have changed is news once more. */
export function marksAfter(ui: CbtiUiMarks, held: readonly CbtiSettlement[], next: CbtiSettlement | null): CbtiUiMarks {
  const former = next && held.find((settlement) => sameSettlementDay(settlement, next));
  const isSeen = next && ui.seenSettlementDay !== null && ui.seenSettlementDay >= next.planDay;
  const isChanged = former && (former.reason !== next.reason || former.newTibMin !== next.newTibMin);
  // The mark goes back to just before the changed day: seen up to 14, and day 14 now has another
  // reason, gives 13. A settlement not held before changes no mark.
  return isSeen && isChanged ? { ...ui, seenSettlementDay: next.planDay - 1 } : ui;
}

/**
 * A night refused for good does not count as waiting, or it would block every later settlement of
 * the plan.
 */
const isDiaryWaiting = ({ outbox, current }: CbtiState) =>
  outbox.some((item) => item.type === "diary" && !item.permanentFailure && belongsToPlan(item, current?.plan));

export async function maybeRunSettlement(force: boolean, operation: CbtiOperation): Promise<void> {
  if (!(await operation.isCurrent())) return;
  const state = getCbtiStateSync();
  const status = state.current?.plan?.status ?? "";
  const today = cbtiToday();
  // A week is not settled without nights that are on their way.
  if (!["baseline", "active", "completed"].includes(status) || isDiaryWaiting(state)) return;
  // Force skips only this once-a-day limit, not the checks of status and waiting nights above.
  if (!force && state.lastSettlementCheckOn === today) return;
  const result = await runCbtiSettlement(null, operation.session);
  // The day is not marked on failure, so a later call today may try again.
  if (!result.ok || !(await operation.isCurrent())) return;
  const { plan, settlement } = result.data;
  // Without a new settlement the last one stays, but the day still counts as checked. The marks
  // are compared with the list from before the replacement, where the former result is still
  // found.
  await operation.commit(({ current, settlements, ui }) => ({
    current: current && { ...current, plan, lastSettlement: settlement ?? current.lastSettlement },
    lastSettlementCheckOn: today,
    ...(settlement && {
      settlements: [...settlements.filter((other) => !sameSettlementDay(other, settlement)), settlement],
      ui: marksAfter(ui, settlements, settlement),
    }),
  }));
}

const isDevicesNight = ({ mode, state }: CbtiNightFact) => mode === "device" && state === "included";

/** Answers whether a device brought a night that counts. */
export async function refreshNightFacts(operation: CbtiOperation): Promise<boolean> {
  const plan = getCbtiPlanSync();
  if (!plan || (plan.factPolicyVersion ?? 1) < 2 || !(await operation.isCurrent())) return false;
  const today = cbtiToday();
  // Today is included: a plan begun 10 days ago asks for 11 dates, one begun 100 days ago for 60.
  const from = rollCivilDays(today, -Math.min(FACT_DAYS - 1, civilDaysBetween(plan.startDate, today)));
  const result = await fetchCbtiNightFacts(from, today, plan, operation.session);
  if (!result.ok || !(await operation.isCurrent())) return false;
  const { planId, nights } = result.data;
  const isOfPlan = planId === plan.planId && cycleOf(result.data) === cycleOf(plan);
  // The plan may have changed during the request, so both the answer and the plan now held must
  // match the one asked about.
  if (!isOfPlan || !samePlanCycle(getCbtiPlanSync(), plan)) return false;
  // Collected before the commit, which replaces the facts. Only a night not counted before answers
  // true, so fetching the same facts again forces no settlement.
  const known = new Set(
    getCbtiStateSync()
      .nightFacts.filter(isDevicesNight)
      .map(({ nightDate }) => nightDate),
  );
  await operation.commit(() => ({ nightFacts: nights }));
  return nights.some((night) => isDevicesNight(night) && !known.has(night.nightDate));
}

/** Sends what waits; a night that arrived may change what the week says. */
export async function sendAndSettle(operation: CbtiOperation): Promise<void> {
  if (!(await drainOutbox(operation))) return;
  await maybeRunSettlement(true, operation);
  await refreshNightFacts(operation);
}
