// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { AlertHost } from "@/platform/alert";
import { ToastOverlay } from "@/ui";
import { Bug } from "@/ui/lineIcons";
import { DevSectionRows } from "./DevSectionRows";
import type { Outcome } from "./table";

it("does one thing at a time, shows how things stand before it says so, and says what failed", async () => {
  // Will hold the promise's resolve, so that the test decides when the slow row ends.
  let finish = (_: Outcome) => {};
  const slow = vi.fn(
    () =>
      new Promise<Outcome>((resolve) => {
        finish = resolve;
      }),
  );
  const broken = vi.fn(() => Promise.reject(new Error("full")));
  // Fails if the outcome's dialog is already open when the refresh runs.
  const onDone = vi.fn(async () => expect(screen.queryByRole("alertdialog")).toBeNull());
  const rows = [
    { Icon: Bug, title: "慢", caption: "", working: "正在画…", act: slow },
    { Icon: Bug, title: "坏", caption: "", act: broken },
  ];
  render(
    <>
      <DevSectionRows title="调试" rows={rows} onDone={onDone} />
      <AlertHost />
      <ToastOverlay />
    </>,
  );
  const tap = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
  tap("慢");
  // The first tap's work is still pending, so this tap and the one on the other row are both
  // dropped: one call and none.
  tap("慢");
  tap("坏");
  expect([slow.mock.calls.length, broken.mock.calls.length]).toEqual([1, 0]);
  screen.getByText("正在画…");
  // Ending the work inside `act` lets the refresh, the dialog and the release of the lock settle.
  await act(async () => finish(["好了", "画完了"]));
  await screen.findByText("画完了");
  expect(onDone).toHaveBeenCalledOnce();
  tap("好");
  // The section takes taps again, so the failing row now runs, and its rejection shows up as a
  // toast, not a dialog.
  tap("坏");
  await screen.findByText("没有保存成功，请再试一次");
});
