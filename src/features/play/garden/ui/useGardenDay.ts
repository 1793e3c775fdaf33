import { useEffect, useSyncExternalStore } from "react";
import { gardenDay } from "@/core/days";
import { clockText, DAY_MS } from "@/core/time";
import { useStored } from "@/core/useStored";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { useLive } from "@/ui";
import {
  getGardenDebugNourishMode,
  resolveGardenDebugNourish,
  subscribeGardenDebugNourish,
  warmGardenDebugNourish,
} from "../debug/settings";
import { nourishKindLabel, nourishOfNight } from "../rules/nourish";
import { lookAtPlots } from "../rules/plotLooks";
import { dreamGarden } from "../store/dreamGarden";
import { ensureGardenNourishedToday } from "../store/gardenDay";

/**
 * The user's garden as the phone has it, at once. Last night feeds it as soon as the nights are read, and again when its
 * record has changed or another garden day begins before the user's eyes.
 */
export function useGardenDay() {
  const garden = useStored(dreamGarden);
  const sleep = useSleepConsumption();
  const plan = usePlanMode();
  const mode = useSyncExternalStore(subscribeGardenDebugNourish, getGardenDebugNourishMode);
  const today = useLive(() => gardenDay());
  const tonight = useLive(() => getNightDateFromDate());
  const { targetNightDate } = sleep;
  // A page that stayed open overnight knows the new day before the new night.
  const lastNight = useLive(() => getLastNightDate());
  const ready = sleep.ready && targetNightDate === lastNight;
  const slept = nourishOfNight(sleep, plan);
  const nourish = resolveGardenDebugNourish(slept, mode);
  // Each reload of the nights makes new records of the same content.
  const verdict = JSON.stringify(nourish);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the verdict is what it says
  useEffect(() => {
    if (!ready) return;
    void warmGardenDebugNourish().then(() =>
      ensureGardenNourishedToday(resolveGardenDebugNourish(slept), targetNightDate),
    );
  }, [ready, verdict, targetNightDate, today]);

  const { plants, pests, nourishKind, lastNourishDay, fed } = garden;
  const isFedToday = lastNourishDay === today;
  const day = nourishKindLabel(ready ? nourish.kind : isFedToday ? nourishKind : undefined);
  // Who wakes early sees his good night before the garden has had it.
  const isToCome = ready && nourish.canHarvest && isFedToday && fed !== undefined && fed.nightDate < targetNightDate;
  const begin = clockText(Date.parse(today) + DAY_MS);
  return {
    garden,
    today,
    nourish,
    /** The nights are read, and it is known what may be harvested. */
    isReady: ready,
    dayLabel: isToCome ? `${day} ${begin} 起` : day,
    plots: lookAtPlots(plants, pests, ready && nourish.canHarvest, {
      ...{ today, tonight },
      isUntold: ready && nourish.isUntold,
    }),
  };
}
