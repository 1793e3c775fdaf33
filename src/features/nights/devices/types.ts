export const PRIMARY_ROLES = ["primary_sleep", "primary_vitals", "primary_presence"] as const;

export type DeviceRole = (typeof PRIMARY_ROLES)[number] | "secondary";

export interface DeviceRef {
  adapterId: string;
  deviceId: string;
}

/** One saved device of the user. */
export interface UserDevice extends DeviceRef {
  alias?: string;
  roles: DeviceRole[];
  /** Rank among the user's devices, 1 first. */
  priority: number;
  isPrimary: boolean;
  lastConnectedAt: number;
  /** When its roles last changed by the user's choice. */
  rolesChosenAt?: number;
}

/** What night synthesis needs to know of a device. */
export interface DeviceRoleRef extends DeviceRef {
  roles: DeviceRole[];
  priority: number;
}

/** One reading of one device, whichever adapter built it. */
export interface SensorData {
  deviceId: string;
  adapterId: string;
  timestamp: number;
  sleep?: {
    stage?: string;
    totalMinutes?: number;
    deepMinutes?: number;
    lightMinutes?: number;
    remMinutes?: number;
    awakeMinutes?: number;
    score?: number;
  };
  vitals?: { heartRate?: number; breathRate?: number; spo2?: number; hrv?: number; temperature?: number };
  activity?: { steps?: number };
  device?: { battery?: number; charging?: boolean; firmwareVersion?: string; mac?: string };
  /** The user had it measured; the rest devices tell by themselves. */
  isAsked?: true;
  extra?: Record<string, unknown>;
}

/** What the app shows of the device that feeds it now; null where nothing was measured. */
export interface LiveSensorSnapshot {
  heartRate: number | null;
  breathRate: number | null;
  bodyTemp: number | null;
  spo2: number | null;
  hrv: number | null;
  anxietyLevel: string | null;
  fatigueLevel: string | null;
  movementScore: number | null;
  snoringDetected: boolean;
  sleepStage: string | null;
  sleepTotalMinutes: number | null;
  sleepDeepMinutes: number | null;
  sleepLightMinutes: number | null;
  sleepRemMinutes: number | null;
  sleepAwakeMinutes: number | null;
  /** What is said of the snapshot's age when it was made. */
  updatedAt: string;
  /** When its values were measured or received; null while there are none. */
  updatedAtMs: number | null;
  extra?: Record<string, unknown>;
}
