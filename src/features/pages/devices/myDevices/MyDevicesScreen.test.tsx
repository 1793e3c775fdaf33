// @vitest-environment jsdom

import { act, fireEvent, render, screen } from "@testing-library/react";
import { scriptDevice } from "@tests/devices";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { connectDevice } from "@/features/nights/deviceCore/links/connect";
import { saveLastConnectedDevice } from "@/features/nights/deviceCore/links/lastDevice";
import { removeSavedDevice } from "@/features/nights/deviceCore/links/savedDevices";
import { registerDeviceFamilies } from "@/features/nights/deviceCore/registry";
import { addUserDevice, getUserDevices } from "@/features/nights/devices/userDevices";
import { AlertHost } from "@/platform/alert";
import MyDevicesScreen from "./MyDevicesScreen";

// No safe-area provider is mounted here, so the hook gets a fixed inset.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const ring = scriptDevice("crp-smart-ring");
const band = scriptDevice("healthwear-band", { mac: "B0:00:00:00:00:01" });
const bed = scriptDevice("qel-ib");
const mattress = scriptDevice("br-mattress", { mac: "3C71BF2E9999" });
let isOnline = true;
// Reads `isOnline` at each call, so a test can change the cloud's answer midway. The id is in
// lower case while the tests save "SN-2": the two match only once normalized.
bed.support.fetchOnlineStates = async () => [{ deviceId: "sn-2", online: isOnline }];
// Registered once for the whole file, so what one test changes on a scripted device is still there
// in the next.
registerDeviceFamilies([ring, band, bed, mattress].map(({ support }) => support));
// As a cloud list may still hold it: the same ring, written in another way.
const RING = { adapterId: "crp-smart-ring", deviceId: "a1b2c3d4e5f6" };
const BAND = { adapterId: "healthwear-band", deviceId: "B0:00:00:00:00:01" };

/**
 * Moves the fake clock inside `act`, so that state updates are rendered before the next check.
 * `pass(0)` just lets pending promises settle.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const cards = () => screen.queryAllByRole("button", { name: /^打开/ }).map((card) => card.getAttribute("aria-label"));
/**
 * Compares the full text of an element, since the summary puts its last word in a nested element
 * and a plain text query would miss the sentence.
 */
const says = (text: string) => screen.queryAllByText((_, element) => element?.textContent === text).length > 0;

beforeEach(() => void vi.useFakeTimers());
// Saved devices outlive the unmounted page, so they are removed here or the next test would start
// with them.
afterEach(async () => {
  for (const device of await getUserDevices()) await removeSavedDevice(device);
  vi.useRealTimers();
});

it("shows the list at once while the last device is brought back, and follows its link", async () => {
  await addUserDevice(RING);
  await saveLastConnectedDevice(RING);
  // Connecting takes 20 s: after `pass(0)` the page must still say that it is connecting, and 25 s
  // later that it is connected.
  ring.connectMs = 20_000;
  render(<MyDevicesScreen visible onClose={() => {}} />);
  await pass(0);
  expect([cards(), says("正在连接 crp-smart-ring name…")]).toEqual([["打开crp-smart-ring name详情"], true]);
  await pass(25_000);
  expect(says("crp-smart-ring name 已连接")).toBe(true);
  act(() => ring.dropLink());
  await pass(0);
  expect(says("当前未连接")).toBe(true);
});

it("follows what is linked and removed while another page lies above it", async () => {
  render(<MyDevicesScreen visible onClose={() => {}} />);
  await pass(0);
  expect(says("还没有添加设备")).toBe(true);
  await act(async () => {
    // Not awaited, because the clock that the connection runs on only moves with the next
    // statement.
    void connectDevice(BAND);
    await vi.advanceTimersByTimeAsync(10_000);
  });
  expect([cards(), says("healthwear-band name 已连接")]).toEqual([["打开healthwear-band name详情"], true]);
  await act(() => removeSavedDevice(BAND));
  expect(says("还没有添加设备")).toBe(true);
});

it("tells a bed that has come online since, once another device is in use", async () => {
  await addUserDevice({ adapterId: "qel-ib", deviceId: "SN-2", alias: "床垫" });
  isOnline = false;
  render(<MyDevicesScreen visible onClose={() => {}} />);
  await pass(0);
  expect(says("床垫 已离线")).toBe(true);
  isOnline = true;
  await act(async () => {
    void connectDevice(BAND);
    await vi.advanceTimersByTimeAsync(10_000);
  });
  // The page's first sentence and both devices.
  expect([says("已离线"), screen.getAllByText("已连接").length]).toEqual([false, 3]);
});

it("calls no mattress connected that its cloud says is off", async () => {
  render(<MyDevicesScreen visible onClose={() => {}} />);
  for (const online of [0, 1]) {
    // An `extra.online` of 0 counts as no link in `useActiveDevice`, so the sentence must be
    // missing in the first round and present in the second.
    mattress.extra = { online };
    await act(async () => {
      void connectDevice({ adapterId: "br-mattress", deviceId: "3C71BF2E9999" });
      await vi.advanceTimersByTimeAsync(10_000);
    });
    expect(says("br-mattress name 已连接")).toBe(online === 1);
  }
});

it("asks before a device goes, and says in the user's language why it could not", async () => {
  await addUserDevice({ adapterId: "qel-ib", deviceId: "SN-2", alias: "床垫" });
  // The raw English error must not reach the user: the alert is expected to show the Chinese
  // fallback for cloud beds.
  bed.adapter.unbind = () => Promise.reject(new Error("Network request failed"));
  render(
    <>
      <MyDevicesScreen visible onClose={() => {}} />
      <AlertHost />
    </>,
  );
  await pass(0);
  expect(says("床垫 已连接")).toBe(true);
  const press = async (name: string) => {
    // Takes the last match in document order, which is the one in the topmost layer when a name
    // occurs more than once.
    fireEvent.click(screen.getAllByRole("button", { name }).at(-1) as HTMLElement);
    await pass(500);
  };
  await press("管理床垫角色");
  await press("移除设备");
  expect(screen.getByText(/其他账号才能绑定/)).toBeTruthy();
  await press("移除");
  // A failed removal keeps the card, and the sheet stays open as well: the second try below
  // presses its remove row without opening it again.
  expect([says("解除账号绑定失败"), cards()]).toEqual([true, ["打开床垫详情"]]);
  bed.adapter.unbind = async () => {};
  await press("好");
  await press("移除设备");
  await press("移除");
  expect(cards()).toEqual([]);
});
