import { asArray, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { isCivilDate } from "@/core/time";
import { readNightEvent } from "../api/readRecords";
import type { CbtiDiaryEntry, CbtiOutboxItem, CbtiPlan, CbtiState } from "../types";

/** What still has to reach the server: to whose plan it belongs, and how the diary looks with it. */
type PlanCycle = Pick<CbtiPlan, "planId" | "startDate" | "cycleId">;

export const cycleOf = ({ cycleId }: { cycleId?: number | null }): number => cycleId ?? 1;

export function samePlanCycle(a: PlanCycle | null | undefined, b: PlanCycle | null | undefined): boolean {
  if (!a || !b) return !a && !b;
  return a.planId === b.planId && a.startDate === b.startDate && cycleOf(a) === cycleOf(b);
}

export const belongsToPlan = (item: CbtiOutboxItem, plan: CbtiPlan | null | undefined): plan is CbtiPlan =>
  Boolean(plan) && plan?.status !== "exited" && samePlanCycle({ ...item, startDate: item.planStartDate }, plan);

export const byNight = <T extends { nightDate: string }>(nights: T[]): T[] =>
  nights.sort((a, b) => (a.nightDate < b.nightDate ? -1 : 1));

export const withNight = (entries: readonly CbtiDiaryEntry[], entry: CbtiDiaryEntry): CbtiDiaryEntry[] =>
  byNight([...entries.filter(({ nightDate }) => nightDate !== entry.nightDate), entry]);

/** Unsent edits lie over what the server confirmed; a refused one shows only where nothing was confirmed. */
export function diaryWithPendingEdits({ current, confirmedDiary, outbox }: CbtiState): CbtiDiaryEntry[] {
  return outbox.reduce((entries, item) => {
    if (item.type !== "diary" || !belongsToPlan(item, current?.plan)) return entries;
    const { nightDate, input, permanentFailure } = item;
    const known = entries.find((entry) => entry.nightDate === nightDate);
    if (permanentFailure && known) return entries;
    return withNight(entries, {
      ...input,
      nightDate,
      inputMode: input.inputMode ?? {},
      editCount: known ? known.editCount + 1 : 0,
      ...(permanentFailure && { isRefused: true as const }),
    });
  }, confirmedDiary);
}

function readItem(stored: unknown, plan: CbtiPlan): CbtiOutboxItem | undefined {
  const record = asRecord(stored);
  const input = asRecord(record?.input);
  const events = asListOf(record?.events, readNightEvent);
  const isDiary = record?.type === "diary" && input;
  const isEvents = record?.type === "events" && events;
  if (!record || !(isDiary || isEvents)) return undefined;
  const lastError = asText(record.lastError) ?? null;
  const item = {
    ...record,
    ...(isEvents && { events }),
    planId: asText(record.planId) ?? plan.planId,
    planStartDate: asText(record.planStartDate) ?? plan.startDate,
    cycleId: asNumber(record.cycleId) ?? plan.cycleId,
    attempts: asNumber(record.attempts) ?? 0,
    retryAt: isEvents && lastError === "empty_response" ? 0 : (asNumber(record.retryAt) ?? 0),
    lastError,
    permanentFailure: record.permanentFailure === true,
  } as CbtiOutboxItem;
  const nights = item.type === "diary" ? [item.nightDate] : item.events.map(({ nightDate }) => nightDate);
  const isOfPlan = nights.length > 0 && nights.every((night) => isCivilDate(night ?? "") && night >= plan.startDate);
  return isOfPlan && belongsToPlan(item, plan) ? item : undefined;
}

export function restoreOutbox(stored: unknown, plan: CbtiPlan | null | undefined): CbtiOutboxItem[] {
  if (!plan || plan.status === "exited") return [];
  return (asArray(stored) ?? []).flatMap((item) => readItem(item, plan) ?? []);
}
