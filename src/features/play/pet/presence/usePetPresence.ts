import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import type { SleepPersona } from "@/features/user/profile/types";
import { createPresence, type Presence } from "./presence";
import type { PetPresence } from "./types";

/**
 * Velmo's life over the app, as long as the component that calls it stands. `isFree`: whether the user sees her,
 * without a finger on her.
 */
export function usePetPresence(
  isFree: () => boolean,
  lastSleepScore = 0,
  peekNickname?: string,
  sleepPersona: SleepPersona | null = null,
): PetPresence & Pick<Presence, "get"> {
  const [presence] = useState(createPresence);
  const user = useEffectEvent(() => ({ lastSleepScore, peekNickname, sleepPersona, isFree: isFree() }));
  useEffect(() => presence.start(() => user()), [presence]);
  const view = useSyncExternalStore(presence.subscribe, presence.get, presence.get);
  return { ...presence, ...view };
}
