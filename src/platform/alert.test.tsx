// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { Alert } from "react-native";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { AlertHost, alert } from "./alert";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const titles = () => screen.queryAllByRole("alertdialog").map((dialog) => dialog.getAttribute("aria-label"));
/**
 * `act` has React apply what the timers changed before the next expectation looks.
 */
const pass = (ms: number) => act(() => void vi.advanceTimersByTime(ms));

it("shows one dialog after the other, those from before the host too, and answers each", () => {
  const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()];
  // No host is rendered yet, so this one has to be kept until there is one.
  alert("删除？", "无法恢复", [
    { text: "取消", style: "cancel", onPress: first },
    { text: "删除", style: "destructive" },
  ]);
  render(<AlertHost />);
  alert("继续？", undefined, [{ text: "是", onPress: second }, { text: "否" }]);
  alert("完成");
  // The second half of a double tap answers nothing.
  pass(390);
  expect(titles()).toEqual([]);
  // 390 + 10 makes the 400 ms for which a dialog holds back.
  pass(10);
  expect(titles()).toEqual(["删除？"]);
  expect(document.activeElement).toBe(screen.getByRole("alertdialog"));
  // Escape counts as the button with the "cancel" style, so its handler runs.
  fireEvent.keyUp(document, { key: "Escape" });
  expect(first).toHaveBeenCalledOnce();

  expect(titles()).toEqual([]);
  pass(400);
  expect(titles()).toEqual(["继续？"]);
  // Neither button here has that style, so Escape leaves the dialog open.
  fireEvent.keyUp(document, { key: "Escape" });
  expect(titles()).toEqual(["继续？"]);
  // Asked from within a button's handler, this one lines up behind "完成", which is already waiting.
  second.mockImplementation(() => alert("还有", "", [{ text: "嗯", onPress: third }]));
  fireEvent.click(screen.getByRole("button", { name: "是" }));

  pass(400);
  expect(titles()).toEqual(["完成"]);
  fireEvent.click(screen.getByRole("button", { name: "好" }));
  pass(400);
  fireEvent.click(screen.getByRole("button", { name: "嗯" }));
  expect(third).toHaveBeenCalledOnce();
  expect(titles()).toEqual([]);
});

it("has a phone's dialogs wait for each other, but not for ever", async () => {
  // The stub never reports a button, so only the time limit can let the second dialog through: not
  // yet after 50 s, but by 61 s.
  const shown = vi.spyOn(Alert, "alert").mockReturnValue();
  const phone = await vi.importActual<typeof import("./alert")>("./alert.tsx");
  for (const title of ["删除？", "连接断开"]) phone.alert(title);
  pass(50_000);
  expect(shown.mock.calls.map(([title]) => title)).toEqual(["删除？"]);
  pass(11_000);
  expect(shown.mock.calls.map(([title]) => title)).toEqual(["删除？", "连接断开"]);
});

it("asks the next question once somebody has stopped tapping", () => {
  render(<AlertHost />);
  alert("再次确认");
  // Every tap starts the wait anew: 640 ms pass in all, but never 400 without a tap.
  for (let taps = 0; taps < 4; taps += 1) {
    pass(160);
    fireEvent.mouseDown(document.body);
    expect(titles()).toEqual([]);
  }
  pass(400);
  expect(titles()).toEqual(["再次确认"]);
  fireEvent.click(screen.getByRole("button", { name: "好" }));
});

it("has nobody delete his account who taps three times a second", () => {
  render(<AlertHost />);
  const onDelete = vi.fn();
  alert("注销账号", "", [
    { text: "确认注销", onPress: () => alert("再次确认", "", [{ text: "确定注销", onPress: onDelete }]) },
  ]);
  pass(1000);
  for (let taps = 0; taps < 5; taps += 1) {
    // Once the first dialog is closed there is no button, and the remaining taps land on the page.
    // At 333 ms apart they keep the second question from appearing under the finger.
    const button = screen.queryByRole("button") ?? document.body;
    fireEvent.mouseDown(button);
    fireEvent.click(button);
    pass(333);
  }
  expect(onDelete).not.toHaveBeenCalled();
  // The last tap was 333 ms ago; 400 more surely complete the pause.
  pass(400);
  fireEvent.click(screen.getByRole("button"));
  expect(onDelete).toHaveBeenCalledOnce();
});

it("asks nothing twice at a time", () => {
  render(<AlertHost />);
  const [login, cancel] = [vi.fn(), vi.fn()];
  const ask = () =>
    alert("请先登录", "", [
      { text: "取消", style: "cancel", onPress: cancel },
      { text: "去登录", onPress: login },
    ]);
  ask();
  ask();
  // Of two equal questions one is cancelled at once, so its caller still gets an answer.
  expect(cancel).toHaveBeenCalledOnce();
  pass(400);
  fireEvent.click(screen.getByRole("button", { name: "去登录" }));
  pass(700);
  // After the login button, 700 ms would be enough for a second copy to show, had one been kept.
  expect([titles(), login.mock.calls.length]).toEqual([[], 1]);
});
