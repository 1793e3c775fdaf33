// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { AccessibilityInfo, Platform, type TextInputProps } from "react-native";
import { describe, expect, it, vi } from "vitest";
import { registerNoteEar } from "@/core/noteEar";
import { AppSheet } from "./AppSheet";
import { Button } from "./Button";
import { DrawnEmoji } from "./DrawnEmoji";
import { H5Lead } from "./h5/H5Lead";
import { ListRow } from "./ListRow";
import { AppText, AppTextInput } from "./reading/AppText";
import { ReadingPreferencesProvider } from "./reading/ReadingPreferencesProvider";
import { updateReadingPreferences } from "./reading/readingStore";
import { LiveText } from "./spoken";
import { showToast, ToastOverlay } from "./Toast";

// Sheets and toasts can then render without a safe-area provider around them, with an inset of 0.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

// The reading size lives in a store outside React, so it is set before the first render and put
// back at the end, or later tests would start with large text.
it("enlarges a nested text once: by itself if it has a size, else with its parent", async () => {
  await updateReadingPreferences({ size: "large" });
  render(
    <ReadingPreferencesProvider>
      <AppText style={{ fontSize: 20 }}>
        <AppText>inherits</AppText>
        <AppText style={{ fontSize: 14 }}>its own</AppText>
      </AppText>
      <AppText>plain</AppText>
    </ReadingPreferencesProvider>,
  );
  const sizes = ["inherits", "its own", "plain"].map((text) => screen.getByText(text).style.fontSize);
  // The text without a size of its own has an empty fontSize and inherits its parent's 23px, up
  // from 20. Were it enlarged by itself too, it would grow twice.
  expect(sizes).toEqual(["", "16px", "16px"]);
  expect(screen.getByText("inherits").parentElement?.style.fontSize).toBe("23px");
  // Runs inside act because the mounted texts render again; the 14px below shows that they follow
  // the store while on screen.
  await act(() => updateReadingPreferences({ size: "standard" }));
  expect(screen.getByText("its own").style.fontSize).toBe("14px");
});

/**
 * A small form that keeps two values apart: the field shows what was typed, the status what
 * onChangeText handed on. The button empties the state, as sending does.
 */
function Name(field: TextInputProps) {
  const [name, setName] = useState("");
  return (
    <>
      <AppTextInput aria-label="昵称" value={name} onChangeText={setName} maxLength={12} {...field} />
      <Button label="发送" onPress={() => setName("")} />
      <AppText role="status">{name}</AppText>
    </>
  );
}

it("lets a short field hold the pinyin of a long name, and hands on no more than its length", () => {
  // What it cuts off is heard a moment later: not in the next test.
  vi.useFakeTimers();
  render(<Name />);
  const field = screen.getByRole<HTMLInputElement>("textbox");
  const type = (value: string) => {
    fireEvent.change(field, { target: { value } });
    return [field.value, screen.getByRole("status").textContent];
  };
  // U+2006 is the thin space that a pinyin keyboard puts between syllables. With two of them the
  // text has 14 characters, over the limit of 12, yet the field keeps it; without them exactly 12
  // are handed on.
  expect(type("xiao\u2006yue\u2006liang")).toEqual(["xiao\u2006yue\u2006liang", "xiaoyueliang"]);
  expect(type("小月亮")).toEqual(["小月亮", "小月亮"]);
  // The field still holds 14 letters while the state has the first 12. Only the blur below brings
  // the field back to what was handed on.
  expect(type("Christopherson")).toEqual(["Christopherson", "Christophers"]);
  fireEvent.blur(field);
  expect(field.value).toBe("Christophers");
  // Unmounting comes before the timers run, so that work left by the field ends on the fake clock
  // and not in a later test.
  cleanup();
  vi.runAllTimers();
  vi.useRealTimers();
});

// Each case ends the typing in another way. The second one both leaves the field and sends, two
// occasions to report the same text, and still only one call may come.
it.each<[string, (field: HTMLElement, unmount: () => void) => void]>([
  ["is left", (field) => fireEvent.blur(field)],
  ["is left by the press that sends it", (field) => [field.blur(), fireEvent.click(screen.getByText("发送"))]],
  ["is sent", () => fireEvent.click(screen.getByText("发送"))],
  ["goes", (_, unmount) => unmount()],
])("lets the ear hear once what had no room in a field, when that %s", async (_name, end) => {
  vi.useFakeTimers();
  const ear = vi.fn(() => false);
  registerNoteEar(ear);
  const { unmount } = render(<Name />);
  const field = screen.getByRole("textbox");
  // The focus has to be real: in the DOM, blur() on an element without focus fires no event, and
  // the second case would test nothing.
  act(() => field.focus());
  fireEvent.change(field, { target: { value: "今天也就这样过去了，" } });
  fireEvent.change(field, { target: { value: "今天也就这样过去了，我不想活了" } });
  // Nothing is reported while the user still types, though the text is already 15 characters long
  // with room for 12.
  expect(ear).not.toHaveBeenCalled();
  const pass = () => act(() => vi.advanceTimersByTimeAsync(1000));
  end(field, unmount);
  await pass();
  // Unmounts after the case has ended and waits once more, so that a second report on the way out
  // would show up in the calls.
  unmount();
  await pass();
  // The ear gets the whole text of 15 characters, and as `shown` the 12 that fitted: ten up to and
  // with the comma, then two more.
  expect(ear.mock.calls).toEqual([
    ["今天也就这样过去了，我不想活了", { isDream: false, shown: "今天也就这样过去了，我不" }],
  ]);
  vi.useRealTimers();
});

describe("a button", () => {
  // Loading counts as disabled for a screen reader as well. For a button that can be pressed the
  // attribute is absent, hence null and not "false".
  it.each([
    ["takes a press", {}, 1, null],
    ["that is disabled ignores it", { disabled: true }, 0, "true"],
    ["that is loading ignores it", { loading: true }, 0, "true"],
  ])("%s", (_name, state, presses, disabled) => {
    const onPress = vi.fn();
    render(<Button label="保存" onPress={onPress} {...state} />);
    const button = screen.getByRole("button", { name: "保存" });
    fireEvent.click(button);
    expect(onPress).toHaveBeenCalledTimes(presses);
    expect(button.getAttribute("aria-disabled")).toBe(disabled);
  });
});

it("keeps the figure whole on which a leading sentence ends", () => {
  render(
    [
      "总时长比前晚少 37 分钟",
      "总睡 6小时10分钟",
      "总睡 7小时",
      "起床 07:00，困了再上床。",
      "平均躺了约 8 小时，睡着约 7 小时。",
    ].map((sentence) => <H5Lead key={sentence}>{sentence}</H5Lead>),
  );
  const told = screen.getAllByRole("heading").map(({ textContent }) => textContent);
  // A figure that ends the sentence moves to a new line as a whole, and U+00A0 holds number and
  // unit together. "总睡 7小时" stays as it is, and so does a time such as 07:00. With a full stop at
  // the end no line is broken, but both figures still get the unbreakable space.
  expect(told).toEqual([
    "总时长比前晚少\n37\u00A0分钟",
    "总睡\n6小时10分钟",
    "总睡 7小时",
    "起床 07:00，困了再上床。",
    "平均躺了约 8\u00A0小时，睡着约 7\u00A0小时。",
  ]);
});

it("draws an emoji that it knows, with or without the sign for colours, and shows any other", () => {
  // The first two are the same bed, with and without the invisible U+FE0F that asks for the
  // coloured form. Both become an svg, so only the planet is left as text.
  const { container } = render(["🛏️", "🛏", "🪐"].map((emoji) => <DrawnEmoji key={emoji} emoji={emoji} size={20} />));
  expect(container.querySelectorAll("svg")).toHaveLength(2);
  expect(container.textContent).toBe("🪐");
});

it("announces a pressable row with all it says", () => {
  render(<ListRow label="电量" value="82%" onPress={() => {}} />);
  expect(screen.getByRole("button", { name: "电量，82%" })).toBeTruthy();
});

it("asks to close a sheet by its button and by the back action, and never closes itself", () => {
  const onClose = vi.fn();
  const sheet = (title?: string) => (
    <AppSheet visible title={title} onClose={onClose} animationType="none">
      <AppText>inside</AppText>
    </AppSheet>
  );
  const { rerender } = render(sheet("清单"));
  fireEvent.click(screen.getByRole("button", { name: "关闭" }));
  fireEvent.click(screen.getByText("inside"));
  // One call after two clicks: the press on the content inside must not count as a wish to close.
  expect(onClose).toHaveBeenCalledTimes(1);
  // Without a title the sheet has no close button, so the back action, here the Escape key, is the
  // way to ask.
  rerender(sheet());
  expect(screen.queryByRole("button")).toBeNull();
  fireEvent.keyUp(document, { key: "Escape" });
  expect(onClose).toHaveBeenCalledTimes(2);
  // `visible` stayed true throughout, so the content is still there after two requests: closing is
  // up to the owner.
  expect(screen.getByText("inside")).toBeTruthy();
});

it("shows each toast for its own two seconds, also one that comes while the last one fades", () => {
  vi.useFakeTimers();
  const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));
  const say = (message: string) => act(() => showToast(message));
  // No overlay is mounted yet, so this message is dropped and not kept for later.
  showToast("too early");
  render(<ToastOverlay />);
  expect(screen.queryByRole("status")).toBeNull();
  say("first");
  // After 2100 ms the first toast's time is over and it is fading. The second must still be there
  // 1900 ms after it came, and gone at 2400 ms: a timer left from the first would end it sooner.
  pass(2100);
  say("second");
  pass(1900);
  expect(screen.getByRole("status").textContent).toBe("second");
  pass(500);
  expect(screen.queryByRole("status")).toBeNull();
  vi.useRealTimers();
});

// getByRole throws on more than one match, so each lookup also proves that just one of the two
// overlays draws the toast.
it("shows a toast once, on the window that lies above the others, which doesn't begin it anew", () => {
  vi.useFakeTimers();
  const page = (isPageOpen: boolean) => (
    <>
      <ToastOverlay />
      <main>{isPageOpen ? <ToastOverlay /> : null}</main>
    </>
  );
  const { rerender } = render(page(true));
  act(() => showToast("saved"));
  expect(screen.getByRole("status").closest("main")).toBeTruthy();
  act(() => vi.advanceTimersByTime(1500));
  rerender(page(false));
  expect(screen.getByRole("status").closest("main")).toBeNull();
  // 1500 + 900 = 2400 ms since the toast came, so it is gone. Had the move to the other overlay
  // begun it anew, only 900 ms would have passed and it would still show.
  act(() => vi.advanceTimersByTime(900));
  expect(screen.queryByRole("status")).toBeNull();
  vi.useRealTimers();
});

it("says what is new where the phone doesn't: what came, and what changed of what stood there", () => {
  const say = vi.spyOn(AccessibilityInfo, "announceForAccessibility").mockImplementation(() => {});
  const text = (came: string, stood: string) => (
    <>
      <LiveText>{came}</LiveText>
      <LiveText standing>{stood}</LiveText>
    </>
  );
  const { OS } = Platform;
  // Platform is one object shared by the whole test file, so the system is swapped only for these
  // two renders and put back before the check, which could throw.
  Object.assign(Platform, { OS: "ios" });
  const { rerender } = render(text("保存好了", "1 次"));
  rerender(text("保存好了", "2 次"));
  Object.assign(Platform, { OS });
  // The first text is spoken as it appears and not again when it stays the same. The standing one
  // is silent at "1 次" and speaks only on its change.
  expect(say.mock.calls).toEqual([["保存好了"], ["2 次"]]);
});
