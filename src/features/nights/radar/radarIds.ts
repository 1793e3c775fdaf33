import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { mapRadarWifiMacToBle } from "./kinds";

const MAC_DIGITS = 12;
const PERIPHERAL_DIGITS = 32;
const isHexOf = (count: number, text: string) => text.length === count && /^[0-9A-F]+$/.test(text);

/** Whether a normalised id can be a radar's. */
export const isValidRadarMac = (id: string): boolean => id.length >= 8 && id.length <= 16;
/** What Bluetooth knows the radar by. */
export const isValidBleRadarMac = (id: string): boolean => isHexOf(MAC_DIGITS, id);
/** What an iPhone knows it by. */
export const isRadarIosUuidHex = (id: string): boolean => isHexOf(PERIPHERAL_DIGITS, id);

/** Bare upper-case hex digits of an id that a device told. */
export const normalizeRadarHexId = (id: unknown): string =>
  String(id ?? "")
    .replace(/[^0-9a-f]/gi, "")
    .toUpperCase();

export function isValidRadarScanId(id: unknown): boolean {
  const digits = normalizeRadarHexId(id);
  return isValidBleRadarMac(digits) || isRadarIosUuidHex(digits);
}

/** The id of a peripheral as an iPhone writes it. */
export function formatIosBleUuid(id: unknown): string {
  const digits = normalizeRadarHexId(id);
  if (!isRadarIosUuidHex(digits)) throw new Error("iPhone 请扫描附近雷达后点选设备，无法用手填 MAC 直连");
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, "$1-$2-$3-$4-");
}

/** The end of an id, to tell radars apart. */
export function shortRadarId(id: string): string {
  const digits = normalizeRadarHexId(id);
  return digits.length >= 4 ? digits.slice(-4) : id || "--";
}

/** The digits that a typed text or a printed code holds, at most twelve. */
function findMac(text: string): string {
  const [, parameter = ""] = /[?&]mac=([0-9a-f:.-]+)/i.exec(text) ?? [];
  const digits = normalizeRadarMac(parameter) || normalizeRadarMac(text);
  if (digits.length <= MAC_DIGITS) return digits;
  return (text.match(/[0-9a-f]{12}/gi)?.at(-1) ?? digits.slice(-MAC_DIGITS)).toUpperCase();
}

/** The radar's Bluetooth address, also when the text holds that of its Wi-Fi. Fails with a message for the user. */
export function resolveBleRadarMac(text: string): string {
  const trimmed = text.trim();
  if (!trimmed) throw new Error("MAC 不能为空");
  const mac = findMac(trimmed);
  if (isValidBleRadarMac(mac)) return mapRadarWifiMacToBle(mac) ?? mac;
  throw new Error(
    `无法识别蓝牙 MAC。请填 12 位地址（如 246F28ABC61A），或扫描机身二维码。\n当前解析：${mac.length} 位 ${mac || "（空）"}`,
  );
}

/** The id in a printed code, as Bluetooth knows it if it can; null when there is none. */
export function parseRadarMacFromQr(text: string, bleFirst = true): string | null {
  const trimmed = text.trim();
  if (!trimmed) return null;
  if (bleFirst) {
    try {
      return resolveBleRadarMac(trimmed);
    } catch {
      // The cloud's ids are of other lengths too.
    }
  }
  const whole = normalizeRadarMac(trimmed);
  if (isValidRadarMac(whole)) return whole;
  const runs = trimmed.match(/[0-9a-f]{8,16}/gi) ?? [];
  const [longest] = [...runs].sort((a, b) => b.length - a.length);
  return longest?.toUpperCase() ?? null;
}
