import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { type DiscoverIntent, emitDiscoverIntent } from "./discoverIntent";

/** Takes what is to be shared to the Discover tab, where the user still says yes to it. */
export function toDiscover(intent: DiscoverIntent, toast: string): void {
  emitDiscoverIntent(intent);
  openPage("discover");
  showToast(toast);
}
