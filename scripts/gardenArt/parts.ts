import { type Brush, steps } from "./brush";
import { type Tones, tones } from "./colour";

/** Moon dew, the one sign of ripeness: it hangs under a leaf's tip or sits on a pin. */
export function dew(b: Brush, x: number, y: number, size = 18, hangs = true, reach = size * 3.6) {
  b.glow(x, y, reach, "#AFC4FF", 0.62);
  const fill = b.orb("#FFFFFF", "#E6EDFF", "#AFC2FC", "#7A8FE8");
  if (hangs)
    b.at(
      x,
      y,
      () => b.path("M0 -175C22 -110 100 -72 100 6C100 66 55 100 0 100S-100 66 -100 6C-100 -72 -22 -110 0 -175Z", fill),
      { scale: size / 100 },
    );
  else b.oval(x, y, size, size, fill);
  b.oval(x - size * 0.34, y - size * 0.24, size * 0.24, size * 0.3, "#FFFFFF");
}

/** A clod with a clean edge, for soft ones cost most of a file, and a few low pads of moss. */
export function soil(b: Brush, y: number, half: number, tone: Tones, pads = 4) {
  b.at(
    256,
    y,
    () => {
      b.body(
        "M-90 7C-88 -10 -45 -16 -9 -13C36 -19 86 -9 90 8C85 22 36 27 0 26C-45 28 -87 20 -90 7Z",
        b.lit("#434C78", "#2F3662", "#1F244C", "#171B3C"),
        5,
      );
      const spots = [
        [-44, 13, 13],
        [50, 14, 15],
        [34, 20, 8.5],
        [-26, 19, 7.5],
        [-82, 4, 11],
        [82, 7, 12],
      ] as const;
      for (const [x, dy, size] of spots.slice(0, pads)) b.oval(x, dy, size, size * 0.46, tone, 3);
    },
    { scale: half / 100 },
  );
}

export function stone(b: Brush, x: number, y: number, rx: number, ry: number, turn: number, tone: Tones) {
  b.at(
    x,
    y,
    () => {
      const d = `M${-rx} ${ry * 0.1}C${-rx} ${-ry * 0.9} ${-rx * 0.45} ${-ry} ${rx * 0.05} ${-ry}C${rx * 0.7} ${-ry} ${rx} ${-ry * 0.55} ${rx} ${ry * 0.1}C${rx} ${ry * 0.8} ${rx * 0.5} ${ry} 0 ${ry}C${-rx * 0.6} ${ry} ${-rx} ${ry * 0.75} ${-rx} ${ry * 0.1}Z`;
      b.body(d, b.lit(tone.light, tone.base, tone.mid), ry * 0.34, { shade: 0.7 });
      b.line(`M${-rx * 0.72} ${ry * 0.2}Q0 ${ry * 0.5} ${rx * 0.8} 0`, "#E3E9FF", ry * 0.07, 0.2);
    },
    { turn },
  );
}

/** Soft lobes in one volume, with a nap of short strokes towards the moon. */
export function moss(b: Brush, x: number, y: number, rx: number, ry: number, tone: Tones, lobes = 9) {
  b.group(`filter="${b.volume(ry * 0.24, { light: 0.34 })}"`, () => {
    const fill = b.ray(x - rx * 0.5, y - ry, rx * 2, tone.light, tone.base, tone.mid);
    b.oval(x, y, rx, ry * 0.55, fill);
    for (const part of steps(lobes - 1)) {
      const side = part * 2 - 1;
      const size = ry * (0.52 + 0.16 * Math.cos(side * 2)) * b.between(0.92, 1.1);
      b.oval(x + side * rx * 0.86, y - Math.sqrt(1 - side * side) * ry * 0.62 + b.between(-3, 3), size, size, fill);
    }
  });
  let nap = "";
  for (let left = lobes * 11; left > 0; left -= 1) {
    const side = b.between(-0.9, 0.9);
    const high = y - Math.sqrt(1 - side * side) * ry * b.between(-0.2, 1);
    nap += `M${(x + side * rx * 0.95).toFixed(1)} ${high.toFixed(1)}l${b.between(-4, 1).toFixed(1)} ${b.between(-9, -5).toFixed(1)}`;
  }
  b.line(nap, tone.glow, 2.6, 0.3);
}

/** The shoot that says that a tired plant will come back. */
export function greenShoot(b: Brush, x: number, y: number) {
  const fresh = tones("#B4EC92");
  b.leaf([x, y], { long: 74, wide: 38, turn: -128, bend: 20 }, fresh);
  b.leaf([x + 2, y], { long: 88, wide: 42, turn: -54, bend: -20 }, fresh);
}

export const star = (x: number, y: number, size: number) =>
  `M${x} ${y - size}Q${x} ${y} ${x + size} ${y}Q${x} ${y} ${x} ${y + size}Q${x} ${y} ${x - size} ${y}Q${x} ${y} ${x} ${y - size}Z`;

/** A crescent that opens to the upper right. */
export const crescent = (x: number, y: number, size: number) =>
  `M${x - size * 0.15} ${y - size}A${size} ${size} 0 1 0 ${x + size} ${y + size * 0.3}A${size * 0.82} ${size * 0.82} 0 0 1 ${x - size * 0.15} ${y - size}Z`;
