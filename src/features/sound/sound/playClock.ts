export interface SoundPlayReport {
  recipeId: string | null;
  primarySound?: string;
  hasNoiseLayer: boolean;
  /** Sound heard since the day began, in seconds. */
  durationSeconds: number;
}

type Sink = (report: SoundPlayReport) => void;

const sinks = new Set<Sink>();

/** Tasks and the night's summary hear how long sound has played; this file imports nothing, so that they can join. */
export function registerSoundPlaySink(sink: Sink): () => void {
  sinks.add(sink);
  return () => {
    sinks.delete(sink);
  };
}

export function reportSoundPlay(report: SoundPlayReport): void {
  for (const sink of sinks) {
    try {
      sink(report);
    } catch {
      // A listener that fails must not stop the sound.
    }
  }
}
