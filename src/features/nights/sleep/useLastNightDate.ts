import { useSyncExternalStore } from "react";
import { subscribeAppState } from "@/platform/appState";
import { getLastNightDate } from "./lastNight";
import { subscribeSleepData } from "./sleepRecords";
import type { NightDate } from "./types";

function subscribe(tell: () => void): () => void {
  const leave = [subscribeAppState, subscribeSleepData].map((follow) => follow(tell));
  return () => {
    for (const end of leave) end();
  };
}

const read = (): NightDate => getLastNightDate();

/** Last night, for a sheet that may lie open until the next morning. */
export const useLastNightDate = (): NightDate => useSyncExternalStore(subscribe, read, read);
