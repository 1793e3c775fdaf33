import { DAY_MS } from "@/core/time";
import { serverNow, setServerClock } from "./clock";
import { type Answer, type Call, route, textOf } from "./http";

const readClock = ({ store }: Call): Answer => ({ json: { now: new Date(serverNow(store)).toISOString() } });

/** Sets the server's clock: `at` to a moment, `days` on by so many; with neither it goes by the machine again. */
function moveClock(call: Call): Answer {
  const { store, body } = call;
  const at = Date.parse(textOf(body.at));
  const from = Number.isNaN(at) ? serverNow(store) : at;
  const days = typeof body.days === "number" ? body.days : 0;
  const isMoved = !Number.isNaN(at) || days !== 0;
  setServerClock(store, isMoved ? from + days * DAY_MS : Date.now());
  return readClock(call);
}

export const clockRoutes = [
  route("GET", "/_control/clock", "none", readClock),
  route("POST", "/_control/clock", "none", moveClock),
];
