const bluetoothUuid = (short: string) => `0000${short}-0000-1000-8000-00805F9B34FB`;

/** What the devices advertise, and the service of the older ones. */
export const UUID_SERVICE_ADVERTIS = bluetoothUuid("F618");
export const UUID_SERVICE_K6 = UUID_SERVICE_ADVERTIS;
export const UUID_SERVICE_TARGET = "49535343-FE7D-4AE5-8FA9-9FAFD205E455";
export const UUID_CHAR_WRITE = "49535343-8841-43F4-A8D4-ECBE34729BB3";
export const UUID_CHAR_NOTIFY = "49535343-1E4D-4BD9-BA61-23C647249616";
export const UUID_SERVICE_ALT = bluetoothUuid("FF12");
export const UUID_SERVICE_BRACELET = bluetoothUuid("FFF0");
export const UUID_CHAR_BRACELET_NOTIFY = bluetoothUuid("FFF1");
export const UUID_CHAR_BRACELET_WRITE = bluetoothUuid("FFF2");
/** Writes and notifies. */
export const UUID_CHAR_BRACELET_DATA = bluetoothUuid("FFF4");

/** Bytes of one write that are aimed for. */
export const BLE_MTU_SIZE = 244;
/** What a frame adds to its payload. */
export const PACKAGE_HEAD_SIZE = 13;
export const SCAN_TIMEOUT_MS = 15_000;
export const CONNECT_TIMEOUT_MS = 15_000;

export const CMD = {
  GET_DEVICE_INFO: 0x01,
  /** Also takes the time. */
  SYNC_USER_INFO: 0x02,
  SYNC_MEASURE: 0x05,
  SYNC_STEP: 0x07,
  SYNC_SHUTDOWN: 0x09,
  SYNC_RESET: 0x0b,
  SYNC_AUTO_HEARTRATE: 0x10,
  SYNC_AUTO_HRV: 0x11,
  SYNC_AUTO_SPO2: 0x12,
  SYNC_AUTO_TEMP: 0x14,
  SYNC_SLEEP_MONITOR: 0x15,
  SYNC_ASSIST_SWITCH: 0x20,
  SYNC_AUTO_MEASURE_SWITCH: 0x21,
  SYNC_HEALTH: 0x41,
  SYNC_KEY_COUNTER_CLEAR: 0x67,
  SYNC_KEY_COUNTER: 0x68,
  SYNC_HEARTBEAT: 0x69,
  SYNC_REBOOT: 0x6c,
  SYNC_OTA_START: 0x6d,
  SYNC_OTA_WRITE: 0x6e,
  SYNC_OTA_END: 0x6f,
  SYNC_LAST_DATA: 0x70,
} as const;

/** By the status of a sleep stage. */
export const SLEEP_STAGE_LABELS: Readonly<Record<number, string>> = { 0: "清醒", 1: "浅睡", 2: "深睡", 3: "REM" };

export interface Level {
  /** Absent when the device has no reading. */
  value?: number;
  level: string;
}

const NO_READING = 65_535;

const classify =
  (words: readonly [calm: string, light: string, medium: string, strong: string], light: number, medium: number) =>
  (index: number): Level => {
    if (index === NO_READING) return { level: "无效" };
    const rank = index < 300 ? 0 : index <= light ? 1 : index <= medium ? 2 : 3;
    return { value: index, level: words[rank] as string };
  };

export const parseFatigue = classify(["不疲劳", "轻度疲劳", "中度疲劳", "重度疲劳"], 360, 420);
export const parseAnxiety = classify(["不焦虑", "轻度焦虑", "中度焦虑", "重度焦虑"], 700, 1000);
