import { consumeCompanionIntent } from "./companionIntent";
import { consumeDiscoverIntent } from "./discoverIntent";

export * from "./companionIntent";
export * from "./discoverIntent";

/** Requests of one account must not reach the next. */
export function dropHeldIntents(): void {
  consumeCompanionIntent();
  consumeDiscoverIntent();
}
