import { useEffect, useState, useSyncExternalStore } from "react";
import {
  getSleepInsightScope,
  isSleepInsightScopeCurrent,
  type SleepInsightScope,
  subscribeSleepInsightScope,
} from "@/features/user/account/insightScope";
import { useLive } from "@/ui/useLive";
import { buildConsumptionSleepState, emptySleepConsumptionState } from "./consumptionState";
import { getLastNightDate } from "./lastNight";
import { isObjectiveNight, resolveReportDataMode } from "./reportMode";
import { reloadSleepConsumption, subscribeSleepData } from "./sleepRecords";
import type { NightDate } from "./types";

const build = (scope: SleepInsightScope | null, nightDate?: NightDate) =>
  scope
    ? buildConsumptionSleepState(nightDate, scope.ownerKey.startsWith("user:"))
    : emptySleepConsumptionState(nightDate);

/** The user's recent sleep for a screen: follows the nights, and shows nothing of an account that is gone. */
export function useSleepConsumption(enabled = true, nightDate?: NightDate) {
  const scope = useSyncExternalStore(subscribeSleepInsightScope, getSleepInsightScope, getSleepInsightScope);
  const last = useLive(() => getLastNightDate());
  const [held, setHeld] = useState(() => ({ scope, nightDate, state: build(scope, nightDate), ready: false }));

  const refresh = (ready = true) => {
    if (!isSleepInsightScopeCurrent(scope)) return;
    const state = build(scope, nightDate);
    // Most news is none for this screen, which then isn't drawn again.
    setHeld((held) => {
      // Sleep that was read once stays so: a page that is open as the day changes shows no loading.
      const isReady = ready || (held.ready && held.scope === scope && held.nightDate === nightDate);
      const isSame = held.scope === scope && held.state === state && held.ready === isReady;
      return isSame ? held : { scope, nightDate, state, ready: isReady };
    });
  };
  const reload = async () => {
    if (!isSleepInsightScopeCurrent(scope)) return;
    await reloadSleepConsumption();
    refresh();
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the two functions are those of this very scope, night and day
  useEffect(() => {
    if (!enabled || !scope) return;
    refresh(false);
    void reload();
    return subscribeSleepData(() => refresh());
  }, [enabled, scope, nightDate, last]);

  const isCurrent = scope !== null && held.scope === scope && held.nightDate === nightDate;
  const state = isCurrent ? held.state : emptySleepConsumptionState(nightDate ?? last);
  return {
    ...state,
    ready: isCurrent && held.ready,
    reload,
    reportMode: resolveReportDataMode(state.lastNight),
    hasObjectiveData: isObjectiveNight(state.lastNight),
  };
}
