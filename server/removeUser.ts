import { removeHealthData } from "./cbti/programme";
import { removeSocialData } from "./social/remove";
import type { Store } from "./store";

/** Removes the account with all that it owns; its tokens are worth nothing from now on. */
export function removeUser(store: Store, id: string): void {
  for (const kind of ["domain", "push", "expertRequest"]) store.removeAll(kind, `user:${id}:`);
  for (const kind of ["claim", "tasks", "earned", "gardenVisits", "gardenHelp", "classCheckIn", "labExperiment"])
    store.removeAll(kind, `${id}:`);
  store.removeAll("answered", `${id}:`);
  for (const kind of ["energy", "ledger", "orders", "cbti", "cbtiWake", "garden", "neighbours", "user"])
    store.remove(kind, id);
  removeHealthData(store, id);
  removeSocialData(store, id);
  // The user's beds may be bound by others from now on.
  for (const { key, value } of store.list<{ owner?: string }>("bed")) {
    if (value.owner === id) store.set("bed", key, { ...value, owner: undefined, lastOwner: undefined });
  }
  store.set("ended", id, true);
}
