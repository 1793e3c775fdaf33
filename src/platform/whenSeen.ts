import { isAppActive, subscribeAppState } from "./appState";

/** Runs now, or as soon as the user looks at the app again. */
export function whenSeen(run: () => unknown): void {
  if (isAppActive()) return void run();
  const unsubscribe = subscribeAppState((isActive) => {
    if (!isActive) return;
    unsubscribe();
    void run();
  });
}
