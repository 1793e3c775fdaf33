/*
 * Links a device that the user picked from a list, typed in or scanned as a code, and opens its
 * page. Typed text is checked first, and a bad one ends in refuse before anything is linked. The
 * rest goes through addDevice, which stops the scan, binds the device to the account if it is new,
 * links it and enters its page. Each caller hands it a Way with the state and words of its own
 * case. A device that the account lacks leads to offerToAdd instead, which can start the binding
 * again.
 */
import { SNORE_PILLOW } from "@/features/nights/beds/snorePillow/kinds";
import {
  CLOUD_OUT_OF_REACH,
  DeviceNotBoundError,
  readableFailure,
} from "@/features/nights/deviceCore/contract/failures";
import type { DeviceRef, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import type { WantedDevice } from "@/features/nights/deviceCore/links/connect";
import { getAdapter, getNativeLinkOf } from "@/features/nights/deviceCore/registry";
import { isQelMqttAdapter, normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { getSensorData } from "@/features/nights/devices/liveSensor";
import { mapRadarWifiMacToBle, RADAR_BIO_ADAPTER_ID } from "@/features/nights/radar/kinds";
import { isRadarOnline } from "@/features/nights/radar/radarApi";
import { isValidRadarMac, resolveBleRadarMac } from "@/features/nights/radar/radarIds";
import { accountWayOf } from "../../pairing/accountWays";
import { awaitFirstRecord } from "../cloudWait";
import { LOGIN_FIRST, lacksLogin } from "../login";
import { enterDevice, linkDevice, reasonOf } from "../open";
import { bindDevice } from "../setups";
import { getSheet, type Hold, holdView } from "../sheet";
import { readMac } from "../typedIds";
import type { ControlState, PairingKind } from "../types";
import { stopPairingScan } from "./scan";

const NEARBY_ADVICE = `设备指示灯异常说明连接已建立，但服务发现可能失败。
请尝试：
1. 重新通电设备
2. 重启手机蓝牙
3. 重试`;
const RADAR_ADVICE = `请检查：
1. MAC 是否正确
2. 雷达是否通电并联网
3. 网络是否正常`;
export const BED_ADVICE = `请检查：
1. 设备是否通电并联网
2. 手机网络是否正常
3. 账号是否仍绑定这台设备`;

const RADAR_BOUND = "雷达已绑定";

/**
 * The connection is looked at before the kind, so a radar linked by Bluetooth gets the advice for
 * nearby devices. Without Bluetooth, whatever isn't a QEL bed gets the radar's.
 */
function adviceFor({ adapterId, connectionType }: ScannedDevice): string {
  if (connectionType === "ble") return NEARBY_ADVICE;
  return isQelMqttAdapter(adapterId) ? BED_ADVICE : RADAR_ADVICE;
}

interface Way {
  /** What shows while the device is being linked, and is over then. */
  shown: Partial<ControlState>;
  /**
   * Takes back what shown has set when no page opens, whether linking threw or just came to
   * nothing.
   */
  over: Partial<ControlState>;
  /**
   * As a function it is called only once the page is open, so it can word what the sensor data say
   * by then.
   */
  done: string | (() => string);
  /** The device isn't in the user's account yet. */
  isNew?: boolean;
  /**
   * Isn't called when the account lacks the device, nor when reasonOf gives null; the latter ends
   * without a word.
   */
  onFailure(view: Hold, reason: string): void;
}

/** Links a new device and opens its page. Its first data may come late: that is no failure. */
async function addDevice(device: WantedDevice, { shown, over, done, isNew, onFailure }: Way): Promise<boolean> {
  const view = holdView();
  stopPairingScan(view);
  view.change({ ...shown, scanError: null });
  try {
    // Thrown inside the try, so a missing login clears the waiting state and is told like any
    // other failure. It comes before bindDevice, which therefore isn't tried without a login.
    if (isNew && (await lacksLogin(device.adapterId))) throw new Error(LOGIN_FIRST);
    if (isNew) await bindDevice(device);
    // If linkDevice brings nothing, enterDevice isn't called and page stays falsy. That is no
    // error: the waiting state is cleared and the caller gets false.
    const page = (await linkDevice(device)) && (await enterDevice(view, device));
    // A device that was bound stays so, whether it could be read or not.
    const isTold = isNew || getSheet().isReached;
    // A device bound just now gets its done text even if it couldn't be reached. One that was
    // saved before gets the out-of-reach text in that case.
    if (page) page.say(!isTold ? CLOUD_OUT_OF_REACH : typeof done === "string" ? done : done());
    else view.change(over);
    return Boolean(page);
  } catch (failure) {
    const reason = reasonOf(failure);
    view.change(over);
    if (failure instanceof DeviceNotBoundError) offerToAdd(view, device);
    else if (reason !== null) onFailure(view, reason);
    return false;
  }
}

const tellBinding = (view: Hold, reason: string) => view.alert("绑定失败", reason);

/**
 * Returns false so that a caller that answers with a boolean can pass it straight on as "not
 * bound".
 */
function refuse(toast: string, title: string, text: string): false {
  const view = holdView();
  view.say(toast);
  view.alert(title, text);
  return false;
}

export async function connectScannedDevice(device: ScannedDevice): Promise<void> {
  const linked = "设备已连接";
  const isCloudRadar = device.adapterId === RADAR_BIO_ADAPTER_ID && device.connectionType === "cloud";
  await addDevice(device, {
    shown: { connectingName: device.name },
    over: { connectingName: null },
    done: isCloudRadar ? () => describeCloudRadar(linked) : linked,
    // The alert has room for the advice; the toast gives the bare reason.
    onFailure(view, reason) {
      view.alert("连接失败", `${reason}\n\n${adviceFor(device)}`);
      view.say(`连接失败: ${reason}`);
    },
  });
}

/** Whether a radar's address is right shows only by what its maker's cloud says of it. */
function describeCloudRadar(whenOnline: string): string {
  // Without a dataSource nothing has come from the cloud, so the address may be wrong. With one,
  // online 0 gives "雷达已绑定，现在离线" and online 1 gives the caller's own text.
  const { online, dataSource } = getSensorData().extra ?? {};
  if (dataSource === undefined) return "还没有收到这台雷达的数据，请核对 MAC";
  return isRadarOnline(online) ? whenOnline : `${RADAR_BOUND}，现在离线`;
}

export async function bindRadarByMac(text = getSheet().radarMacInput): Promise<void> {
  const typed = normalizeRadarMac(text);
  // Decides which address is wanted: with a native link the radar is reached by its Bluetooth MAC,
  // otherwise the typed address is used as it is.
  const isByBluetooth = getNativeLinkOf(RADAR_BIO_ADAPTER_ID) !== null;
  let deviceId = typed;
  if (isByBluetooth) {
    try {
      // Throws on an address it can't use, and its message becomes the text of the alert.
      deviceId = resolveBleRadarMac(text);
    } catch (failure) {
      const problem = readableFailure(failure, "请填写 12 位蓝牙 MAC");
      return void refuse("MAC 格式无效", "MAC 格式错误", problem);
    }
  } else if (!isValidRadarMac(typed)) {
    return holdView().say("请输入或扫描有效雷达 MAC（8~16 位十六进制）");
  }
  // True if the address in use is what the typed one maps to. 246F28ABC618 becomes 246F28ABC61A,
  // and the user is told of the change, as the new address isn't the one he typed.
  const isMapped = mapRadarWifiMacToBle(typed) === deviceId;
  const linked = isMapped ? `已从 WiFi MAC 转为蓝牙 MAC 并绑定：${deviceId}` : RADAR_BOUND;
  await addDevice(
    { adapterId: RADAR_BIO_ADAPTER_ID, deviceId },
    {
      shown: { bindingRadar: true },
      over: { bindingRadar: false },
      done: isByBluetooth ? linked : () => describeCloudRadar(linked),
      onFailure: tellBinding,
    },
  );
}

export async function bindPillowByMac(text = getSheet().pillowMacInput): Promise<void> {
  const mac = readMac(text);
  if (!mac) {
    const format = "请填写 12 位十六进制蓝牙 MAC，如 F8346DEE858A";
    return void refuse("请输入 12 位枕头蓝牙 MAC", "MAC 格式错误", format);
  }
  await addDevice(
    { adapterId: SNORE_PILLOW, deviceId: mac, mac, name: "SNORE" },
    {
      shown: { bindingPillow: true, connectingName: "Velmo止鼾枕" },
      over: { bindingPillow: false, connectingName: null },
      done: "Velmo止鼾枕已连接",
      onFailure: (view, reason) => view.alert("连接失败", reason),
    },
  );
}

async function bindToAccount(adapterId: string, deviceId: string): Promise<boolean> {
  // The name is only for the message, so an adapter that isn't found doesn't stop the binding.
  const name = getAdapter(adapterId)?.name ?? "设备";
  return addDevice(
    { adapterId, deviceId },
    {
      isNew: true,
      shown: { bindingIot: true },
      over: { bindingIot: false },
      done: `${accountWayOf(adapterId).bound}${name} ${deviceId}`,
      onFailure: tellBinding,
    },
  );
}

/** Offers to add a device that the account doesn't have any more: nobody but the user brings it back. */
export function offerToAdd(view: Hold, { adapterId, deviceId }: DeviceRef): void {
  view.alert("设备已不在你的账号里", "它可能已在另一部手机上移除。要重新添加到当前账号吗？", [
    { text: "暂不", style: "cancel" },
    { text: "重新添加", onPress: () => void bindToAccount(adapterId, deviceId) },
  ]);
}

/** Binds a cloud bed by the number printed on it, the thin mattress by its address in the Wi-Fi. */
export async function bindIotBySn(kind: PairingKind, text = getSheet().iotSnInput): Promise<boolean> {
  // The kind decides how the text is read and refused. For the mattress "3C71BF" yields no id, as
  // its address needs 12 digits, and the refusal asks for them.
  const { read, refused, isLate } = accountWayOf(kind);
  const id = read(text);
  if (!id) return refuse(refused.toast, refused.title, refused.text);
  const isBound = await bindToAccount(kind, id);
  // Not awaited: the binding is done, and its result must not hang on data that may take minutes
  // to come.
  if (isBound && isLate) void awaitFirstRecord();
  return isBound;
}

export function bindByCode(kind: PairingKind, text: string): void {
  const view = holdView();
  const isRadar = kind === RADAR_BIO_ADAPTER_ID;
  // The code is also put into the input field, so it is still there to be corrected if the binding
  // is refused.
  view.change({ codeKind: null, [isRadar ? "radarMacInput" : "iotSnInput"]: text });
  void (isRadar ? bindRadarByMac(text) : bindIotBySn(kind, text));
}
