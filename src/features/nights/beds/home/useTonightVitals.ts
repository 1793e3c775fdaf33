import { useEffect, useState } from "react";
import type { VitalSample } from "./types";

export const MOST_SAMPLES = 12;
const REPEAT_MS = 4000;

/** Adds a measurement; the same rates told again within a moment are no new one. */
export function addSample(samples: readonly VitalSample[], next: VitalSample): readonly VitalSample[] {
  const { t, heart, breath } = next;
  if (heart === undefined && breath === undefined) return samples;
  const last = samples.at(-1);
  const isRepeated = last && t - last.t < REPEAT_MS && last.heart === heart && last.breath === breath;
  return isRepeated ? samples : [...samples, next].slice(-MOST_SAMPLES);
}

/** The live rates since the page was opened, the newest last. */
export function useTonightVitals(heart: number | undefined, breath: number | undefined): readonly VitalSample[] {
  const [samples, setSamples] = useState<readonly VitalSample[]>([]);
  useEffect(() => {
    setSamples((known) => addSample(known, { t: Date.now(), heart, breath }));
  }, [heart, breath]);
  return samples;
}
