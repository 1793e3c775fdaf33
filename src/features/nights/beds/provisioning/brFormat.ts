/*
 * Reads what a mattress tells over Bluetooth while its Wi-Fi is set up: whether an advert is its
 * own, its address, the state of its Wi-Fi and its device details. These are plain functions
 * without shared state, and the parsers answer null to input that they can't read.
 */
import { twoDigits } from "@/core/time";
import type { BluetoothSighting } from "@/platform/bluetooth.types";
import type { BrDeviceInfo, BrWifiState } from "./types";

export const BR_WIFI_SERVICE_UUID = "91c59da2-fa4d-4cfa-9fd2-b174f76667a5";
export const BR_WIFI_SSID_UUID = "669dc4dc-0434-433c-a7a3-fac7aa388703";
export const BR_WIFI_PW_UUID = "90e61c79-6e04-48e2-9790-acb6e657c68a";
export const BR_WIFI_CMD_UUID = "6c7bd268-00d1-443d-ab5a-84e6bd6650e6";
export const BR_WIFI_MAC_UUID = "6e400004-b5a3-f393-e0a9-e50e24dcca9e";
export const BR_CMD_PAIR = "pair";
export const BR_CMD_GET_MAC = "get mac";

/**
 * Keys are lower-case text or the hex of two bytes: the bytes 1 and 0 become "0100", which is
 * pairing.
 */
const STATES = new Map<string, BrWifiState>([
  ["0000", "idle"],
  ["0100", "pairing"],
  ["0200", "success"],
  ["0300", "fail"],
  ["0400", "written"],
  ["connected", "connected"],
  ["disconnected", "disconnected"],
]);

const LABELS: Readonly<Record<BrWifiState, string>> = {
  idle: "设备空闲",
  pairing: "床垫正在连接 Wi‑Fi…",
  success: "Wi‑Fi 连接成功",
  fail: "Wi‑Fi 连接失败",
  written: "已写入 Wi‑Fi 信息",
  connected: "床垫已联网",
  disconnected: "床垫未联网",
};
export const brWifiStateLabel = (state: BrWifiState): string => LABELS[state];

/** Other devices with the same service: the snore pillow, and chips without their program. */
const OTHERS = /^(?:HPM_SNORE|DfuTarg)/i;
/**
 * Matches beginnings in either case, so "br12-a" passes. HPM counts only as the whole name.
 */
const OWN_NAMES = /^(?:SMARTBED|BR\d\d|HPM_RADAR|SmartRadar|OME|HPM$)/i;

const plainUuid = (uuid: string) => uuid.replaceAll("-", "").toLowerCase();
export const brUuidEquals = (a: string, b: string): boolean => plainUuid(a) === plainUuid(b);

export function isBrMattressAdvert(name: string, serviceUuids: readonly string[]): boolean {
  if (serviceUuids.some((uuid) => brUuidEquals(uuid, BR_WIFI_SERVICE_UUID))) return true;
  const told = name.trim();
  return !OTHERS.test(told) && OWN_NAMES.test(told);
}

/**
 * Each byte must give two digits, 5 as "05", or the address and the state keys would shift.
 */
const hexOf = (bytes: Uint8Array) => Array.from(bytes, (byte) => twoDigits(byte.toString(16))).join("");

export function bleMacFromAdvertising(data: BluetoothSighting["manufacturerData"]): string | null {
  if (!data || data.length < 6) return null;
  // The address is the last six bytes; of eight, the first two are skipped. All zeros or all F
  // count as no address.
  const mac = hexOf(data.slice(-6)).toUpperCase();
  return /^(?:0+|F+)$/.test(mac) ? null : mac;
}

export const textOf = (bytes: Uint8Array): string => new TextDecoder().decode(bytes).replace(/\0+$/, "").trim();

/** The mattress tells the state of its Wi-Fi in a text, or in two bytes. */
export const parseBrCmdNotify = (bytes: Uint8Array): BrWifiState | null =>
  STATES.get(textOf(bytes).toLowerCase()) ?? (bytes.length === 2 ? STATES.get(hexOf(bytes)) : undefined) ?? null;

export function parseBrDeviceInfo(text: string): BrDeviceInfo | null {
  const named = /mac\s*:\s*([\da-f:.-]+)/i.exec(text);
  // A labelled address goes first, then six pairs with separators, then twelve digits in a row. A
  // label with a wrong length ends in null; the other forms are not tried after it.
  const told = named?.[1] ?? (/(?:[\da-f]{2}[:-]){5}[\da-f]{2}/i.exec(text) ?? /[\da-f]{12}/i.exec(text))?.[0] ?? "";
  const wifiMac = told.replace(/[^\da-f]/gi, "").toUpperCase();
  if (wifiMac.length !== 12) return null;
  // "mac:aa-bb-cc-dd-ee-ff v:1.2" gives AABBCCDDEEFF and 1.2. A missing firmware doesn't spoil the
  // address.
  return { wifiMac, firmware: /v\s*:\s*(\d[\w.-]*)/i.exec(text)?.[1] ?? null };
}
