/** What a device can measure or do. */
export const DeviceCapability = {
  SLEEP_MONITOR: "sleep_monitor",
  HEART_RATE: "heart_rate",
  HRV: "hrv",
  SPO2: "spo2",
  TEMPERATURE: "temperature",
  STEPS: "steps",
  STRESS: "stress",
  BLOOD_PRESSURE: "blood_pressure",
  ECG: "ecg",
  BED_PRESENCE: "bed_presence",
  FALL_DETECTION: "fall_detection",
  MASSAGE: "massage",
  HEATING: "heating",
  VIBRATION: "vibration",
  SMART_ALARM: "smart_alarm",
  SLEEP_AID: "sleep_aid",
  BATTERY: "battery",
  OTA: "ota",
} as const;

/**
 * The union of the values above, such as "heart_rate", not of the keys: a value added to the
 * object joins the type without a second list to keep.
 */
export type DeviceCapability = (typeof DeviceCapability)[keyof typeof DeviceCapability];
