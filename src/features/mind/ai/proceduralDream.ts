/*
 * Draws a dream as an SVG night scene without a model. The dream's text, mood, tags and seed are
 * hashed into the start of one stream of random numbers, and the helpers take their positions,
 * sizes and opacities from that stream in turn. The mood chooses the colours, while words and tags
 * decide whether there is water or birds. The markup is then put together in painting order, which
 * differs from the order of the draws.
 */
import { fnv1a32, mulberry32 } from "@/core/hash";

interface Palette {
  background: readonly [string, string, string];
  accent: string;
  glow: string;
}

const CALM: Palette = { background: ["#0b0e1a", "#1a2548", "#2d3a6b"], accent: "#8b9dff", glow: "#6c7bff" };

/**
 * Keyed by the mood's Chinese name. The three background colours are the stops of the sky's
 * gradient; the third also fills the hills, and one of the three shades the moon.
 */
export const DREAM_MOOD_PALETTES: ReadonlyMap<string, Palette> = new Map([
  ["愉快", { background: ["#1a1535", "#3d2a5c", "#6b4a8a"], accent: "#ffd89b", glow: "#ffb74d" }],
  ["平静", CALM],
  ["不安", { background: ["#120f1a", "#2a1f35", "#3d2d4a"], accent: "#a89bb8", glow: "#7a6b8a" }],
  ["困惑", { background: ["#10121f", "#252840", "#3a3d5c"], accent: "#9aa3c7", glow: "#6c7b99" }],
  ["惊奇", { background: ["#0a0e22", "#1e2850", "#3a2870"], accent: "#c4b5fd", glow: "#8b5cf6" }],
  ["悲伤", { background: ["#0c1018", "#1a2238", "#2a3550"], accent: "#7b8db8", glow: "#4a5a7a" }],
]);

const W = 768;
const H = 512;
/**
 * The path is written out for a canvas of 768 by 512: its left edge starts at 399.36, which is
 * 0.78 × 512. A change to W or H doesn't reach it, nor the fixed numbers for the moon, the hills
 * and the caption.
 */
const WATER = "M0,399.36 Q192,368.64 384,409.6 T768,389.12 L768,512 L0,512 Z";
const LONGEST_CAPTION = 18;

/**
 * Gives the next number of the stream, from 0 up to but not including 1. Each call moves the
 * stream on for everything drawn later.
 */
type Draw = () => number;

const circle = (x: number, y: number, radius: number, fill: string, opacity?: number) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"${opacity === undefined ? "" : ` opacity="${opacity}"`}/>`;

/**
 * Makes the items in index order, one after another, which keeps their draws in a fixed order.
 */
const some = (count: number, make: (index: number) => string) =>
  Array.from({ length: count }, (_, i) => make(i)).join("");

/** Leaves out what would break the document, and halves of characters, which no address can carry. */
const clean = (text: string) => text.replace(/[<>&"]|[\uD800-\uDFFF]/gu, "");
/** A dream that was told to a painter begins with the style, in English. */
const STYLE = /^[^\p{Script=Han}，]*[a-z] [a-z][^\p{Script=Han}，]*，(?=.*\p{Script=Han})/iu;
/**
 * The style goes first, so that "dreamy ink painting，我在海上飞" is captioned "我在海上飞". Cleaning must
 * come after the cut, because a cut at 18 code units can split an emoji, and encodeURIComponent
 * throws on the half that is left. If nothing remains, the mood is the caption.
 */
const readCaption = (text: string, mood: string) =>
  clean(text.trim().replace(STYLE, "").slice(0, LONGEST_CAPTION)) || clean(mood);

/**
 * Gives 35 to 74 stars in the upper 72% of the picture. The arguments are evaluated from left to
 * right, so swapping them would change which number goes to which property.
 */
const drawStars = (draw: Draw) =>
  some(35 + Math.floor(draw() * 40), () =>
    circle(draw() * W, draw() * H * 0.72, 0.6 + draw() * 2.2, "#edf0f7", 0.2 + draw() * 0.75),
  );

const drawOrbs = (draw: Draw, fill: string) =>
  some(4 + Math.floor(draw() * 4), () => circle(draw() * W, draw() * H, 40 + draw() * 120, fill, 0.04 + draw() * 0.08));

/**
 * Gives 3 to 5 hills, each starting in its own column of 192.
 */
const drawHills = (draw: Draw, fill: string) =>
  some(3 + Math.floor(draw() * 3), (i) => {
    const left = 192 * i + draw() * 80;
    const peakY = H - (120 + draw() * 160);
    const peakX = left + 60 + draw() * 40;
    // The base is 140 to 200 wide and the peak stands 60 to 100 in from the left, so the peak is
    // always between the two ends.
    const right = left + 140 + draw() * 60;
    return `<polygon points="${left},${H} ${peakX},${peakY} ${right},${H}" fill="${fill}" opacity="0.9"/>`;
  });

const drawBirds = (draw: Draw, stroke: string) =>
  some(2 + Math.floor(draw() * 3), () => {
    const x = draw() * W;
    const y = 60 + draw() * 179.2;
    const s = 6 + draw() * 8;
    // One curve goes out by twice s and a second comes back to the start. With s = 8 they end at
    // 16,0 and -16,0, bending 4 up and 4 down.
    const wings = `M${x},${y} q${s},-${s / 2} ${2 * s},0 q-${s},${s / 2} -${2 * s},0`;
    return `<path d="${wings}" fill="none" stroke="${stroke}" stroke-width="1.2" opacity="0.5"/>`;
  });

/**
 * The columns start at 20%, 48% and 76% of the width; the caller keeps the count to 3, since a
 * fourth would start beyond the right edge.
 */
const drawTagGlows = (draw: Draw, count: number, fill: string) =>
  some(count, (i) =>
    circle(W * (0.2 + i * 0.28) + draw() * 40, 230.4 + draw() * 80, 8 + draw() * 14, fill, 0.15 + draw() * 0.2),
  );

/**
 * A night scene for a dream that nobody painted. The same dream always has the same picture, byte for byte, so the order
 * of the draws is never to be changed.
 */
export function buildProceduralDreamSvg(text: string, mood: string, tags: readonly string[], seed: number): string {
  const { background, accent, glow } = DREAM_MOOD_PALETTES.get(mood) ?? CALM;
  const draw = mulberry32(fnv1a32(`${text}|${mood}|${tags.join(",")}|${seed}`));
  const hasWater = tags.includes("水") || /[海河湖雨水]/.test(text);
  const hasFlight = tags.includes("飞行") || /飞|天空|云/.test(text);

  const stars = drawStars(draw);
  const orbs = drawOrbs(draw, accent);
  const hills = drawHills(draw, background[2]);
  const [moonX, moonY, moonRadius] = [80 + draw() * 608, 40 + draw() * 100, 22 + draw() * 28];
  // Without flight nothing is drawn from the stream, so the tag glows and the moon's shadow get
  // their numbers from an earlier place in it.
  const birds = hasFlight ? drawBirds(draw, accent) : "";
  const tagGlows = drawTagGlows(draw, Math.min(tags.length, 3), glow);
  const shadow = background[Math.floor(draw() * 3)] ?? background[0];

  // Later shapes cover earlier ones. The second disc lies over the moon and leaves a crescent on
  // the left: for a radius of 40 it is 14 to the right, 4 up and 35.2 in radius. The dream's text
  // and mood enter the markup only through readCaption, which removes the characters that would
  // break it.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${W} ${H}" width="${W}" height="${H}">
  <defs>
    <linearGradient id="bg" x1="0%" y1="0%" x2="100%" y2="100%">
      <stop offset="0%" stop-color="${background[0]}"/>
      <stop offset="55%" stop-color="${background[1]}"/>
      <stop offset="100%" stop-color="${background[2]}"/>
    </linearGradient>
    <radialGradient id="glow" cx="50%" cy="40%" r="60%">
      <stop offset="0%" stop-color="${glow}" stop-opacity="0.35"/>
      <stop offset="100%" stop-color="${background[0]}" stop-opacity="0"/>
    </radialGradient>
  </defs>
  <rect width="${W}" height="${H}" fill="url(#bg)"/>
  <rect width="${W}" height="${H}" fill="url(#glow)"/>
  ${orbs}
  ${stars}
  ${circle(moonX, moonY, moonRadius, accent, 0.85)}
  ${circle(moonX + moonRadius * 0.35, moonY - moonRadius * 0.1, moonRadius * 0.88, shadow)}
  ${hills}
  ${hasWater ? `<path d="${WATER}" fill="${glow}" opacity="0.25"/>` : ""}
  ${tagGlows}
  ${birds}
  <text x="384" y="484" text-anchor="middle" fill="${accent}" opacity="0.45" font-size="11" font-family="Georgia, serif">${readCaption(text, mood)}</text>
</svg>`;
}

/** The picture as an address that an image view can show. */
export const proceduralDreamImageUri = (...scene: Parameters<typeof buildProceduralDreamSvg>): string =>
  `data:image/svg+xml,${encodeURIComponent(buildProceduralDreamSvg(...scene))}`;
