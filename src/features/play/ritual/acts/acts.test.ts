/*
 * Checks that the event pool, the scripts and the act rows agree with each other, and that a drop
 * is judged rightly at the edges of its margin.
 */
import { expect, it } from "vitest";
import { listNightEventPool } from "@/features/mind/seeds/events";
import { getNightRitualAct, listNightRitualActs } from "./acts";
import { isOnVessel } from "./dropTest";
import { actScriptOf } from "./script";

it("has a whole script for each of the thirty events", () => {
  for (const { id, seedId, name } of listNightEventPool()) {
    const script = actScriptOf(id);
    expect(script).toMatchObject({ eventId: id, seedId, name, accent: expect.stringMatching(/^#[0-9A-F]{6}$/) });
    const ids = script?.cards.map((card) => card.id) ?? [];
    // Seven cards, no id twice, and the own line last. A missing script would count as no cards.
    expect([ids.length, new Set(ids).size, ids[6]]).toEqual([7, 7, "other"]);
  }
  expect(actScriptOf("E31")).toBeUndefined();
});

it("words the acts from E03 on in one form", () => {
  // E01 and E02 have their wording in script.ts, so the list of acts has to begin with E03.
  expect([getNightRitualAct("E02"), listNightRitualActs()[0]?.code]).toEqual([undefined, "e03"]);
  for (const act of listNightRitualActs()) {
    expect(act.pickGuide).toMatch(/^先选.*。$/);
    expect(act.pickOtherGuide).toMatch(/^写下.*，最多十六字。$/);
    expect(act.dropGuide).toMatch(/^按住这/);
    expect(act.holdGuide).toMatch(/^按住.*，直到/);
  }
});

it.each([
  ["beside an edge", { x: 72, y: 150 }, true],
  ["further away", { x: 71, y: 150 }, false],
  ["beyond a corner", { x: 428, y: 428 }, true],
])("takes a card that is let go %s: %o", (_, finger, isThere) => {
  // The frame reaches from 100 to 400 both ways, and the margin of 28 widens that to 72 and 428,
  // both included. The margin is a rectangle, so (428, 428) still counts though it is diagonally
  // further off.
  const frame = { x: 100, y: 100, width: 300, height: 300 };
  expect(isOnVessel(finger, frame)).toBe(isThere);
  expect(isOnVessel(finger, null)).toBe(false);
});
