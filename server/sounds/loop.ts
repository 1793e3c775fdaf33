/** Samples for a second; enough for sounds that people fall asleep to. */
export const RATE = 24_000;

/** A short sound with a beginning and an end, to be strewn into a loop. */
export type Grain = Float32Array;

/** How long a filter listens to the end of a loop before it starts at the beginning, so that both fit together. */
const LEAD_IN_SECONDS = 1;

/**
 * A sound in a circle: whatever rings past its end is heard at its beginning, so it repeats without a seam.
 * A slow curve (a gust, a swell) is a loop too, and shapes a sound by `times`. All methods change the loop itself.
 */
export class Loop {
  constructor(
    readonly samples: Float32Array,
    readonly rate = RATE,
  ) {}

  copy(): Loop {
    return new Loop(this.samples.slice(), this.rate);
  }

  /** The same loop, begun elsewhere. */
  turned(second: number): Loop {
    const cut = Math.round(second * this.rate);
    const turned = new Loop(new Float32Array(this.samples.length), this.rate);
    turned.samples.set(this.samples.subarray(cut));
    turned.samples.set(this.samples.subarray(0, cut), this.samples.length - cut);
    return turned;
  }

  times(by: Loop | number): this {
    const { samples } = this;
    if (typeof by === "number") for (let i = 0; i < samples.length; i++) samples[i]! *= by;
    else for (let i = 0; i < samples.length; i++) samples[i]! *= by.samples[i]!;
    return this;
  }

  add(other: Loop, gain = 1): this {
    const { samples } = this;
    for (let i = 0; i < samples.length; i++) samples[i]! += gain * other.samples[i]!;
    return this;
  }

  put(grain: Grain, second: number, gain = 1): this {
    const { samples, rate } = this;
    let at = Math.round(second * rate) % samples.length;
    for (let i = 0; i < grain.length; i++) {
      samples[at]! += gain * grain[i]!;
      if (++at === samples.length) at = 0;
    }
    return this;
  }

  /** Falls by 12 dB an octave, as `highPass` does. */
  lowPass(hertz: number, resonance = 0.7): this {
    const [cos, alpha] = this.angle(hertz, resonance);
    return this.filter((1 - cos) / 2, 1 - cos, (1 - cos) / 2, cos, alpha);
  }

  highPass(hertz: number, resonance = 0.7): this {
    const [cos, alpha] = this.angle(hertz, resonance);
    return this.filter((1 + cos) / 2, -1 - cos, (1 + cos) / 2, cos, alpha);
  }

  /** Keeps the loudness at its centre; a higher resonance makes it narrower. */
  bandPass(hertz: number, resonance = 0.7): this {
    const [cos, alpha] = this.angle(hertz, resonance);
    return this.filter(alpha, 0, -alpha, cos, alpha);
  }

  private angle(hertz: number, resonance: number): [cos: number, alpha: number] {
    const angle = (2 * Math.PI * hertz) / this.rate;
    return [Math.cos(angle), Math.sin(angle) / (2 * resonance)];
  }

  private filter(in0: number, in1: number, in2: number, cos: number, alpha: number): this {
    const { samples } = this;
    const [b0, b1, b2] = [in0 / (1 + alpha), in1 / (1 + alpha), in2 / (1 + alpha)];
    const [a1, a2] = [(-2 * cos) / (1 + alpha), (1 - alpha) / (1 + alpha)];
    let [last, older] = [0, 0];
    for (let i = -this.leadIn(); i < samples.length; i++) {
      const x = samples[i < 0 ? i + samples.length : i]!;
      const y = b0 * x + last;
      last = b1 * x - a1 * y + older;
      older = b2 * x - a2 * y;
      if (i >= 0) samples[i] = y;
    }
    return this;
  }

  /** Falls by 3 dB an octave over all that can be heard: noise becomes pink. */
  pinken(): this {
    for (let hertz = 10; hertz < this.rate / 4; hertz *= 2) this.shelve(hertz, hertz * Math.SQRT2);
    return this;
  }

  /** Falls by 6 dB an octave between the two frequencies. */
  private shelve(from: number, to: number): void {
    const { samples, rate } = this;
    const memory = (hertz: number) => 2 / (1 + Math.tan((Math.PI * hertz) / rate)) - 1;
    const [kept, taken] = [memory(from), memory(to)];
    let [input, output] = [0, 0];
    for (let i = -this.leadIn(); i < samples.length; i++) {
      const x = samples[i < 0 ? i + samples.length : i]!;
      output = x - taken * input + kept * output;
      input = x;
      if (i >= 0) samples[i] = output;
    }
  }

  /** A band whose centre moves as the curve of hertz says; not above a sixth of the rate. */
  sweep(centre: Loop, resonance: number): this {
    const { samples } = this;
    const turn = (2 * Math.PI) / this.rate;
    let [low, band] = [0, 0];
    for (let i = -this.leadIn(); i < samples.length; i++) {
      const at = i < 0 ? i + samples.length : i;
      const step = turn * centre.samples[at]!;
      low += step * band;
      band += step * (samples[at]! - low - band / resonance);
      if (i >= 0) samples[i] = band / resonance;
    }
    return this;
  }

  /** Adds the same sound as it comes back from far around: later each way, blurred, and without its brightness. */
  echo(gain: number, seconds = 2): this {
    const far = new Loop(new Float32Array(this.samples.length), this.rate);
    for (const delay of [0.0411, 0.0533, 0.0677, 0.0831]) this.reflect(far, delay, 0.001 ** (delay / seconds));
    return this.add(far.blur(0.0191).blur(0.0073), gain / 2);
  }

  private reflect(far: Loop, delay: number, kept: number): void {
    const { samples } = this;
    const line = new Float32Array(Math.round(delay * this.rate));
    let [place, soft] = [0, 0];
    for (let i = -this.leadIn(2); i < samples.length; i++) {
      const back = line[place]!;
      soft += 0.45 * (back - soft);
      line[place] = samples[i < 0 ? i + samples.length : i]! + kept * soft;
      if (++place === line.length) place = 0;
      if (i >= 0) far.samples[i]! += back;
    }
  }

  /** Makes of every click a short shower of clicks, without a colour of its own. */
  private blur(delay: number): this {
    const { samples } = this;
    const line = new Float32Array(Math.round(delay * this.rate));
    let place = 0;
    for (let i = -this.leadIn(); i < samples.length; i++) {
      const at = i < 0 ? i + samples.length : i;
      const back = line[place]!;
      const into = samples[at]! + 0.65 * back;
      line[place] = into;
      if (++place === line.length) place = 0;
      if (i >= 0) samples[at] = back - 0.65 * into;
    }
    return this;
  }

  private leadIn(seconds = LEAD_IN_SECONDS): number {
    return Math.min(this.samples.length, seconds * this.rate);
  }
}
