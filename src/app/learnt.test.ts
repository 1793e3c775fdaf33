/*
 * Fails with the names of stale tables and the command that learns just those anew.
 */
import { expect, it } from "vitest";
import { findStale, readEars } from "../../scripts/weigh/marks";

it("listens with tables that were learnt from the sentences, rules and names of today", async () => {
  const stale = findStale(await readEars()).map(({ name }) => name);
  expect(stale, `Learn them anew: npm run weigh ${stale.join(" ")}`).toEqual([]);
});
