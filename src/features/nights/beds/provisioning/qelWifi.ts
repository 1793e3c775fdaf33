import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { bluetooth } from "@/platform/bluetooth";
import type { BluetoothSighting, GattPlace } from "@/platform/bluetooth.types";
import { identifyQelBleName } from "../qel/serialNumbers";
import { bytesOf, scanFor, within, withLink } from "./central";
import { buildSetWifiJson, parseSetWifiNotify, pickWriteNotifyChars } from "./qelFormat";
import type { WifiRequest } from "./types";

const REPLY_MS = 60_000;
/** The app listens so long before it writes to the bed, or it would miss a fast answer. */
const LISTEN_FIRST_MS = 200;
const HEAD_BYTES = 3;
const SMALLEST_CHUNK = 20;

const refused = (result?: number) =>
  new Error(`配网失败（result=${result}），请检查 Wi‑Fi 名称和密码（仅支持 2.4GHz）`);

const log = createLog("QelBleWifi");

/** A bed tells its kind and its serial number in its name. */
function readBed({ id, name, localName, rssi }: BluetoothSighting): ScannedDevice | null {
  const told = name || localName || "";
  const bed = identifyQelBleName(told);
  if (!bed) return null;
  const { adapterId, sn } = bed;
  const signal = rssi === null ? undefined : rssi;
  return { adapterId, deviceId: id, mac: sn, name: told, connectionType: "ble", rssi: signal };
}

export const scanQelWifiDevices = (onFound: (device: ScannedDevice) => void): Promise<ScannedDevice[]> =>
  scanFor(readBed, onFound);

/** The bed's word, which may come in pieces. The reply is never logged: some repeat the command, password and all. */
function awaitVerdict(place: GattPlace) {
  let release = () => {};
  const verdict = new Promise<void>((resolve, reject) => {
    let reply = "";
    release = bluetooth.monitor(
      place,
      (bytes) => {
        reply += new TextDecoder().decode(bytes);
        const told = parseSetWifiNotify(reply);
        log.info("reply:", bytes.length, "bytes,", told.status);
        if (told.status === "ok") resolve();
        if (told.status === "fail") reject(refused(told.result));
      },
      (failure) => reject(failure ?? new Error("蓝牙通知中断")),
    );
  });
  return { verdict, release };
}

async function writeAll(place: GattPlace, bytes: Uint8Array, mtu: number, withResponse: boolean): Promise<void> {
  const size = Math.max(SMALLEST_CHUNK, mtu - HEAD_BYTES);
  for (let at = 0; at < bytes.length; at += size) {
    await bluetooth.write(place, bytes.slice(at, at + size), { withResponse });
  }
}

/** Gives a bed the home's Wi-Fi; done once it says that it has it. */
export const provisionQelWifi = ({ bleDeviceId: deviceId, ssid, password }: WifiRequest): Promise<void> =>
  withLink(deviceId, async (mtu) => {
    const chosen = pickWriteNotifyChars(await bluetooth.discover(deviceId));
    if (!chosen) throw new Error("未找到可写/可通知的蓝牙特征，请靠近设备后重试");
    const { serviceUuid: service, writeUuid, notifyUuid, writeWithResponse } = chosen;
    log.info("picked", service, writeUuid, notifyUuid, "mtu", mtu);
    const { verdict, release } = awaitVerdict({ deviceId, service, characteristic: notifyUuid });
    const command = bytesOf(`${buildSetWifiJson({ ssid, password })}\r\n`);
    const written = wait(LISTEN_FIRST_MS).then(() =>
      writeAll({ deviceId, service, characteristic: writeUuid }, command, mtu, writeWithResponse),
    );
    try {
      const first = Promise.race([verdict, written.then(() => verdict)]);
      await within(REPLY_MS, "等待设备回包超时。请确认 2.4GHz Wi‑Fi 名称和密码", first);
    } finally {
      release();
    }
  });
