import type { Feature } from "@/core/feature";
import { resetGardenVisitMemory } from "./peers/visits";
import { cancelGardenUpload, sendWaitingPlants } from "./store/upload";

declare module "@/ui/pages" {
  interface Pages {
    /** `bagWantedAt`: the seed bag is open, since this moment. */
    garden: { bagWantedAt?: number };
    /** Without an id, the list of those who can be visited. */
    peerGarden: { peerId?: string };
  }
}

/** What the evenings' seeds become by the sleep that follows. */
export const garden: Feature = {
  pages: { garden: () => import("./ui/DreamGardenScreen"), peerGarden: () => import("./peers/GardenVisit") },
  // Nobody waits for it.
  afterSession: () => void sendWaitingPlants(),
  onReturn: () => sendWaitingPlants(),
  reset: { stop: () => cancelGardenUpload(), forget: () => resetGardenVisitMemory() },
};
