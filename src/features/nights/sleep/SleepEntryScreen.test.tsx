// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { getSleepNightsSync, loadSleepNights } from "./nightStore";
import SleepEntryScreen from "./SleepEntryScreen";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
afterEach(() => void vi.useRealTimers());

// An untouched page moves on to the new morning's date, while one with something typed keeps the
// date it was opened with.
it.each([
  ["untouched", false, "2026-06-09"],
  ["half filled in", true, "2026-06-08"],
])("left open overnight %s, writes to the night whose date it shows", async (_name, isTouched, nightDate) => {
  // Only Date is faked. Real timers keep running, which waitFor needs in order to poll.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T22:00+08:00") });
  Object.assign(globalThis, { phoneDisk: new Map() });
  await loadSleepNights();
  render(<SleepEntryScreen visible onClose={() => {}} />);
  const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });
  // A note alone is enough to make the draft count as typed.
  if (isTouched) type("备注（可选）", "隔壁装修");
  vi.setSystemTime(new Date("2026-06-09T07:30+08:00"));
  // Coming back to the foreground is what lets the open page notice the new day.
  act(() => phone.appState.set("active"));
  expect(screen.getByLabelText("日期")).toHaveProperty("value", `6月${Number(nightDate.slice(8))}日`);
  type("睡眠时长", "7");
  fireEvent.click(screen.getByRole("button", { name: "保存" }));
  // Saving is asynchronous, so the night appears some time after the press.
  await waitFor(() => expect(getSleepNightsSync().map((night) => night.nightDate)).toContain(nightDate));
});
