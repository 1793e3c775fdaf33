import { getCbtiRuntimeSnapshot, getCbtiStateSync, isCbtiLoaded } from "./store/planStore";

/** Nobody is invited who may be in the plan already: a new phone learns that from the server. */
export const isSureOfNoPlan = (): boolean => {
  const isAsked = getCbtiRuntimeSnapshot().ownerId === null || getCbtiStateSync().fetchedAt !== null;
  return isCbtiLoaded() && isAsked && !getCbtiStateSync().current?.plan;
};
