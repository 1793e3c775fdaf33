interface Palette {
  /** The sky, from the upper left to the lower right. */
  top: string;
  bottom: string;
  /** What shines. */
  glow: string;
  /** What stands in its light. */
  foreground: string;
  accent: string;
}

export const PALETTES = {
  white_noise: { top: "#1D3160", bottom: "#0C1631", glow: "#8FE0DC", foreground: "#35609A", accent: "#A9DDE8" },
  sleep_shop: { top: "#452B4E", bottom: "#1D1533", glow: "#F4B3CF", foreground: "#E7DCF4", accent: "#B98FD6" },
  meditation: { top: "#17444A", bottom: "#0B2030", glow: "#B9E6C6", foreground: "#DCEFE4", accent: "#6FB49C" },
  morning_checkin: { top: "#6A4560", bottom: "#2A2244", glow: "#FFC680", foreground: "#57456F", accent: "#F3DDBE" },
  expert: { top: "#2B3A6B", bottom: "#141B38", glow: "#A9BAFF", foreground: "#DDE3FF", accent: "#7F8EE6" },
  sleep_story: { top: "#44327A", bottom: "#1A153A", glow: "#D3BFFF", foreground: "#EFE8FF", accent: "#9D86E0" },
  device: { top: "#174B60", bottom: "#0B2036", glow: "#86E6D6", foreground: "#CFE9F0", accent: "#6FB9CF" },
  monitor: { top: "#1D2F66", bottom: "#0C1432", glow: "#97BCFF", foreground: "#D5E2FF", accent: "#6E93E6" },
  chapter7: { top: "#362C78", bottom: "#130F38", glow: "#EBB2F4", foreground: "#51439C", accent: "#BBA2F2" },
  pressure: { top: "#572640", bottom: "#220F26", glow: "#FFA6B8", foreground: "#F3D8E0", accent: "#D77E97" },
  garden: { top: "#1B4A40", bottom: "#0A2026", glow: "#B4ECAC", foreground: "#2C7059", accent: "#86D6A8" },
  standin: { top: "#3C3E6C", bottom: "#181938", glow: "#D8D2FF", foreground: "#E6E4F7", accent: "#A6A3D9" },
  dream_record: { top: "#4A3368", bottom: "#1B1535", glow: "#E2C3F8", foreground: "#EFE4F8", accent: "#B68FDD" },
  dream_interpret: { top: "#32346F", bottom: "#131438", glow: "#F4D59A", foreground: "#E8E2FF", accent: "#9FA0F0" },
} as const satisfies Record<string, Palette>;

export type Scene = keyof typeof PALETTES;

/** The palette's colours, and its light and shadow as fills. */
export interface Brush extends Palette {
  /** Fades out towards the edge of its shape. */
  light: string;
  /** Lit from the upper right. */
  body: string;
  /** A body in the accent colour. */
  tinted: string;
}
