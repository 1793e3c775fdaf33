/*
 * Gives charts one shared frame: `place` and `level` turn an index and a value into coordinates of
 * the view box that `Drawing` then stretches to its place.
 */
import type { ReactNode } from "react";
import Svg from "react-native-svg";
import { Figure } from "@/ui";

export const CHART_WIDTH = 320;
export const CHART_MARGIN = 12;

export interface Scale {
  low: number;
  high: number;
  height: number;
}

export const place = (index: number, count: number) =>
  count < 2 ? CHART_WIDTH / 2 : CHART_MARGIN + (index / (count - 1)) * (CHART_WIDTH - 2 * CHART_MARGIN);
/**
 * SVG's y grows downwards, so `high` lands on the upper margin; equal bounds divide by 1 instead
 * of 0.
 */
export const level = (value: number, { low, high, height }: Scale) =>
  height - CHART_MARGIN - ((value - low) / (high - low || 1)) * (height - 2 * CHART_MARGIN);

/** A drawing as wide as its place. */
export function Drawing({ height, label, children }: { height: number; label: string; children: ReactNode }) {
  return (
    <Figure label={label} style={{ aspectRatio: CHART_WIDTH / height }}>
      <Svg width="100%" height="100%" viewBox={`0 0 ${CHART_WIDTH} ${height}`}>
        {children}
      </Svg>
    </Figure>
  );
}
