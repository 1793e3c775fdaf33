import { useStored } from "@/core/useStored";
import { getActiveStandinMission, standinMissions } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinMission } from "@/features/mind/dreams/proxy/types";
import { useLive } from "@/ui";

const activeId = () => getActiveStandinMission()?.id ?? "";

/** The dream that keeps Velmo from another one; a choice left open does so only until the next day. */
export function useActiveMission(): StandinMission | undefined {
  const active = useLive(activeId);
  return useStored(standinMissions, (missions) => missions.find(({ id }) => id === active));
}
