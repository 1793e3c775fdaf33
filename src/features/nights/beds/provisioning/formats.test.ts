/*
 * Checks the pure readers of what beds and mattresses send: Wi-Fi replies, service lists,
 * advertisements, states and addresses. Each table pairs raw input with the expected reading, and
 * no Bluetooth is involved. Results with several fields are flattened into one text or number, so
 * that a row stays short.
 */
import { describe, expect, it } from "vitest";
import type { GattService } from "@/platform/bluetooth.types";
import { bleMacFromAdvertising, isBrMattressAdvert, parseBrCmdNotify, parseBrDeviceInfo } from "./brFormat";
import { parseSetWifiNotify, pickWriteNotifyChars } from "./qelFormat";

const bytes = (text: string) => new TextEncoder().encode(text);

// A number stands for a refusal with that result. The first object with a usable result decides,
// so 5 followed by 0 is still 5. Null is passed over in favour of errCode, while a blank text,
// false, an array or a foreign key leaves the reply pending. Braces and even a whole reply inside
// a quoted password must not count.
it.each([
  ['{"resu', "pending"],
  ['hello\r\n{"result":0}\r\n', "ok"],
  ['{"result":"0"}', "ok"],
  ['{"result":null,"errCode":0}', "ok"],
  ['{"errCode":3}', 3],
  ['{"result":5}{"result":0}', 5],
  ['{"cmd":"set_wifi","ssid":"a}b\\"{","password":"{\\"result\\":0}"}', "pending"],
  ['{"cmd":"set_wifi","ssid":"a}","password":""}{"result":2}', 2],
  ['{"result":" "}{"result":false}[0]{"ok":1}', "pending"],
])("takes the reply %s for %s", (reply, expected) => {
  const verdict = parseSetWifiNotify(reply);
  expect(verdict.status === "fail" ? verdict.result : verdict.status).toBe(expected);
});

describe("finds where a bed hears and answers", () => {
  const full = (short: string) => `0000${short}-0000-1000-8000-00805F9B34FB`;
  /** "ffe2:w" can be written, "W" with a response too, "n" notifies, "i" indicates. */
  const service = (uuid: string, ...told: string[]): GattService => ({
    uuid,
    characteristics: told.map((one) => {
      // A capital W sets both flags, a small one only isWritable, because the first pattern
      // ignores case.
      const [name = "", can = ""] = one.split(":");
      const [isWritable, answersWrites] = [/w/i.test(can), can.includes("W")];
      return { uuid: name, isWritable, answersWrites, notifies: can.includes("n"), indicates: can.includes("i") };
    }),
  });
  const VENDOR = "6e400001-b5a3-f393-e0a9-e50e24dcca9e";
  // In the first row ffe0 wins though the other service comes earlier, and ffe2 wins over x though
  // x answers writes. In the second, 1801 is skipped for its leading 18; then c beats a for
  // answering writes, and d beats b for notifying.
  it.each<[string, GattService[], string | null]>([
    [
      "its usual places",
      [service(VENDOR, "a:W", "b:n"), service(full("ffe0"), "x:W", "ffe2:w", "ffe1:i")],
      "ffe2 ffe1",
    ],
    ["any maker's service", [service(full("1801"), "s:W", "t:n"), service(VENDOR, "a:w", "b:i", "c:W", "d:n")], "c d"],
    ["nothing without both", [service(full("180a"), "s:W", "t:n"), service(VENDOR, "a:W")], null],
  ])("%s", (_name, services, expected) => {
    const chosen = pickWriteNotifyChars(services);
    expect(chosen && `${chosen.writeUuid} ${chosen.notifyUuid}`).toBe(expected);
  });
});

it.each<[string, string[], boolean]>([
  ["anything", ["91C59DA2FA4D4CFA9FD2B174F76667A5"], true],
  ["HPM_SNORE1", [], false],
  ["hpm", [], true],
  ["HPM2", [], false],
  ["br12-x", [], true],
  ["", [], false],
])("knows the advertisement of a thin mattress: %s", (name, services, expected) => {
  expect(isBrMattressAdvert(name, services)).toBe(expected);
});

// Text and raw bytes give the same state, and trailing zeros are ignored. Every plain object
// inherits "constructor", so a careless lookup in a table would find something for it.
it.each([
  [bytes("0200"), "success"],
  [Uint8Array.of(2, 0), "success"],
  [bytes("Connected\0\0"), "connected"],
  [bytes("constructor"), null],
])("reads the mattress's state %s", (told, expected) => expect(parseBrCmdNotify(told)).toBe(expected));

// In the last row sixteen hex digits follow the mark: too many for an address, and the proper one
// behind them isn't taken instead.
it.each([
  ["mac:3c:71:bf:2e:99:99 v:2.1.0", "3C71BF2E9999 2.1.0"],
  ["id 3c-71-bf-2e-99-99", "3C71BF2E9999 null"],
  ["mac:3c71bf2e99991234 3c71bf2e9999", null],
])("reads the mattress's address in %s", (text, expected) => {
  const info = parseBrDeviceInfo(text);
  expect(info && `${info.wifiMac} ${info.firmware}`).toBe(expected);
});

it("takes the address from the end of the advertisement, unless it is blank", () => {
  // Of eight bytes the last six count, so both nines fall away. Six zeros or fewer than six bytes
  // give null.
  const macs = [
    [9, 9, 0x3c, 0x71, 0xbf, 0x2e, 0x99, 0x9a],
    [0, 0, 0, 0, 0, 0],
    [1, 2],
  ].map((data) => bleMacFromAdvertising(Uint8Array.from(data)));
  expect(macs).toEqual(["3C71BF2E999A", null, null]);
});
