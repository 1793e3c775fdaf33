/*
 * Draws three winged paper heads out of flat facets, leaves and boxes that stand on or near y 0.
 * Open spreads, widens or lengthens the wings, and light shifts colours towards paler or warmer
 * shades; slip and letter also glow once it passes 0.5. The order of calls decides what covers
 * what, so wing roots go before the slip or envelope that hides them.
 */
import type { Brush } from "../brush";
import { mix, PAPER, tones } from "../colour";
import type { Head } from "./look";

/** A facet of folded paper, lit from one corner. */
function fold(b: Brush, points: string, from: string, to: string) {
  // The edge is stroked in the facet's own first colour, which closes the hairline seams that
  // antialiasing leaves between neighbours.
  b.path(`M${points}Z`, b.lit(from, to), `stroke="${from}" stroke-width="1.5" stroke-linejoin="round"`);
}

/** A crane, folded by one breath after the other. */
export const crane: Head = (b, { open, light }) => {
  const lit = (color: string) => mix(color, "#FFFDF6", light * 0.45);
  // The rightmost transform applies first: it moves the crane's lowest point, 262 452, to the
  // origin, and the scale follows. The wing tip 452 150 becomes 190 -302 and then, fully open, 114
  // -181. One filter on the group gives the facets a common relief.
  b.group(
    `transform="scale(${(0.5 + 0.1 * open).toFixed(2)} 0.6) translate(-262 -452)" filter="${b.volume(7, { shade: 0.3, light: 0.12, rim: 0.8 })}"`,
    () => {
      fold(b, "300 318L452 150L352 372", lit("#C9C3E2"), "#7F7AB6");
      fold(b, "452 150L352 372L330 384", "#8E88C0", "#5C5798");
      fold(b, "236 300L176 66L330 316", lit("#9E99CB"), "#67629F");
      fold(b, "236 300L176 66L196 320", lit("#BDB8DE"), "#7873AE");
      fold(b, "212 330L92 190L180 372", lit("#F3EDF2"), lit("#BDB6D8"));
      fold(b, "212 330L92 190L236 318", "#A7A1CF", "#7A75B2");
      fold(b, "92 190L34 258L116 220", lit("#FFF8EE"), "#C9C2DC");
      fold(b, "180 372L262 452L262 330L212 322", lit("#E9E2EC"), lit("#A59FCC"));
      fold(b, "262 452L352 372L310 320L262 330", "#A29CCB", "#625D9E");
      fold(b, "200 332L318 64L268 352", lit("#FFFAF1"), lit("#D3CCE0"));
      fold(b, "318 64L268 352L334 334", lit("#D0C9E0"), "#8E88BF");
    },
  );
};

/** Tonight is received: a slip with a golden stamp between two thin wings. */
export const receipt: Head = (b, { open, light, hue, lamp }) => {
  // The wing is drawn for the right and mirrored by the scale; its turn goes from -14 closed to 26
  // open.
  for (const side of [-1, 1])
    b.at(
      0,
      -10,
      () => {
        b.body(
          "M0 0L40 -150Q60 -166 84 -150L96 -136L84 -122L94 -108L80 -96L88 -82L72 -72L78 -58L60 -50Z",
          side < 0 ? PAPER : { ...PAPER, light: PAPER.base, base: PAPER.mid, mid: PAPER.deep },
          6,
        );
      },
      { turn: side * (-14 + 40 * open), scale: [side, 1] },
    );
  // Even places are peaks at -226 and odd ones notches at -206, which gives four peaks and three
  // notches.
  const teeth = [-56, -37, -19, 0, 19, 37, 56].map((x, index) => `L${x} ${index % 2 ? -206 : -226}`).join("");
  b.body(
    `M-44 0L-56 -206${teeth}L44 0Q0 12 -44 0Z`,
    { ...PAPER, light: "#FFFFFF", base: mix(PAPER.base, hue.glow, 0.5 + light * 0.5) },
    8,
  );
  for (const [y, half] of [
    [-176, 34],
    [-152, 26],
    [-128, 32],
  ] as const)
    b.line(`M-34 ${y}h${half * 2}`, "#6F69A6", 8, 0.5);
  if (light > 0.5) b.glow(0, -66, 84, lamp, 1);
  b.oval(
    0,
    -66,
    38,
    38,
    b.orb(mix("#C0A488", "#FFF8D8", light), mix("#A08478", lamp, light), mix("#6E5470", "#B87838", light)),
    5,
  );
  b.line("M-15 -66L-3 -54L17 -80", mix("#5A4060", "#8A4A30", light), 8);
};

/** A letter that needs no address any more: it has wings. */
export const wingedLetter: Head = (b, { open, light, hue }) => {
  const wing = { ...tones("#9FA9E0"), light: mix("#C4CCF0", "#F2F4FF", light) };
  // Taking the turn from 180 mirrors a feather to the left, so -62 becomes 242.
  for (const side of [-1, 1])
    for (const [turn, long] of [
      [-62, 128],
      [-38, 116],
      [-14, 92],
    ] as const)
      b.leaf(
        [side * 60, -40],
        { long: long * (0.55 + 0.45 * open), wide: 44, turn: side > 0 ? turn : 180 - turn, bend: side * -14 },
        wing,
      );
  // A negative value puts the flap's point above the edge at -118. It is used past half open, so
  // it runs from just beyond -25 to -90.
  const flap = 40 - 130 * open;
  if (open > 0.5) {
    b.body(`M-86 -118L0 ${-118 + flap}L86 -118Z`, { ...PAPER, light: PAPER.mid, base: PAPER.deep }, 5);
    if (light > 0.5) b.glow(0, -130, 104, "#E9DCFF", 0.95);
    b.box(
      -62,
      -166,
      124,
      100,
      8,
      b.lit("#FFFFFF", mix("#D4CEE4", "#F4ECFF", light), mix("#A9A3C8", "#C4A9F8", light)),
      4,
    );
    for (const y of [-146, -128]) b.line(`M-40 ${y}h${y === -146 ? 80 : 56}`, "#6F69A6", 7, 0.45);
  }
  // The pocket follows flap and sheet to lie in front of them; the closed flap must come after it.
  b.body("M-88 -120L0 -58L88 -120V-8Q88 4 76 4H-76Q-88 4 -88 -8Z", PAPER, 8);
  b.line("M-82 -2L-18 -62M82 -2L18 -62", PAPER.deep, 5, 0.5);
  if (open < 0.5) b.body("M-88 -120H88L0 -44Z", { ...PAPER, light: "#FFFFFF" }, 5);
  b.oval(0, -50, 19, 19, { ...hue, light: "#F4A184", base: "#C45A3A", mid: "#93384A" }, 4);
};
