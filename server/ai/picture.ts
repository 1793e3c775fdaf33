import { crc32, deflateSync } from "node:zlib";
import { mulberry32 } from "@/core/hash";

type Colour = [red: number, green: number, blue: number];

const SIZE = 384;

/** Sky above, sky below and light, for each mood that a prompt can name. */
const PALETTES: [words: RegExp, top: Colour, bottom: Colour, light: Colour][] = [
  [/golden|joy/i, [88, 62, 92], [236, 168, 112], [255, 236, 190]],
  [/fog|tension/i, [34, 38, 48], [110, 116, 128], [206, 210, 214]],
  [/maze|fragmented/i, [44, 34, 78], [142, 110, 158], [232, 206, 236]],
  [/cosmic|bursts/i, [14, 12, 48], [86, 60, 150], [190, 226, 255]],
  [/rain|melanchol/i, [28, 36, 70], [98, 108, 152], [200, 206, 232]],
  [/./, [14, 22, 52], [84, 104, 156], [240, 236, 214]],
];

export const paletteOf = (prompt: string): number => PALETTES.findIndex(([words]) => words.test(prompt || "."));

const mix = (from: Colour, to: Colour, part: number) =>
  from.map((value, i) => value + (to[i]! - value) * part) as Colour;

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data]);
  const frame = Buffer.alloc(content.length + 8);
  frame.writeUInt32BE(data.length);
  content.copy(frame, 4);
  frame.writeUInt32BE(crc32(content), content.length + 4);
  return frame;
}

function encodePng(rows: Buffer): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIZE, 0);
  header.writeUInt32BE(SIZE, 4);
  header.set([8, 2], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  return Buffer.concat([
    signature,
    chunk("IHDR", header),
    chunk("IDAT", deflateSync(rows)),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

/** A dream landscape, always the same for a seed: a moon over hills that stand one behind the other, and stars. */
export function paintDream(seed: number, palette: number): Buffer {
  const random = mulberry32(seed);
  const [, top, bottom, light] = PALETTES[palette] ?? PALETTES[PALETTES.length - 1]!;
  const moon = { x: SIZE * (0.25 + random() * 0.5), y: SIZE * (0.18 + random() * 0.2), radius: 26 + random() * 34 };
  const stars = new Set(Array.from({ length: 90 }, () => Math.floor(random() * SIZE * SIZE * 0.55)));
  const hills = [0.58, 0.7, 0.83].map((height, depth) => {
    const waves = [1, 2.3, 5.1].map((rate) => ({ rate: rate * (1 + random()), shift: random() * 7, size: 34 / rate }));
    const shade = mix(bottom, mix(top, [6, 8, 18], 0.5), 0.35 + depth * 0.3);
    const edgeAt = (x: number) =>
      waves.reduce((y, { rate, shift, size }) => y + Math.sin((x / SIZE) * rate * 4 + shift) * size, height * SIZE);
    return { shade, edges: Array.from({ length: SIZE }, (_, x) => edgeAt(x)) };
  });

  const rows = Buffer.alloc(SIZE * (SIZE * 3 + 1));
  for (let y = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++) {
      const distance = Math.hypot(x - moon.x, y - moon.y) / moon.radius;
      const glow = distance < 1 ? 1 : 0.75 / (1 + (distance - 1) ** 1.4 * 1.6);
      let colour = mix(mix(top, bottom, (y / SIZE) * 1.3), light, stars.has(y * SIZE + x) ? 0.8 : Math.min(1, glow));
      for (const { shade, edges } of hills) {
        const depth = y - edges[x]!;
        if (depth > 0) colour = mix(colour, mix(shade, light, 0.16 * Math.exp(-depth / 26)), Math.min(1, depth / 1.5));
      }
      rows.set(
        colour.map((value) => Math.max(0, Math.min(255, value))),
        y * (SIZE * 3 + 1) + 1 + x * 3,
      );
    }
  }
  return encodePng(rows);
}
