import { DAY_MS } from "@/core/time";
import { type Answer, type Call, route, textOf } from "./http";
import type { Store } from "./store";

/** The server's own time, which tests move: six weeks must not take six weeks. */
export const serverNow = (store: Store): number => Date.now() + (store.get<number>("clock", "ahead") ?? 0);

export const setServerClock = (store: Store, at: Date | number): void =>
  store.set("clock", "ahead", Number(at) - Date.now());

/** `at` sets it to a moment, `days` moves it on; with neither it goes by the machine again. */
function moveClock({ store, body }: Call): Answer {
  const at = Date.parse(textOf(body.at));
  const from = Number.isNaN(at) ? serverNow(store) : at;
  const days = typeof body.days === "number" ? body.days : 0;
  const isMoved = !Number.isNaN(at) || days !== 0;
  setServerClock(store, isMoved ? from + days * DAY_MS : Date.now());
  return { json: { now: new Date(serverNow(store)).toISOString() } };
}

export const clockRoutes = [route("POST", "/_control/clock", "none", moveClock)];
