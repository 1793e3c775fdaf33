import { wait } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { adapterDebugFamily } from "@/features/nights/deviceCore/contract/families";
import type {
  DeviceFamilySupport,
  LinkEvent,
  LinkVitals,
  NativeLink,
  SleepNightBatch,
} from "@/features/nights/deviceCore/contract/link";
import type { DeviceAdapter, ScannedDevice, SensorData } from "@/features/nights/deviceCore/contract/types";
import { type DeviceFamilyRecord, getFamilyRecord } from "@/features/nights/devices/deviceKinds";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";

export const RING_MAC = "A1:B2:C3:D4:E5:F6";
const CLOUD = ["br-mattress", "qel-ib", "qel-iswb", "qel-ip"];

/** A night of a device's memory that ended at 06:40 of this day. */
export function scriptedNight(date: string, totalMinutes = 440): DeviceSleepNight {
  const endTimeMs = Date.parse(`${date}T06:40+08:00`);
  return {
    totalMinutes,
    deepMinutes: 90,
    lightMinutes: totalMinutes - 190,
    remMinutes: 100,
    awakeMinutes: 0,
    startTimeMs: endTimeMs - totalMinutes * 60_000,
    endTimeMs,
    sleepDayMs: endTimeMs,
  };
}

/**
 * A device at its worst, with its adapter and its maker's SDK. The fields are set by the test at any time:
 *
 *     const ring = scriptDevice("crp-smart-ring");
 *     registerDeviceFamilies([ring.support]);
 *     ring.connectMs = 60_000;                                          // late
 *     ring.dropLink();                                                  // out of reach in the middle
 *     ring.answersAs = "00:00:00:00:00:01";                             // readings of another device
 *     ring.nights = [scriptedNight("2026-06-08"), scriptedNight("2026-06-08")]; // newest first; old ones, twice, none
 *     ring.sendNights();                                                // unasked
 *
 * Import the app's modules after `vi.resetModules()`; the kit itself keeps nothing between devices.
 */
export function scriptDevice(adapterId = "crp-smart-ring", { mac = RING_MAC, calls = [] as string[] } = {}) {
  const family = adapterDebugFamily(adapterId) ?? "crp";
  const links = createEmitter<[LinkEvent]>();
  const batches = createEmitter<[SleepNightBatch]>();
  const vitalPushes = createEmitter<[LinkVitals]>();
  /** What the radio holds, which outlives the app; and what the adapter knows of it. */
  let linked: string | null = null;
  let known = "";
  let latestConnect = 0;
  const note = (owner: string, call: string) => void calls.push(`${owner} ${call}`);

  const device = {
    /** Every call to the SDK and the adapter in order. Give several devices one list to see who came first. */
    calls,
    connectMs: 0,
    isInReach: true,
    /** False: the phone has no native module for the family. */
    isInstalled: true,
    /** The SDK takes questions and never answers. */
    isMute: false,
    /** Somebody lies on it, or before it. */
    isLainOn: false,
    /** Its link can't be closed. */
    isStuck: false,
    answersAs: null as string | null,
    found: [] as Partial<ScannedDevice>[],
    nights: [] as DeviceSleepNight[],
    vitals: { heartRate: 62, spo2: 97 } as SensorData["vitals"],
    extra: {} as Record<string, unknown>,

    isLinked: () => linked !== null,
    /** The link stands since before the app's start: its adapter knows nothing of it. */
    linkBeforeStart(address = mac) {
      linked = address;
    },
    dropLink(error?: string): void {
      linked = null;
      links.emit({ connected: false, mac, error });
    },
    sendNights(nights?: DeviceSleepNight[], from = mac): void {
      batches.emit({ mac: from, nights: nights ?? device.nights });
    },
    sendVitals(vitals: LinkVitals) {
      vitalPushes.emit({ mac, ...vitals });
    },
    /** As the makers' adapters build it: the newest night without its times, all of them with theirs. */
    reading(): SensorData {
      const [night] = device.nights;
      return {
        adapterId,
        deviceId: device.answersAs ?? known,
        timestamp: Date.now(),
        ...(night && { sleep: { ...night } }),
        vitals: linked ? device.vitals : {},
        extra: { ...device.extra, ...(device.nights.length && { sleepHistory: device.nights }) },
      };
    },
  };

  const adapter: DeviceAdapter = {
    id: adapterId,
    name: `${adapterId} name`,
    get connectionType() {
      return CLOUD.includes(adapterId) || (adapterId === "radar-bio" && !device.isInstalled) ? "cloud" : "ble";
    },
    capabilities: ["sleep_monitor", "heart_rate", "spo2", "battery"],
    async scan(onFound, timeoutMs = 15_000) {
      note(adapterId, "scan");
      const hits = device.found.map((hit) => ({
        adapterId,
        deviceId: mac,
        mac: hit.deviceId ?? mac,
        name: adapter.name,
        connectionType: adapter.connectionType,
        ...hit,
      }));
      hits.forEach(onFound);
      await wait(timeoutMs);
      return hits;
    },
    async stopScan() {
      note(adapterId, "stopScan");
    },
    async connect(deviceId) {
      note(adapterId, `connect ${deviceId}`);
      latestConnect += 1;
      const mine = latestConnect;
      await wait(device.connectMs);
      if (mine !== latestConnect) throw new Error("连接已被取代");
      if (!device.isInReach) throw new Error("未找到设备，请靠近后重试");
      linked = deviceId;
      known = device.answersAs ?? deviceId;
      links.emit({ connected: true, mac: known });
    },
    async disconnect() {
      note(adapterId, "disconnect");
      if (device.isStuck) throw new Error("设备没有响应");
      known = "";
      if (linked) device.dropLink();
    },
    adoptLink(deviceId) {
      known = deviceId;
    },
    isConnected: () => linked !== null && known !== "",
    getMac: () => known,
    pullLastData: async () => device.reading(),
    pullAllData: async () => device.reading(),
    async pullSleepDataOnly() {
      note(adapterId, "pullSleep");
      const reading = device.reading();
      return device.nights.length ? reading : { ...reading, extra: { ...reading.extra, sleepSyncStatus: "no_data" } };
    },
    async requestMeasurement(kind) {
      note(adapterId, `measure ${kind}`);
      if (!linked) throw new Error("设备未连接，请先连接戒指");
      return device.reading();
    },
  };

  const link: NativeLink = {
    isAvailable: () => device.isInstalled,
    isLinkUp() {
      note(family, "isLinkUp");
      return device.isMute ? new Promise(() => {}) : Promise.resolve(linked !== null);
    },
    isLinkUpSync: () => linked !== null,
    getLinkedMac: async () => linked && (device.answersAs ?? linked),
    async stopScan() {
      note(family, "stop");
    },
    async disconnect() {
      note(family, "drop");
      if (linked) device.dropLink();
    },
    async setScanExcludeMacs(macs) {
      note(family, `hide ${macs.join()}`);
    },
    clearSessionCache: () => note(family, "clear"),
    seesSomebody: async () => device.isLainOn,
    getVitals: () => ({ mac, ...(linked && device.vitals) }),
    onConnectionStateChange: links.subscribe,
    onVitalsUpdate: vitalPushes.subscribe,
    onSleepNightBatch: batches.subscribe,
  };

  const support: DeviceFamilySupport = {
    ...(getFamilyRecord(family) as DeviceFamilyRecord),
    adapters: { [adapterId]: () => adapter },
    ...(!CLOUD.includes(adapterId) && { link }),
  };
  return Object.assign(device, { adapter, link, support });
}
