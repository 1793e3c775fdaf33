import { createLog } from "@/core/log";
import { asText } from "@/core/read";
import {
  adapterIdForQelModel,
  isValidIotSn,
  normalizeIotSn,
  type QelAdapterId,
  type QelDeviceSpec,
} from "@/features/nights/beds/qelCatalog";
import type { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { DeviceNotBoundError } from "@/features/nights/deviceCore/contract/failures";
import type {
  DeviceAdapter,
  DeviceControlCommand,
  ScannedDevice,
  SensorData,
} from "@/features/nights/deviceCore/contract/types";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { fetchIotLatest, fetchMyIotDevices, type IotLatestMessage, invokeIotCommand, unbindIotDevice } from "./iotApi";
import { isQelRealtimeFresh, isQelSensorLive, preferQelRealtimeLatest, qelPayloadHasRealtime } from "./liveness";
import { parseQelSnapshot } from "./snapshot";

const CAPABILITIES: Readonly<Record<QelAdapterId, readonly DeviceCapability[]>> = {
  "qel-ib": ["heart_rate", "sleep_monitor", "bed_presence", "massage", "sleep_aid"],
  "qel-iswb": ["heart_rate", "sleep_monitor", "bed_presence", "heating", "sleep_aid"],
  "qel-ip": ["heart_rate", "sleep_monitor", "heating", "sleep_aid"],
};
/** The signal strength that a bed in the cloud counts with beside those that a radio hears. */
const NOMINAL_RSSI = { online: -40, offline: -80 };

const log = createLog("MqttIot");

/** Null while the server can't be asked. */
const isInMyAccount = (sn: string): Promise<boolean | null> =>
  fetchMyIotDevices({ strict: true }).then(
    (devices) => devices.some((device) => normalizeIotSn(device.sn) === sn),
    () => null,
  );

/**
 * One kind of bed that reports through its maker's cloud. To be connected only means to read this bed and no other: whether
 * it is there, its reports tell.
 */
export class MqttIotAdapter implements DeviceAdapter {
  readonly id: string;
  readonly name: string;
  readonly connectionType = "cloud";
  readonly capabilities: readonly DeviceCapability[];

  private boundSn = "";
  /** Of several connects the last one has its way. */
  private wantedSn = "";
  /** What readings are made of. */
  private lastMessage: IotLatestMessage | null = null;
  /** The last message that told the bed's state. */
  private lastRealtime: IotLatestMessage | null = null;
  private lastFetched = "";
  private lastReading: { reading: SensorData; isFresh: boolean } | null = null;
  private isReached = true;

  constructor(private readonly spec: QelDeviceSpec) {
    this.id = spec.adapterId;
    this.name = spec.name;
    this.capabilities = CAPABILITIES[spec.adapterId];
  }

  async scan(onFound: (device: ScannedDevice) => void): Promise<ScannedDevice[]> {
    const devices = (await fetchMyIotDevices()).filter(
      ({ sn, model }) => isValidIotSn(sn) && adapterIdForQelModel(model) === this.id,
    );
    const found = devices.map((device): ScannedDevice => {
      const sn = normalizeIotSn(device.sn);
      return {
        adapterId: this.id,
        deviceId: sn,
        mac: sn,
        name: device.alias || `${this.name} ${sn.slice(-4)}`,
        connectionType: this.connectionType,
        rssi: device.online === true ? NOMINAL_RSSI.online : NOMINAL_RSSI.offline,
        battery: 0,
        raw: device,
      };
    });
    found.forEach(onFound);
    return found;
  }

  async stopScan(): Promise<void> {}

  /** Binds nothing: a bed that was removed on another phone must not come back through this one. */
  async connect(deviceId: string): Promise<void> {
    const sn = normalizeIotSn(deviceId);
    if (!isValidIotSn(sn)) throw new Error("设备 SN 无效，请填写机身序列号");
    this.wantedSn = sn;
    // Without the server's word the bed is read as before: it may be the phone that is off the network.
    const isMine = await isInMyAccount(sn);
    if (this.wantedSn !== sn) throw new Error("连接已被取代");
    if (isMine === false) throw new DeviceNotBoundError();
    if (sn !== this.boundSn) this.forget();
    this.boundSn = sn;
    this.isReached = isMine !== null;
  }

  /** The bed stays in the account. */
  async disconnect(): Promise<void> {
    this.wantedSn = "";
    this.forget();
  }

  private forget(): void {
    this.boundSn = "";
    this.lastFetched = "";
    this.lastMessage = null;
    this.lastRealtime = null;
    this.lastReading = null;
  }

  isConnected(): boolean {
    return this.boundSn !== "";
  }

  getMac(): string {
    return this.boundSn;
  }

  isSensorLive(extra: SensorData["extra"]): boolean {
    return isQelSensorLive(extra);
  }

  async pullLastData(): Promise<SensorData> {
    const sn = this.boundSn;
    if (!sn || !isApiEnabled()) return this.buildSensorData();
    const message = await fetchIotLatest(sn, this.spec.productKey, { strict: true }).catch(() => undefined);
    // Another bed may be read by now, or none.
    if (sn !== this.boundSn) return this.buildSensorData();
    this.isReached = message !== undefined;
    if (message) this.take(message);
    return this.buildSensorData();
  }

  wasReached(): boolean {
    return this.isReached;
  }

  pullAllData(): Promise<SensorData> {
    return this.pullLastData();
  }

  private take(message: IotLatestMessage): void {
    const text = JSON.stringify(message);
    if (text === this.lastFetched) return;
    this.lastFetched = text;
    this.lastMessage = preferQelRealtimeLatest(this.lastRealtime, message);
    if (qelPayloadHasRealtime(message.raw)) this.lastRealtime = message;
    this.lastReading = null;
    log.info("news of", this.id, message.receivedAt);
  }

  /** The same record until the bed has told something new or has fallen silent: an open page asks every two seconds. */
  private buildSensorData(): SensorData {
    const isFresh = isQelRealtimeFresh(this.lastMessage?.receivedAt);
    if (this.lastReading?.isFresh !== isFresh) this.lastReading = { reading: this.read(), isFresh };
    return this.lastReading.reading;
  }

  private read(): SensorData {
    const { id: adapterId, boundSn, lastMessage } = this;
    const { sn = boundSn, productKey: _key, receivedAt, ...messages } = lastMessage ?? {};
    const qelSnapshot = parseQelSnapshot(this.spec.productKey, { ...messages, receivedAt }, boundSn);
    const { isLive, heartRate, breathRate, inBed, firmwareVer } = qelSnapshot;
    return {
      adapterId,
      deviceId: boundSn,
      timestamp: Date.now(),
      ...(isLive && (heartRate ?? breathRate) !== undefined && { vitals: { heartRate, breathRate } }),
      device: { ...(firmwareVer && { firmwareVersion: firmwareVer }), mac: boundSn },
      extra: {
        ...messages,
        sn,
        qelSnapshot,
        firmwareVer,
        timeStamp: receivedAt,
        lastUpdated: receivedAt,
        dataSource: "mqtt_cloud",
        online: Number(isLive),
        isLive,
        ...(inBed !== undefined && { inBed: Number(inBed) }),
      },
    };
  }

  /** Its maker names the services; the page of the bed knows them. */
  async sendControl({ params = {} }: DeviceControlCommand): Promise<void> {
    if (!this.boundSn) throw new Error("设备未绑定");
    const { service: named, ...rest } = params;
    const service = asText(named)?.trim();
    if (!service) throw new Error("缺少控制服务");
    const { productKey } = this.spec;
    const answer = await invokeIotCommand(this.boundSn, { productKey, service, params: rest });
    if (!answer.ok) throw new Error(answer.message);
  }

  async unbind(deviceId: string): Promise<void> {
    const answer = await unbindIotDevice(deviceId, this.spec.productKey);
    if (!answer.ok && answer.status !== 404) throw new Error(answer.message);
  }
}
