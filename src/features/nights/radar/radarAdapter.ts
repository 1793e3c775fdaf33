/*
 * Serves both radar kinds through one class that gives their readings as SensorData. usesBle
 * decides the way: over Bluetooth radarNative holds the link and the vitals, and its events come
 * in through push; through the cloud a pull fetches the latest values and, when asked, the report,
 * and keeps them in lastData and lastReport. Both ways share boundMac, which connect or adoptLink
 * must set first, because a pull without it asks no radar.
 */
import { createLog } from "@/core/log";
import { asNumber } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DeviceAdapter, ScannedDevice, SensorData } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { PRESENCE } from "@/features/nights/devices/radarPresence";
import { scanNative } from "@/features/nights/wearables/bridge/nativeScan";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { scanRadarCloud } from "./cloudScan";
import { BR_MATTRESS_ADAPTER_ID, RADAR_BIO_ADAPTER_ID, radarKinds } from "./kinds";
import { fetchRadarLatest, fetchRadarReport } from "./radarApi";
import { isValidRadarMac, isValidRadarScanId, normalizeRadarHexId, resolveBleRadarMac, shortRadarId } from "./radarIds";
import { isRadarNativeAvailable, radarNative } from "./radarNative";
import { reportEndOf } from "./reportEnd";
import type { RadarLatest, RadarReport } from "./types";

const SCAN_MS = 5000;
/** Radars tell of themselves rarely. */
const SHORTEST_SCAN_MS = 8000;

const log = createLog("RadarBio");

interface RadarKind {
  id: string;
  name: string;
  /** Has no Bluetooth for us. */
  cloudOnly?: boolean;
  capabilities: readonly DeviceCapability[];
}

const RADAR_BIO: RadarKind = {
  id: RADAR_BIO_ADAPTER_ID,
  name: radarKinds.kinds[RADAR_BIO_ADAPTER_ID].name,
  capabilities: [
    DeviceCapability.HEART_RATE,
    DeviceCapability.SLEEP_MONITOR,
    DeviceCapability.BED_PRESENCE,
    DeviceCapability.FALL_DETECTION,
    DeviceCapability.BATTERY,
  ],
};

/**
 * cloudOnly keeps the mattress off the native module even on a phone that has it.
 */
const BR_MATTRESS: RadarKind = {
  id: BR_MATTRESS_ADAPTER_ID,
  name: radarKinds.kinds[BR_MATTRESS_ADAPTER_ID].name,
  cloudOnly: true,
  capabilities: [DeviceCapability.HEART_RATE, DeviceCapability.SLEEP_MONITOR, DeviceCapability.BED_PRESENCE],
};

/** The stages make up the sleep: the time in bed stands for it only where the radar told none. */
function sleepOf(report: RadarReport): SensorData["sleep"] {
  // A missing figure counts as 0. Stages of 90, 240 and 80 minutes give 410, though inbed_time
  // says 480; only when all three are 0 is the 480 taken.
  const minutes = (name: keyof RadarReport) => asNumber(report[name]) ?? 0;
  const deepMinutes = minutes("deep_sleeptime");
  const lightMinutes = minutes("light_sleeptime");
  const remMinutes = minutes("rem_time");
  return {
    stage: "light",
    deepMinutes,
    lightMinutes,
    remMinutes,
    awakeMinutes: minutes("wake_time"),
    totalMinutes: deepMinutes + lightMinutes + remMinutes || minutes("inbed_time"),
    score: asNumber(report.sleep_score),
  };
}

const COPIED = [
  ...(["signal", "alarmType", "online", "radarNumber", "deviceModel", "sn"] as const),
  ...(["turn", "stayTime", "breathStatus", "ip", "timeStamp"] as const),
] as const;

function latestExtra(latest: RadarLatest): SensorData["extra"] {
  // Both spellings are read, isbed first. With neither, inBed is left out as well, so that unknown
  // isn't read as gone.
  const isBed = asNumber(latest.isbed) ?? asNumber(latest.isBed);
  return {
    ...Object.fromEntries(COPIED.map((name) => [name, latest[name]])),
    ...(isBed !== undefined && { isBed, inBed: isBed === PRESENCE.somebody }),
    lastUpdated: latest.timeStamp ?? new Date().toISOString(),
    dataSource: "radar_cloud",
  };
}

/** A radar: over Bluetooth where the phone has its native module, else through the cloud. It takes no commands. */
export class RadarBioAdapter implements DeviceAdapter {
  readonly id: string;
  readonly name: string;
  readonly capabilities: readonly DeviceCapability[];

  private boundMac = "";
  private lastData: RadarLatest | null = null;
  private lastReport: RadarReport | null = null;
  /**
   * Only a pull through the cloud changes it, so Bluetooth and the time before the first pull
   * count as reached.
   */
  private isReached = true;
  /** What was last told unasked, and when. */
  private lastPush = { text: "", at: 0 };

  constructor(private readonly kind = RADAR_BIO) {
    this.id = kind.id;
    this.name = kind.name;
    this.capabilities = kind.capabilities;
    // Bluetooth events come from the one radarNative, so a cloud adapter must not listen to them.
    if (!this.usesBle()) return;
    radarNative.onVitalsUpdate(() => this.push());
    radarNative.onConnectionStateChange(() => this.push());
  }

  usesBle(): boolean {
    return !this.kind.cloudOnly && isRadarNativeAvailable();
  }

  get connectionType() {
    return this.usesBle() ? "ble" : "cloud";
  }

  scan(onFound: (device: ScannedDevice) => void, timeoutMs = SCAN_MS): Promise<ScannedDevice[]> {
    return this.usesBle() ? this.scanBle(onFound, timeoutMs) : scanRadarCloud(this, onFound);
  }

  private async scanBle(onFound: (device: ScannedDevice) => void, timeoutMs: number): Promise<ScannedDevice[]> {
    // The default of 5000 becomes 8000, while a caller's 12000 stays.
    const waitMs = Math.max(timeoutMs, SHORTEST_SCAN_MS);
    const found = await scanNative(
      {
        listen: (onHit) =>
          radarNative.onScanResult(({ mac, name, rssi }) => {
            if (!isValidRadarScanId(mac)) return;
            const deviceId = normalizeRadarHexId(mac);
            onHit({
              deviceId,
              mac: deviceId,
              name: name || `${this.name} ${shortRadarId(deviceId)}`,
              adapterId: this.id,
              connectionType: "ble",
              rssi,
              battery: 0,
              raw: { ble: true },
            });
          }),
        start: () => radarNative.startScan(waitMs),
        stop: radarNative.stopScan,
        waitMs,
      },
      onFound,
    );
    log.info("BLE scan found", found.length);
    return found;
  }

  async stopScan(): Promise<void> {
    if (this.usesBle()) await radarNative.stopScan().catch(() => undefined);
  }

  async connect(address: string): Promise<void> {
    // The address is resolved before anything is bound, so one that can't be resolved leaves the
    // former radar in place.
    if (this.usesBle()) return this.connectBle(resolveBleRadarMac(address));
    const mac = normalizeRadarMac(address);
    if (!isValidRadarMac(mac)) throw new Error("雷达 MAC 无效，请输入 8~16 位十六进制字符");
    this.bind(mac);
    log.info("cloud bound");
    // Fills lastData at once. A silent cloud doesn't make connect fail; pull catches that and
    // clears isReached.
    await this.pullLastData();
  }

  private async connectBle(mac: string): Promise<void> {
    // Bound before the link is up, because push checks the session by boundMac and drops an event
    // that doesn't fit it.
    this.bind(mac);
    log.info("BLE connect");
    // A link that has outlasted the app is kept: the night would get a hole.
    if (await radarNative.isLinkedTo(mac)) radarNative.adoptLink(mac);
    else await radarNative.connect(mac);
    // The link stands by now, so a failed first reading must not fail the connect.
    await radarNative.refreshVitals().catch(() => undefined);
  }

  /** What another radar told is not shown as this one's. */
  private bind(mac: string): void {
    // Binding the same radar again keeps its data, so a reconnect doesn't empty the reading.
    if (mac !== this.boundMac) {
      this.lastData = null;
      this.lastReport = null;
    }
    this.boundMac = mac;
  }

  async disconnect(): Promise<void> {
    // Unbound even if the native side fails; the empty address also clears both caches.
    if (this.usesBle()) await radarNative.disconnect().catch(() => undefined);
    this.bind("");
  }

  adoptLink(deviceId: string): void {
    this.bind(normalizeRadarMac(deviceId));
    radarNative.adoptLink(deviceId);
  }

  isConnected(): boolean {
    // Through the cloud being bound is all there is to being connected; over Bluetooth the link
    // must be up too.
    return this.boundMac !== "" && (!this.usesBle() || radarNative.isConnectedSync());
  }

  getMac(): string {
    return this.boundMac;
  }

  async pullLastData(): Promise<SensorData> {
    return this.pull(false);
  }

  async pullAllData(): Promise<SensorData> {
    return this.pull(true);
  }

  wasReached(): boolean {
    return this.isReached;
  }

  /**
   * Over Bluetooth there is no report, so withReport has no effect. A failed refresh isn't an
   * error: the reading is built from what radarNative holds.
   */
  private async pull(withReport: boolean): Promise<SensorData> {
    const mac = this.boundMac;
    if (mac && this.usesBle()) {
      await radarNative.refreshVitals().catch(() => undefined);
      return this.buildSensorDataFromBle();
    }
    if (!mac || !isApiEnabled()) return this.buildSensorData();
    // strict tells a failure from an answer without data: the catch makes the first undefined, the
    // second stays null. The report is asked without strict, so its failure is null and merely
    // keeps the old one.
    const [latest, report] = await Promise.all([
      fetchRadarLatest(mac, { strict: true }).catch(() => undefined),
      withReport ? fetchRadarReport(mac) : null,
    ]);
    // Another radar may be read by now, or none.
    if (mac !== this.boundMac) return this.buildSensorData();
    if (!latest) log.warn("no latest data");
    // Null counts as reached, since the server did answer; the last known values are kept either
    // way.
    this.isReached = latest !== undefined;
    this.lastData = latest ?? this.lastData;
    this.lastReport = report ?? this.lastReport;
    return this.buildSensorData();
  }

  /** Who has left shows at once; rates that only go up and down show by the minute. */
  private push(): void {
    // The listeners stay for the adapter's life, so events of a radar that isn't in use have to be
    // held back here.
    const isFeeding =
      deviceManager.getActiveAdapter() === this && isActiveSession({ adapterId: this.id, deviceId: this.boundMac });
    if (!isFeeding) return;
    const reading = this.buildSensorDataFromBle();
    const { isBed, online, alarmType } = reading.extra ?? {};
    // The heart rate counts only as there or not: 58 to 61 leaves the text as it was, 58 to none
    // changes it.
    const text = JSON.stringify([this.boundMac, isBed, online, alarmType, Boolean(reading.vitals?.heartRate)]);
    // Math.abs lets a reading through when the clock was set back by an hour; the plain difference
    // would block it until the clock had caught up.
    if (text === this.lastPush.text && Math.abs(reading.timestamp - this.lastPush.at) < MINUTE_MS) return;
    this.lastPush = { text, at: reading.timestamp };
    deviceManager.emitDataUpdate(reading);
  }

  /** Without a link nobody knows who is there, nor before the radar's first word. */
  buildSensorDataFromBle(): SensorData {
    const { heartRate, breathRate, inBed, signal, alarmType, movement, timestamp } = radarNative.getVitals();
    const isUp = radarNative.isConnectedSync();
    const isBed = isUp && timestamp ? (inBed ?? PRESENCE.nobody) : PRESENCE.analysing;
    const isThere = isBed === PRESENCE.somebody;
    // The time of the radar's last word, while timestamp below is now; the two drift apart when
    // the radar falls silent.
    const time = new Date(timestamp ?? Date.now()).toISOString();
    return {
      deviceId: this.boundMac,
      adapterId: this.id,
      timestamp: Date.now(),
      vitals: isThere ? { heartRate, breathRate } : {},
      extra: {
        ...{ isBed, inBed: isThere, signal, alarmType, movement },
        online: Number(isUp),
        timeStamp: time,
        lastUpdated: time,
        dataSource: "radar_ble",
      },
    };
  }

  private buildSensorData(): SensorData {
    const { boundMac: deviceId, id: adapterId, lastData, lastReport } = this;
    const { heartRate, respiratoryRate } = lastData ?? {};
    // vitals, sleep and extra are left out while nothing is known; an unbound adapter gives only
    // ids and a time.
    return {
      deviceId,
      adapterId,
      timestamp: Date.now(),
      ...(lastData && { vitals: { heartRate: asNumber(heartRate), breathRate: asNumber(respiratoryRate) } }),
      ...(lastReport && { sleep: sleepOf(lastReport) }),
      ...((lastData || lastReport) && {
        extra: {
          ...(lastData && latestExtra(lastData)),
          ...(lastReport && { sleepScore: lastReport.sleep_score, endTime: reportEndOf(lastReport) }),
        },
      }),
    };
  }

  async sendControl(): Promise<void> {
    log.warn("sendControl not supported");
  }
}

export const createRadarBioAdapter = () => new RadarBioAdapter();
export const createBrMattressAdapter = () => new RadarBioAdapter(BR_MATTRESS);
