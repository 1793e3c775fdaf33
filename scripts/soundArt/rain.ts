/*
 * Paints the rain pictures as SVG: each entry is a function that gets a canvas and adds shapes to
 * it. SVG has no depth, so the order of the calls is the depth, running roughly from the sky to
 * whatever stands nearest. Where the rain call sits in that order decides what it falls in front
 * of. The storm sky and the rings on water are shared by several pictures, while many positions
 * and sizes are drawn at random within fixed ranges.
 */
import { type Canvas, INK } from "./canvas";
import { cottage, type Paint, type Pictures } from "./motifs";

const { black, night, haze, moon, teal, rose, ember, flame } = INK;

const stormSky: Paint = (c) => {
  c.sky("#0C1226", "#1A2544", "#2B3A63", "#1C2745");
  c.haze({ y: -200, height: 900, color: haze, opacity: 0.5, billows: [2.5, 5], torn: 0.6 });
  c.haze({ y: -260, height: 760, color: night, opacity: 0.75, billows: [2, 4], torn: 0.7 });
};

/** Rings on water seen from a little above. */
function ripple(c: Canvas, x: number, y: number, size: number, strength = 0.5) {
  // Four is the most rings this fading allows: ring 4 is drawn at strength times 0.19, and a fifth
  // would get a negative opacity. The ellipses all keep the proportion 11 to 4. For size 44 they
  // reach 11, 22, 33 and 44 sideways from the centre, and 4, 8, 12 and 16 up and down.
  for (let ring = 1; ring <= 4; ring += 1)
    c.add(
      `<ellipse cx="${x}" cy="${y}" rx="${(size * ring) / 4}" ry="${(size * ring) / 11}" fill="none" stroke="${moon}" stroke-width="${2.6 - ring * 0.4}" opacity="${strength * (1.15 - ring * 0.24)}"/>`,
    );
}

export const rain: Pictures = {
  "sound-hero-rain-night"(c) {
    stormSky(c);
    c.glow(900, 190, 420, moon, 0.3);
    c.ridge(400, 90, c.shade("#34466F", "#2A3960"), { waves: 3 });
    c.haze({ y: 300, height: 260, color: haze, opacity: 0.55, billows: [2, 4] });
    // A ridge hands back its ground line, which the pines take to find where they stand; other
    // calls pass a plain function in the same place.
    const middle = c.ridge(470, 60, c.shade("#1D2947", "#18213B"), { waves: 3.5 });
    c.pines(46, middle, [40, 90], "#18213B");
    cottage(c, 850, 500, 74);
    // The reflection has to keep the cottage's x of 850, and the water comes after the cottage so
    // that it lies in front.
    c.water(515, c.shade("#22304F", "#0C1122"), { x: 850, color: flame, wide: 110, opacity: 0.4 });
    for (let drop = 0; drop < 12; drop += 1)
      ripple(c, c.between(60, 1220), c.between(560, 700), c.between(24, 70), 0.3);
    const near = c.ridge(700, 40, black, { waves: 2 });
    c.pines(7, near, [230, 420], "#070A15", [-30, 330]);
    c.pines(3, near, [150, 260], "#070A15", [1130, 1300]);
    c.rain(420, [40, 130], 0.3);
  },
  "sound-scene-rain-terrace"(c) {
    stormSky(c);
    c.ridge(560, 90, c.shade("#33456E", "#223053"), { waves: 2.5 });
    c.haze({ y: 440, height: 320, color: haze, opacity: 0.6, billows: [2, 4] });
    c.pines(16, c.ridge(680, 50, "#17203A"), [70, 150], "#17203A");
    // The rain comes before roof, floor and railing, so these cover it and it is seen only
    // outside.
    c.rain(260, [60, 170], 0.34);
    c.add(`<path d="M-10 -10H1034V120L512 168L-10 120Z" fill="${c.shade("#0D1225", "#070A15")}"/>`);
    // The drips start along the slanting eaves: y is about 130 at x 20 and about 167 at x 526,
    // beside the roof's lowest point of 168 at x 512. A change to the roof path needs the same
    // change here.
    for (let x = 20; x < 1024; x += 46)
      c.add(
        `<path d="M${x} ${128 + 40 * (1 - Math.abs(x - 512) / 512)}v${c.between(30, 110)}" stroke="${moon}" stroke-width="2.4" stroke-linecap="round" opacity="${c.between(0.15, 0.5)}"/>`,
      );
    c.glow(250, 330, 260, flame, 0.4);
    c.add(
      `<path d="M250 150V276" stroke="#0A0E1C" stroke-width="5"/><path d="M214 300Q250 250 286 300V362Q250 384 214 362Z" fill="${c.shade(flame, ember)}" opacity="0.85"/><path d="M206 304Q250 244 294 304Z" fill="#0A0E1C"/>`,
    );
    c.add(`<rect y="830" width="1024" height="200" fill="${c.shade("#1C2541", "#0B0F1E")}"/>`);
    for (let drop = 0; drop < 22; drop += 1)
      ripple(c, c.between(0, 1024), c.between(860, 1000), c.between(16, 46), 0.4);
    c.glow(250, 900, 230, flame, 0.22, 0.25);
    for (let x = 30; x < 1024; x += 74) c.add(`<rect x="${x}" y="690" width="11" height="150" fill="#0A0E1C"/>`);
    c.add(
      `<rect y="672" width="1024" height="22" rx="6" fill="${c.shade("#33426A", "#0B1020")}"/><rect y="826" width="1024" height="12" fill="#0A0E1C"/>`,
    );
  },
  "sound-scene-rain-thunder"(c) {
    stormSky(c);
    c.glow(640, 300, 520, "#8C97DA", 0.5, 0.7);
    c.haze({ y: 60, height: 560, color: "#8C97DA", opacity: 0.45, billows: [3, 6], torn: 0.7 });
    c.haze({ y: -200, height: 700, color: night, opacity: 0.85, billows: [2.4, 5], torn: 0.8 });
    // The bolt is a random walk downwards. Each step falls 20 to 52, so the loop ends after 9 to
    // 22 steps with y between 690 and 742; the ridge painted next covers its foot.
    let [x, y, bolt] = [640, 250, "M640 250"];
    while (y < 690) {
      x += c.between(-34, 30);
      y += c.between(20, 52);
      bolt += `L${x} ${y}`;
    }
    c.add(
      `<path d="${bolt}" fill="none" stroke="#A9B4F0" stroke-width="14" opacity="0.3" filter="${c.blur(9)}"/><path d="${bolt}" fill="none" stroke="#D4DAF8" stroke-width="3" stroke-linejoin="round" opacity="0.7"/>`,
    );
    c.ridge(700, 90, c.shade("#25325A", "#141C35"), { waves: 2.4 });
    c.haze({ y: 640, height: 240, color: haze, opacity: 0.45 });
    c.pines(26, c.ridge(850, 50, black), [60, 150], black);
    c.rain(360, [70, 190], 0.3, 0.2);
  },
  "sound-scene-rain-window"(c) {
    c.sky("#0B1022", "#18223F", "#232C4E", "#0C1122");
    for (let lamp = 0; lamp < 34; lamp += 1) {
      const color = [flame, ember, haze, teal, rose][Math.floor(c.random() * 5)] ?? haze;
      const size = c.between(22, 74);
      const [x, y] = [c.between(0, 1024), c.between(360, 800)];
      c.add(
        `<circle cx="${x}" cy="${y}" r="${size}" fill="${color}" opacity="${c.between(0.08, 0.3)}" filter="${c.blur(5)}"/>`,
      );
    }
    c.haze({ y: 0, height: 1024, color: haze, opacity: 0.28, billows: [3, 3], torn: 0.2 });
    const drop = c.shade(["#0A0E1C", 0.75], ["#7F90C4", 0.35], ["#DCE4FB", 0.75]);
    for (let index = 0; index < 190; index += 1) {
      // Cubing the random number makes small drops common: 0.5 gives a radius of 4.1, and only
      // draws above about 0.81 pass 11 and get a trail. The trail is added first so that its lower
      // end lies under the drop.
      const [x, y, r] = [c.between(0, 1024), c.between(0, 1024), 2 + c.random() ** 3 * 17];
      if (r > 11)
        c.add(
          `<rect x="${x - r * 0.5}" y="${y - 420}" width="${r}" height="420" rx="${r / 2}" fill="${c.shade([moon, 0], [moon, 0.16])}"/>`,
        );
      c.add(`<ellipse cx="${x}" cy="${y}" rx="${r}" ry="${r * 1.18}" fill="${drop}"/>`);
    }
    c.add(`<path d="M0 0H1024V70Q512 -6 0 190ZM0 1024V900Q500 968 1024 900V1024Z" fill="${black}"/>`);
  },
  "sound-scene-rain-puddle"(c) {
    c.sky("#0D1326", "#1E2A4B", "#31426D", "#131B33");
    c.haze({ y: -100, height: 1200, color: haze, opacity: 0.4, billows: [2, 7], torn: 0.5 });
    c.glow(640, 420, 380, moon, 0.3, 0.45);
    for (let drop = 0; drop < 26; drop += 1) {
      const y = c.between(120, 1000);
      ripple(c, c.between(0, 1024), y, 30 + y * c.between(0.06, 0.2), 0.4);
    }
    ripple(c, 470, 600, 300, 0.75);
    c.add(
      `<path d="M470 600C458 560 466 520 470 470C474 520 482 560 470 600Z" fill="${moon}" opacity="0.7"/><circle cx="470" cy="446" r="9" fill="${moon}" opacity="0.75"/><circle cx="438" cy="520" r="4" fill="${moon}" opacity="0.6"/><circle cx="508" cy="500" r="5" fill="${moon}" opacity="0.6"/>`,
    );
    c.rain(120, [60, 160], 0.3);
  },
  "sound-scene-rain-umbrella"(c) {
    stormSky(c);
    c.glow(512, 620, 460, haze, 0.5);
    c.ridge(860, 24, c.shade("#1A2442", night), { waves: 2 });
    c.rain(300, [60, 170], 0.36);
    // Seven points of this outline, at y 520, come back in the two lists below: the inner ribs and
    // the falling drops use their x values, so the dome and both lists change together.
    const dome =
      "M190 520C210 300 380 214 512 214C644 214 814 300 834 520Q780 470 726 520Q672 468 619 520Q566 466 512 520Q458 466 405 520Q352 468 298 520Q244 470 190 520Z";
    c.add(`<path d="${dome}" fill="${c.shade("#55689F", "#2A3765", "#151D39")}"/>`);
    for (const x of [298, 405, 619, 726])
      c.add(
        `<path d="M512 214Q${x + (512 - x) * 0.22} 330 ${x} 520" fill="none" stroke="#0E1530" stroke-width="3" opacity="0.6"/>`,
      );
    c.add(
      `<path d="M512 184V214M512 470V770Q512 822 468 822Q430 822 430 784" fill="none" stroke="#0A0E1C" stroke-width="13" stroke-linecap="round"/>`,
    );
    // The gap is drawn anew for every drop, not once for a column. The first stays at 540, the
    // last lands between 690 and 792.
    for (const x of [190, 298, 405, 512, 619, 726, 834])
      for (let fall = 0; fall < 4; fall += 1)
        c.add(
          `<ellipse cx="${x}" cy="${540 + fall * c.between(50, 84)}" rx="3.4" ry="${c.between(7, 13)}" fill="${moon}" opacity="${0.7 - fall * 0.14}"/>`,
        );
    for (let drop = 0; drop < 16; drop += 1)
      ripple(c, c.between(0, 1024), c.between(880, 1000), c.between(20, 60), 0.35);
  },
  "sound-scene-forest-night"(c) {
    stormSky(c);
    c.pines(26, () => 700, [220, 380], "#283860");
    c.haze({ y: 380, height: 420, color: haze, opacity: 0.55 });
    c.pines(13, () => 800, [380, 560], "#141D38");
    c.glow(512, 690, 250, flame, 0.5, 0.6);
    c.add(
      `<path d="M486 760L300 1030H760L540 760Z" fill="${c.shade("#8A6A5A", "#2B2A40", "#10162A")}" opacity="0.8"/><circle cx="500" cy="716" r="7" fill="#FFDCA8"/><circle cx="526" cy="716" r="7" fill="#FFDCA8"/>`,
    );
    // Ground at 1040 lies below the picture's edge, so the feet of these nearest trees are out of
    // sight, and the two ranges leave the road between them clear.
    c.pines(3, () => 1040, [700, 900], "#070A15", [-60, 260]);
    c.pines(3, () => 1040, [640, 860], "#070A15", [780, 1090]);
    c.rain(240, [50, 150], 0.32);
  },
};
