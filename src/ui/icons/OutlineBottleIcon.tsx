/*
 * Draws the bottle from one stopper, one body and four short strokes that share a single pen, so
 * colour and width change together.
 */
import Svg, { Path, Rect } from "react-native-svg";
import { Colors } from "../theme";
import type { IconProps } from "./drawing";

/**
 * Left open at the top: both ends stop at y 5.4, where the stopper's lower edge lies (2.2 + 3.2),
 * so the stopper closes the neck.
 */
const BODY = "M10 5.4V8.3C6.9 9.3 5 11.9 5 15.1C5 19 8 21.6 12 21.6S19 19 19 15.1C19 11.9 17.1 9.3 14 8.3V5.4";

/** The one icon drawn in lines: a stoppered bottle for what drifts. */
export function OutlineBottleIcon({ size = 24, color, active = false, strokeWidth = 1.7 }: IconProps) {
  // A given color wins over active here, the reverse of toneColor in the solid icons.
  const stroke = color ?? (active ? Colors.brand.primaryLight : Colors.text.muted);
  const line = { stroke, strokeWidth, strokeLinecap: "round", strokeLinejoin: "round" } as const;
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Rect x={9.6} y={2.2} width={4.8} height={3.2} rx={0.8} {...line} />
      <Path d={BODY} {...line} />
      <Path d="M8.8 14H15.2" {...line} />
      <Path d="M10.2 17.2H13.8" {...line} />
      <Path d="M19.4 2.8V6.4" {...line} />
      <Path d="M17.6 4.6H21.2" {...line} />
    </Svg>
  );
}
