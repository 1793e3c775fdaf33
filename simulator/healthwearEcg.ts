import type { Emitter } from "@/core/emitter";
import type { EcgBandRecord, EcgStopReport, HealthWearEvents } from "@/platform/healthwearModule.types";

const SAMPLES_A_SECOND = 60;
const TELL_MS = 200;
/** Enough for a conclusion. */
const ENOUGH = 2800;
/** In the middle of a run the finger slips off for a moment. */
const [SLIPS_AT, HOLDS_AT] = [20, 23];

/** The waves of one heartbeat: when in it, how wide, how high. */
const WAVES = [
  [0.2, 0.025, 60],
  [0.36, 0.01, -70],
  [0.39, 0.012, 470],
  [0.43, 0.012, -140],
  [0.66, 0.04, 110],
] as const;

const sampleAt = (second: number, bpm: number): number => {
  const place = (second * bpm) / 60;
  const beat = place - Math.floor(place);
  const height = WAVES.reduce((sum, [at, width, most]) => sum + most * Math.exp(-(((beat - at) / width) ** 2) / 2), 0);
  return Math.round(height + 8 * Math.sin(second * 2.1));
};

export interface EcgRecord extends EcgBandRecord {
  startTimeMs: number;
  samples: number;
  heartRate: number;
}

const trace = (bpm: number, from: number, count: number): number[] =>
  Array.from({ length: count }, (_, index) => sampleAt((from + index) / SAMPLES_A_SECOND, bpm));

interface Wearer {
  isWorn: boolean;
  ecgRecords: EcgRecord[];
  /** What the band finds beside the heart rate. */
  ecgFinding: EcgStopReport;
}

/** The band's ECG: its samples while it runs, what it concludes and what it keeps. */
export function createEcg(
  band: Wearer,
  of: <Name extends keyof HealthWearEvents>(name: Name) => Emitter<[HealthWearEvents[Name]]>,
  heartRate: () => number,
) {
  let run: EcgRecord | null = null;
  let timer: ReturnType<typeof setInterval> | undefined;
  let shown: EcgRecord | undefined;

  function tell(): void {
    if (!run) return;
    const second = run.samples / SAMPLES_A_SECOND;
    const touches = band.isWorn && !(second >= SLIPS_AT && second < HOLDS_AT);
    const count = (SAMPLES_A_SECOND * TELL_MS) / 1000;
    if ([0, SLIPS_AT, HOLDS_AT].includes(second)) of("onEcgContactStatus").emit({ contactOk: touches });
    of("onEcgWaveform").emit({ samples: touches ? trace(run.heartRate, run.samples, count) : Array(count).fill(0) });
    run.samples += count;
    if (second % 2 === 0) of("onEcgLiveMetrics").emit({ heartRate: second > 6 && touches ? run.heartRate : 0 });
  }

  const conclude = ({ samples, heartRate: bpm }: EcgRecord): EcgStopReport =>
    samples < ENOUGH
      ? { sampleCount: samples, aiStatus: "insufficient" }
      : { sampleCount: samples, aiStatus: "complete", heartRate: bpm, hrv: 46, pressure: 31.4, ...band.ecgFinding };

  return {
    isRunning: () => run !== null,
    start(): void {
      run = { startTimeMs: Date.now(), collectSN: band.ecgRecords.length + 1, samples: 0, heartRate: heartRate() };
      timer = setInterval(tell, TELL_MS);
    },
    /** Also when the link breaks: the band keeps what it has. */
    stop(): EcgStopReport {
      clearInterval(timer);
      const done = run;
      run = null;
      if (!done) return {};
      if (done.samples >= ENOUGH) band.ecgRecords = [done, ...band.ecgRecords];
      return conclude(done);
    },
    list: () => ({ records: band.ecgRecords.map(({ startTimeMs, collectSN }) => ({ startTimeMs, collectSN })) }),
    download(index: number) {
      shown = band.ecgRecords[index];
      return shown ? { samples: trace(shown.heartRate, 0, shown.samples), sampleCount: shown.samples } : null;
    },
    diagnose: () => (shown ? conclude(shown) : null),
  };
}
