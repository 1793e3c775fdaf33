import { between, bubble, call, knock, many, swell } from "./grains";
import type { Loop } from "./loop";
import { mix } from "./mix";
import type { Recipe, Studio } from "./studio";

export const air = ({ pink, wander }: Studio): Loop =>
  pink()
    .highPass(120)
    .lowPass(900)
    .times(wander(4, (r) => 0.6 + 0.6 * r));

interface Insect {
  hertz: number;
  /** Strokes of the wings in a chirp, and how far apart they are. */
  strokes: number;
  strokeSeconds: number;
  /** Seconds from chirp to chirp. */
  pace: number;
  /** 0 chirps like a clock. */
  whim: number;
}

export function chirp({ seconds, random, silence }: Studio, insect: Insect): Loop {
  const { hertz, strokes, strokeSeconds, pace, whim } = insect;
  const loop = silence();
  const stroke = call(strokeSeconds * 0.62, [hertz * 1.01, hertz, hertz * 0.985], [1, 0.06]);
  const count = Math.round(seconds / pace);
  for (let at = 0; at < count; at++) {
    const start = ((at + whim * random()) / count) * seconds;
    const loudness = between(random, 0.75, 1);
    for (let i = 0; i < strokes; i++)
      loop.put(stroke, start + i * strokeSeconds, loudness * Math.min(1, 0.5 + 0.25 * i));
  }
  return loop;
}

/** Alone, with a short rest now and then. */
export const cricket: Recipe = (studio) =>
  mix(
    [
      chirp(studio, { hertz: 4200, strokes: 4, strokeSeconds: 0.034, pace: 0.42, whim: 0.12 })
        .times(studio.wander(3, (r) => Math.min(1, 4 * r)))
        .echo(0.35, 1.2),
      1,
    ],
    [air(studio), 0.3],
  );

/** Cars on a road far off: each comes and goes for many seconds. */
function road({ seconds, random, silence, pink }: Studio, highest: number): Loop {
  const passing = silence();
  for (let car = 0; car < 4; car++)
    passing.put(swell(5, 9), ((car + 0.6 * random()) / 4) * seconds, between(random, 0.35, 1));
  return pink().highPass(150).lowPass(highest).times(passing);
}

/** Hundreds of insects across the fields: no single one stands out. */
const meadow = ({ pink, wander }: Studio): Loop =>
  pink()
    .bandPass(4600, 9)
    .times(wander(0.022, (r) => 0.4 + 0.6 * r))
    .times(wander(6, (r) => 0.5 + 0.5 * r));

export const summerNight: Recipe = (studio) => {
  const near = chirp(studio, { hertz: 3900, strokes: 3, strokeSeconds: 0.036, pace: 0.62, whim: 0.25 });
  const far = chirp(studio, { hertz: 4400, strokes: 4, strokeSeconds: 0.03, pace: 0.47, whim: 0.3 });
  return mix(
    [mix([meadow(studio), 0.45], [near, 0.7], [far, 0.4]).echo(0.5, 1.5), 1],
    [air(studio), 0.45],
    [road(studio, 700), 0.5],
  );
};

function drips({ random, strew }: Studio, perSecond: number): Loop {
  const leaf = many(40, () =>
    knock(random, { from: 500, to: 2600, seconds: between(random, 0.003, 0.009), partials: 14 }),
  );
  const pool = many(30, () => bubble(between(random, 1.8, 4.5), 0.2));
  return mix([strew(leaf, { perSecond, spread: 3 }), 1], [strew(pool, { perSecond: perSecond / 4, spread: 2 }), 0.8]);
}

/** After the rain: the trees still drip, and far away something begins to sing again. */
export const wetForest: Recipe = (studio) =>
  mix(
    [drips(studio, 9).echo(0.5, 1.4), 1],
    [chirp(studio, { hertz: 3600, strokes: 3, strokeSeconds: 0.04, pace: 1.3, whim: 0.6 }).echo(1.5, 2), 0.15],
    [air(studio), 0.6],
  );

/** In winter nothing sings: drops from bare trees, and tyres on a wet road far away. */
export const winterNight: Recipe = (studio) =>
  mix([road(studio, 1500), 0.8], [air(studio), 0.45], [drips(studio, 5).echo(0.6, 1.8), 0.7]);
