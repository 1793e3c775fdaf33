/*
 * Paints the parts of a face that the creatures share. The eye is drawn in a circle of radius 100
 * and scaled to the wanted size, so its numbers are hundredths of that size, while cheeks are soft
 * ovals at plain coordinates.
 */
import type { Brush } from "../brush";
import { type Tones, tones } from "../colour";

interface Gaze {
  /** Towards its own toy, never at the user: from -1 to 1 each way. */
  look: readonly [x: number, y: number];
  /** How far the heavy lid has sunk. */
  lid?: number;
  /**
   * Share of the eye's height that the lower lid covers: 0.1 puts its edge near y 80, 0.2 near 60.
   */
  low?: number;
  iris: string;
  skin: Tones;
}

/** One eye for all of them: heavy lid, big pupil. */
export function eye(b: Brush, x: number, y: number, size: number, { look, lid = 0.36, low = 0.1, iris, skin }: Gaze) {
  const color = tones(iris);
  b.at(
    x,
    y,
    () => {
      b.oval(0, 6, 112, 110, skin.deep, 0, `opacity="0.55" filter="${b.blur(7)}"`);
      b.clip("M-100 0A100 100 0 1 1 100 0A100 100 0 1 1 -100 0Z", () => {
        b.oval(0, 0, 100, 100, b.orb("#F6F3FF", "#D9D6F4", "#9C9AD0"));
        // A look of 1 shifts the iris by 32, so its radius of 60 ends at 92 and stays inside the
        // white; on a full diagonal the clip cuts the rest.
        b.at(look[0] * 32, look[1] * 32, () => {
          b.oval(0, 0, 60, 60, b.down(color.deep, color.mid, color.base, color.glow));
          b.oval(0, 0, 36, 36, "#161334");
          b.oval(-20, -12, 13, 13, "#FFFFFF");
          b.oval(20, 24, 7, 7, "#FFFFFF", 0, 'opacity="0.7"');
        });
        // The upper lid falls from -100 and the lower one rises from 100: a lid of 0.36 gives -28,
        // and 0.5 would reach the middle.
        const [top, foot] = [-100 + 200 * lid, 100 - 200 * low];
        b.path(`M-120 -120H120V${top - 10}Q0 ${top + 26} -120 ${top - 10}Z`, b.down(skin.light, skin.base, skin.mid));
        b.line(`M-110 ${top - 8}Q0 ${top + 26} 110 ${top - 8}`, skin.dark, 7);
        b.line(`M-100 ${top + 2}Q0 ${top + 40} 100 ${top + 2}`, "#14123A", 16, 0.22);
        b.path(`M-120 120H120V${foot + 4}Q0 ${foot - 12} -120 ${foot + 4}Z`, b.down(skin.base, skin.mid));
      });
    },
    { scale: size / 100 },
  );
}

/**
 * The height comes first and is shared; each further number is the x of one cheek.
 */
export const cheeks = (b: Brush, y: number, ...places: readonly number[]) => {
  for (const x of places) b.oval(x, y, 44, 25, "#FF9DA8", 0, `opacity="0.36" filter="${b.blur(11)}"`);
};
