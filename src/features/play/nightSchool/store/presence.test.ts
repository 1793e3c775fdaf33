/*
 * Checks which source of classmates results from the wish, the server address, the nickname and a
 * matching squad, and how often a squad member comes to class. `start` resets the modules and sets
 * the address before it imports them, so no case sees the settings of another.
 */
import { afterEach, expect, it, vi } from "vitest";

afterEach(() => vi.unstubAllEnvs());

async function start(api = "") {
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", api);
  return import("./presence");
}

/** Their letters put the first into the half that meets its circle. */
const [CIRCLE, ALONE] = ["b", "default"];

it.each([
  ["api", "https://api.test", ALONE, true, "api"],
  ["auto", "https://api.test", CIRCLE, true, "api"],
  ["squad", "https://api.test", ALONE, true, "squad"],
  ["squad", "https://api.test", CIRCLE, false, "simulated"],
  ["simulated", "https://api.test", CIRCLE, true, "simulated"],
  ["api", "", ALONE, true, "squad"],
  ["api", "", ALONE, false, "simulated"],
  ["auto", "", CIRCLE, true, "squad"],
  ["auto", "", CIRCLE, false, "simulated"],
  ["auto", "", ALONE, true, "simulated"],
] as const)("who wants %s, with the server %j, as %s and with a circle like his: %s, meets %s", async (...row) => {
  const [mode, api, seed, matches, met] = row;
  const { resolveEffectivePresenceMode } = await start(api);
  expect(resolveEffectivePresenceMode(mode, seed, matches)).toBe(met);
});

it("sees a member of a lively circle more often", async () => {
  const { squadAggregateClassmateAttended } = await start();
  const nights = Array.from({ length: 1000 }, (_, index) => `night ${index}`);
  const cameOf = (anonCheckIns: number, userCheckInDates: string[]) => {
    const members = [{ id: "m", alias: "", avatar: "" }];
    const squad = { id: "s", members, anonCheckIns, userCheckInDates };
    // Of 1000 nights, a tenth of the hits is the percentage. The hash gives the same result in
    // each run, so the tolerance of 4 allows for its uneven spread and not for chance.
    return nights.filter((night) => squadAggregateClassmateAttended(squad, night, false)).length / 10;
  };
  const chances = [cameOf(0, []), cameOf(2, []), cameOf(9, ["2026-06-08"])];
  // Two check-ins give 42 + 14 = 56. Nine would add 63 but stop at 35, and with the user's own 8
  // that makes 85.
  for (const [index, percent] of [42, 56, 85].entries()) expect(Math.abs(chances[index]! - percent)).toBeLessThan(4);
});
