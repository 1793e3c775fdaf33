import { createEmitter } from "./emitter";
import { MINUTE_MS } from "./time";

const minutes = createEmitter();
let followers = 0;
let clock: ReturnType<typeof setTimeout>;

/** Rings at each full minute, so that a new day begins at once. */
function wind(): void {
  clock = setTimeout(
    () => {
      wind();
      minutes.emit();
    },
    MINUTE_MS - (Date.now() % MINUTE_MS),
  );
}

/** One clock for the whole app, which runs while somebody follows it. */
export function subscribeMinutes(tell: () => void): () => void {
  if (!followers) wind();
  followers += 1;
  const leave = minutes.subscribe(tell);
  return () => {
    leave();
    followers -= 1;
    if (!followers) clearTimeout(clock);
  };
}
