import type { ComponentType } from "react";

/** Every icon takes these; what an icon has no use for it ignores. */
export interface IconProps {
  size?: number;
  color?: string;
  /** Lights the icon up in the brand's own colours. */
  active?: boolean;
  strokeWidth?: number;
}

export type IconComponent = ComponentType<IconProps>;

export type Tone = "primary" | "secondary" | "accent";

/** Filled shapes on a grid of 24 by 24, the later ones on top. */
export interface IconDefinition {
  shapes: readonly { d: string; tone?: Tone; fillRule?: "evenodd" }[];
  dot?: { cx: number; cy: number; r: number; tone?: Tone };
}

/** A single path, whose inner contours are holes, or shapes in two tones. */
export type Drawing =
  | string
  | {
      primary: readonly string[];
      secondary: readonly string[];
      dot?: { cx: number; cy: number; r: number };
    };

export type Drawings = Record<string, Drawing>;
