import { draught, farWind, grass } from "./air";
import { countryside } from "./countryside";
import { campfire, fireplace, smallFlame, stove } from "./fire";
import { cricket, summerNight, wetForest, winterNight } from "./night";
import { carWindow, puddle, terrace, thunder, umbrella } from "./rain";
import { openStudio, type Recipe } from "./studio";
import { beach, brook, gulls, stream, waterfall } from "./water";
import { toWav } from "./wav";

/** By their numbers in the library; of those that are longer there, forty seconds are enough. */
const SOUNDS: Record<number, [seconds: number, recipe: Recipe]> = {
  1019: [40, terrace],
  124: [40, thunder],
  1295: [40, carWindow],
  1290: [40, puddle],
  2679: [31, umbrella],
  823: [40, stream],
  507: [28, waterfall],
  864: [40, brook],
  266: [40, beach],
  267: [40, gulls],
  555: [29, wetForest],
  595: [40, farWind],
  908: [40, grass],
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

const made = new Map<number, Buffer>();

/** A WAV file; undefined for a number that the library does not have. */
export function openSound(number: number): Buffer | undefined {
  const entry = SOUNDS[number];
  if (!entry || made.has(number)) return made.get(number);
  const [seconds, recipe] = entry;
  const file = toWav(recipe(openStudio(seconds, number)));
  made.set(number, file);
  return file;
}
