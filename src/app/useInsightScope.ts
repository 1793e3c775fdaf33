import { useSyncExternalStore } from "react";
import {
  getSleepInsightScope,
  type SleepInsightScope,
  subscribeSleepInsightScope,
} from "@/features/user/account/insightScope";

/** The owner whose data the screens show now; another record for every opening. */
export const useInsightScope = (): SleepInsightScope | null =>
  useSyncExternalStore(subscribeSleepInsightScope, getSleepInsightScope, getSleepInsightScope);

/** Marks what a screen keeps for one account, so that it is ignored once another account is in. */
export const scopeKey = (scope: SleepInsightScope | null): string | null =>
  scope && `${scope.ownerKey}:${scope.generation}`;
