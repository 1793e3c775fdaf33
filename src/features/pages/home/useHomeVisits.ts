import { useEffect, useEffectEvent } from "react";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import { subscribeAppState } from "@/platform/appState";
import { openPage, useLive } from "@/ui";
import { pageLoader } from "@/ui/pages";
import { consumeOpenHomeSurface, subscribeOpenHomeSurface } from "./homeSurface";
import { runHomeVisit } from "./joined";

function openSurface(): void {
  const surface = consumeOpenHomeSurface();
  if (surface && pageLoader(surface)) openPage(surface);
}

/** Home is looked at anew when its tab is opened, when the app comes back, and when the night has ended meanwhile. */
export function useHomeVisits(isVisible: boolean, reloadNights: () => Promise<void>): void {
  const visit = useEffectEvent(() => {
    void reloadNights();
    void fetchEnergyAccount();
    void runHomeVisit();
  });
  const lastNight = useLive(() => getLastNightDate());
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new morning is a new visit
  useEffect(() => {
    if (!isVisible) return;
    // The tab is drawn first.
    const begin = setTimeout(() => visit());
    const release = subscribeAppState((isActive) => isActive && visit());
    return () => {
      clearTimeout(begin);
      release();
    };
  }, [isVisible, lastNight]);
  useEffect(() => subscribeOpenHomeSurface(openSurface), []);
}
