import { describe, expect, it } from "vitest";
import { getIcon, IconMap } from "./getIcon";
import { IconStar } from "./IconStar";
import * as named from "./named";

describe("icons by name", () => {
  it("has its 167 names and 53 seals", () => {
    expect(Object.keys(IconMap)).toHaveLength(167);
    expect(Object.keys(named)).toHaveLength(53);
  });

  it.each([
    ["close", "x"],
    ["back", "chevronLeft"],
    ["voice", "mic"],
    ["chat", "comment"],
    ["cart", "shopping_cart"],
  ])("draws %s as %s", (alias, name) => {
    expect(getIcon(alias)).toBe(getIcon(name));
    expect(getIcon(name)).not.toBe(IconStar);
  });

  it.each(["Star", "", undefined, "toString", "phase_"])("draws the star for %s", (name) => {
    expect(getIcon(name)).toBe(IconStar);
  });
});
