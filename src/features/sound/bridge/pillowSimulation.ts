/*
 * Sends invented pillow readings through buildEpochFromPillowSnapshot, to try the bridge without a
 * bed. A scenario supplies the values; the tick renames them to snapshot fields, builds the epoch,
 * offers it to the gate, shows it and returns it. The builder remembers pressures, so the order of
 * scenarios matters.
 */
import { offerSensorEpoch, TRUST } from "./epochGate";
import { showEpoch } from "./pillowBridge";
import { buildEpochFromPillowSnapshot } from "./pillowMotion";
import { getPillowStatus } from "./sensorBridge";
import type { SensorEpoch } from "./types";

const DEMO_SN = "DEMO-PILLOW-01";

/** A reading as the pillow itself words it. */
interface PillowReading {
  sn?: string;
  timestamp?: number;
  /** 1 for a head on the pillow. */
  person: number;
  heart: number;
  breathing: number;
  moving: number;
  pressureLeft: number;
  pressureRight: number;
  snoreCount?: number;
  snoreDb?: number;
}

const LYING = { person: 1, moving: 0, pressureLeft: 1820, pressureRight: 1780 };
/**
 * A toss_and_turn gives a motion of 0.55, because its count of 1 goes before the weight. If
 * sleep_settled follows at once, 1820/1780 is compared with 2350/1300, a shift of 1010, and the
 * motion is 0.85 although no movement is counted.
 */
const SCENARIOS = {
  get_on_pillow: { ...LYING, heart: 72, breathing: 16 },
  sleep_settled: { ...LYING, heart: 60, breathing: 13 },
  toss_and_turn: { person: 1, heart: 82, breathing: 20, moving: 1, pressureLeft: 2350, pressureRight: 1300 },
  get_off_pillow: { person: 0, heart: 0, breathing: 0, moving: 0, pressureLeft: 710, pressureRight: 700 },
  snoring_episode: { ...LYING, heart: 66, breathing: 15, snoreCount: 3, snoreDb: 54 },
} satisfies Record<string, PillowReading>;

export type PillowScenario = keyof typeof SCENARIOS;

/** For development: a made-up reading on the way of the real ones. */
export function simulatePillowMqttTick(reading: PillowReading): SensorEpoch {
  // An undefined sn from a scenario falls back too: first to the pillow that the bridge knows,
  // then to DEMO_SN.
  const { sn = getPillowStatus()?.sn ?? DEMO_SN, timestamp, person, heart, breathing, ...felt } = reading;
  const { moving, pressureLeft, pressureRight, snoreCount: sleepSnoreCount, snoreDb: sleepDb } = felt;
  const numbers = { moving, pressureLeft, pressureRight, sleepSnoreCount, sleepDb };
  const told = { inBed: person === 1, heartRate: heart, breathRate: breathing, numbers };
  const epoch = buildEpochFromPillowSnapshot(sn, told, timestamp);
  offerSensorEpoch(epoch, TRUST.chosen);
  showEpoch({ sn }, epoch);
  return epoch;
}

export const simulatePillowScenario = (name: PillowScenario, sn?: string, timestamp?: number): SensorEpoch =>
  simulatePillowMqttTick({ ...SCENARIOS[name], sn, timestamp });
