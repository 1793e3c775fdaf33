import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { useLive } from "@/ui";
import { type DiscoverPhaseLayout, getDiscoverPhaseLayout } from "./phaseLayout";

/** What the tab says now; drawn anew only when the phase of Velmo's day changes. */
export const useDiscoverCircadian = (): DiscoverPhaseLayout =>
  getDiscoverPhaseLayout(useLive(() => getCircadianState().phase));
