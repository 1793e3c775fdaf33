import { fnv1a32 } from "@/core/hash";

const TABLE_SIZE = 1024;
const PAUSES: [marks: RegExp, seconds: number][] = [
  [/[。！？!?…\n]/, 0.35],
  [/[，、；：,;:]/, 0.18],
  [/\s/, 0.04],
];

/** One period of a hummed vowel, for a few mouths. */
const VOWELS = [
  [1, 0.7, 0.5, 0.35, 0.1, 0.05],
  [1, 0.3, 0.12, 0.1, 0.16, 0.12],
  [1, 0.8, 0.2, 0.06, 0.03, 0.02],
].map((partials) => {
  const loudness = partials.reduce((sum, part) => sum + part);
  const at = (phase: number) => partials.reduce((sum, part, i) => sum + part * Math.sin(phase * (i + 1)), 0) / loudness;
  return Float32Array.from({ length: TABLE_SIZE }, (_, i) => at((i / TABLE_SIZE) * 2 * Math.PI));
});

/** How the pitch of a syllable moves: level, rising, dipping, falling. */
const TONES = [
  () => 1.1,
  (t: number) => 0.9 + 0.25 * t,
  (t: number) => 0.85 + 0.5 * (t - 0.5) ** 2,
  (t: number) => 1.2 - 0.35 * t,
];

/**
 * A text hummed syllable by syllable, a pause at every mark: no words, but its length, order and rhythm can be heard,
 * and another voice hums higher or lower.
 */
export function* hum(text: string, voice: string, rate: number, syllableSeconds = 0.19): Generator<Int16Array> {
  const base = 150 + (fnv1a32(voice) % 80);
  for (const sign of text) {
    const pause = PAUSES.find(([marks]) => marks.test(sign))?.[1];
    const samples = new Int16Array(Math.round((pause ?? (/[a-z\d]/i.test(sign) ? 0.08 : syllableSeconds)) * rate));
    if (pause === undefined) fill(samples, base, fnv1a32(sign), rate);
    yield samples;
  }
}

function fill(samples: Int16Array, base: number, sound: number, rate: number): void {
  const vowel = VOWELS[sound % VOWELS.length]!;
  const tone = TONES[(sound >>> 4) % TONES.length]!;
  let phase = 0;
  for (let i = 0; i < samples.length; i++) {
    const t = i / samples.length;
    phase = (phase + (base * tone(t) * TABLE_SIZE) / rate) % TABLE_SIZE;
    samples[i] = 9000 * Math.min(1, t * 8, (1 - t) * 4) * vowel[Math.floor(phase)]!;
  }
}
