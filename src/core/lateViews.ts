import { useEffect, useState } from "react";
import { createLog } from "./log";

type FetchView<View> = () => Promise<View>;

/** Views by their id, whose code comes when they are first drawn: the start stays light. */
export interface LateViews<View> {
  /** Undefined until it is there, and where it could not be loaded. */
  get(id: string): View | undefined;
  load(id: string, fetchView: FetchView<View>): Promise<void>;
}

export function createLateViews<View>(name: string): LateViews<View> {
  const log = createLog(name);
  const views = new Map<string, View>();
  return {
    get: (id) => views.get(id),
    async load(id, fetchView) {
      if (views.has(id)) return;
      try {
        views.set(id, await fetchView());
      } catch (failure) {
        log.warn(id, "could not be loaded", failure);
      }
    },
  };
}

export function useLateView<View>(views: LateViews<View>, id: string, fetchView: FetchView<View>): View | undefined {
  const [view, setView] = useState(() => views.get(id));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a view is known by its id
  useEffect(() => void views.load(id, fetchView).then(() => setView(() => views.get(id))), [id]);
  return view;
}
