// @vitest-environment jsdom

import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ToastOverlay } from "@/ui/Toast";
import { RingSingleVitalChart } from "../charts/RingSingleVitalChart";
import { CrpRingPanel } from "./CrpRingPanel";
import { crpNative } from "./crpNative";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const { ring } = phone;
/**
 * Moves the fake clock and lets pending promises settle inside act, so React has rendered the
 * outcome before the next expectation.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const says = (text: string | RegExp) => screen.queryAllByText(text).length > 0;

/**
 * The ring is connected first and given two seconds, because the panel is rendered as connected
 * and asks the ring as soon as it mounts. ToastOverlay is rendered beside it so that the toasts
 * can be found as text.
 */
async function open(section: "trends" | "monitors") {
  ring.isInReach = true;
  void crpNative.connect(ring.mac);
  await pass(2000);
  render(
    <>
      <CrpRingPanel connected steps={null} section={section} />
      <ToastOverlay />
    </>,
  );
}

beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-08T20:00:00+08:00") }));
afterEach(() => void vi.useRealTimers());

it("switches what the ring measures by itself, and says so when it doesn't", async () => {
  // The component starts with all switches on, so an unchecked one proves that the ring's state
  // was read.
  ring.monitors = { ...ring.monitors, hrv: false };
  await open("monitors");
  await pass(1000);
  const hrv = screen.getByRole<HTMLInputElement>("switch", { name: "定时 HRV" });
  expect(hrv.checked).toBe(false);
  fireEvent.click(hrv);
  await pass(1000);
  expect([ring.monitors.hrv, hrv.checked, says("HRV定时监测已开启")]).toEqual([true, true, true]);
  fireEvent.click(hrv);
  // No time passes between the click and the lost link, so the command to switch off can't succeed
  // and the switch must return to on.
  act(() => ring.dropLink());
  await pass(100);
  expect([hrv.checked, says("HRV设置失败")]).toEqual([true, true]);
});

it("names the night's lowest oxygen, which one cold hand may have brought", () => {
  const curve = (...values: number[]) =>
    render(<RingSingleVitalChart title="血氧" unit="%" color="" values={values} />);
  // The 0 stands for a missing measurement and 90 itself is not below 90, so neither may bring the
  // warning.
  curve(97, 0, 90);
  expect(says(/低于 90%/)).toBe(false);
  curve(97, 84, 96);
  expect(says(/^有一次低于 90%，最低 84%。手压着、戴松了也会测低。常常这样，就带着记录去看医生/)).toBe(true);
  curve(88, 84, 96);
  expect(says(/^有 2 次低于 90%，最低 84%/)).toBe(true);
});

it("shows one curve at a time, and ends its wait when the link is lost", async () => {
  await open("trends");
  expect(says("正在拉取定时历史…")).toBe(true);
  await pass(3000);
  expect([says(/^最近 \d+ · 27 个采样点$/), says("心率（bpm）")]).toEqual([true, true]);
  fireEvent.click(screen.getByRole("button", { name: /^血氧/ }));
  expect([says("心率（bpm）"), says("血氧（%）")]).toEqual([false, true]);
  fireEvent.click(screen.getByRole("button", { name: "昨日" }));
  await pass(100);
  // Yesterday's history is still being loaded here: the wait must end with a failure message
  // instead of going on for ever.
  act(() => ring.dropLink());
  await pass(100);
  expect([says("正在拉取定时历史…"), says("拉取定时历史失败")]).toEqual([false, true]);
});
