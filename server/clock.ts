import type { Store } from "./store";

/** The server's own time, which tests move: six weeks must not take six weeks. */
export const serverNow = (store: Store): number => Date.now() + (store.get<number>("clock", "ahead") ?? 0);

export const setServerClock = (store: Store, at: Date | number): void =>
  store.set("clock", "ahead", Number(at) - Date.now());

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
