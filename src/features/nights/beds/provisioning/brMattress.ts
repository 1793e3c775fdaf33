/*
 * Finds thin mattresses among Bluetooth sightings and hands one of them the home's Wi-Fi. Set-up
 * runs inside one link: it looks up the services, tries to read the mattress's address, starts
 * listening on the command characteristic, writes name and password, sends the pair command and
 * waits for a verdict. Listening must begin before the writing, and both sides share a flag that
 * decides which reports count. The answer is the info read beforehand or told along the way, or
 * null when the mattress joined without telling it.
 */
import { wait } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { bluetooth } from "@/platform/bluetooth";
import type { BluetoothSighting, GattService } from "@/platform/bluetooth.types";
import {
  BR_CMD_GET_MAC,
  BR_CMD_PAIR,
  BR_WIFI_CMD_UUID,
  BR_WIFI_MAC_UUID,
  BR_WIFI_PW_UUID,
  BR_WIFI_SERVICE_UUID,
  BR_WIFI_SSID_UUID,
  bleMacFromAdvertising,
  brUuidEquals,
  isBrMattressAdvert,
  parseBrCmdNotify,
  parseBrDeviceInfo,
  textOf,
} from "./brFormat";
import { bytesOf, scanFor, within, withLink } from "./central";
import type { BrDeviceInfo, BrWifiState, WifiRequest } from "./types";

/**
 * The clock starts once the app listens, so the 300 ms pause and all three writes come out of
 * these 75 seconds too.
 */
const BR_PAIR_RESULT_TIMEOUT_MS = 75_000;
const LISTEN_FIRST_MS = 300;
const INFO_MS = 6000;

const MATTRESS = "br-mattress";
const nameOfMattress = () => kindOf(MATTRESS)?.name ?? "床垫";

const FAR = "连不上床垫蓝牙。请确认床垫已通电 20 秒以上，手机靠近床垫后重试";
const REFUSED = "床垫连接 Wi‑Fi 失败，请检查 Wi‑Fi 名称和密码（仅支持 2.4GHz）";
const SILENT = "等待床垫联网超时。请确认是 2.4GHz Wi‑Fi、密码正确，且路由器离床垫不远";

const log = createLog("BrMattress");

function readMattress(sighting: BluetoothSighting): ScannedDevice | null {
  const { id, name, localName, rssi, serviceUuids, manufacturerData } = sighting;
  const told = name || localName || "";
  if (!isBrMattressAdvert(told, serviceUuids ?? [])) return null;
  return {
    adapterId: MATTRESS,
    deviceId: id,
    mac: bleMacFromAdvertising(manufacturerData) ?? "",
    name: told || nameOfMattress(),
    connectionType: "ble",
    rssi: rssi ?? undefined,
  };
}

export const scanBrMattressDevices = (onFound: (device: ScannedDevice) => void): Promise<ScannedDevice[]> =>
  scanFor(readMattress, onFound);

async function readDeviceInfo(deviceId: string, services: readonly GattService[]): Promise<BrDeviceInfo | null> {
  // The characteristic is looked for in every service, as it need not sit in the Wi-Fi one. A
  // missing or unreadable address is no failure here: null makes the set-up ask for it after
  // joining.
  const holder = services.find(({ characteristics }) =>
    characteristics.some(({ uuid }) => brUuidEquals(uuid, BR_WIFI_MAC_UUID)),
  );
  if (!holder) return null;
  try {
    const place = { deviceId, service: holder.uuid, characteristic: BR_WIFI_MAC_UUID };
    return parseBrDeviceInfo(textOf(await bluetooth.read(place)));
  } catch (failure) {
    log.info("read info failed", failureText(failure));
    return null;
  }
}

/** Gives a thin mattress the home's Wi-Fi. Answers what it is called there, null when it doesn't tell. */
export const provisionBrMattress = (
  { bleDeviceId: deviceId, ssid, password }: WifiRequest,
  onStatus: (state: BrWifiState) => void,
): Promise<BrDeviceInfo | null> => {
  const place = (characteristic: string) => ({ deviceId, service: BR_WIFI_SERVICE_UUID, characteristic });
  // Any failure of the acknowledged write leads to a second try without a response; the caller
  // sees only the failure of that second try.
  const writeText = (characteristic: string, text: string) =>
    bluetooth
      .write(place(characteristic), bytesOf(text), { withResponse: true })
      .catch(() => bluetooth.write(place(characteristic), bytesOf(text), { withResponse: false }));

  async function join(): Promise<BrDeviceInfo | null> {
    const services = await bluetooth.discover(deviceId);
    if (!services.some(({ uuid }) => brUuidEquals(uuid, BR_WIFI_SERVICE_UUID)))
      throw new Error(`这台设备没有床垫配网服务，请确认选的是「${nameOfMattress()}」`);
    const info = await readDeviceInfo(deviceId, services);

    /** Whether the mattress has the new network's name: what it reports before that is about its old one. */
    let isWritten = false;
    let tellInfo = (_info: BrDeviceInfo) => {};
    // Stays pending until a notification carries the info; later ones change nothing, since a
    // promise settles once.
    const asked = new Promise<BrDeviceInfo>((resolve) => {
      tellInfo = resolve;
    });
    let release = () => {};
    const joined = new Promise<void>((resolve, reject) => {
      release = bluetooth.monitor(
        place(BR_WIFI_CMD_UUID),
        (bytes) => {
          const told = parseBrDeviceInfo(textOf(bytes));
          // Info counts even before the new name is written, for the mattress's address doesn't
          // depend on the network it is in.
          if (told) tellInfo(told);
          const state = isWritten && parseBrCmdNotify(bytes);
          if (!state) return;
          log.info("state", state);
          onStatus(state);
          // States other than these and "fail" only go to the page, and the wait goes on.
          if (state === "success" || state === "connected") resolve();
          if (state === "fail") reject(new Error(REFUSED));
        },
        (failure) => reject(failure ?? new Error("蓝牙通知中断")),
      );
    });

    async function write(): Promise<void> {
      await wait(LISTEN_FIRST_MS);
      await writeText(BR_WIFI_SSID_UUID, ssid);
      await writeText(BR_WIFI_PW_UUID, password);
      onStatus("written");
      // Must be set before the pair command goes out: the verdict may arrive before that write is
      // confirmed, and would be dropped.
      isWritten = true;
      await writeText(BR_WIFI_CMD_UUID, BR_CMD_PAIR);
      onStatus("pairing");
    }
    try {
      // Success needs both the verdict and the finished writes, while a failure of either ends the
      // wait at once.
      await within(BR_PAIR_RESULT_TIMEOUT_MS, SILENT, Promise.all([joined, write()]));
      if (info) return info;
      const answer = writeText(BR_WIFI_CMD_UUID, BR_CMD_GET_MAC).then(() => asked);
      // The mattress has joined by now, so a failed or late answer becomes null instead of an
      // error. Without the await, the listener would be released before the answer could come.
      return await within(INFO_MS, "", answer).catch(() => null);
    } finally {
      release();
    }
  }
  return withLink(deviceId, join, FAR);
};
