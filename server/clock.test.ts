/*
 * Checks that a page's clock and the life of a token both follow the server's moved time. An empty
 * vm context plays the page, and a faked system time plays the phone.
 */
import { createContext, runInContext } from "node:vm";
import { expect, it, vi } from "vitest";
import { DAY_MS } from "@/core/time";
import { isTokenExpired } from "@/features/user/account/token";
import { pageClock, setServerClock } from "./clock";
import { openStore } from "./store";
import { issueToken, readToken } from "./tokens";

it("lets a page's clock go on from the moment that the server was moved to", () => {
  const store = openStore(undefined);
  const evening = Date.parse("2031-05-04T21:30:00+08:00");
  // Must come before pageClock, which writes the present offset into its script as a number.
  setServerClock(store, evening);
  const page = createContext({});
  const ask = (question: string) => runInContext(question, page) as number;
  runInContext(pageClock(store), page);

  for (const now of [
    "Date.now()",
    "new Date().getTime()",
    "Date.parse(Date())",
    "new (new Date(0).constructor)().getTime()",
  ]) {
    // The minute leaves room for the run itself and for the milliseconds that the text of Date()
    // drops.
    expect(Math.abs(ask(now) - evening), now).toBeLessThan(60_000);
  }
  // A date that is named stays that date.
  expect(ask("new Date(2020, 1, 29) - new Date('2020-02-29T00:00')")).toBe(0);
  // Gives 7 only if instanceof holds through the proxy too.
  expect(ask("new Date(7) instanceof Date && new Date(7).getTime()")).toBe(7);
});

it("gives tokens that last by its own time, which the phone's clock shows too", () => {
  const store = openStore(undefined);
  const inTwoYears = Date.now() + 730 * DAY_MS;
  setServerClock(store, inTwoYears);
  const token = issueToken(store, { sub: "somebody", type: "user" });
  vi.setSystemTime(inTwoYears);
  expect(isTokenExpired(token)).toBe(false);
  vi.useRealTimers();
  // A year further on the token has run out.
  setServerClock(store, inTwoYears + 365 * DAY_MS);
  expect(readToken(store, token)).toBeNull();
});
