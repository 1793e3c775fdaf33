import { consumeCompanionIntent } from "./companionIntent";
import { consumeDiscoverIntent } from "./discoverIntent";
import { consumeCompanionDreamResult } from "./dreamResult";

export * from "./companionIntent";
export * from "./discoverIntent";
export * from "./dreamResult";

/** Requests of one account must not reach the next. */
export function dropHeldIntents(): void {
  consumeCompanionIntent();
  consumeDiscoverIntent();
  consumeCompanionDreamResult();
}
