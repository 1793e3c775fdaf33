// @vitest-environment jsdom
import { act, createEvent, fireEvent, render, screen } from "@testing-library/react";
import { type ReactNode, useState } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { alert } from "@/platform/alert";
import { AppModal } from "./AppModal";
import { AppSheet } from "./AppSheet";
import { AppSwitch } from "./AppSwitch";
import { Button } from "./Button";
import { Pressable } from "./Pressable";
import { notePressedGone } from "./pressing";
import { AppTextInput } from "./reading/AppText";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

const onPress = vi.fn();
/** Each test has an hour of its own, since the last tap of the one before is remembered. */
let now = Date.now();
beforeEach(() => {
  now += 3_600_000;
  vi.useFakeTimers({ now });
});
afterEach(() => {
  vi.runAllTimers();
  vi.useRealTimers();
  onPress.mockClear();
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const close = () => {};

interface Tap {
  x?: number;
  /** By the keyboard or a screen reader. */
  hasNoPlace?: boolean;
  /** How long the page was too busy to hear of it. */
  lateBy?: number;
}

/** Presses the last button on the screen, and answers whether it took that. */
function tap({ x = 200, hasNoPlace = false, lateBy = 0 }: Tap = {}): boolean {
  const button = screen.getAllByRole("button").at(-1)!;
  const event = createEvent.click(button, { detail: hasNoPlace ? 0 : 1, clientX: x, clientY: 700 });
  Object.defineProperty(event, "timeStamp", { value: Date.now() - lateBy });
  const count = onPress.mock.calls.length;
  fireEvent(button, event);
  return onPress.mock.calls.length > count;
}

interface Between extends Tap {
  /** The screen changes at once, or so long after the first tap. */
  changesAfter?: number;
  /** Between the change and the second tap. */
  gap?: number;
  meanwhile?: () => void;
}

const button = (label: string) => <Button key={label} label={label} onPress={onPress} />;
const another = (isChanged: boolean) => button(isChanged ? "结束" : "开始");
/** Both stay, one above the other. */
const uncovered = (isChanged: boolean) => (isChanged ? ["去商城", "购买"] : ["购买", "去商城"]).map(button);
const same = () => button("加一件");

it.each<[string, boolean, (isChanged: boolean) => ReactNode, Between?]>([
  ["presses the same button again", true, same],
  ["which may count", true, (isChanged) => <Button label={`赞 ${isChanged ? 2 : 1}`} onPress={onPress} />],
  ["presses nothing that came in its place", false, another],
  ["but once that was seen", true, another, { gap: 450 }],
  ["or lies beside it", true, another, { x: 240 }],
  ["or by the keyboard", true, another, { hasNoPlace: true }],
  [
    "doesn't end what it began",
    false,
    (isChanged) => <Button label={isChanged ? "停止扫描" : "扫描"} onPress={onPress} />,
  ],
  [
    "nor unticks a box",
    false,
    (isChanged) => <Pressable role="button" aria-label="同意" aria-checked={isChanged} onPress={onPress} />,
  ],
  [
    "doesn't go on from a sheet's next page",
    false,
    (isChanged) => (
      <AppSheet visible scrollable={false} page={isChanged ? 1 : 0} onClose={close} footer={button("下一步")} />
    ),
  ],
  ["presses nothing that a slow server brings", false, another, { changesAfter: 3000 }],
  [
    "nor what lies beneath a window that took its time",
    false,
    (isChanged) => [
      button("注销"),
      <AppModal key="window" visible={!isChanged} onRequestClose={close}>
        {button("保存")}
      </AppModal>,
    ],
    { changesAfter: 3000 },
  ],
  ["nor another tab", false, uncovered, { changesAfter: 3000, meanwhile: notePressedGone }],
  ["nor what a busy phone shows before it hears of the tap", false, uncovered, { gap: 2000, lateBy: 1850 }],
  ["asks no question twice", false, same, { meanwhile: () => alert("删除？") }],
  ["counts although the clock was set back", true, another, { meanwhile: () => vi.setSystemTime(0), gap: 450 }],
])(
  "a double tap's second half %s",
  async (_, isTaken, draw, { changesAfter = 0, gap = 150, meanwhile, ...second } = {}) => {
    const { rerender } = render(draw(false));
    await pass(1000);
    expect(tap()).toBe(true);
    await pass(changesAfter);
    meanwhile?.();
    rerender(draw(true));
    await pass(gap);
    expect(tap(second)).toBe(isTaken);
    await pass(450);
    expect(tap()).toBe(true);
  },
);

it("presses nothing new for who taps on and on", async () => {
  const { rerender } = render(another(false));
  await pass(1000);
  tap();
  rerender(another(true));
  for (let more = 0; more < 5; more += 1) {
    await pass(170);
    expect(tap()).toBe(false);
  }
  await pass(450);
  expect(tap()).toBe(true);
});

/** Somebody taps three times a second until something has happened. */
async function tapOn(drawAfter: (count: number) => ReactNode): Promise<number[]> {
  const { rerender } = render(drawAfter(0));
  await pass(1000);
  const taken: number[] = [];
  for (let count = 0; count < 5; count += 1) {
    if (tap()) {
      taken.push(count);
      rerender(drawAfter(taken.length));
    }
    await pass(333);
  }
  return taken;
}

it("turns page after page for who goes on and on, each once it was seen", async () => {
  const draw = (page: number) => (
    <AppSheet visible scrollable={false} page={page} onClose={close} footer={button("下一步")} />
  );
  expect(await tapOn(draw)).toEqual([0, 2, 4]);
});

it("removes no row after row for who taps on and on", async () => {
  const rows = ["first", "second", "third"];
  const draw = (gone: number) =>
    rows
      .slice(gone)
      .toReversed()
      .map((row) => <Button key={row} label="删除" onPress={onPress} />);
  expect(await tapOn(draw)).toEqual([0]);
});

it("takes no press on a window that goes, not even by the keyboard", () => {
  const draw = (visible: boolean) => (
    <AppModal visible={visible} animationType="fade" onRequestClose={close}>
      {button("保存")}
    </AppModal>
  );
  const { rerender } = render(draw(true));
  rerender(draw(false));
  expect(tap({ hasNoPlace: true })).toBe(false);
});

it("takes the first press on a card that calls for help, whatever goes beneath it", async () => {
  const draw = (isSending: boolean, isInDanger: boolean) => [
    isSending && button("发送"),
    <AppModal key="help" visible={isInDanger} isGrave onRequestClose={close}>
      {button("打开拨号")}
    </AppModal>,
  ];
  const { rerender } = render(draw(true, false));
  tap();
  rerender(draw(true, true));
  await pass(450);
  rerender(draw(false, true));
  expect(tap()).toBe(true);
});

function Consent() {
  const [isOn, setOn] = useState(false);
  return <AppSwitch label="同步" value={isOn} onChange={setOn} />;
}

it("leaves a switch as the first of two taps left it", async () => {
  render(<Consent />);
  const control = screen.getByRole<HTMLInputElement>("switch");
  const touch = () => {
    fireEvent.mouseDown(control, { buttons: 1, clientX: 300, clientY: 500 });
    fireEvent.mouseUp(control);
    fireEvent.click(control);
  };
  touch();
  touch();
  expect(control.checked).toBe(true);
  fireEvent.click(control);
  expect(control.checked).toBe(false);
});

it("a field of a sheet that has just come doesn't take the focus from the second tap", async () => {
  render(
    <AppSheet visible title="改名" onClose={close}>
      <AppTextInput aria-label="名字" />
    </AppSheet>,
  );
  const touched = () => getComputedStyle(screen.getByRole("textbox")).pointerEvents;
  expect(touched()).toBe("none");
  await pass(450);
  expect(touched()).toBe("auto");
});

it("a sheet that has just come isn't put away by a tap beside it", async () => {
  const onClose = vi.fn();
  render(<AppSheet visible title="睡前" onClose={onClose} />);
  const shade = document.querySelector('[aria-hidden="true"]') as Element;
  const touch = () => {
    fireEvent.mouseDown(shade, { buttons: 1 });
    fireEvent.mouseUp(shade);
  };
  await pass(500);
  touch();
  expect(onClose).not.toHaveBeenCalled();
  await pass(200);
  touch();
  expect(onClose).toHaveBeenCalledOnce();
});
