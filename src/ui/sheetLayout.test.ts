/*
 * Checks how a sheet's height is divided, each case changing a few facts about one ordinary phone.
 * The expected numbers follow from the window, the keyboard and the room set aside for heading and
 * footer.
 */
import { expect, it } from "vitest";
import { layoutSheet, type SheetQuestion } from "./sheetLayout";

/**
 * The footer counts as unmeasured at 0, so 88 points are kept for it.
 */
const phone: SheetQuestion = {
  windowHeight: 800,
  screenHeight: 800,
  keyboardHeight: 0,
  keyboardAvoiding: false,
  readingScale: 1,
  maxHeight: "92%",
  scrollable: true,
  hasFooter: true,
  topBlockHeight: 96,
  footerHeight: 0,
};

// In the first case 92% of 800 is 736, and less 96 for the top and 88 for the footer, 552 is left.
// With the keyboard up it is 92% of the remaining 500, which is 460.
it.each<[string, Partial<SheetQuestion>, Partial<ReturnType<typeof layoutSheet>>]>([
  ["takes its share of the window", {}, { panelMaxHeight: 736, bodyMaxHeight: 552, headingInset: false }],
  ["falls back on a share that makes no sense", { maxHeight: "0%" }, { panelMaxHeight: 736 }],
  ["takes no more than the window", { maxHeight: 900 }, { panelMaxHeight: 800 }],
  ["is lifted by the keyboard", { keyboardAvoiding: true, keyboardHeight: 300 }, { spacer: 300, panelMaxHeight: 460 }],
  [
    "is not lifted twice where the phone shrinks the window",
    { keyboardAvoiding: true, keyboardHeight: 300, windowHeight: 500 },
    { spacer: 0, panelMaxHeight: 460 },
  ],
  ["lets the heading scroll on a low window", { windowHeight: 440 }, { headingInset: true, footerInline: false }],
  ["lets the footer scroll too on a lower one", { windowHeight: 390 }, { headingInset: true, footerInline: true }],
  ["does both for very large texts", { readingScale: 1.7 }, { headingInset: true, footerInline: true }],
  [
    "keeps both in place around a fixed body",
    { readingScale: 2, scrollable: false },
    { headingInset: false, footerInline: false },
  ],
  ["always leaves some body", { windowHeight: 200 }, { bodyMaxHeight: 120 }],
])("%s", (_name, change, expected) => {
  // Only the fields a case names are compared.
  expect(layoutSheet({ ...phone, ...change })).toMatchObject(expected);
});
