/*
 * Adds four icons in the style of the icon set, each a single path handed to one shared component.
 * `d` comes after the spread, so a caller can change size and colour but not the shape.
 */
import type { ComponentProps } from "react";
import Svg, { Path } from "react-native-svg";
import type { KitIcon } from "@/ui";

/** In lines like all other icons, on their grid of 24. */
const Lines = ({ d, size = 24, color, strokeWidth = 1.7 }: ComponentProps<KitIcon> & { d: string }) => (
  <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
    <Path d={d} stroke={color} strokeWidth={strokeWidth} strokeLinecap="round" strokeLinejoin="round" />
  </Svg>
);

/**
 * The second stroke starts at the ellipse's top (9.5, 3.5) and ends at its bottom (9.5, 20.5).
 */
export const Ring: KitIcon = (look) => (
  <Lines
    {...look}
    d="M3.5 12a6 8.5 0 1 0 12 0a6 8.5 0 1 0-12 0ZM9.5 3.5H13c4.2 0 7.5 3.8 7.5 8.5S17.2 20.5 13 20.5H9.5"
  />
);
/**
 * The short link ends at 13.5 + 1.5 = 15, the top of the pendant: 17.8 - 2.8.
 */
export const Necklace: KitIcon = (look) => (
  <Lines
    {...look}
    d="M3.5 3.5c.8 6 4 10 8.5 10s7.7-4 8.5-10M12 13.5v1.5M9.2 17.8a2.8 2.8 0 1 0 5.6 0a2.8 2.8 0 1 0-5.6 0Z"
  />
);
export const Bracelet: KitIcon = (look) => (
  <Lines
    {...look}
    d="M8.5 17.2C5 16.2 2.5 13.7 2.5 10.8C2.5 6.8 6.7 3.5 12 3.5s9.5 3.3 9.5 7.3c0 2.9-2.5 5.4-6 6.4M10 14.5h4a1.5 1.5 0 0 1 1.5 1.5v3a1.5 1.5 0 0 1-1.5 1.5h-4a1.5 1.5 0 0 1-1.5-1.5v-3a1.5 1.5 0 0 1 1.5-1.5Z"
  />
);
export const Pillow: KitIcon = (look) => (
  <Lines
    {...look}
    d="M4.7 5.7c4.8 1.1 9.8 1.1 14.6 0c1.7-.4 2.7 1.1 2 2.6c-1.1 2.4-1.1 5 0 7.4c.7 1.5-.3 3-2 2.6c-4.8-1.1-9.8-1.1-14.6 0c-1.7.4-2.7-1.1-2-2.6c1.1-2.4 1.1-5 0-7.4c-.7-1.5.3-3 2-2.6Z"
  />
);
