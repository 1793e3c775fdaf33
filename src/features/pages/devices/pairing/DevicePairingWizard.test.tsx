// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { scriptDevice } from "@tests/devices";
import { afterEach, expect, it, vi } from "vitest";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { registerDeviceFamilies } from "@/features/nights/deviceCore/registry";
import { actions as realActions } from "../control/control";
import { getSheet } from "../control/sheet";
import type { ControlActions, ControlState } from "../control/types";
import { DevicePairingWizard } from "./DevicePairingWizard";

// The wizard is rendered without a safe area provider, so the hook answers with a fixed bottom
// inset.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));
// Just these two families are registered, which is why the first test can expect exactly two type
// rows.
registerDeviceFamilies([scriptDevice("crp-smart-ring").support, scriptDevice("qel-ib").support]);
afterEach(() => {
  // The network test changes both settings; left in place, they would reach into whatever runs
  // next.
  vi.useRealTimers();
  phone.windows.areIPhones = false;
});

const calls: string[] = [];
/**
 * Every action is replaced by a recorder that joins its name, its string arguments and the values
 * of its object arguments. An empty value leaves a trace: set({ wifiSsid: "家", wifiPassword: "" })
 * is recorded as "set 家 ", with a space at the end.
 */
const actions = Object.fromEntries(
  Object.keys(realActions).map((name) => [
    name,
    (...args: object[]) =>
      void calls.push([name, ...args.flatMap((arg) => (typeof arg === "string" ? arg : Object.values(arg)))].join(" ")),
  ]),
) as unknown as ControlActions;

function open(first: Partial<ControlState> = {}) {
  calls.length = 0;
  // The given fields are laid over getSheet() and not over the previous render, so each change
  // must name every field it relies on.
  const wizard = (state: Partial<ControlState>) => (
    <DevicePairingWizard state={{ ...getSheet(), ...state }} actions={actions} />
  );
  const { rerender } = render(wizard(first));
  return (state: Partial<ControlState>) => rerender(wizard(state));
}
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
const buttons = () => screen.getAllByRole("button").map((button) => button.getAttribute("aria-label"));
const found = (adapterId: string, deviceId: string) =>
  ({ adapterId, deviceId, mac: deviceId, name: deviceId, connectionType: "ble" }) satisfies ScannedDevice;

it("offers what this build reaches, and begins to look at once", () => {
  open();
  expect(buttons()).toEqual(["crp-smart-ring name", "qel-ib name"]);
  press("crp-smart-ring name");
  press("← 更换类型");
  expect(calls).toEqual(["startPairingScan crp-smart-ring", "stopPairingScan", "stopWifiDeviceScan"]);
});

const RING = found("crp-smart-ring", "ring");
// The rows pin edge cases: 17 elapsed seconds are capped at 15, the bed is left out of a ring's
// scan, and an error offers a retry only when no device was found.
it.each<[string, Partial<ControlState>, string, string[]]>([
  ["while it looks", { scanning: true, scanElapsed: 17 }, "扫描中 15 / 15 秒 · 发现 0 个", ["停止扫描"]],
  ["with what it found", { devices: [RING, found("qel-ib", "bed")] }, "发现的设备", ["开始扫描", "连接 ring"]],
  ["with a hint beside it", { devices: [RING], scanError: "蓝牙已关" }, "蓝牙已关", ["开始扫描", "连接 ring"]],
  ["when it failed", { scanError: "蓝牙未开启" }, "蓝牙未开启", ["重试"]],
  ["when nothing was found", {}, "暂无设备", ["开始扫描"]],
])("has one button for the scan %s", (_name, state, text, shown) => {
  // The type must be chosen before the state changes. It is the wizard's own state and survives
  // the rerender.
  const change = open();
  press("crp-smart-ring name");
  change(state);
  expect(screen.getByText(text)).toBeTruthy();
  expect(buttons()).toEqual(["← 更换类型", ...shown]);
});

it("asks for the network once for each bed, unless it is known", async () => {
  vi.useFakeTimers();
  // An iPhone's windows go at once; the others wait for a browser's animation.
  phone.windows.areIPhones = true;
  phone.wifi.scan = async () => ({ networks: [{ ssid: " 家 ", frequency: 2437 }] });
  const change = open();
  press("qel-ib name");
  const isAskedFor = async (deviceId: string, wifiSsid = "") => {
    // A new device id remounts the form, which then decides afresh whether to open the list; the
    // same id keeps the form's state.
    change({ wifiKinds: ["qel-ib"], wifiSelected: found("qel-ib", deviceId), wifiSsid });
    await act(() => vi.advanceTimersByTimeAsync(1000));
    return screen.queryByText("选择 Wi‑Fi") !== null;
  };
  expect(await isAskedFor("one")).toBe(true);
  fireEvent.click(screen.getByText("家"));
  // The name is still empty for "one" here, yet the list stays shut because the form was not
  // remounted.
  expect([calls.at(-1), await isAskedFor("one")]).toEqual(["set 家", false]);
  expect([await isAskedFor("two", "家"), await isAskedFor("three")]).toEqual([false, true]);
  // A known name keeps the list closed, so the test opens it by pressing the field.
  await isAskedFor("four", "旧");
  press("Wi‑Fi，旧");
  await act(() => vi.advanceTimersByTimeAsync(1000));
  fireEvent.click(screen.getByText("家"));
  // The new network comes without the old one's password.
  expect(calls.at(-1)).toBe("set 家 ");
});
