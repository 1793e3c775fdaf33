// @vitest-environment jsdom

import { act, fireEvent, render, screen } from "@testing-library/react";
import { openPhone } from "@tests/kits/wearablePhone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const PILLOW = { adapterId: "snore-pillow", deviceId: "F8346DEE858A" };
/**
 * A day and time of June 2026 in UTC+8, whatever the zone of the machine.
 */
const at = (time: string) => Date.parse(`2026-06-${time}+08:00`);
/**
 * Inside act, so that what the timers change is rendered before the next check.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/** Goes straight to this time: the hours in between bring nothing new. */
const until = (time: string) => {
  // Setting the clock fires no timer; the two seconds after it let the running ones see the new
  // time.
  vi.setSystemTime(at(time));
  return pass(2000);
};
const says = (text: string | RegExp) => screen.queryAllByText(text).length > 0;
const guard = () => screen.getByRole<HTMLInputElement>("switch", { name: "App 自动止鼾" });
/**
 * Finds the button by its accessible name and leaves three seconds for the answer and its
 * rendering.
 */
const press = async (name: string) => {
  fireEvent.click(screen.getByRole("button", { name }));
  await pass(3000);
};

let app: Awaited<ReturnType<typeof openPhone>>;
/**
 * Renders the same tree again with another linkReady: the panel stays mounted and keeps its state.
 */
let show: (linkReady: boolean) => void;

/** A linked pillow, with the panel open as its page draws it. */
async function open(now: string, prepare: (pillow: typeof app.phone.pillow) => void = () => {}) {
  app = await openPhone(({ pillow }) => {
    pillow.isInReach = true;
    prepare(pillow);
  }, `2026-06-${now}+08:00`);
  // Loaded only once the phone stands, unlike the imports at the top.
  const [{ pillowFamily }, { SnorePillowPanel }, { ToastOverlay }, { AlertHost }] = await Promise.all([
    import("./family"),
    import("./SnorePillowPanel"),
    import("@/ui/Toast"),
    import("@/platform/alert"),
  ]);
  app.registerDeviceFamilies([pillowFamily]);
  // Not awaited: under fake timers whatever waits for time stands still until the next line moves
  // the clock.
  void app.connectDevice(PILLOW);
  await pass(10_000);
  // The toasts and the questions are drawn outside the panel, so the tests need their hosts beside
  // it.
  const page = (linkReady: boolean) => (
    <>
      <SnorePillowPanel
        connected
        linkReady={linkReady}
        macSuffix={PILLOW.deviceId}
        onRefresh={() => void app.pullLastData()}
      />
      <ToastOverlay />
      <AlertHost />
    </>
  );
  // Begins without a link, so that a test can see the panel before it is ready.
  const { rerender } = render(page(false));
  show = (linkReady) => rerender(page(linkReady));
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("goes on against snoring after a night in which the link was lost under the open panel", async () => {
  await open("08T23:30:00");
  const { pillow } = app.phone;
  expect([says("连接中…"), guard().disabled]).toEqual([true, true]);
  show(true);
  await pass(5000);
  fireEvent.click(guard());
  await pass(1000);
  expect([guard().checked, pillow.isOnGuard(), says("App 自动止鼾已开启")]).toEqual([true, true, true]);

  await until("09T02:00:00");
  // The loss is told twice, to the phone and to the panel, as it would reach the open page; a
  // minute later both come back.
  act(() => pillow.dropLink());
  show(false);
  await pass(60_000);
  act(() => pillow.link());
  show(true);
  await until("09T03:10:00");
  pillow.isLainOn = true;
  pillow.snore();
  await until("09T07:00:00");
  // Nobody has touched the switch since the loss: app and pillow must both have kept the guard.
  expect([guard().checked, pillow.isOnGuard()]).toEqual([true, true]);
  // From the snore soon after 03:10 to 07:00 nearly 3 hours 50 minutes pass, which the text rounds
  // down to 3.
  expect([says("有人在枕 · App 止鼾中"), says("最近 App 止鼾 · 3 小时前")]).toEqual([true, true]);
  expect(pillow.calls().filter((call) => call === "stopDeviceOutput")).toHaveLength(1);
});

it("tells the last of several nights, in its pieces, and clears the pillow only after a question", async () => {
  // One number for each hour of sleep; the vibrations follow the snores but stop at 2.
  const night = (...snores: number[]) => snores.map((snore) => ({ snore, stop: Math.min(snore, 2) }));
  await open("08T08:00:00", (pillow) => {
    pillow.sleep(at("06T06:40"), night(90));
    pillow.sleep(at("07T06:40"), night(40, 50));
    pillow.sleep(at("08T06:40"), night(3, 0, 5, 2, 7, 1, 4, 6));
  });
  show(true);
  await pass(5000);
  // Takes the first place where each label stands; Stat draws the number right before its label.
  const counts = ["打鼾", "止鼾", "体动次"].map((label) => screen.getAllByText(label)[0]?.previousSibling?.textContent);
  // Of the last night alone: 3 + 0 + 5 + 2 + 7 + 1 + 4 + 6 snores, and 2 + 0 + 2 + 2 + 2 + 1 + 2 +
  // 2 vibrations.
  expect(counts).toEqual(["28", "13", "232"]);
  expect([says("昨夜统计"), says("昨夜分段报告"), screen.getAllByText(/^片段 \d$/).length]).toEqual([true, true, 8]);
  // 56 minutes, or 28 slots: the piece is trimmed to its movements and so falls short of the hour.
  expect(says("05:42 – 06:38")).toBe(true);

  const { pillow } = app.phone;
  await press("清空本地记录");
  await press("取消");
  // The hours of all three nights, 1 + 2 + 8, are still there after the refusal.
  expect(pillow.hours).toHaveLength(11);
  await press("清空本地记录");
  await press("清空");
  expect([pillow.hours.length, says("昨夜分段报告"), says("同步昨夜记录后显示打鼾/止鼾/体动分布")]).toEqual([
    0,
    false,
    true,
  ]);
});

it("sends what was chosen, and says what the pillow refuses in the user's words", async () => {
  await open("08T21:00:00");
  const { pillow } = app.phone;
  show(true);
  await pass(5000);
  // More than one setting offers this label. The first belongs to the snoring, as the next check
  // shows: it goes to 8 while the noise stays at 5.
  fireEvent.click(screen.getAllByRole("radio", { name: "高" })[0]!);
  await pass(1000);
  expect([pillow.snoreSensitivity, pillow.noiseSensitivity]).toEqual([8, 5]);
  expect([says("灵敏度已更新（止鼾 8 · 噪声 5）"), says("当前 · 振动 5 档 · 止鼾 8 · 噪声 5")]).toEqual([true, true]);
  await press("试震一下");
  expect(pillow.calls()).toContain("vibrate 5");

  // The panel is not told of the loss, so the switch can still be pressed. It must fall back to
  // off and give a readable text.
  act(() => pillow.dropLink());
  fireEvent.click(guard());
  await pass(500);
  expect([guard().checked, says("设置失败")]).toEqual([false, true]);
});
