import { DAY_MS } from "@/core/time";
import { type Answer, type Call, route, textOf } from "./http";
import type { Store } from "./store";

/** The server's own time, which tests move: six weeks must not take six weeks. */
export const serverNow = (store: Store): number => Date.now() + (store.get<number>("clock", "ahead") ?? 0);

export const setServerClock = (store: Store, at: Date | number): void =>
  store.set("clock", "ahead", Number(at) - Date.now());

const readClock = ({ store }: Call): Answer => ({ json: { now: new Date(serverNow(store)).toISOString() } });

/** `at` sets it to a moment, `days` moves it on; with neither it goes by the machine again. */
function moveClock(call: Call): Answer {
  const { store, body } = call;
  const at = Date.parse(textOf(body.at));
  const from = Number.isNaN(at) ? serverNow(store) : at;
  const days = typeof body.days === "number" ? body.days : 0;
  const isMoved = !Number.isNaN(at) || days !== 0;
  setServerClock(store, isMoved ? from + days * DAY_MS : Date.now());
  return readClock(call);
}

/**
 * What a page must run before its own scripts so that its clock shows the server's time, and goes on from there. Dates that
 * the browser itself makes, and all that exist already, stay what they are.
 */
export const pageClock = (store: Store): string => `{
  const { now } = Date;
  Date.now = () => now() + ${store.get<number>("clock", "ahead") ?? 0};
  Date = Date.prototype.constructor = new Proxy(Date, {
    construct: (made, given, target) => Reflect.construct(made, given.length ? given : [made.now()], target),
    apply: (made) => new made(made.now()).toString(),
  });
}`;

export const clockRoutes = [
  route("GET", "/_control/clock", "none", readClock),
  route("POST", "/_control/clock", "none", moveClock),
];
