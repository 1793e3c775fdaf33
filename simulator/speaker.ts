/** Where sound made of single samples comes out. Without a browser nothing is heard, and only the clock runs. */
export interface Speaker {
  /** False while the browser keeps the page silent. */
  open(): Promise<boolean>;
  /** In seconds, on the clock by which sounds are laid out. */
  now(): number;
  /** Lays a sound at a moment and answers how to silence it. */
  play(samples: Int16Array, rate: number, at: number): () => void;
}

const OPENING_MS = 500;

export function createSpeaker(): Speaker {
  if (typeof AudioContext === "undefined") {
    return { open: async () => true, now: () => Date.now() / 1000, play: () => () => undefined };
  }
  let context: AudioContext | undefined;
  const opened = () => {
    context ??= new AudioContext();
    return context;
  };
  return {
    async open() {
      const output = opened();
      await Promise.race([output.resume(), new Promise((resolve) => setTimeout(resolve, OPENING_MS))]);
      return output.state === "running";
    },
    now: () => opened().currentTime,
    play(samples, rate, at) {
      const output = opened();
      const buffer = output.createBuffer(1, samples.length, rate);
      buffer.copyToChannel(
        Float32Array.from(samples, (sample) => sample / 32768),
        0,
      );
      const source = new AudioBufferSourceNode(output, { buffer });
      source.connect(output.destination);
      source.start(at);
      return () => source.stop();
    },
  };
}
