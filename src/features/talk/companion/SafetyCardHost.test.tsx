// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { invalidateMemoryScope } from "@/features/mind/memory/memoryScope";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { AppModal, AppTextInput, showToast, ToastOverlay } from "@/ui";
import { closeAllLayers } from "@/ui/layers";
import { SafetyCardHost } from "./SafetyCardHost";

// Fixed insets of zero let the host render without a safe area provider around it.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

/**
 * One second of fake time, with promises settled along the way, for windows to open, fade and
 * close.
 */
const pass = () => act(() => vi.advanceTimersByTimeAsync(1000));
const say = (text: string) => act(() => void hearDanger(text));
const card = () => screen.queryByTestId("companion-safety-alert");

/**
 * A sheet with a text field beside the host, so that a test can choose what lies beneath the card
 * and whether the conversation is in front.
 */
const shell = (isTalking: boolean, isSheetOpen: boolean) => (
  <>
    <AppModal visible={isSheetOpen} onRequestClose={() => undefined}>
      <AppTextInput aria-label="note" defaultValue="" />
    </AppModal>
    <SafetyCardHost isTalking={isTalking} />
  </>
);

beforeEach(() => {
  vi.useFakeTimers();
  phone.windows.areIPhones = true;
});
// The order matters: the danger and the layers are closed while the fake clock still runs, pass
// lets them finish, and only then do the phone's flag and real time return.
afterEach(async () => {
  dismissDanger();
  void closeAllLayers();
  await pass();
  phone.windows.areIPhones = false;
  vi.useRealTimers();
});

// An alarm heard in the conversation stays there: leaving the tab afterwards does not bring it up
// in the window.
it("leaves the card to the conversation while that is seen", async () => {
  const { rerender } = render(shell(true, false));
  say("我不想活了");
  await pass();
  expect(card()).toBeNull();
  rerender(shell(false, false));
  await pass();
  expect(card()).toBeNull();
});

// Unlike in the test above, the memory scope ends before the conversation goes, and the card then
// appears in the new shell. getByRole throws if it does not.
it("goes with its user to the login, when his session ends in the middle of the conversation", async () => {
  const talk = render(shell(true, false));
  say("我不想活了");
  act(invalidateMemoryScope);
  talk.unmount();
  render(shell(false, false));
  await pass();
  fireEvent.click(screen.getByRole("button", { name: "关闭提示" }));
  await pass();
  expect(card()).toBeNull();
});

it("leaves room for the answer to its question while the keyboard is up", async () => {
  render(shell(false, false));
  say("活着没意思");
  await pass();
  // The advice first, then the question. With the keyboard up only the advice gives way.
  const seen = () => [/请立即拨打/, /正在发生吗/].map((text) => screen.queryByText(text) !== null);
  expect(seen()).toEqual([true, true]);
  act(() => phone.keyboard.show());
  expect(seen()).toEqual([false, true]);
  act(() => phone.keyboard.hide());
  expect(seen()).toEqual([true, true]);
});

it("is covered by no passing word", async () => {
  render(
    <>
      <ToastOverlay />
      {shell(false, false)}
    </>,
  );
  act(() => showToast("已保存"));
  // Throws if the toast never appeared, so its absence later proves that the alarm removed it.
  screen.getByText("已保存");
  say("我不想活了");
  await act(() => vi.advanceTimersByTimeAsync(500));
  expect([card() === null, screen.queryByText("已保存")]).toEqual([false, null]);
});

// With isTalking true the card still comes to the window, because an open sheet hides the
// conversation.
it.each([false, true])(
  "lies above an open sheet, which it gives back (over the conversation: %s)",
  async (isTalking) => {
    render(shell(isTalking, true));
    await pass();
    fireEvent.change(screen.getByLabelText("note"), { target: { value: "我不想活了" } });
    say("我不想活了");
    await pass();
    // The last modal in document order is the topmost one, and the card must be inside it.
    expect([...document.querySelectorAll('[aria-modal="true"]')].at(-1)?.contains(card())).toBe(true);
    fireEvent.click(screen.getByRole("button", { name: "关闭提示" }));
    await pass();
    expect([card(), screen.getByLabelText<HTMLInputElement>("note").value]).toEqual([null, "我不想活了"]);
    expect(phone.windows.refusals).toEqual([]);
  },
);
