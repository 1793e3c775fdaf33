import { createRandom } from "../soundArt/canvas";
import { MOONLIGHT, SHADOW, type Tones } from "./colour";

export type Point = readonly [x: number, y: number];
export type Stop = string | readonly [color: string, opacity: number, at?: number];
type Curve = readonly [Point, Point, Point, Point];

interface Volume {
  shade?: number;
  light?: number;
  rim?: number;
  /** The colours of the lit side and of the shadow, where they aren't the moon's. */
  colors?: readonly [light: string, shadow: string];
}

interface Place {
  turn?: number;
  scale?: number | Point;
}

export interface Lamp {
  x: number;
  y: number;
  reach: number;
  color: string;
  strength: number;
}

export type Brush = ReturnType<typeof createBrush>;

const short = (value: number) => String(Math.round(value * 100) / 100);
const pair = ([x, y]: Point) => `${short(x)} ${short(y)}`;
/** A closed outline through all points. */
export const outline = (points: readonly Point[]) => `M${points.map(pair).join("L")}Z`;
export const trail = (points: readonly Point[]) => `M${points.map(pair).join("L")}`;
export const steps = (count: number) => Array.from({ length: count + 1 }, (_, index) => index / count);

/** Draws single things by moonlight: flat shapes that get their volume from their own outline. */
export function createBrush(name: string, width: number, height = width, prefix = "d") {
  const random = createRandom(name);
  const between = (from: number, to: number) => from + random() * (to - from);
  const defs = new Map<string, { id: string; text: string }>();
  const shapes: string[] = [];
  const add = (shape: string) => void shapes.push(shape);

  function define(write: (id: string) => string): string {
    const key = write("");
    const known = defs.get(key);
    if (known) return `url(#${known.id})`;
    const id = `${prefix}${defs.size}`;
    defs.set(key, { id, text: write(id) });
    return `url(#${id})`;
  }
  const stops = (list: readonly Stop[]) =>
    list
      .map((stop, index) => {
        const [color, opacity, at = index / (list.length - 1)] = typeof stop === "string" ? [stop, 1] : stop;
        return `<stop offset="${short(at)}" stop-color="${color}" stop-opacity="${short(opacity)}"/>`;
      })
      .join("");
  const ramp = (box: string) => (list: readonly Stop[]) =>
    define((id) => `<linearGradient id="${id}" ${box}>${stops(list)}</linearGradient>`);
  const lit = ramp('x1="0.1" y1="0" x2="0.85" y2="1"');
  const paint = (fill: string | Tones) =>
    typeof fill === "string" ? fill : lit([fill.light, fill.base, fill.mid, fill.deep]);

  const brush = {
    width,
    height,
    random,
    between,
    add,
    /** From upper left to lower right of what it fills, from its top to its foot, from left to right. */
    lit: (...list: Stop[]) => lit(list),
    down: (...list: Stop[]) => ramp('x2="0" y2="1"')(list),
    across: (...list: Stop[]) => ramp('x2="1" y2="0"')(list),
    /** A round thing with its light towards the moon. */
    orb: (...list: Stop[]) =>
      define((id) => `<radialGradient id="${id}" cx="0.36" cy="0.32" r="0.78">${stops(list)}</radialGradient>`),
    ray: (x: number, y: number, reach: number, ...list: Stop[]) =>
      define(
        (id) =>
          `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="${short(x)}" cy="${short(y)}" r="${short(reach)}">${stops(list)}</radialGradient>`,
      ),
    blur: (amount: number) =>
      define(
        (id) =>
          `<filter id="${id}" x="-60%" y="-60%" width="220%" height="220%"><feGaussianBlur stdDeviation="${short(amount)}"/></filter>`,
      ),
    /** Shadow at the lower right, light at the upper left and a hairline of it: all out of the blurred outline. */
    volume(size: number, { shade = 0.6, light = 0.32, rim = 0.55, colors = [MOONLIGHT, SHADOW] }: Volume = {}) {
      const edge = (source: string, dx: number, dy: number, color: string, opacity: number, out: string) =>
        `<feOffset in="${source}" dx="${short(dx)}" dy="${short(dy)}" result="o"/><feComposite in="SourceAlpha" in2="o" operator="out" result="m"/><feFlood flood-color="${color}" flood-opacity="${opacity}"/><feComposite in2="m" operator="in" result="${out}"/>`;
      const [moon, shadow] = colors;
      return define(
        (id) =>
          `<filter id="${id}" x="-25%" y="-25%" width="150%" height="150%" color-interpolation-filters="sRGB"><feGaussianBlur in="SourceAlpha" stdDeviation="${short(size)}" result="b"/>${edge("b", -size, -size * 1.35, shadow, shade, "s")}${edge("b", size * 0.8, size * 1.1, moon, light, "l")}<feGaussianBlur in="SourceAlpha" stdDeviation="${short(Math.max(0.6, size * 0.12))}" result="c"/>${edge("c", size * 0.14, size * 0.2, moon, rim, "r")}<feMerge><feMergeNode in="SourceGraphic"/><feMergeNode in="s"/><feMergeNode in="l"/><feMergeNode in="r"/></feMerge></filter>`,
      );
    },
    path: (d: string, fill: string | Tones, more = "") => add(`<path d="${d}" fill="${paint(fill)}" ${more}/>`),
    body: (d: string, fill: string | Tones, size = 6, volume?: Volume) =>
      brush.path(d, fill, `filter="${brush.volume(size, volume)}"`),
    oval(x: number, y: number, rx: number, ry: number, fill: string | Tones, size = 0, more = "") {
      const filter = size ? `filter="${brush.volume(size)}"` : "";
      add(
        `<ellipse cx="${short(x)}" cy="${short(y)}" rx="${short(rx)}" ry="${short(ry)}" fill="${paint(fill)}" ${filter} ${more}/>`,
      );
    },
    box(x: number, y: number, wide: number, high: number, round: number, fill: string | Tones, size = 0) {
      const filter = size ? `filter="${brush.volume(size)}"` : "";
      add(
        `<rect x="${short(x)}" y="${short(y)}" width="${short(wide)}" height="${short(high)}" rx="${round}" fill="${paint(fill)}" ${filter}/>`,
      );
    },
    line: (d: string, color: string, wide: number, opacity = 1, more = "") =>
      add(
        `<path d="${d}" fill="none" stroke="${color}" stroke-width="${short(wide)}" stroke-linecap="round" stroke-linejoin="round" opacity="${short(opacity)}" ${more}/>`,
      ),
    group(attributes: string, draw: () => void) {
      add(`<g ${attributes}>`);
      draw();
      add("</g>");
    },
    at(x: number, y: number, draw: () => void, { turn = 0, scale = 1 }: Place = {}) {
      const [sx, sy] = typeof scale === "number" ? [scale, scale] : scale;
      brush.group(
        `transform="translate(${short(x)} ${short(y)}) rotate(${short(turn)}) scale(${sx.toFixed(3)} ${sy.toFixed(3)})"`,
        draw,
      );
    },
    clip(d: string, draw: () => void) {
      const path = define((id) => `<clipPath id="${id}"><path d="${d}"/></clipPath>`);
      brush.group(`clip-path="${path}"`, draw);
    },
    glow(x: number, y: number, reach: number, color: string, opacity = 0.5, flat = 1) {
      const fading: Stop[] = [
        [color, 1, 0],
        [color, 0.62, 0.14],
        [color, 0.34, 0.3],
        [color, 0.15, 0.5],
        [color, 0.045, 0.74],
        [color, 0, 1],
      ];
      const fill = define((id) => `<radialGradient id="${id}">${stops(fading)}</radialGradient>`);
      brush.oval(x, y, reach, reach * flat, fill, 0, `opacity="${short(opacity)}"`);
    },
    /** Light of a lamp on what stands near it. */
    bounce(d: string, lamp: Lamp | undefined, more = "") {
      if (!lamp) return;
      const { x, y, reach, color, strength } = lamp;
      const shares = [1, 0.55, 0.18, 0].map((share) => [color, share * strength] as const);
      brush.path(d, brush.ray(x, y, reach, ...shares), more);
    },
    /** Draws a stem that tapers along a curve. */
    stem([a, b, c, d]: Curve, from: number, to: number, fill: string | Tones, lamp?: Lamp) {
      const left: Point[] = [];
      const right: Point[] = [];
      for (const part of steps(24)) {
        const rest = 1 - part;
        const on = (axis: 0 | 1) =>
          rest ** 3 * a[axis] + 3 * rest ** 2 * part * b[axis] + 3 * rest * part ** 2 * c[axis] + part ** 3 * d[axis];
        const along = (axis: 0 | 1) =>
          rest ** 2 * (b[axis] - a[axis]) + 2 * rest * part * (c[axis] - b[axis]) + part ** 2 * (d[axis] - c[axis]);
        const [x, y, dx, dy] = [on(0), on(1), along(0), along(1)];
        const half = (from + (to - from) * part) / 2 / (Math.hypot(dx, dy) || 1);
        left.push([x - dy * half, y + dx * half]);
        right.unshift([x + dy * half, y - dx * half]);
      }
      const [dx, dy] = [d[0] - c[0], d[1] - c[1]];
      const round = to / 2 / (Math.hypot(dx, dy) || 1);
      const cap = [30, 60, 90, 120, 150].map((angle): Point => {
        const [side, ahead] = [Math.cos((angle * Math.PI) / 180) * round, Math.sin((angle * Math.PI) / 180) * round];
        return [d[0] - dy * side + dx * ahead, d[1] + dx * side + dy * ahead];
      });
      const shape = outline([...left, ...cap, ...right]);
      brush.body(shape, fill, Math.max(2.5, to * 0.3));
      brush.bounce(shape, lamp);
    },
    /** Of two halves: the one towards the moon is lighter. Answers its tip. */
    leaf(
      [x, y]: Point,
      { long, wide, turn, bend, fat = 0.9 }: { long: number; wide: number; turn: number; bend: number; fat?: number },
      tone: Tones,
      lamp?: Lamp,
    ): Point {
      const rad = Math.PI / 180;
      const count = 22;
      const spine: [x: number, y: number, angle: number, half: number][] = [];
      let tip: Point = [x, y];
      for (const part of steps(count)) {
        const angle = (turn + bend * part) * rad;
        spine.push([...tip, angle, (wide * Math.sin(Math.PI * part ** fat) ** 1.05) / 2 || 0]);
        if (part < 1) tip = [tip[0] + (Math.cos(angle) * long) / count, tip[1] + (Math.sin(angle) * long) / count];
      }
      const side = (to: number) =>
        spine.map(
          ([px, py, angle, half]): Point => [px - Math.sin(angle) * half * to, py + Math.cos(angle) * half * to],
        );
      const back = spine.map(([px, py]): Point => [px, py]).reverse();
      const middle = (turn + bend / 2) * rad;
      const moonward = Math.sin(middle) * 0.55 - Math.cos(middle) * 0.83 > 0 ? 1 : -1;
      const along = (...list: Stop[]) =>
        define(
          (id) =>
            `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="${short(x)}" y1="${short(y)}" x2="${short(tip[0])}" y2="${short(tip[1])}">${stops(list)}</linearGradient>`,
        );
      brush.group(`filter="${brush.volume(5, { shade: 0.2, light: 0.1 })}"`, () => {
        brush.path(outline([...side(-moonward), ...back]), along(tone.dark, tone.deep, tone.mid));
        brush.path(outline([...side(moonward), ...back]), along(tone.deep, tone.base, tone.light));
      });
      brush.bounce(outline([...side(1), ...side(-1).reverse()]), lamp);
      return tip;
    },
    inner: () => `<defs>${[...defs.values()].map(({ text }) => text).join("")}</defs>${shapes.join("")}`,
    /** As many pixels wide as wanted, whatever it was drawn in. */
    finish: (pixels = width) =>
      `<svg xmlns="http://www.w3.org/2000/svg" width="${pixels}" height="${(pixels * height) / width}" viewBox="0 0 ${width} ${height}">${brush.inner()}</svg>`,
  };
  return brush;
}
