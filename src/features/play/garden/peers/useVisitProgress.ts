import { useEffect, useState } from "react";
import { gardenDay } from "@/core/days";
import { useStored } from "@/core/useStored";
import { useLive } from "@/ui";
import { dreamGarden, visitsOn } from "../store/dreamGarden";
import type { PeerSmashResult } from "./types";
import { GARDEN_VISIT_DAILY_MAX, getGardenVisitProgress } from "./visits";

/**
 * Today's visits as the phone has them, and as the server last told them: asked whenever the screen shows, and heard with
 * each pest that is driven away.
 */
export function useVisitProgress(isShown = true) {
  const today = useLive(() => gardenDay());
  const here = useStored(dreamGarden, (garden) => visitsOn(garden, today));
  const [told, setTold] = useState({ day: "", visits: 0, max: GARDEN_VISIT_DAILY_MAX });
  useEffect(() => {
    if (!isShown) return;
    void getGardenVisitProgress().then(({ visits, max }) => setTold({ day: today, visits, max }));
  }, [today, isShown]);
  const visits = Math.max(here, told.day === today ? told.visits : 0);
  return {
    ...{ visits, max: told.max, remaining: Math.max(0, told.max - visits) },
    hear: ({ visits, visitsMax: max }: PeerSmashResult) => setTold({ day: today, visits, max }),
  };
}
