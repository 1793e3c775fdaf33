/** One base colour in moonlight: its lights go to the moon, its shadows to indigo, never to black or grey. */
export interface Tones {
  glow: string;
  light: string;
  base: string;
  mid: string;
  deep: string;
  dark: string;
}

export const MOONLIGHT = "#D5DFFA";
export const SHADOW = "#12143C";

export const LIGHTS = {
  flame: "#F3AE62",
  gold: "#EBCB5C",
  rose: "#F08F86",
  lilac: "#B49CF0",
  moon: "#8FB4FF",
  green: "#C4EC98",
} as const;

const parts = (color: string) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));

export function mix(from: string, to: string, part: number): string {
  const target = parts(to);
  const share = Math.min(1, Math.max(0, part));
  const mixed = parts(from).map((value, index) => Math.round(value + (target[index]! - value) * share));
  return `#${mixed.map((value) => value.toString(16).padStart(2, "0")).join("")}`;
}

export const tones = (color: string): Tones => ({
  glow: mix(color, "#FFF4DE", 0.55),
  light: mix(color, MOONLIGHT, 0.32),
  base: mix(color, "#4A4F92", 0.16),
  mid: mix(color, "#34387C", 0.42),
  deep: mix(color, "#1C1F56", 0.7),
  dark: mix(color, "#14163F", 0.86),
});

/** Yellow and orange turn to mud in indigo: their shadows go to plum. */
export const warmTones = (color: string): Tones => ({
  ...tones(color),
  light: mix(color, "#FFF0DC", 0.4),
  base: color,
  mid: mix(color, "#84507C", 0.4),
  deep: mix(color, "#4A3068", 0.66),
});

export const LEAVES = {
  sage: tones("#6FA396"),
  moss: tones("#8FB06A"),
  dusk: tones("#6F8CC4"),
  bronze: warmTones("#B08A6C"),
  plum: tones("#9C74A6"),
} as const;

export const WOOD = warmTones("#B98A68");
export const BRASS = warmTones("#D6AE6C");
export const STONE = tones("#8592B4");
export const PAPER = {
  ...tones("#D9D1DA"),
  glow: "#FFF8EC",
  light: "#F2ECE6",
  base: "#D3CBDA",
  mid: "#A9A3C8",
  deep: "#7570A8",
};
