/*
 * Checks the arithmetic and the exceptions of the reading rules on plain style objects, with
 * nothing drawn. Sizes are tested first by themselves, then as part of a whole style patch, where
 * undefined means that the text keeps its style as it is.
 */
import { describe, expect, it } from "vitest";
import { getBodyFamily, getReadingStyle, readingFontSize, readingLayoutScale } from "./readingRules";

// Size 22 at "large" lies a third of the way from 20 to 26, so it reads a third of the way from 23
// to 28: 24.67, rounded to the half point 24.5.
it.each([
  [11, 11, 11, 11],
  [12, 12, 13, 15],
  [13, 12.5, 14.5, 16.5],
  [15, 14, 17, 19.5],
  [22, 21, 24.5, 27],
  [28, 27, 30, 33.5],
  [48, 47, 51, 55],
])("reads size %s as %s small, %s large, %s extra large", (size, small, large, extraLarge) => {
  expect([
    readingFontSize(size, "small"),
    readingFontSize(size, "large"),
    readingFontSize(size, "extraLarge"),
    readingFontSize(size, "standard"),
  ]).toEqual([small, large, extraLarge, size]);
});

describe("one text's style", () => {
  const large = { size: "large", weight: "standard" } as const;
  const bold = { size: "standard", weight: "bold" } as const;
  // A line of 24 grows by 18/16 to 27.
  it.each([
    ["grows with its line", { fontSize: 16, lineHeight: 24 }, large, false, { fontSize: 18, lineHeight: 27 }],
    ["has a size of its own when it names none", {}, large, false, { fontSize: 16 }],
    ["takes its parent's size when nested", {}, large, true, undefined],
    ["stays small print", { fontSize: 11 }, bold, false, undefined],
    [
      "becomes semibold in the same typeface",
      { fontFamily: "Inter_500Medium" },
      bold,
      false,
      { fontWeight: "600", fontFamily: "Inter_600SemiBold" },
    ],
    ["is bold already", { fontFamily: "Quicksand_700Bold" }, bold, false, undefined],
    ["takes its parent's weight when nested", { fontSize: 14 }, bold, true, undefined],
  ])("%s", (_name, style, preferences, isNested, patch) => {
    expect(getReadingStyle(style, preferences, isNested)).toEqual(patch);
  });
});

// A nested text gets a typeface only with a weight of its own.
it.each([
  [{}, false, "Inter_400Regular"],
  [{ fontWeight: "500" }, false, "Inter_500Medium"],
  [{ fontWeight: "bold" }, true, "Inter_600SemiBold"],
  [{}, true, undefined],
  [{ fontFamily: "Quicksand_700Bold" }, false, undefined],
] as const)("draws %o in the body's typeface unless it has one", (style, isNested, family) => {
  expect(getBodyFamily(style, isNested)).toBe(family);
});

it("makes room for large and bold texts, never less for small ones", () => {
  expect(readingLayoutScale(1, { size: "small", weight: "standard" })).toBe(1);
  // 16 is read at 21, and 21 / 16 = 1.3125.
  expect(readingLayoutScale(1.2, { size: "extraLarge", weight: "bold" })).toBeCloseTo(1.2 * 1.3125 * 1.08);
});
