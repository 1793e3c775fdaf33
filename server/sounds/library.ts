import { joinSamples, wrapWav } from "../voice/sound";
import { draught, farWind, grass } from "./air";
import { countryside } from "./countryside";
import { campfire, fireplace, smallFlame, stove } from "./fire";
import { type Loop, RATE } from "./loop";
import { mix } from "./mix";
import { cricket, summerNight, wetForest, winterNight } from "./night";
import { carWindow, puddle, terrace, thunder, umbrella } from "./rain";
import { openStudio, type Recipe } from "./studio";
import { beach, brook, gulls, stream, waterfall } from "./water";

/** By their numbers in the library. */
const SOUNDS: Record<number, [seconds: number, recipe: Recipe]> = {
  1019: [30, terrace],
  124: [40, thunder],
  1295: [30, carWindow],
  1290: [30, puddle],
  2679: [31, umbrella],
  823: [30, stream],
  507: [28, waterfall],
  864: [30, brook],
  266: [40, beach],
  267: [40, gulls],
  555: [29, wetForest],
  595: [40, farWind],
  908: [36, grass],
  97: [40, countryside],
  147: [40, draught],
  2857: [40, fireplace],
  987: [38, campfire],
  30: [40, stove],
  3322: [36, smallFlame],
  1020: [37, cricket],
  1470: [40, summerNight],
  621: [40, winterNight],
};

/** Leaves room for the loudest crack of a fire, and for three sounds at once. */
const LOUDNESS = 0.04;
const SOFT_ABOVE = 0.5;

/** Ready for a file, its rare peaks rounded off. */
function toSamples(sound: Loop): Int16Array {
  const { samples } = mix([sound.highPass(40), LOUDNESS]);
  const ready = new Int16Array(samples.length);
  for (let i = 0; i < ready.length; i++) {
    const size = Math.abs(samples[i]!);
    const over = (size - SOFT_ABOVE) / (1 - SOFT_ABOVE);
    ready[i] = 32_000 * Math.sign(samples[i]!) * (over < 0 ? size : 1 - (1 - SOFT_ABOVE) * Math.exp(-over));
  }
  return ready;
}

const made = new Map<number, Buffer>();

/** A WAV file; undefined for a number that the library does not have. */
export function openSound(number: number): Buffer | undefined {
  const entry = SOUNDS[number];
  if (!entry || made.has(number)) return made.get(number);
  const [seconds, recipe] = entry;
  const file = wrapWav(joinSamples([toSamples(recipe(openStudio(seconds, number)))]), RATE);
  made.set(number, file);
  return file;
}
