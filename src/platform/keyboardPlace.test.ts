import { expect, it } from "vitest";
import { coveredHeight } from "./keyboardPlace";

it.each([
  ["an Android's, over the system's bar", { height: 300, screenY: 496 }, 348],
  ["an iPhone's", { height: 336, screenY: 508 }, 336],
  ["an iPhone's that fades in", { height: 336, screenY: 0 }, 336],
  ["one that floats", { height: 0, screenY: 844 }, 0],
])("%s covers", (_name, place, covered) => expect(coveredHeight(place, 844)).toBe(covered));
