// @vitest-environment jsdom

import { phone } from "@simulator/phone";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ToastOverlay } from "@/ui/Toast";
import { HealthWearBandPanel } from "./HealthWearBandPanel";
import { HealthWearOtaPanel } from "./HealthWearOtaPanel";
import { HealthWearSettingsPanel } from "./HealthWearSettingsPanel";
import { HealthWearSportPanel } from "./HealthWearSportPanel";
import { healthwearNative } from "./healthwearNative";

// Keeps the expected warnings of refused or broken calls out of the test output.
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const { band } = phone;
/**
 * Timers are faked, so nothing that waits goes on until this is called; `act` lets React apply the
 * updates that follow.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const says = (text: string | RegExp) => screen.queryAllByText(text).length > 0;
const press = async (name: string | RegExp, ms = 500) => {
  fireEvent.click(screen.getByRole("button", { name }));
  await pass(ms);
};
const switchOf = (name: string) => screen.getByRole<HTMLInputElement>("switch", { name });
const turn = async (name: string) => {
  fireEvent.click(switchOf(name));
  await pass(500);
};
/**
 * Only changes the text. Where a field acts on being left, the test must also fire a blur.
 */
const type = (name: string, value: string) => fireEvent.change(screen.getByLabelText(name), { target: { value } });

/** As for somebody who comes back to the device's page. */
async function open(panel: ReactNode) {
  // The old panel is unmounted first, so whatever the new one still shows was kept outside the
  // component.
  cleanup();
  render(
    <>
      {panel}
      <ToastOverlay />
    </>,
  );
  await pass(500);
}

beforeEach(async () => {
  // A fixed time with its offset, since the tests compare clock times and days on the screen.
  vi.useFakeTimers({ now: new Date("2026-06-08T20:00:00+08:00") });
  band.isInReach = true;
  // Not awaited: the connection needs the faked time that the next line lets pass, so awaiting it
  // here would hang.
  void healthwearNative.connect(band.mac);
  await pass(2000);
});
afterEach(() => {
  // The native state is shared by the tests of this file, so the link mustn't stay up into the
  // next one.
  band.dropLink();
  vi.useRealTimers();
});

// One long story on a single link: accept, change, refuse, reopen, and then change the band. Later
// steps build on the settings made before.
it("shows what the band has accepted, also when its page is opened again, and of each band its own", async () => {
  await open(<HealthWearSettingsPanel connected />);
  expect([switchOf("定时心率监测").checked, switchOf("心率过高告警").checked]).toEqual([true, false]);
  // Full-width digits, as a Chinese keyboard may type them, must be read as 120.
  type("心率阈值", "１２０");
  await turn("心率过高告警");
  expect([band.settings.heartAlarm, says("心率告警已开启 (>120)")]).toEqual([[true, 120], true]);
  // The alarm that is on takes a new limit at once.
  type("心率阈值", "130");
  fireEvent.blur(screen.getByLabelText("心率阈值"));
  await pass(500);
  expect(band.settings.heartAlarm).toEqual([true, 130]);

  // One step of 5 leads to the 15 minutes expected below, so the interval stood at 10.
  await press("调整监测间隔 (+5 分钟)");
  await turn("定时体温监测");
  expect(band.settings.temperatureMonitor).toEqual([true, 15]);
  // After a refusal the switch must stay off, as it shows what the band accepted and not what was
  // pressed.
  band.refuses = ["setSpo2Alarm"];
  await turn("血氧过低告警");
  expect([switchOf("血氧过低告警").checked, says("血氧告警设置失败")]).toEqual([false, true]);

  // 999 is turned down before it reaches the band, whose goal stays at 8000.
  type("步数目标", "999");
  await press("保存步数目标");
  expect([band.settings.stepGoal, says("请输入有效步数目标")]).toEqual([8000, true]);
  type("步数目标", "12000步");
  await press("保存步数目标");
  expect(band.settings.stepGoal).toBe(12_000);

  await open(<HealthWearSettingsPanel connected />);
  const shown = ["定时体温监测", "心率过高告警", "血氧过低告警"].map((name) => switchOf(name).checked);
  expect([shown, says("15 分钟"), screen.getByLabelText("心率阈值")]).toMatchObject([
    [true, true, false],
    true,
    { value: "130" },
  ]);

  band.dropLink();
  // Another band under the same panel: the alarm that was accepted by the first mustn't show as
  // on.
  band.mac = "E2:0B:9C:44:7A:11";
  void healthwearNative.connect(band.mac);
  await pass(2000);
  await open(<HealthWearSettingsPanel connected />);
  expect(switchOf("心率过高告警").checked).toBe(false);
});

it("ends a run that was begun before its page was left, and lists it", async () => {
  await open(<HealthWearSportPanel connected />);
  expect(says("运动历史")).toBe(false);
  await press("跑步");
  await open(<HealthWearSportPanel connected />);
  // A run begun before the page was left still blocks the start of another sport.
  expect(screen.getByRole<HTMLButtonElement>("button", { name: "步行" })).toMatchObject({ disabled: true });
  await pass(20 * 60_000);
  // Waits longer than a usual press, as the finished run must also appear in the history.
  await press("结束运动", 4000);
  expect([says("运动历史"), says("2402 步 · 80 kcal · 20 分"), says("结束运动")]).toEqual([true, true, false]);
});

it("draws what was recorded, with its day, and ends the wait when the link is lost", async () => {
  await open(<HealthWearBandPanel connected steps={null} />);
  expect(says(/^暂无趋势数据/)).toBe(true);
  await press("同步", 3000);
  expect([says(/^最近 \d+bpm · 27 个采样点 · 19:30$/), says("心率（bpm）")]).toEqual([true, true]);
  // Choosing blood pressure replaces the heart rate curve, so the label of the latter must be
  // gone.
  await press(/^血压/);
  expect([says("最近 122mmHg · 1 个采样点 · 6月5日 09:00"), says("收缩压（mmHg）"), says("心率（bpm）")]).toEqual([
    true,
    true,
    false,
  ]);
  // Only 100 ms, where the full sync above was given 3000, so the link drops while the sync is
  // still running.
  await press("同步", 100);
  act(() => band.dropLink());
  await pass(100);
  expect([says("设备未连接"), screen.getByRole("button", { name: "同步" }).getAttribute("aria-busy")]).toEqual([
    true,
    "false",
  ]);
});

// Both ways an upgrade can end: with a final answer from the native call, or with none, so that
// success has to be found out another way.
it.each([false, true])("follows an upgrade over the band's restart (without a last word: %s)", async (endsSilently) => {
  band.endsSilently = endsSilently;
  band.firmware = "2.0.1";
  // Makes the old version known before the upgrade, so that the new one can be told from it
  // afterwards.
  void healthwearNative.refreshBandData();
  await pass(500);
  await open(<HealthWearOtaPanel connected />);
  await press("开始升级");
  expect(says("请填写固件包绝对路径")).toBe(true);
  type("固件包绝对路径", " /sdcard/Download/firmware.bin ");
  await press("开始升级", 4500);
  expect(says("升级进度 60%")).toBe(true);
  // Leaves only the toasts on the screen: the upgrade must finish, and say so, without its panel.
  await open(null);
  await pass(4500);
  // With a last word the success shows by now; without one it mustn't be claimed yet.
  expect(says("固件升级完成")).toBe(!endsSilently);
  await pass(30_000);
  // The toast is looked for only in the silent case; in the other, the first item is simply false.
  // The new version must be held in both.
  expect([endsSilently && says("固件升级完成"), healthwearNative.getVitals().firmwareVersion]).toEqual([
    endsSilently,
    "2.1.0",
  ]);
});
