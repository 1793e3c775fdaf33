import { joinSamples, wrapWav } from "../voice/sound";
import type { Loop } from "./loop";
import { mix } from "./mix";

/** Leaves room for the loudest crack of a fire, and for three sounds at once. */
const LOUDNESS = 0.04;
const ROUND_ABOVE = 0.6;

/** A file as loud as all others; its rare peaks are rounded off, and nothing in it is too deep to be heard. */
export function toWav(sound: Loop, loudness = LOUDNESS): Buffer {
  const { samples, rate } = mix([sound.highPass(40), loudness]);
  const written = new Int16Array(samples.length);
  for (let i = 0; i < written.length; i++) {
    const size = Math.abs(samples[i]!);
    const over = (size - ROUND_ABOVE) / (1 - ROUND_ABOVE);
    written[i] = 32_000 * Math.sign(samples[i]!) * (over < 0 ? size : 1 - (1 - ROUND_ABOVE) * Math.exp(-over));
  }
  return wrapWav(joinSamples([written]), rate);
}
