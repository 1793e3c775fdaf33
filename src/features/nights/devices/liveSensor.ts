import { createEmitter } from "@/core/emitter";
import type { DeviceRef, LiveSensorSnapshot } from "./types";

export const noSleepValues = {
  sleepStage: null,
  sleepTotalMinutes: null,
  sleepDeepMinutes: null,
  sleepLightMinutes: null,
  sleepRemMinutes: null,
  sleepAwakeMinutes: null,
} satisfies Partial<LiveSensorSnapshot>;

export const blankSnapshot: LiveSensorSnapshot = {
  ...noSleepValues,
  heartRate: null,
  breathRate: null,
  bodyTemp: null,
  spo2: null,
  hrv: null,
  anxietyLevel: null,
  fatigueLevel: null,
  movementScore: null,
  snoringDetected: false,
  updatedAt: "未连接",
  updatedAtMs: null,
};

interface LiveSensor {
  snapshot: LiveSensorSnapshot;
  source: DeviceRef | null;
  connected: boolean;
}

const nobody: LiveSensor = { snapshot: blankSnapshot, source: null, connected: false };
const changes = createEmitter();
let live = nobody;

/** The device store's place to show what the active device delivered. */
export function publishLiveSensor(next: Partial<LiveSensor>): void {
  live = { ...live, ...next };
  changes.emit();
}

export function resetLiveSensor(): void {
  live = nobody;
  changes.emit();
}

/** The record itself, which is another one after every change: for readers that keep what they worked out. */
export const currentLiveSensor = (): Readonly<LiveSensor> => live;
export const subscribeLiveSensor = changes.subscribe;
export const getSensorData = (): LiveSensorSnapshot => ({ ...live.snapshot });
/** The device that last fed the snapshot. */
export const getSensorSourceRef = (): DeviceRef | null => live.source;
