import { HOUR_MS, MINUTE_MS } from "@/core/time";
import { CMD } from "../protocol/constants";
import type { CoolWearConnection } from "./connection";

/** Each request ends when the command is written; the answer comes through the connection's `onData`. */
type Request<Args extends unknown[] = []> = (
  connection: Pick<CoolWearConnection, "sendRaw">,
  ...args: Args
) => Promise<void>;

const plain =
  (cmd: number): Request =>
  (connection) =>
    connection.sendRaw(cmd, []);

export const requestDeviceInfo = plain(CMD.GET_DEVICE_INFO);
export const requestHealthSnapshot = plain(CMD.SYNC_HEALTH);
export const requestSingleMeasure = plain(CMD.SYNC_MEASURE);
export const requestLastData = plain(CMD.SYNC_LAST_DATA);
export const requestSteps = plain(CMD.SYNC_STEP);
export const requestSleepMonitor = plain(CMD.SYNC_SLEEP_MONITOR);
export const requestAutoHeartRate = plain(CMD.SYNC_AUTO_HEARTRATE);
export const requestAutoHrv = plain(CMD.SYNC_AUTO_HRV);
export const requestAutoSpo2 = plain(CMD.SYNC_AUTO_SPO2);
export const requestAutoTemp = plain(CMD.SYNC_AUTO_TEMP);
export const shutdownDevice = plain(CMD.SYNC_SHUTDOWN);
export const rebootDevice = plain(CMD.SYNC_REBOOT);

/** Without this switch the device keeps its data to itself. */
export const enableDataSwitch: Request = (connection) => connection.sendRaw(CMD.SYNC_ASSIST_SWITCH, [1]);

export const setAutoMeasureSwitch: Request<[{ heartRate: boolean; spo2: boolean }]> = (
  connection,
  { heartRate, spo2 },
) => connection.sendRaw(CMD.SYNC_AUTO_MEASURE_SWITCH, [Number(heartRate), Number(spo2)]);

export const syncUserInfo: Request<[{ height: number; weight: number; age: number; gender: number }]> = (
  connection,
  { height, weight, age, gender },
) => connection.sendRaw(CMD.SYNC_USER_INFO, Uint8Array.of(height, weight, age, gender, 0));

/** The device has no command of its own for the time. Of the zone it takes whole hours. */
export const syncTime: Request = (connection) => {
  const zone = Math.trunc((-new Date().getTimezoneOffset() * MINUTE_MS) / HOUR_MS);
  const bytes = new DataView(new ArrayBuffer(5));
  bytes.setUint32(0, Math.floor(Date.now() / 1000), true);
  bytes.setInt8(4, zone);
  return connection.sendRaw(CMD.SYNC_USER_INFO, new Uint8Array(bytes.buffer));
};

export const sendAck: Request<[cmd: number]> = (connection, cmd) => connection.sendRaw(cmd, [1]);
