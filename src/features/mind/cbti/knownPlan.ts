import { getCbtiRuntimeSnapshot, getCbtiStateSync, isCbtiLoaded } from "./store/planStore";

/** Whether the user surely isn't in the plan, and may be invited: a new phone learns that from the server. */
export const isSureOfNoPlan = (): boolean => {
  const isAsked = getCbtiRuntimeSnapshot().ownerId === null || getCbtiStateSync().fetchedAt !== null;
  return isCbtiLoaded() && isAsked && !getCbtiStateSync().current?.plan;
};
