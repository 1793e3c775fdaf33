// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { getSleepNightsSync, loadSleepNights, resetSleepNightsMemory } from "@/features/nights/sleep/nightStore";
import { getSleepInsightGeneration, openSleepInsightScope } from "@/features/user/account/insightScope";
import MorningCheckInSheet from "./MorningCheckInSheet";

// Warnings during these tests are muted.
vi.spyOn(console, "warn").mockImplementation(() => {});
// The sheet is rendered without a provider for the safe area, so the hook is replaced by one with
// a bottom inset of 0.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

// Only Date is faked; real timers keep waitFor polling. The stored nights go first, then the copy
// in memory, then both are read anew, so no case sees the nights of another. The scope must be
// open, because saving returns early without one.
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00+08:00") });
  await phone.storage.store.removeItem("@velmo_sleep_nights");
  resetSleepNightsMemory();
  await loadSleepNights();
  openSleepInsightScope("user:1", getSleepInsightGeneration());
});
afterEach(() => void vi.useRealTimers());

// Every case opens the sheet on 8 June and moves the clock to 11 June. A touch before the move
// keeps 8 June; at half past three the night is still that of 10 June.
it.each([
  ["asks about the new night where nothing was answered", "08:00", false, "昨夜睡得怎样？", "昨天", "2026-06-11"],
  ["names the night that was half told", "08:00", true, "6月8日睡眠打卡", "前一天", "2026-06-08"],
  ["names yesterday's night to who lies awake", "03:30", false, "6月10日睡眠打卡", "前一天", "2026-06-10"],
])("left open for three days %s", async (_name, time, isTouched, title, dayBefore, nightDate) => {
  const onClose = vi.fn();
  render(<MorningCheckInSheet visible onClose={onClose} />);
  const choose = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
  if (isTouched) choose("一般");
  vi.setSystemTime(new Date(`2026-06-11T${time}+08:00`));
  // Coming back to the foreground makes the open sheet look at the clock again.
  act(() => phone.appState.set("active"));
  for (const text of [title, `${dayBefore}午睡（可选）`, `${dayBefore} 14 点后咖啡因（可选）`]) {
    expect(screen.getByText(text)).toBeTruthy();
  }
  // The mood is chosen once in every case, either before the clock moves or after it.
  if (!isTouched) choose("一般");
  choose("23:00 前");
  choose("完成晨间打卡");
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(getSleepNightsSync().map((night) => [night.nightDate, night.subjectiveMood])).toEqual([[nightDate, 2]]);
});
