/*
 * Runs scanPhoneWifiNetworks against the simulated phone, so that reading, merging and sorting are
 * checked together through the one public call.
 */
import { phone } from "@simulator/phone";
import { afterEach, expect, it } from "vitest";
import { scanPhoneWifiNetworks } from "./wifiNetworks";

// The simulated phone is shared by the tests; without this reset a refused permission or a fake
// scan would leak into the next.
afterEach(() => Object.assign(phone.wifi, { isAllowed: true, scan: null }));

/**
 * Arguments left out stay undefined, so the reader's defaults show: "c" comes out as -100 and 0.
 */
const heard = (ssid: unknown, rssi?: number, frequency?: number, secure?: boolean) => ({
  ssid,
  rssi,
  frequency,
  secure,
});

// Each row holds a title, what the phone hears, and the expected "name signal frequency" in order.
it.each([
  ["takes the weaker 2.4 GHz of a name", [heard("家", -40, 5180), heard("家", -80, 2412)], ["家 -80 2412"]],
  ["keeps 2.4 GHz against a stronger 5 GHz", [heard("家", -80, 2412), heard("家", -40, 5180)], ["家 -80 2412"]],
  [
    "keeps the stronger of a band, the first of equals",
    [heard("家", -60, 5180), heard("家", -60, 5200)],
    ["家 -60 5180"],
  ],
  [
    "puts the usable ones first, each group by its signal",
    [heard("a", -30, 5180), heard("b", -70, 2412), heard("c"), heard("d", -50, 2437)],
    ["d -50 2437", "b -70 2412", "a -30 5180", "c -100 0"],
  ],
  [
    "trims names and drops what has none",
    [heard(" 家 ", -50, 2412), heard("  ", -40, 2412), heard(7), null],
    ["家 -50 2412"],
  ],
])("%s", async (_name, networks, shown) => {
  phone.wifi.scan = async () => ({ networks });
  const result = await scanPhoneWifiNetworks();
  expect(result.networks.map(({ ssid, rssi, frequency }) => `${ssid} ${rssi} ${frequency}`)).toEqual(shown);
});

it("says why it can't look, and asks for no permission in vain", async () => {
  phone.wifi.isAllowed = false;
  // Permission is refused here too, yet the missing scan is what gets reported: it is checked
  // first.
  await expect(scanPhoneWifiNetworks()).rejects.toThrow("不支持扫描");
  phone.wifi.scan = async () => ({ locationEnabled: false, currentSsid: "家" });
  await expect(scanPhoneWifiNetworks()).rejects.toThrow("定位权限");
  phone.wifi.isAllowed = true;
  expect(await scanPhoneWifiNetworks()).toEqual({ networks: [], currentSsid: "家", locationEnabled: false });
});
