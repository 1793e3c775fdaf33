/*
 * Feeds typed and scanned texts to both ways of finding a radar's address, the strict one for
 * Bluetooth and the lenient one for printed codes, then checks how ids are written out.
 */
import { expect, it } from "vitest";
import { formatIosBleUuid, parseRadarMacFromQr, resolveBleRadarMac, shortRadarId } from "./radarIds";

/**
 * Gives the message in place of a throw, so a row can name an address or a failure alike.
 */
const read = (text: string) => {
  try {
    return resolveBleRadarMac(text);
  } catch (failure) {
    return (failure as Error).message;
  }
};
const UNREADABLE = "无法识别蓝牙 MAC。请填 12 位地址（如 246F28ABC61A），或扫描机身二维码。\n当前解析：";

// An address ending in 18 comes out ending in 1A, one ending in 17 stays, and of two in a row the
// last counts.
it.each([
  ["24:6f:28:ab:c6:1a", "246F28ABC61A", "246F28ABC61A"],
  ["２４６Ｆ２８ＡＢＣ６１ａ", "246F28ABC61A", "246F28ABC61A"],
  ["246F28ABC618", "246F28ABC61A", "246F28ABC61A"],
  ["246F28ABC617", "246F28ABC617", "246F28ABC617"],
  ["https://faded.example/cafe?sn=12&MAC=24-6F-28-AB-C6-18#beef", "246F28ABC61A", "246F28ABC61A"],
  ["246F28ABC617246F28ABC61A", "246F28ABC61A", "246F28ABC61A"],
  ["1234ABCD", `${UNREADABLE}8 位 1234ABCD`, "1234ABCD"],
  ["你好", `${UNREADABLE}0 位 （空）`, null],
  [" ", "MAC 不能为空", null],
])("finds the address in %s", (text, ble, printed) => {
  expect([read(text), parseRadarMacFromQr(text)]).toEqual([ble, printed]);
});

it("writes ids as an iPhone does, and short for people", () => {
  expect(formatIosBleUuid("6e400001b5a3f393e0a9246f28abc61a")).toBe("6E400001-B5A3-F393-E0A9-246F28ABC61A");
  expect(() => formatIosBleUuid("246F28ABC61A")).toThrow("iPhone 请扫描附近雷达");
  expect(["24:6F:28:AB:C6:1A", "ab", ""].map(shortRadarId)).toEqual(["C61A", "ab", "--"]);
});
