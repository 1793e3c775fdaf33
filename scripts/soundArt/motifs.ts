/*
 * Supplies the types for paint functions and the pieces that several scenes share. Both motifs
 * only add shapes to the canvas they get, so the caller decides by the order of calls what lies
 * behind them.
 */
import { type Canvas, INK } from "./canvas";

export type Paint = (canvas: Canvas) => void;
/** Each picture by its file's name. */
export type Pictures = Readonly<Record<string, Paint>>;

const { flame } = INK;

export const nightSky: Paint = (c) => {
  c.sky("#090D1D", "#131C38", "#26355F", "#3A4C7C");
  // Half the height keeps the stars out of the lower sky.
  c.stars(90, c.height * 0.5);
};

/** A house far away in which somebody is still awake. */
export function cottage(c: Canvas, x: number, foot: number, size: number) {
  const [wall, roof] = [size * 0.5, size * 0.36];
  c.glow(x, foot - wall * 0.4, size * 2.4, flame, 0.3);
  c.add(
    `<path d="M${x - size * 0.62} ${foot - wall}L${x - size * 0.3} ${foot - wall - roof}H${x + size * 0.34}L${x + size * 0.66} ${foot - wall}Z" fill="#0B1022"/>`,
  );
  // The wall starts one pixel above the roof's edge and ends 16 below the foot, so neither a seam
  // nor a gap to the ground shows.
  c.add(
    `<rect x="${x - size * 0.52}" y="${foot - wall - 1}" width="${size * 1.08}" height="${wall + 16}" fill="#10172E"/>`,
  );
  c.add(
    `<rect x="${x + size * 0.12}" y="${foot - wall - roof * 1.35}" width="${size * 0.1}" height="${roof}" fill="#0B1022"/>`,
  );
  for (const at of [-0.3, 0.16])
    c.add(
      `<rect x="${x + size * at}" y="${foot - wall * 0.72}" width="${size * 0.15}" height="${wall * 0.36}" rx="1.5" fill="${flame}" opacity="0.85"/>`,
    );
}
