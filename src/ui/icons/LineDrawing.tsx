import type { ReactNode } from "react";
import Svg from "react-native-svg";
import { Colors } from "../theme";

export interface DrawingProps {
  size?: number;
  color?: string;
  strokeWidth?: number;
}

/** What the line icons lack is drawn on their grid, with their pen. */
export const LineDrawing = ({
  size = 24,
  color = Colors.text.muted,
  strokeWidth = 1.7,
  children,
}: DrawingProps & { children: ReactNode }) => (
  <Svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    stroke={color}
    strokeWidth={strokeWidth}
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    {children}
  </Svg>
);
