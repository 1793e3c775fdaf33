/** Everything is painted in these; light is a breath of colour, never white. */
export const INK = {
  black: "#05070F",
  night: "#0A0E1C",
  deep: "#111830",
  haze: "#50659B",
  moon: "#B9C6EE",
  teal: "#2F6F7E",
  foam: "#8FBFCB",
  rose: "#8C6290",
  ember: "#D9793C",
  flame: "#F2B56B",
} as const;

/**
 * Besides places, the pair also carries ranges, such as the least and greatest size in pines and
 * grass, or the billows across and down.
 */
type Point = readonly [x: number, y: number];

/**
 * Folds the text into a 32-bit seed and returns a generator for numbers from 0 up to, but not
 * including, 1. Equal texts give equal sequences, and an empty text starts from 7. For "a" the
 * seed is 7 * 31 + 97 = 314.
 */
export function createRandom(text: string): () => number {
  let state = 7;
  for (const letter of text) state = (Math.imul(state, 31) + letter.charCodeAt(0)) >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed);
    // The shift by zero makes the signed result unsigned before the division; without it, results
    // could be negative.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

interface Haze {
  y: number;
  height: number;
  /**
   * Must be written as # and six hex digits, because haze cuts the three channels out by position.
   */
  color: string;
  opacity?: number;
  /** How many billows the picture is wide and high. */
  billows?: Point;
  /** How torn it is, from 0 to 1. */
  torn?: number;
}

export type Canvas = ReturnType<typeof createCanvas>;

/** A picture grows from its back to its front; the same name always gives the same one. */
export function createCanvas(name: string, width: number, height: number) {
  // All chance in a picture comes from this one sequence. One draw more or less shifts everything
  // random that is painted afterwards, so keep the number and order of draws where a picture must
  // stay as it is.
  const random = createRandom(name);
  const between = (from: number, to: number) => from + random() * (to - from);
  const defs: string[] = [];
  const shapes: string[] = [];
  // The id is the count of definitions so far, and the entry is stored only after write has run.
  // So write must not define anything itself, or the inner definition would get the same id. Build
  // gradients first and pass their url in, as haze does with its fade.
  const define = (write: (id: string) => string): string => {
    const id = `d${defs.length}`;
    defs.push(write(id));
    return id;
  };
  const add = (shape: string) => void shapes.push(shape);
  // Spreads the colours evenly from 0 to 1, so five of them sit at 0, 0.25, 0.5, 0.75 and 1. At
  // least two are needed, as a single one would divide zero by zero.
  const stops = (colors: readonly (string | readonly [string, number])[]) =>
    colors
      .map((color, index) => {
        const [paint, opacity] = typeof color === "string" ? [color, 1] : color;
        return `<stop offset="${index / (colors.length - 1)}" stop-color="${paint}" stop-opacity="${opacity}"/>`;
      })
      .join("");
  /** From top to bottom of whatever it fills. */
  const shade = (...colors: (string | readonly [string, number])[]) =>
    `url(#${define((id) => `<linearGradient id="${id}" x2="0" y2="1">${stops(colors)}</linearGradient>`)})`;
  // The filter area reaches half a box beyond the shape on each side, so that the soft rim is not
  // cut off straight.
  const blur = (amount: number) =>
    `url(#${define(
      (id) =>
        `<filter id="${id}" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${amount}"/></filter>`,
    )})`;

  // Sums layers of smooth noise, each twice as fine and half as high as the one before, so three
  // octaves stay within 1 + 0.5 + 0.25 = 1.75 either way. The 64 heights of each layer are drawn
  // here, once; the returned function draws nothing and may be asked for any place, any number of
  // times.
  function waver(octaves: number): (x: number) => number {
    const waves = Array.from({ length: octaves }, (_, octave) => {
      const heights = Array.from({ length: 64 }, () => between(-1, 1));
      const scale = 2 ** octave;
      return (x: number) => {
        const at = x * scale;
        const index = Math.floor(at);
        const part = at - index;
        // Eases between two neighbouring heights with a level slope at both, so the line has no
        // kinks where one stretch meets the next.
        const smooth = part * part * (3 - 2 * part);
        // The double remainder keeps the index within 0 to 63 for places left of zero too: -1
        // becomes 63. Grass needs this, as it asks for ground from -40 on.
        const [from = 0, to = 0] = [heights[((index % 64) + 64) % 64], heights[(((index + 1) % 64) + 64) % 64]];
        return (from + (to - from) * smooth) / scale;
      };
    });
    return (x) => waves.reduce((sum, wave) => sum + wave(x), 0);
  }

  // The methods reach each other through this constant and not through this, so they also work
  // when taken off the object.
  const canvas = {
    width,
    height,
    random,
    between,
    add,
    shade,
    blur,
    // Covers the whole picture, so it has to come before everything that should be seen.
    sky: (...colors: string[]) => add(`<rect width="${width}" height="${height}" fill="${shade(...colors)}"/>`),

    // The strength falls quickly at first and then slowly to nothing, which leaves no visible rim:
    // with the usual opacity of 0.5, half way out only 0.5 * 0.16 = 0.08 is left. A small flat
    // presses the circle into a pool of light on the ground.
    glow(x: number, y: number, radius: number, color: string, opacity = 0.5, flat = 1) {
      const id = define(
        (id) =>
          `<radialGradient id="${id}">${stops([
            [color, 1],
            [color, 0.45],
            [color, 0.16],
            [color, 0.04],
            [color, 0],
          ])}</radialGradient>`,
      );
      add(
        `<ellipse cx="${x}" cy="${y}" rx="${radius}" ry="${radius * flat}" fill="url(#${id})" opacity="${opacity}"/>`,
      );
    },
    // The opacity belongs to the disc alone; the two glows beneath keep their own. They grow with
    // the radius, so a moon of 26 shines 234 wide around its centre.
    moon(x: number, y: number, radius: number, opacity = 0.8) {
      canvas.glow(x, y, radius * 9, INK.haze, 0.5);
      canvas.glow(x, y, radius * 3, INK.moon, 0.3);
      add(`<circle cx="${x}" cy="${y}" r="${radius}" fill="${shade(INK.moon, "#8E9DCB")}" opacity="${opacity}"/>`);
    },
    stars(count: number, lowest: number) {
      for (let left = count; left > 0; left -= 1)
        add(
          `<circle cx="${between(0, width)}" cy="${between(0, lowest)}" r="${between(0.6, 2)}" fill="${INK.moon}" opacity="${between(0.12, 0.55)}"/>`,
        );
    },
    /** Clouds, mist, smoke, or the gleam on water: what has no edge. */
    haze({ y, height: tall, color, opacity = 0.5, billows = [3, 5], torn = 0.5 }: Haze) {
      const [across, down] = billows;
      // The noise only decides how opaque each spot is; the matrix sets the colour to the given
      // one. With torn at 0.5 the opacity is 4 * red - 1.7, so nothing shows below 0.425 and all
      // of it from 0.675 on. A higher torn narrows that span and hardens the edges. The sRGB
      // setting keeps the colour as written.
      const filter = define(
        (id) =>
          `<filter id="${id}" x="0" y="0" width="100%" height="100%" color-interpolation-filters="sRGB"><feTurbulence type="fractalNoise" baseFrequency="${across / width} ${down / height}" numOctaves="5" seed="${Math.floor(random() * 999)}"/><feColorMatrix values="0 0 0 0 ${Number.parseInt(color.slice(1, 3), 16) / 255} 0 0 0 0 ${Number.parseInt(color.slice(3, 5), 16) / 255} 0 0 0 0 ${Number.parseInt(color.slice(5, 7), 16) / 255} ${2 + torn * 4} 0 0 0 ${-0.7 - torn * 2}"/></filter>`,
      );
      // Fades the band in and out at its top and bottom, since the noise alone would end in a
      // straight line there. It is made before the mask because definitions must not be nested.
      const fade = shade(["#fff", 0], ["#fff", 0.7], ["#fff", 1], ["#fff", 0.7], ["#fff", 0]);
      const mask = define(
        (id) => `<mask id="${id}"><rect y="${y}" width="${width}" height="${tall}" fill="${fade}"/></mask>`,
      );
      add(
        `<g mask="url(#${mask})" opacity="${opacity}"><rect y="${y}" width="${width}" height="${tall}" filter="url(#${filter})"/></g>`,
      );
    },
    /** A line of hills; answers its height at each place, for what grows on it. */
    ridge(y: number, rise: number, fill: string, { waves = 3, rough = 3 } = {}): (x: number) => number {
      const wave = waver(rough);
      // Smaller y is higher up, so the wave is taken away. With the usual three octaves a rise of
      // 40 moves the line by at most 70 up or down.
      const at = (x: number) => y - rise * wave((x / width) * waves);
      const points = Array.from({ length: 129 }, (_, index) => (index * width) / 128);
      const line = points.map((x) => `L${x.toFixed(1)} ${at(x).toFixed(1)}`).join("");
      // The path starts and ends at the lower edge, so the fill hides whatever was painted earlier
      // below the line. Far ridges must therefore come before near ones.
      add(`<path d="M0 ${height}${line}L${width} ${height}Z" fill="${fill}"/>`);
      return at;
    },
    pine(x: number, foot: number, tall: number, fill: string) {
      const tiers = 9;
      let [left, right] = ["", ""];
      for (let tier = 1; tier <= tiers; tier += 1) {
        const y = foot - tall + (tall * 0.94 * tier) / tiers;
        const reach = tall * 0.2 * (tier / tiers) ** 0.85;
        // The left side is written downwards and the right side upwards, each new tier being put
        // in front of the earlier ones, so that both join into one outline around the trunk. A
        // tree 300 tall has its lowest branches 45 to 66 out from the middle.
        left += `L${x - reach * between(0.75, 1.1)} ${y + tall * 0.02}L${x - reach * 0.42} ${y - tall * 0.012}`;
        right = `L${x + reach * 0.42} ${y - tall * 0.012}L${x + reach * between(0.75, 1.1)} ${y + tall * 0.02}${right}`;
      }
      add(
        `<path d="M${x} ${foot - tall}${left}L${x - tall * 0.015} ${foot}H${x + tall * 0.015}${right}Z" fill="${fill}"/>`,
      );
    },
    pines(
      count: number,
      ground: (x: number) => number,
      [low, high]: Point,
      fill: string,
      [from, to]: Point = [0, width],
    ) {
      for (let index = 0; index < count; index += 1) {
        // Gives each tree its own equal slot and keeps it off the slot's outer tenths, so trees
        // neither pile up nor leave wide gaps. Twenty trees across 1024 get slots of 51.2.
        const x = from + ((index + between(0.1, 0.9)) * (to - from)) / count;
        // The foot goes 12 below the line, so that a trunk does not hover where the ground slopes
        // away.
        canvas.pine(x, ground(x) + 12, between(low, high), fill);
      }
    },
    grass(count: number, ground: (x: number) => number, [low, high]: Point, fill: string, lean = 0.25) {
      let blades = "";
      for (let index = 0; index < count; index += 1) {
        const x = between(-40, width + 40);
        const y = ground(x) + 8;
        const tall = between(low, high);
        // The tip moves sideways by a share of the height: at a lean of 0.25, a blade of 100 bends
        // 7 to 43 to the right.
        const bend = tall * (lean + between(-0.18, 0.18));
        const wide = 2 + tall * 0.018;
        blades += `M${x - wide} ${y}Q${x} ${y - tall * 0.6} ${x + bend} ${y - tall}Q${x + wide} ${y - tall * 0.55} ${x + wide} ${y}Z`;
      }
      // All blades share one path, which keeps the file small and lays one fill over the whole
      // patch.
      add(`<path d="${blades}" fill="${fill}"/>`);
    },
    rain(count: number, [short, long]: Point, opacity = 0.3, slant = 0.12, lowest = height) {
      // One gradient serves all drops, because it is measured on each drop's own box: clear at the
      // top, full at the foot.
      const fill = shade([INK.moon, 0], [INK.moon, 1]);
      for (let index = 0; index < count; index += 1) {
        // The bound lowest limits where a drop begins, not where it ends. A slant of 0.12 carries
        // the foot of a drop of 100 by 12 to the left.
        const [x, y, length] = [between(-80, width + 80), between(-100, lowest), between(short, long)];
        const wide = between(0.8, 2.2);
        add(
          `<path d="M${x} ${y}l${wide} 0l${-length * slant} ${length}l${-wide} 0Z" fill="${fill}" opacity="${opacity * between(0.25, 1)}"/>`,
        );
      }
    },
    /** Still water from `y` down; a light above it lies on it in broken lines. */
    water(y: number, fill: string, light?: { x: number; color: string; wide: number; opacity?: number }) {
      add(`<rect y="${y}" width="${width}" height="${height - y}" fill="${fill}"/>`);
      // Two billows across and sixty down pull the noise into flat streaks. The band is taller
      // than the water, so that its lower fade falls mostly outside the picture.
      canvas.haze({ y, height: (height - y) * 1.3, color: INK.haze, opacity: 0.22, billows: [2, 60], torn: 0.6 });
      if (!light) return;
      for (let index = 0; index < 90; index += 1) {
        // The power crowds the gleams near the far shore: the middle one, 45 of 90, lies at only
        // 0.35 of the depth. Nearer gleams grow wider, thicker and fainter.
        const depth = (index / 90) ** 1.5;
        const wide = light.wide * (0.25 + depth) * between(0.2, 1);
        const x = light.x + between(-0.5, 0.5) * light.wide * (0.3 + depth);
        add(
          `<ellipse cx="${x}" cy="${y + 3 + depth * (height - y)}" rx="${wide / 2}" ry="${1 + depth * 4}" fill="${light.color}" opacity="${(light.opacity ?? 0.4) * (1 - depth * 0.75) * between(0.3, 1)}"/>`,
        );
      }
    },
    /** Tongues of fire that lick upwards out of one bed. */
    fire(x: number, foot: number, tall: number, wide: number) {
      canvas.glow(x, foot - tall * 0.35, tall * 2.6, INK.ember, 0.32);
      canvas.glow(x, foot - tall * 0.2, tall * 1.1, INK.flame, 0.28);
      // Noise pushes the outlines about by up to 0.15 of the height either way. Its frequency is
      // divided by that height, so small and large fires are torn alike. One filter on the whole
      // group bends all layers together.
      const licks = define(
        (id) =>
          `<filter id="${id}" x="-40%" y="-40%" width="180%" height="180%"><feTurbulence type="fractalNoise" baseFrequency="${2.4 / tall} ${1.1 / tall}" numOctaves="3" seed="${Math.floor(random() * 99)}"/><feDisplacementMap in="SourceGraphic" scale="${tall * 0.3}" xChannelSelector="R" yChannelSelector="G"/><feGaussianBlur stdDeviation="${tall * 0.012}"/></filter>`,
      );
      const layers = [
        [1, shade(["#8E3F22", 0], ["#A9502A", 0.55], ["#C9662F", 0.8], ["#7A3320", 0.5])],
        [0.72, shade([INK.ember, 0.1], [INK.ember, 0.75], [INK.flame, 0.85], [INK.ember, 0.6])],
        [0.42, shade([INK.flame, 0.2], ["#F7CE93", 0.85], ["#F9DDB0", 0.9], [INK.flame, 0.5])],
      ] as const;
      let tongues = "";
      for (const [size, fill] of layers)
        for (const side of [-0.62, 0.58, -0.25, 0.22, 0]) {
          const [high, half] = [tall * size * (1 - Math.abs(side) * 0.75) * between(0.85, 1.05), wide * size * 0.2];
          const at = x + side * wide * 0.62 * size;
          tongues += `<path d="M${at - half} ${foot - half * 0.4}C${at - half * 1.5} ${foot - high * 0.45} ${at + half * 0.35} ${foot - high * 0.55} ${at} ${foot - high}C${at + half * 0.5} ${foot - high * 0.6} ${at + half * 1.7} ${foot - high * 0.4} ${at + half} ${foot - half * 0.4}Q${at} ${foot + half * 0.5} ${at - half} ${foot - half * 0.4}Z" fill="${fill}"/>`;
        }
      add(`<g filter="url(#${licks})">${tongues}</g>`);
    },
    /** A single one, that hardly moves. */
    flame(x: number, foot: number, tall: number, wide: number) {
      canvas.glow(x, foot - tall * 0.45, tall * 1.5, INK.flame, 0.35);
      // Both drops share the foot, so the brighter one of 0.66 sits inside the larger. Nothing
      // here draws a random number, so a flame leaves the sequence untouched.
      const drop = (size: number) => {
        const [high, half] = [tall * size, (wide * size) / 2];
        return `M${x} ${foot}C${x - half * 1.7} ${foot} ${x - half * 1.2} ${foot - high * 0.45} ${x + half * 0.1} ${foot - high}C${x + half * 1.1} ${foot - high * 0.5} ${x + half * 1.8} ${foot} ${x} ${foot}Z`;
      };
      add(
        `<path d="${drop(1)}" fill="${shade([INK.ember, 0.5], [INK.flame, 0.85], [INK.ember, 0.7])}" filter="${blur(5)}"/>`,
      );
      add(
        `<path d="${drop(0.66)}" fill="${shade([INK.flame, 0.5], ["#F9DDB0", 0.85], ["#7A4A5A", 0.7])}" filter="${blur(3)}"/>`,
      );
    },
    sparks(x: number, y: number, spread: number, count: number) {
      for (let index = 0; index < count; index += 1)
        add(
          `<circle cx="${x + between(-0.5, 0.5) * spread}" cy="${y - random() ** 1.5 * spread}" r="${between(1, 3)}" fill="${INK.flame}" opacity="${between(0.2, 0.8)}"/>`,
        );
    },
    /** The corners sink into the dark, so that texts and pages lie well on it. */
    finish(): string {
      // The dark starts about a quarter of the width from the middle and reaches roughly 0.2 at
      // the centre of an edge and 0.5 in the corners. Call finish once and last: shapes added
      // later are missing from the returned text, and a second call would darken the corners
      // again.
      const corners = define(
        (id) =>
          `<radialGradient id="${id}" r="0.78">${stops([
            [INK.black, 0],
            [INK.black, 0],
            [INK.black, 0.22],
            [INK.black, 0.62],
          ])}</radialGradient>`,
      );
      add(`<rect width="${width}" height="${height}" fill="url(#${corners})"/>`);
      return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><defs>${defs.join("")}</defs>${shapes.join("")}</svg>`;
    },
  };
  return canvas;
}
