import { useSyncExternalStore } from "react";
import { subscribeMinutes } from "@/core/minutes";
import { storeChanges } from "@/core/storeRegistry";
import { subscribeAppState } from "@/platform/appState";

const followers = new Set<() => void>();
const tellAll = () => followers.forEach((tell) => void tell());

/** Listens to clock, stores and app state: once for the whole app, however much it shows. */
function listen(): () => void {
  const leave = [subscribeMinutes, storeChanges.subscribe, subscribeAppState].map((follow) => follow(tellAll));
  return () => {
    for (const end of leave) end();
  };
}

let stop = () => {};

function subscribe(tell: () => void): () => void {
  if (!followers.size) stop = listen();
  followers.add(tell);
  return () => {
    followers.delete(tell);
    if (!followers.size) stop();
  };
}

/**
 * What hangs on the clock, the app's state or any store, on a screen that may stay open until the next day. The
 * component is drawn again only when the answer is another one.
 */
export const useLive = <T extends string | number | boolean | null | undefined>(read: () => T): T =>
  useSyncExternalStore(subscribe, read, read);
