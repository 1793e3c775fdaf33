import type { TextStyle } from "react-native";
import type { ReadingPreferences, ReadingSize } from "./readingStore";

const BREAKPOINTS = [12, 14, 16, 20, 26, 40];
const TARGETS: Record<Exclude<ReadingSize, "standard">, number[]> = {
  small: [12, 13, 15, 19, 25, 39],
  large: [13, 16, 18, 23, 28, 43],
  extraLarge: [15, 18, 21, 25, 31, 47],
};
const SMALL_PRINT = 12;
const DEFAULT_FONT_SIZE = 14;

const FAMILY_WEIGHTS: Record<string, number> = {
  Inter_400Regular: 400,
  Inter_500Medium: 500,
  Inter_600SemiBold: 600,
  Quicksand_600SemiBold: 600,
  Quicksand_700Bold: 700,
};
const NAMED_WEIGHTS: Record<string, number> = {
  medium: 500,
  semibold: 600,
  bold: 700,
  condensedBold: 700,
  heavy: 800,
  black: 900,
};

/** The size at which a text designed at `fontSize` is read; between the design's sizes it runs in a straight line. */
export function readingFontSize(fontSize: number, size: ReadingSize): number {
  if (size === "standard" || fontSize < SMALL_PRINT) return fontSize;
  const targets = TARGETS[size];
  const index = BREAKPOINTS.findIndex((breakpoint) => breakpoint >= fontSize);
  if (index === 0) return targets[0] ?? fontSize;
  if (index < 0) return fontSize + ((targets.at(-1) ?? 40) - 40);
  const [from = 0, to = 0] = [BREAKPOINTS[index - 1], BREAKPOINTS[index]];
  const [low = 0, high = 0] = [targets[index - 1], targets[index]];
  return Math.round((low + ((fontSize - from) / (to - from)) * (high - low)) * 2) / 2;
}

const weightOf = ({ fontWeight }: TextStyle): number =>
  NAMED_WEIGHTS[String(fontWeight)] ?? (Number(fontWeight) || 400);

/** The body's typeface for a text that names none, so that figures look alike on every page. */
export function getBodyFamily(style: TextStyle, isNested: boolean): string | undefined {
  if (style.fontFamily || (isNested && !style.fontWeight)) return undefined;
  const weight = weightOf(style);
  if (weight >= 600) return "Inter_600SemiBold";
  return weight >= 500 ? "Inter_500Medium" : "Inter_400Regular";
}

function boldPatch(style: TextStyle): TextStyle {
  const { fontFamily } = style;
  const own = weightOf(style);
  const ofFamily = FAMILY_WEIGHTS[fontFamily ?? ""];
  if (Math.max(own, ofFamily ?? 400) >= 600) return {};
  return {
    fontWeight: "600",
    ...(fontFamily?.startsWith("Inter_") && ofFamily && { fontFamily: "Inter_600SemiBold" }),
  };
}

/** What the preferences change of one text's style; nothing when they change nothing. */
export function getReadingStyle(
  style: TextStyle,
  { size, weight }: ReadingPreferences,
  isNested: boolean,
): TextStyle | undefined {
  if (size === "standard" && weight === "standard") return undefined;
  const base = style.fontSize ?? (isNested ? undefined : DEFAULT_FONT_SIZE);
  if (base !== undefined && base < SMALL_PRINT) return undefined;
  const mapped = base && readingFontSize(base, size);
  const isResized = base !== undefined && mapped !== undefined && mapped !== base;
  // A nested text without a weight of its own takes its parent's, which has been seen to already.
  const inheritsWeight = isNested && !style.fontWeight && !style.fontFamily;
  const patch: TextStyle = {
    ...(isResized && { fontSize: mapped }),
    ...(isResized && style.lineHeight && { lineHeight: Math.ceil((style.lineHeight * mapped) / base) }),
    ...(weight === "bold" && !inheritsWeight && boldPatch(style)),
  };
  return Object.keys(patch).length ? patch : undefined;
}

/** By how much texts outgrow the design: screens make room from thresholds of their own. */
export const readingLayoutScale = (fontScale: number, { size, weight }: ReadingPreferences): number =>
  fontScale * Math.max(1, readingFontSize(16, size) / 16) * (weight === "bold" ? 1.08 : 1);
