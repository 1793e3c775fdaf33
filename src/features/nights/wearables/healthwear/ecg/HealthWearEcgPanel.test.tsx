// @vitest-environment jsdom

import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen, within } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { MINUTE_MS } from "@/core/time";
import { persistEcgSession } from "@/features/nights/health/ecgStore";
import { updatePrivacyConsent } from "@/features/user/consent/consentStore";
import { healthwearNative } from "../healthwearNative";
import { HealthWearEcgPanel } from "./HealthWearEcgPanel";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const { band } = phone;
const DEVICE = { adapterId: "healthwear-band", deviceId: band.mac };
/**
 * Timers advance inside act so that the React updates they cause are applied before the next
 * query.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const says = (text: string | RegExp) => screen.queryAllByText(text).length > 0;
const press = async (name: string | RegExp, ms = 2000) => {
  fireEvent.click(screen.getByRole("button", { name }));
  await pass(ms);
};
const isSaidToBeKept = () => says(/^本机已保存本次报告/);

// The clock is faked before the connection is made. connect isn't awaited, because a timer it sets
// can run only once pass moves that clock.
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-06-08T20:00:00+08:00") });
  band.isInReach = true;
  void healthwearNative.connect(band.mac);
  await pass(2000);
});
afterEach(() => {
  band.dropLink();
  vi.useRealTimers();
});

it("shows trace, contact and heart rate, then the report, and never one ECG's wave beside another's report", async () => {
  await updatePrivacyConsent({ deviceHealthData: true });
  // An ECG from another phone, no longer in the band.
  const ai = { heartRate: 51, atrialFibrillation: true };
  const old = { ...DEVICE, startedAt: Date.now() - 90 * MINUTE_MS, endedAt: Date.now() - 89 * MINUTE_MS };
  // With no samples the phone has the conclusion alone, so opening this ECG must take the wave off
  // the screen.
  await persistEcgSession({ ...old, sampleCount: 3600, samples: [], ai });
  render(<HealthWearEcgPanel connected {...DEVICE} />);
  await pass(1000);
  await press("右手");
  await press("开始测量", 12_000);
  expect([says("正在测量"), says("接触良好"), says(/^6\d$/), says("实时波形"), says("开始测量")]).toEqual([
    ...[true, true, true, true],
    false,
  ]);
  await pass(10_000);
  expect([says("电极接触不良"), says("接触良好")]).toEqual([true, false]);
  // 12 s, 10 s and 45 s make 67 s since the press on Start, past the 60 s that a run lasts, so the
  // report is made and stored by now.
  await pass(45_000);
  expect([says("最近一次报告"), screen.getAllByText("正常心电图").length, isSaidToBeKept()]).toEqual([true, 2, true]);
  expect([says("心电波形"), band.calls().includes("ecg hand 1")]).toEqual([true, true]);

  // This ECG ended about 90 minutes before the newest session, far outside the one minute that
  // badgeOf allows.
  await press(/^疑似房颤/);
  expect([says("历史报告"), says("心电波形"), says(/^结论已从本机恢复/)]).toEqual([true, false, true]);
  // The new ECG again, now fetched from the band. Its report is dated one minute after the
  // record's start, close enough to the stored end to count as the latest. fetch passes no session
  // id, so nothing says that it is kept.
  await press(/SN 1$/);
  expect([says("最近一次报告"), says("心电波形"), isSaidToBeKept()]).toEqual([true, true, false]);
  const figures = within(screen.getByText("HRV").parentElement as HTMLElement);
  expect(figures.queryByText("46 ms")).not.toBeNull();
});
