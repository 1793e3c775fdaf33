import { createHeldBus } from "@/core/heldBus";

export type PublishType = "mood" | "checkin" | "tip" | "dream";

/** What the Discover tab should open; an empty request only brings the tab forward. */
export interface DiscoverIntent {
  openPublish?: boolean;
  publishType?: PublishType;
  draftText?: string;
  draftImages?: string[];
  sleepScorePrefill?: string;
  sleepDurationPrefill?: string;
  nightDate?: string;
  openBottle?: boolean;
  openSquad?: boolean;
  openBottleEcho?: boolean;
}

const bus = createHeldBus<DiscoverIntent>();

export const emitDiscoverIntent = bus.emit;
export const subscribeDiscoverIntent = bus.subscribe;
export const peekDiscoverIntent = bus.peek;
export const consumeDiscoverIntent = bus.consume;
