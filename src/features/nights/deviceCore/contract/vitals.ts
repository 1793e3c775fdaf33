import type { SensorData } from "./types";

type Vitals = NonNullable<SensorData["vitals"]>;

/** What devices send instead of a value that they could not measure. */
const MISSING = 255;

const within = (value: number | undefined, least: number, most: number): number | undefined =>
  value !== undefined && value >= least && value <= most && value !== MISSING ? value : undefined;
const rounded = (value: number | undefined) => (value === undefined ? undefined : Math.round(value));

export const plausibleHeartRate = (value: number | undefined) => rounded(within(value, 30, 220));
export const plausibleSpo2 = (value: number | undefined) => rounded(within(value, 70, 100));
export const plausibleHrv = (value: number | undefined) => rounded(within(value, Number.MIN_VALUE, 400));
export const plausibleTemperature = (value: number | undefined) => within(value, 30, 45);

/** What a device measured, without the values that nobody's body can have. */
export const sessionVitals = ({ heartRate, breathRate, spo2, hrv, temperature }: Vitals): Vitals => ({
  heartRate: plausibleHeartRate(heartRate),
  breathRate: within(breathRate, Number.MIN_VALUE, Number.MAX_VALUE),
  spo2: plausibleSpo2(spo2),
  hrv: plausibleHrv(hrv),
  temperature: plausibleTemperature(temperature),
});

/** The reading with what was just measured in place of all its older vitals. */
export const overlaySessionVitals = (reading: SensorData, vitals: Vitals): SensorData => ({
  ...reading,
  timestamp: Date.now(),
  vitals,
});

export const hasSessionVital = ({ heartRate, breathRate, spo2, hrv, temperature }: Vitals): boolean =>
  [heartRate, breathRate, spo2, hrv, temperature].some(Boolean);
