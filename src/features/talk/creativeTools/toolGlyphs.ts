/*
 * Finds the line icon for a tool's id, with Sparkles for an id that has no entry.
 */
import { AlarmClock, Drama, MoonStar, Palette, Sparkles, Waves } from "@/ui/lineIcons";

// TODO(dreams): the glyphs of their tools
const GLYPHS: Readonly<Record<string, typeof Sparkles>> = {
  meditation: Waves,
  dream_painter: Palette,
  bedtime_ritual: MoonStar,
  reverse_alarm: AlarmClock,
  role_play: Drama,
};

export const getToolGlyph = (toolId: string): typeof Sparkles => GLYPHS[toolId] ?? Sparkles;
