/*
 * Reads the nights that the phone has kept of one radar and gives a sheet the summary of the one
 * to show. The hook reads when the sheet becomes visible, when the device changes and when reload
 * raises turn; samples that come in between don't change what is shown.
 */
import { useEffect, useState } from "react";
import { listRadarLocalNights } from "./localNights";
import { chooseRadarNight, samplesSinceDusk, shownRadarNightDate, summarizeRadarLocalNight } from "./summary";
import type { RadarLocalNightSummary } from "./types";

interface Shown {
  summary: RadarLocalNightSummary | null;
  nightDate: string;
}

async function readNight(deviceId: string): Promise<Shown> {
  const nightDate = shownRadarNightDate();
  const night = chooseRadarNight(await listRadarLocalNights(deviceId), nightDate);
  // The date is that of the night found, which may be older than the one looked for.
  return {
    summary: night && summarizeRadarLocalNight(samplesSinceDusk(night)),
    nightDate: night?.nightDate ?? nightDate,
  };
}

/** The radar's night as it was when the sheet was opened, or asked to look again. */
export function useLocalNight(deviceId: string, isVisible: boolean) {
  const [shown, setShown] = useState<Shown>(() => ({ summary: null, nightDate: shownRadarNightDate() }));
  const [isLoading, setLoading] = useState(false);
  const [turn, setTurn] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn reads anew
  useEffect(() => {
    if (!isVisible) return;
    if (!deviceId) {
      // Without a device the old summary must go, but the date stays.
      setShown(({ nightDate }) => ({ summary: null, nightDate }));
      return;
    }
    // Once the effect is cleaned up, a slow read for an earlier device can't overwrite a newer
    // one.
    let isWanted = true;
    setLoading(true);
    // A failed read leaves the last summary standing and only ends the loading.
    readNight(deviceId)
      .then((next) => isWanted && setShown(next))
      .catch(() => undefined)
      .finally(() => isWanted && setLoading(false));
    return () => {
      isWanted = false;
    };
  }, [deviceId, isVisible, turn]);
  return { ...shown, isLoading, reload: () => setTurn((last) => last + 1) };
}
