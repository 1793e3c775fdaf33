import { withTimeLimit } from "@/core/async";
import { createEmitter, type Emitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { registerConnectedDevice } from "@/features/nights/devices/userDevices";
import { type Attempt, beginAttempt, currentTarget, voidAttempts } from "./attempts";
import type {
  ConnectHint,
  DeviceAdapter,
  DeviceControlCommand,
  DeviceEvents,
  DeviceRef,
  SensorData,
  SleepPullOptions,
} from "./contract/types";
import { getAdapter, getNativeLinkOf } from "./registry";
import { scanBle, scanCloud, stopScan } from "./scan/adapterScans";
import { shouldApplySensorUpdate } from "./session";

const LINK_ANSWER_MS = 3000;

const log = createLog("DeviceManager");
const events: { [Name in keyof DeviceEvents]: Emitter<[DeviceEvents[Name]]> } = {
  dataUpdate: createEmitter(),
  sessionChange: createEmitter(),
  connectionChange: createEmitter(),
};

/** The one device that feeds the app. Another record with each link, so that the end of an old one can be told apart. */
let active: { readonly adapter: DeviceAdapter } | null = null;

const getActiveAdapter = (): DeviceAdapter | null => active?.adapter ?? null;
const isConnected = (): boolean => getActiveAdapter()?.isConnected() ?? false;

function knownAdapter(adapterId: string): DeviceAdapter {
  const adapter = getAdapter(adapterId);
  if (!adapter) throw new Error(`未知设备类型: ${adapterId}`);
  return adapter;
}

async function isNativeLinkReady(adapterId: string): Promise<boolean> {
  const link = getNativeLinkOf(adapterId);
  if (!link) return isConnected();
  if (link.tellsEveryLoss && !link.isLinkUpSync()) return false;
  return withTimeLimit(link.isLinkUp(), LINK_ANSWER_MS).catch(() => false);
}

/** A device that can't be left properly, because it is broken or far away, must not keep the user from the next one. */
async function leave(adapter: DeviceAdapter): Promise<void> {
  await adapter.disconnect().catch((failure: unknown) => log.warn("link stays", adapter.id, failure));
}

async function leaveOther(adapter: DeviceAdapter): Promise<void> {
  const other = getActiveAdapter();
  if (other && other !== adapter) await leave(other);
}

const plainId = (id: string) => id.replace(/[^0-9a-z]/gi, "").toUpperCase();
const holds = (adapter: DeviceAdapter, deviceId: string) =>
  adapter.getMac() !== "" && plainId(adapter.getMac()) === plainId(deviceId);

/** Closes a link that came too late. It stays when the device that is wanted now lives on the same SDK. */
async function closeUnwanted(adapter: DeviceAdapter): Promise<void> {
  const wanted = currentTarget()?.adapterId;
  const link = getNativeLinkOf(adapter.id);
  if (wanted === adapter.id || (link && wanted && link === getNativeLinkOf(wanted))) return;
  await leave(adapter);
}

async function linkDevice(
  attempt: Attempt,
  adapter: DeviceAdapter,
  deviceId: string,
  hint?: ConnectHint,
): Promise<void> {
  const linking = adapter.connect(deviceId, hint);
  try {
    await attempt.step(linking);
  } catch (failure) {
    if (!attempt.isCurrent()) {
      await linking.then(
        () => closeUnwanted(adapter),
        () => {},
      );
    }
    throw failure;
  }
}

/** Fails with a `VoidedAttemptError` when something else was wanted before the link stood. */
async function connect(device: DeviceRef & Partial<ConnectHint>, given?: Attempt): Promise<void> {
  const { adapterId, deviceId, mac, battery, name = "" } = device;
  const adapter = knownAdapter(adapterId);
  const attempt = given ?? beginAttempt(device);
  // Of a device in the cloud only its connect learns whether the account still has it.
  if (adapter === getActiveAdapter() && adapter.connectionType === "ble" && holds(adapter, deviceId)) {
    if (await attempt.step(isNativeLinkReady(adapterId))) return;
  }
  await attempt.step(leaveOther(adapter));
  await linkDevice(attempt, adapter, deviceId, mac === undefined ? undefined : { mac, battery, name });
  active = { adapter };
  events.connectionChange.emit("connected");
}

interface SwitchOptions {
  /** The caller has just seen this very device's native link up. */
  isLinked?: boolean;
  attempt?: Attempt;
}

/** Makes a known device the active one. Devices in the cloud are linked with it, those nearby are not. */
async function switchActiveDevice(device: DeviceRef, { isLinked, attempt: given }: SwitchOptions = {}): Promise<void> {
  const adapter = knownAdapter(device.adapterId);
  const attempt = given ?? beginAttempt(device);
  const outgoing = getActiveAdapter();
  if (outgoing && outgoing !== adapter) {
    void registerConnectedDevice({ adapterId: outgoing.id, deviceId: outgoing.getMac(), alias: outgoing.name });
    await attempt.step(leave(outgoing));
  }
  active = { adapter };
  if (isLinked) adapter.adoptLink?.(device.deviceId);
  const session = { adapterId: adapter.id, deviceId: device.deviceId || adapter.getMac() };
  // The session is told before a cloud device answers: its first readings must find it.
  events.sessionChange.emit(session);
  if (adapter.connectionType === "cloud" && device.deviceId) await linkDevice(attempt, adapter, device.deviceId);
  void registerConnectedDevice({ ...session, alias: adapter.name });
  events.connectionChange.emit("switched");
}

async function disconnect(): Promise<void> {
  voidAttempts();
  const leaving = active;
  await leaving?.adapter.disconnect();
  // Another link may have come up meanwhile.
  if (active !== leaving) return;
  active = null;
  events.connectionChange.emit("disconnected");
}

/** At an account's end: no device is active any more, whatever its SDK still has to do. */
function forget(): void {
  voidAttempts();
  const leaving = getActiveAdapter();
  active = null;
  if (leaving) void leave(leaving);
  events.connectionChange.emit("disconnected");
}

async function pull(read: (adapter: DeviceAdapter) => Promise<SensorData>): Promise<SensorData | null> {
  const adapter = getActiveAdapter();
  if (!adapter) return null;
  const reading = await read(adapter);
  events.dataUpdate.emit(reading);
  return reading;
}

const pullLastData = () => pull((adapter) => adapter.pullLastData());

async function sendControl(command: DeviceControlCommand): Promise<SensorData> {
  await getActiveAdapter()?.sendControl?.(command);
  const reading = await pullLastData();
  if (!reading) throw new Error("无设备连接");
  return reading;
}

/** Scans through all adapters; reads and commands the one active device. */
export const deviceManager = {
  /** Answers the release. */
  on: <Name extends keyof DeviceEvents>(event: Name, listener: (payload: DeviceEvents[Name]) => void): (() => void) =>
    events[event].subscribe(listener),
  /** For readings that nobody asked for: only those of the active session are told. */
  emitDataUpdate(reading: SensorData): void {
    if (shouldApplySensorUpdate(reading)) events.dataUpdate.emit(reading);
  },
  scanCloud,
  scanBle,
  stopScan,
  connect,
  switchActiveDevice,
  disconnect,
  forget,
  isConnected,
  isNativeLinkReady,
  getActiveAdapter,
  pullLastData,
  pullAllData: ({ includeSleep = true } = {}) =>
    pull((adapter) => (includeSleep ? adapter.pullAllData() : adapter.pullLastData())),
  pullSleepData: (options?: SleepPullOptions) =>
    pull((adapter) => adapter.pullSleepDataOnly?.(options) ?? adapter.pullAllData()),
  sendControl,
};
