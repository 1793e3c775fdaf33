import { useSyncExternalStore } from "react";
import { MINUTE_MS } from "@/core/time";
import { subscribeCbti } from "@/features/mind/cbti/store/planStore";
import { subscribeSleepData } from "@/features/nights/sleep/sleepRecords";
import { subscribeAppState } from "@/platform/appState";

function subscribe(tell: () => void): () => void {
  const clock = setInterval(tell, MINUTE_MS);
  const leave = [subscribeAppState, subscribeSleepData, subscribeCbti].map((follow) => follow(tell));
  return () => {
    clearInterval(clock);
    for (const end of leave) end();
  };
}

/** What follows the clock, the nights and the programme, on a screen that may stay open until the next day. */
export const useLive = <T extends string | number | boolean | null>(read: () => T): T =>
  useSyncExternalStore(subscribe, read, read);
