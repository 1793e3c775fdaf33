/*
 * Fixes which texts count as model names and serial numbers, and how a bed is recognised by its
 * Bluetooth name or the code printed on it. The cases show what is forgiven, such as spaces around
 * a number and small letters, and what isn't.
 */
import { expect, it } from "vitest";
import { adapterIdForQelModel, isValidIotSn, qelSpecForAdapter } from "@/features/nights/beds/qelCatalog";
import { identifyQelBleName, parseIotSnFromQr, parseSnFromBleName } from "./serialNumbers";

it.each([
  [" qel ib ", "qel-ib"],
  ["QEL--ISWB", "qel-iswb"],
  ["QELIP", "qel-ip"],
  ["QEL_IB", null],
  [undefined, null],
])("knows the model %s as %s", (model, expected) => {
  expect(adapterIdForQelModel(model)).toBe(expected);
});

it("reads an old name of the mattress", () => {
  expect(qelSpecForAdapter("mqtt-iot")?.productKey).toBe("qel_ib");
  expect(qelSpecForAdapter("radar-bio")).toBeUndefined();
});

// Between 6 and 64 characters pass, with at least one digit and no hyphen in front: the "A" with
// 63 ones is the longest, with 64 it is too long.
it("knows a serial number", () => {
  const good = [" ab12cd ", "1A2B3C", `A${"1".repeat(63)}`, "AB-12_CD"];
  const bad = ["ABCDEF", "1A2B3", `A${"1".repeat(64)}`, "-1A2B3C", "AB12CD!", ""];
  expect([good.filter(isValidIotSn), bad.filter(isValidIotSn)]).toEqual([good, []]);
});

it.each([
  ["VQ-ISWB21200-A1B2C3", "qel-iswb", "A1B2C3"],
  ["VQN-0IB4321-K7Q2M9X4", "qel-ib", "K7Q2M9X4"],
  ["vq-ip23001-k7q2m9x4", "qel-ip", "K7Q2M9X4"],
  ["X VQ-0IB A1B2C3", "qel-ib", "A1B2C3"],
  ["VQ-ip23001-", "qel-ip", "IP23001"],
])("finds %s to be a %s", (name, adapterId, sn) => {
  expect(identifyQelBleName(name)).toEqual({ adapterId, sn });
});

it.each([["VQ-ISWB-"], ["ABC-A1B2C3"], [" "]])("finds no bed behind %j", (name) => {
  expect(identifyQelBleName(name)).toBeNull();
});

// "1234" is too short by itself, so the whole name is left, trimmed and in capitals.
it("takes a whole name where no piece is a number", () => {
  expect(parseSnFromBleName(" ab-1234 ")).toBe("AB-1234");
});

it.each([
  ["https://x.cn/bind?kind=2&sn=ab12cd34&v=1", "AB12CD34"],
  ["SN=AB12CD34", "AB12CD34"],
  ["https://x.cn/d/AB12CD34", "AB12CD34"],
  ["https://x.cn/q?sn=abc#K7Q2M9X4", "K7Q2M9X4"],
  [" ab-12-cd ", "AB-12-CD"],
  ["Sn=AB12CD34", null],
  ["sn=abc", null],
  ["HELLO", null],
  ["", null],
])("reads the code %j as %s", (text, expected) => {
  expect(parseIotSnFromQr(text)).toBe(expected);
});
