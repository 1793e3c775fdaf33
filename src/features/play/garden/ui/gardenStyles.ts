/** Whatever lies over the garden's picture lets the night through. */
export const GLASS = "rgba(14,18,38,0.72)";
