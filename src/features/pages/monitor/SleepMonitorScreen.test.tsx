// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaInsetsContext } from "react-native-safe-area-context";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { reloadSleepConsumption } from "@/features/nights/sleep/sleepRecords";
import { closeSleepInsightScope, openSleepInsightScope } from "@/features/user/account/insightScope";
import { updatePrivacyConsent } from "@/features/user/consent/consentStore";
import { getEnergyAccount } from "@/features/user/energy/energyStore";
import { alert } from "@/platform/alert";
import SleepMonitorScreen from "./SleepMonitorScreen";

// The spy keeps alerts from the platform and lets the test read what was said.
vi.mock("@/platform/alert", () => ({ alert: vi.fn() }));

const MINUTE_MS = 60_000;
const view = (visible = true) => (
  <SafeAreaInsetsContext value={{ top: 0, bottom: 0, left: 0, right: 0 }}>
    <SleepMonitorScreen visible={visible} onClose={vi.fn()} />
  </SafeAreaInsetsContext>
);
/**
 * Lets pending promises go on inside `act`, so the state they set is rendered before the next
 * check.
 */
const settle = () => act(() => new Promise((resolve) => setImmediate(resolve)));
const button = (name: string) => screen.getByRole("button", { name });
const press = async (name: string) => {
  fireEvent.click(button(name));
  // A press starts a chain of awaits, such as loading consent and then starting, so several turns
  // are given instead of one.
  for (let i = 0; i < 5; i++) await settle();
};
/**
 * Plays a night on the simulated phone and moves the clock along with it. `sleep(240)` is 239
 * minutes at 0.05 and one at 0.5, passed in 24 steps. `minutes` should be a multiple of 10: 235
 * would move the clock by 240.
 */
async function sleep(minutes: number, motion: number | null = 0.05) {
  phone.night.play([
    { minutes: minutes - 1, motion },
    { minutes: 1, motion: 0.5 },
  ]);
  for (let i = 0; i < minutes; i += 10) {
    // Settling after each step lets work begun by the timers finish before the clock moves on.
    vi.advanceTimersByTime(10 * MINUTE_MS);
    await settle();
  }
}

beforeEach(async () => {
  // `setImmediate` is left out of the list, as `settle` waits for it and would hang if it were
  // faked.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  vi.setSystemTime(new Date(2026, 5, 7, 23));
  await updatePrivacyConsent({ sleepMonitoring: true });
  // The argument is evaluated first, so the old scope is closed before the new one opens.
  openSleepInsightScope("guest:a", closeSleepInsightScope());
});
afterEach(() => {
  phone.night.end();
  vi.useRealTimers();
});

it("leads through the night, and pays for it once", async () => {
  render(view());
  phone.accelerometer.isAllowed = false;
  await press("开始睡眠监测");
  expect(alert).toHaveBeenCalledWith("需要权限", "请允许访问加速度计以进行睡眠监测", expect.anything());
  phone.accelerometer.isAllowed = true;

  await press("开始睡眠监测");
  expect(screen.getByText("0小时0分钟 · 只记录动作，没有录音").isConnected).toBe(true);
  await sleep(240);
  await press("结束监测，查看报告");
  // Begun at 23:00, four hours lead to 3:00, still in the night, so the pause comes instead of a
  // score.
  expect(screen.getByText("夜还没过完").isConnected).toBe(true);
  expect(screen.queryByText("睡眠评分")).toBeNull();

  await press("继续今晚的监测");
  await sleep(240);
  await press("结束监测，查看报告");
  // Four more hours lead to 7:00, and now the report follows at once.
  expect(screen.getByText("要加油哦").isConnected).toBe(true);
  const claim = button("领取 25 能量奖励");
  // Two clicks with no wait between them must pay 25 once, not 50.
  fireEvent.click(claim);
  fireEvent.click(claim);
  for (let i = 0; i < 5; i++) await settle();
  expect(button("已领取 ✓").getAttribute("aria-disabled")).toBe("true");
  expect(getEnergyAccount().balance).toBe(25);

  // The stored night bears the date of the morning, though the monitoring began on the evening
  // before.
  await upsertSleepNight({ nightDate: "2026-06-08", suspectedBreathEvents: 120 });
  await reloadSleepConsumption();
  for (let i = 0; i < 5; i++) await settle();
  expect(screen.getByText("昨晚记到 120 次可疑的呼吸事件，是什么要请医生看。").isConnected).toBe(true);
  expect(screen.queryByText("要加油哦")).toBeNull();

  await press("开始新的监测");
  expect(button("开始睡眠监测").isConnected).toBe(true);
});

it.each([
  ["Velmo昨晚很安静", 9, 0.05],
  ["这次没有听全", 11, null],
])("says of a night without a sound: %s", async (title, day, motion) => {
  // The cases play on different days, so neither falls on the night of another test.
  vi.setSystemTime(new Date(2026, 5, day, 23));
  await updatePrivacyConsent({ microphoneSnore: true });
  render(view());
  await press("开始睡眠监测");
  await sleep(240);
  // Only the second half differs: with `null` it is expected to count as time not listened to.
  await sleep(240, motion);
  await press("结束监测，查看报告");
  expect(screen.getByText(title).isConnected).toBe(true);
});
