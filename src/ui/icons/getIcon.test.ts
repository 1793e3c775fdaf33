// @vitest-environment jsdom
import { render } from "@testing-library/react";
import { createElement } from "react";
import { describe, expect, it } from "vitest";
import type { IconProps } from "./drawing";
import { getIcon, IconMap } from "./getIcon";
import { IconStar } from "./IconStar";
import * as named from "./named";

describe("icons by name", () => {
  // Both counts are exact, so an icon added or removed needs a new number here. The 167 include
  // mic, which shares its drawing with sound, and dream_bottle, which is added to the solid icons.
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
    // Without this, two unknown names would pass as well, since both give the star.
    expect(getIcon(name)).not.toBe(IconStar);
  });

  // "toString" is there because a plain lookup would find it on the object's prototype.
  it.each(["Star", "", undefined, "toString", "phase_"])("draws the star for %s", (name) => {
    expect(getIcon(name)).toBe(IconStar);
  });

  // Fills in drawing order: body, detail, dot. The dot keeps its accent in each case, whatever
  // color or active say.
  const quiet = ["#A6AFC3", "#939CB299", "#BA7517"];
  const lit = ["#AFA9EC", "#F1EFE8", "#BA7517"];
  it.each<[IconProps, string[]]>([
    [{}, quiet],
    [{ color: "" }, quiet],
    [{ color: "#123456" }, ["#123456", "#123456", "#BA7517"]],
    [{ active: true }, lit],
    [{ active: true, color: "#123456" }, lit],
  ])("fills body, detail and dot for %o", (props, fills) => {
    const { container } = render(createElement(getIcon("velmo"), props));
    const drawn = [...container.querySelectorAll("path, circle")];
    expect(drawn.map((shape) => shape.getAttribute("fill"))).toEqual(fills);
  });
});
