// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { resetUserFactLedgerForAccountSwitch } from "@/features/mind/memory/facts/userFactLedger";
import { addMemory, clearAllMemories } from "@/features/mind/memory/memoryOperations";
import { getMemoriesSync } from "@/features/mind/memory/memoryStore";
import * as nightStore from "@/features/nights/sleep/nightStore";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { AlertHost } from "@/platform/alert";
import { kv } from "@/platform/kv";
import { formatRelativeTime } from "./relativeTime";
import { UserContextProfileScreen } from "./UserContextProfileScreen";

// Vitest hoists this above the imports, so the stores imported at the top already get the test
// kit's database.
vi.mock("@/platform/database", () => import("@tests/kits/database"));

/**
 * A zero timeout ends after the promises already queued, and `act` then applies the state they
 * set.
 */
const settle = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve))));
/**
 * `AlertHost` stands beside the screen so that an alert the screen raises can be found as a
 * dialog.
 */
async function open() {
  render(
    <SafeAreaProvider>
      <UserContextProfileScreen profile={defaultProfile} onBack={() => undefined} />
      <AlertHost />
    </SafeAreaProvider>,
  );
  await settle();
}
/**
 * `getByRole` throws unless exactly one switch is shown, so a test using this must keep a single
 * memory.
 */
const toggle = () => screen.getByRole("switch") as HTMLInputElement;

// Memories and the fact ledger outlive a rendered screen, so both are emptied before each test.
beforeEach(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  await clearAllMemories();
  await resetUserFactLedgerForAccountSwitch();
});
afterEach(() => void vi.restoreAllMocks());

// The second half stores a memory and then lets reading the nights fail: the invitation shows
// although something is known. `cleanup` removes the first screen, or the text could be found
// twice.
it("shows nothing but an invitation while nothing is known or can be read", async () => {
  await open();
  expect(screen.getByText(/^Velmo还在了解你。/)).toBeTruthy();
  cleanup();
  await addMemory({ kind: "preference", source: "user", salience: 0.8, text: "喜欢雨声" });
  vi.spyOn(nightStore, "loadSleepNights").mockRejectedValueOnce(new Error("locked"));
  await open();
  expect(screen.getByText(/^Velmo还在了解你。/)).toBeTruthy();
});

it("switches a memory itself off, and says when that was not stored", async () => {
  await addMemory({ kind: "preference", source: "user", salience: 0.8, text: "喜欢雨声" });
  await open();
  expect(screen.getByText("你让我记住的、聊天里提到的事 · 1 条")).toBeTruthy();
  // Set after the memory is stored and the screen is open, so the single rejection meets the
  // switch's own write.
  vi.spyOn(kv, "setItem").mockRejectedValueOnce(new Error("full"));
  fireEvent.click(toggle());
  await settle();
  expect((await screen.findByRole("alertdialog")).textContent).toContain("设置未保存");
  fireEvent.click(screen.getByRole("button", { name: "好" }));
  // A failed write leaves the switch as it was stored, still on.
  expect(toggle().checked).toBe(true);

  // The rejection is used up, so this click goes through to storage.
  fireEvent.click(toggle());
  await settle();
  // Checks the memory itself as well as the switch, which alone would not prove that anything was
  // stored.
  expect([toggle().checked, getMemoriesSync()[0]?.aiEligible]).toEqual([false, false]);
});

// Against a clock at 08:00, the rows sit near the limits: 59 seconds, 59 minutes, 61 minutes
// rounded down to one hour, and exactly 24 hours, which is already a date. That last label is in
// local time, so it needs a zone at +08:00.
it.each([
  [null, "暂无"],
  ["2026-06-08T07:59:01+08:00", "刚刚"],
  ["2026-06-08T07:01:00+08:00", "59 分钟前"],
  ["2026-06-08T06:59:00+08:00", "1 小时前"],
  ["2026-06-07T08:00:00+08:00", "6/7 08:00"],
])("tells how long ago something was: %s", (time, label) => {
  // Only `Date` is faked; timers keep running for real.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00:00+08:00") });
  expect(formatRelativeTime(time)).toBe(label);
  vi.useRealTimers();
});
