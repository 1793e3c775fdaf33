/*
 * Paints small still lifes on a field of 512 units and answers them as text, finished at 192
 * pixels. paintKeepsake makes a fresh brush from the name, finds the drawing in the table, runs it
 * and lets the brush finish. The drawings share helpers for ground shadow, sparks and jar, and
 * pass nothing to each other. They paint from back to front, shadow and glow before the thing
 * itself, so moving a call changes what hides what.
 */
import { type Brush, createBrush } from "./brush";
import { BRASS, LEAVES, LIGHTS, PAPER, STONE, tones, WOOD, warmTones } from "./colour";
import { crescent, dew, star } from "./parts";

/** The side of a picture: it is seen on a shelf at 48 points, on the densest screens three pixels each. */
const PIXELS = 192;

const GLASS = ["#C9D6FF", "#5F74C4", "#2C3878"] as const;
/**
 * The shadow is a tenth as high as it is wide, and blurred; it must come before the thing that
 * stands on it.
 */
const ground = (b: Brush, half: number, y = 462) =>
  b.oval(262, y, half, half * 0.1, "#05070F", 0, `opacity="0.5" filter="${b.blur(10)}"`);
const sparks = (b: Brush, ...places: readonly (readonly [x: number, y: number, size: number])[]) => {
  for (const [x, y, size] of places) b.path(star(x, y, size), "#FFF1D6", 'opacity="0.85"');
};

/** A stone that is still warm from her hand. */
function warmStone(b: Brush) {
  ground(b, 180, 440);
  b.glow(256, 290, 250, LIGHTS.flame, 0.5);
  const d = "M72 316C70 240 130 176 214 142C310 104 412 138 438 232C462 322 402 402 290 420C170 438 74 404 72 316Z";
  b.body(d, b.lit("#B4BCDE", "#7C86B6", "#4D5692"), 34, { shade: 0.7 });
  // The same outline is filled again with a warm light around 280 390 that fades to nothing at
  // 230, so the warmth can't spill past the stone.
  b.path(d, b.ray(280, 390, 230, ["#FFC27E", 0.75], ["#F3AE62", 0.28], ["#F3AE62", 0]));
  b.line("M92 274C190 262 330 214 420 190", "#F2F4FF", 15, 0.55);
  b.line("M96 320C210 306 340 262 436 232", "#F2F4FF", 7, 0.34);
}

function glowKey(b: Brush) {
  b.glow(256, 256, 250, LIGHTS.flame, 0.5);
  const gold = b.lit("#FFF1CE", "#F5C97C", "#C98F5A", "#7C5160");
  const turned = { turn: 38, scale: 1.04 };
  b.at(
    256,
    250,
    () => {
      // One filter over the group makes the overlapping pieces look cast in one; filtered singly,
      // their joints would show.
      b.group(`filter="${b.volume(11, { rim: 0.9 })}"`, () => {
        // An arc whose ends coincide draws nothing, so each circle stops 0.1 beside its start.
        // Even-odd filling turns the inner one, radius 60 within 96, into a hole.
        b.path("M0 -222A96 96 0 1 1 -.1 -222ZM0 -186A60 60 0 1 0 .1 -186Z", gold, 'fill-rule="evenodd"');
        b.path("M-17 -42H17V196Q17 212 0 212T-17 196Z", gold);
        b.path("M10 104H72Q84 104 84 116V142H58V130H42V158H10ZM10 170H62Q72 170 72 180V206H10Z", gold);
        b.box(-34, -40, 68, 26, 13, gold);
      });
      // Centred like the ring at -126 and 46 in size, the moon fits into its hole of 60.
      b.path(crescent(0, -126, 46), "#FFF3CE");
    },
    turned,
  );
  sparks(b, [104, 150, 20], [418, 300, 16]);
}

function mirror(b: Brush) {
  b.glow(256, 220, 250, LIGHTS.moon, 0.45);
  b.at(
    256,
    236,
    () => {
      // The handle starts at 150, inside the frame that reaches down to 178, so the frame drawn
      // next hides the joint.
      b.body("M-20 150H20L28 236Q0 256 -28 236Z", BRASS, 9);
      b.oval(0, 0, 146, 178, BRASS, 16);
      b.oval(0, 0, 114, 146, b.lit("#E8EFFF", "#8FA6EA", "#3E4C9A", "#232C68"));
      // Somebody smiles there.
      b.line("M-44 -10Q-32 4 -20 -10M20 -10Q32 4 44 -10M-30 46Q0 72 30 46", "#1B2154", 11, 0.62);
      b.line("M-78 -50C-66 -90 -36 -116 -6 -122", "#FFFFFF", 15, 0.6);
      b.path(star(0, -178, 22), "#FFF3CE");
    },
    { turn: 14 },
  );
  sparks(b, [92, 108, 16], [430, 352, 14]);
}

function shell(b: Brush) {
  ground(b, 150, 446);
  b.glow(256, 270, 240, LIGHTS.rose, 0.32);
  const tone = { ...tones("#EBC0B8"), light: "#FFF2EA", base: "#E6B4BC", mid: "#A77FB4", deep: "#5F5298" };
  const d =
    "M214 436C120 396 56 300 84 216C96 178 140 178 158 154C178 120 216 122 256 104C296 122 334 120 354 154C372 178 416 178 428 216C456 300 392 396 298 436Z";
  b.body(d, tone, 22, { rim: 0.8 });
  // Ribs fan out from 256 424. The control point lies off the midpoint by 0.18 of the sideways
  // distance: for x 104 it is 180 - 27.36 = 152.64 at y 323, so outer ribs bow outwards and the
  // middle one stays straight.
  for (const [x, y] of [
    [104, 222],
    [170, 168],
    [256, 130],
    [342, 168],
    [408, 222],
  ] as const)
    b.line(`M256 424Q${(x + 256) / 2 + (x - 256) * 0.18} ${(y + 424) / 2} ${x} ${y}`, tone.deep, 9, 0.34);
  b.body("M204 420Q256 396 308 420L326 452Q256 474 186 452Z", tone, 8);
  sparks(b, [82, 128, 15], [438, 132, 18]);
}

/** A thread of moonlight, wound around nothing. */
function moonThread(b: Brush) {
  b.glow(240, 240, 256, LIGHTS.moon, 0.62);
  b.body(crescent(226, 226, 138), b.lit("#FFFFFF", "#D5DFFA", "#8FA2E6"), 15);
  const thread =
    "M82 330C150 262 330 262 372 336C404 396 322 430 282 388C246 348 330 306 396 352C430 376 436 420 420 466";
  // The same thread is drawn twice: broad and faint as a halo, then thin and bright.
  b.line(thread, "#8FB4FF", 26, 0.22);
  b.line(thread, "#E8EFFF", 9, 0.95);
  sparks(b, [398, 148, 22], [350, 214, 13], [92, 418, 14]);
}

function foldedLeaf(b: Brush) {
  ground(b, 140, 446);
  const [front, back] = [LEAVES.moss, LEAVES.sage];
  b.body("M110 396C70 250 150 116 330 66C396 190 350 330 232 402Z", b.lit(back.base, back.mid, back.deep), 14);
  b.body("M110 396C150 250 250 170 420 176C428 310 330 430 176 436Q120 434 110 396Z", front, 16, { rim: 0.8 });
  b.line("M122 404C204 346 300 262 408 186", front.glow, 9, 0.8);
  b.line("M200 346L214 272M258 302L282 222M222 330L310 340M284 280L368 278", front.glow, 6, 0.5);
  b.line("M112 398Q84 428 62 470", front.mid, 13);
  dew(b, 366, 350, 21, true, 46);
}

/**
 * The contents are painted by inside, after the glass body and clipped to its outline, so they may
 * reach past it. Reflections, lid and rim follow and lie over them.
 */
const jar = (b: Brush, inside: () => void) => {
  ground(b, 150);
  const d = "M166 158C166 186 112 200 112 262V408Q112 456 160 456H352Q400 456 400 408V262C400 200 346 186 346 158Z";
  b.body(d, b.lit("#5366B0", "#303C80", "#1C2456"), 18, { shade: 0.4, rim: 0.9 });
  b.clip(d, inside);
  b.line("M144 272V396", GLASS[0], 17, 0.55);
  b.line("M372 250V330", GLASS[0], 8, 0.3);
  b.body("M160 84Q256 66 352 84L344 152H168Z", WOOD, 12);
  b.box(148, 140, 216, 32, 16, b.lit(...GLASS), 6);
};

const glassRain = (b: Brush) =>
  jar(b, () => {
    b.glow(256, 250, 150, LIGHTS.moon, 0.5);
    for (const [x, y, size] of [
      [206, 260, 34],
      [256, 238, 46],
      [310, 260, 36],
    ] as const)
      b.oval(x, y, size, size * 0.8, b.lit("#F1F4FF", "#B4C2F2"));
    b.path("M176 262H342V282Q342 292 330 292H188Q176 292 176 282Z", "#B4C2F2");
    b.line("M206 314l-10 34M256 310l-10 34M308 314l-10 34M232 358l-8 28M284 358l-8 28", "#CFE0FF", 10, 0.9);
    // The water reaches down to 470 and sideways to 100 and 412, past the jar, and the clip cuts
    // it to fit.
    b.path("M100 412Q180 396 256 412T412 412V470H100Z", b.down("#8FB4FF", "#4A62B8"));
  });

const fireflyJar = (b: Brush) =>
  jar(b, () => {
    for (const [x, y, size] of [
      [196, 300, 17],
      [300, 252, 20],
      [268, 372, 16],
      [334, 344, 12],
      [212, 402, 11],
    ] as const) {
      b.glow(x, y, size * 5, "#F2E88E", 0.85);
      b.oval(x, y, size, size, b.orb("#FFFFF0", "#F8EFA6", "#D9C864"));
    }
  });

/** A page on which something begins to show. */
function unwrittenPage(b: Brush) {
  ground(b, 150);
  b.at(
    256,
    262,
    () => {
      b.body("M-138 -196H92L140 -146V188Q140 200 128 200H-138Q-150 200 -150 188V-184Q-150 -196 -138 -196Z", PAPER, 13);
      // The fold fills the corner that the page leaves out, between 92 -196 and 140 -146.
      b.body("M92 -196L140 -146H104Q92 -146 92 -158Z", b.lit(PAPER.mid, PAPER.deep), 4);
      b.line("M-104 -104H40M-104 -56H92", PAPER.deep, 12, 0.32);
      // The lower lines get 0.14 instead of 0.32, so the writing fades towards the foot.
      b.line("M-104 -8H56M-104 40H16", PAPER.deep, 12, 0.14);
      b.path(crescent(52, 124, 32), PAPER.deep, 'opacity="0.45"');
    },
    { turn: -9 },
  );
}

function petal(b: Brush) {
  b.glow(256, 262, 240, LIGHTS.rose, 0.42);
  const pink = { ...tones("#F2A3B4"), light: "#FFE6E8", base: "#F0A9BC", mid: "#B077AE", deep: "#6B4F94" };
  b.at(
    256,
    262,
    () => {
      b.body(
        "M0 196C-120 130 -160 10 -118 -98C-92 -162 -30 -184 0 -138C30 -184 92 -162 118 -98C160 10 120 130 0 196Z",
        pink,
        24,
      );
      b.line("M0 168C-8 80 -10 0 -2 -92M-20 120C-56 60 -74 10 -76 -50M22 116C56 60 72 10 74 -50", "#FFF4F2", 9, 0.42);
    },
    { turn: 28 },
  );
  // The drop stands outside the turn, so its place is given in picture coordinates.
  dew(b, 304, 214, 21, false, 52);
  sparks(b, [96, 120, 16], [424, 400, 14]);
}

function sachet(b: Brush) {
  ground(b, 140);
  b.glow(256, 300, 230, LIGHTS.gold, 0.34);
  const cloth = { ...warmTones("#C98A5A"), light: "#F2CE9E", base: "#CE8F5C", mid: "#8F5876", deep: "#4C3070" };
  b.body("M196 168C120 204 84 300 104 380C118 440 180 458 256 458S394 440 408 380C428 300 392 204 316 168Z", cloth, 26);
  b.body("M190 164C160 116 168 82 196 70C216 92 236 92 256 70C276 92 296 92 316 70C344 82 352 116 322 164Z", cloth, 10);
  // The band covers the gap between the ruffle, which ends at 164, and the bag, which starts at
  // 168.
  b.box(178, 150, 156, 28, 14, BRASS, 5);
  // A petal with half-height 17 sits 17 above the centre, so its end touches it; turned by 45,
  // 135, 225 and 315 it makes a blossom.
  for (const [x, y] of [
    [256, 262],
    [196, 330],
    [316, 330],
  ] as const)
    for (const turn of [0, 90, 180, 270])
      b.at(x, y, () => b.oval(0, -17, 13, 17, b.orb("#FFF6CE", "#F6CF6E", "#D99B4A")), { turn: turn + 45 });
  b.line("M330 172Q376 220 366 282M334 168Q404 196 410 246", BRASS.light, 8, 0.9);
}

function snowGlobe(b: Brush) {
  ground(b, 150, 478);
  b.glow(256, 226, 254, "#9DB2F8", 0.4);
  b.oval(256, 222, 184, 184, b.down("#1D2658", "#33418A", "#6478C4"), 18);
  // Two half circles of radius 182 make the clip, since one arc can't close a circle. It lies just
  // inside the glass at 184.
  b.clip("M74 222A182 182 0 1 1 438 222A182 182 0 1 1 74 222Z", () => {
    b.oval(330, 124, 24, 24, "#DCE5FF");
    for (const [x, high] of [
      [138, 128],
      [386, 140],
    ] as const)
      b.path(`M${x} ${330 - high}L${x + 44} 330H${x - 44}Z`, b.across("#5C72B8", "#26305F"));
    b.glow(262, 296, 124, LIGHTS.flame, 0.75);
    b.path("M208 256H316V340H208Z", b.lit("#54508C", "#2B2A60"));
    b.body("M184 270L262 192L340 270Z", b.lit("#F4F6FF", "#B5C3F3", "#7D90D8"), 5);
    b.box(242, 282, 38, 36, 6, "#FFE0A0");
    b.path("M60 338Q170 304 268 330T460 322V430H60Z", b.down("#F0F4FF", "#B4C4F8", "#7F93DC"));
    // The brush is asked for x and then y of 22 flakes. They come last inside the clip, to fall in
    // front of house and trees.
    for (let flake = 0; flake < 22; flake++)
      b.oval(b.between(90, 424), b.between(60, 320), 6.5, 6.5, "#FFFFFF", 0, 'opacity="0.85"');
  });
  b.line("M98 200C108 142 146 96 196 76", "#FFFFFF", 17, 0.6);
  b.body("M138 376Q256 424 374 376L404 452Q406 478 380 480H132Q106 478 108 452Z", WOOD, 14);
  b.line("M128 408Q256 454 384 408", BRASS.light, 9, 0.85);
}

function paperCrane(b: Brush) {
  ground(b, 100);
  b.glow(250, 280, 240, "#A9B8F6", 0.38);
  // Each entry holds an outline and the two colours of its gradient, in painting order from back
  // to front; sorting them would break the bird. The crane among the heads has its own copy of
  // nearly the same points, so a change here doesn't reach it.
  const folds = [
    ["M300 318L452 150L352 372Z", "#C9C3E2", "#7F7AB6"],
    ["M236 300L176 66L330 316Z", "#9E99CB", "#67629F"],
    ["M236 300L176 66L196 320Z", "#BDB8DE", "#7873AE"],
    ["M212 330L92 190L180 372Z", "#F3EDF2", "#BDB6D8"],
    ["M212 330L92 190L236 318Z", "#A7A1CF", "#7A75B2"],
    ["M92 190L40 256L114 216Z", "#FFF8EE", "#C9C2DC"],
    ["M180 372L262 452L262 330L212 322Z", "#E9E2EC", "#A59FCC"],
    ["M262 452L352 372L310 320L262 330Z", "#A29CCB", "#625D9E"],
    ["M200 332L318 64L268 352Z", "#FFFAF1", "#D3CCE0"],
    ["M318 64L268 352L334 334Z", "#D0C9E0", "#8E88BF"],
  ] as const;
  b.group(`filter="${b.volume(7, { shade: 0.3, light: 0.12, rim: 0.8 })}"`, () => {
    for (const [d, from, to] of folds) b.path(d, b.lit(from, to));
  });
  sparks(b, [92, 118, 18], [424, 100, 14]);
}

function scroll(b: Brush) {
  ground(b, 170, 430);
  b.glow(256, 250, 240, LIGHTS.lilac, 0.42);
  b.at(
    256,
    256,
    () => {
      b.body("M-128 -142H128V142H-128Z", PAPER, 10);
      b.path(crescent(-4, -6, 58), b.lit("#8B78C8", "#54479A"));
      b.path(star(54, -56, 21), "#7A69BA");
      for (const side of [-1, 1]) {
        // The rolls lie centred on the page's edges at -142 and 142 and are painted after it to
        // hide them: the lower one runs from 115 to 169.
        b.body(`M-150 ${side * 142 - 27}H150V${side * 142 + 27}H-150Z`, b.down(PAPER.light, PAPER.mid, PAPER.deep), 7);
        b.box(-184, side * 142 - 17, 42, 34, 11, STONE, 5);
        b.box(142, side * 142 - 17, 42, 34, 11, STONE, 5);
      }
    },
    { turn: -12 },
  );
  sparks(b, [84, 96, 18], [440, 400, 15]);
}

/** What nobody has a name for: a light in a cloth. */
function nameless(b: Brush) {
  ground(b, 150, 440);
  b.glow(256, 230, 246, LIGHTS.moon, 0.6);
  b.body(star(256, 220, 156), b.orb("#FFFFFF", "#E6EDFF", "#AFC2FC", "#7A8FE8"), 9);
  b.body("M76 330Q160 300 256 352Q352 300 436 330Q420 442 256 444Q92 442 76 330Z", tones("#7C74B8"), 18);
}

/**
 * The keys are the ids that picture names are built from, so renaming one also renames the file
 * written for it.
 */
const drawings: Readonly<Record<string, (brush: Brush) => void>> = {
  warm_stone: warmStone,
  glow_key: glowKey,
  breathing_mirror: mirror,
  shell_echo: shell,
  moon_thread: moonThread,
  folded_leaf: foldedLeaf,
  glass_rain: glassRain,
  unwritten_page: unwrittenPage,
  spring_petal: petal,
  firefly_jar: fireflyJar,
  osmanthus_sachet: sachet,
  snow_globe: snowGlobe,
  paper_crane: paperCrane,
  prophet_scroll: scroll,
  nameless,
};

/** "keepsake-" and the id by which the app knows it. */
export const keepsakeNames = Object.keys(drawings).map((id) => `keepsake-${id}`);

/**
 * Takes a name from keepsakeNames and cuts off the prefix to find the drawing. A name that isn't
 * in the table finds nothing, and the call throws.
 */
export function paintKeepsake(name: string): string {
  const b = createBrush(name, 512);
  drawings[name.replace("keepsake-", "")]!(b);
  return b.finish(PIXELS);
}
