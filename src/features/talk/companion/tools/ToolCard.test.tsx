// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { raiseToAll } from "@/core/quiet";
import { registeredStores } from "@/core/storeRegistry";
import {
  changeChatMessages,
  currentChatMessages,
  loadChatMessages,
  useChatMessages,
} from "@/features/talk/chat/model/chatStore";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import type { MeditationOutcome } from "@/features/talk/creativeTools/meditation/types";
import LyingInPage from "@/features/talk/creativeTools/tools/LyingInPage";
import { lazyMessages } from "@/features/talk/creativeTools/tools/lazyMessages";
import { roleData } from "@/features/talk/creativeTools/tools/roleData";
import { Button } from "@/ui";
import { placePage } from "@/ui/pages";
import { ToolCard } from "./ToolCard";
import { useCompanionTools } from "./useCompanionTools";

/**
 * The mocked scene generator leaves its resolve here instead of answering. A test can look at the
 * card while it waits and then end the wait with answerRole, which has a value only after a role
 * was submitted.
 */
let answerRole: (answer: { text: string }) => void;
vi.mock("@/features/mind/ai/creativeTexts", () => ({
  generateDreamPainterPrompt: async () => ({ text: "A quiet sea" }),
  generateRolePlayScene: () =>
    new Promise((resolve) => {
      answerRole = resolve;
    }),
}));
/**
 * Holds the callback of the latest hearing, so that a test can report danger after the tool has
 * already answered.
 */
let hearLate = () => {};
vi.mock("@/features/talk/chat/routing/secondEar", () => ({
  // Text that starts with "最后一场" counts as danger at once. Other text gets false, and only a later
  // call of hearLate can change that verdict.
  hearWithSecondEar: async (text: string, _reading: string, onLate: () => void) => {
    hearLate = onLate;
    return text.startsWith("最后一场");
  },
}));
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
vi.mock("../bubbles/VelmoAvatarChip", () => ({ VelmoAvatarChip: () => null }));
vi.mock("@/features/talk/creativeTools/meditation/MeditationToolCard", () => ({
  // One press gives a fixed choice, the lamp for 3 minutes, which the practice test looks for
  // again in what its page is told.
  MeditationToolCard: ({ onStart }: { onStart: (choice: unknown) => void }) => (
    <Button label="开始呼吸" onPress={() => onStart({ play: "lamp", durationMinutes: 3 })} />
  ),
}));

/**
 * Filled anew by each render of Conversation, so that insert can reach the hook's functions from
 * outside React.
 */
let tools: ReturnType<typeof useCompanionTools>;
const onShareDream = vi.fn();

/**
 * Joins the hook, the chat store and the cards: an action changes a message, and useChatMessages
 * draws the card again. A section with an aria-label has the role "region", by which cardsOnScreen
 * finds the cards in chat order.
 */
function Conversation() {
  tools = useCompanionTools(() => undefined);
  const cards = useChatMessages().filter(({ role }) => role === "tool");
  return (
    <>
      {cards.map((msg) => (
        <section key={msg.id} aria-label={msg.id}>
          <ToolCard msg={msg} mood="normal" onAction={tools.processToolAction} onShareDream={onShareDream} />
        </section>
      ))}
    </>
  );
}

/**
 * The call isn't awaited, because the fake clock stands still until it is advanced below. The
 * dynamic imports have to settle first; then 600 ms of fake time let the insertion finish.
 */
const insert = (toolId: string) =>
  act(async () => {
    void tools.insertTool(toolId);
    await vi.dynamicImportSettled();
    await vi.advanceTimersByTimeAsync(600);
  });
/**
 * The async act also lets promises settle, so the card already shows the result when press
 * returns.
 */
const press = (card: HTMLElement, name: string) => act(async () => void fireEvent.click(within(card).getByText(name)));
const cardsOnScreen = () => screen.getAllByRole("region");

beforeEach(async () => {
  // The fake clock comes before the render, so that timers started by the component run on it. The
  // messages are loaded and then emptied, or cards of an earlier test would be counted too.
  vi.useFakeTimers();
  await loadChatMessages();
  await changeChatMessages(() => []);
  render(<Conversation />);
});
afterEach(() => void vi.useRealTimers());

it("plays a role on the card that was pressed, scene after scene", async () => {
  await insert("role_play");
  await insert("role_play");
  // Each tool brings a message of Velmo and then its card, which is why at(-1) is the card in the
  // tests below.
  expect(currentChatMessages().map(({ role }) => role)).toEqual(["ai", "tool", "ai", "tool"]);
  const [older, newer] = cardsOnScreen() as [HTMLElement, HTMLElement];

  const start = within(older).getByRole("button", { name: "开始入戏" });
  expect(start.getAttribute("aria-disabled")).toBe("true");
  await press(older, "深海潜水员");
  await press(older, "开始入戏");
  // The comparison is exact: while the answer is held back, nothing of the form may be left on the
  // card.
  expect(older.textContent).toBe("生成中...");
  await act(async () => answerRole({ text: "第一幕" }));
  expect(older.textContent).toContain("第一幕");
  expect(within(newer).getByText("开始入戏")).toBeTruthy();

  // Scene 0 was replaced by the generator's "第一幕"; the scenes from index 1 on have to appear in
  // the words of roleData.
  for (const scene of roleData.diver!.scenes.slice(1)) {
    await press(older, "下一幕");
    expect(older.textContent).toContain(scene);
  }
  // The last scene has no footer action, so its button goes. Sharing is for ids that start with
  // "dream_", which role_play doesn't.
  expect(within(older).queryByText("下一幕")).toBeNull();
  expect(within(older).queryByText("分享到朋友圈")).toBeNull();
});

// The first two dreams hold a wish to die: the card stays open and danger is raised. The third
// tells of a chase and a fall, and has to pass as a dream.
it.each([
  ["我现在真的不想活了", "opened", true],
  ["我不想活了", "opened", true],
  ["有人追我，我喘不过气，从楼上跳了下去", "done", false],
])("hears danger in the words of a form, but not in a nightmare: %s", async (dream, state, isDanger) => {
  await insert("dream_painter");
  const [card] = cardsOnScreen() as [HTMLElement];
  fireEvent.change(within(card).getByRole("textbox"), { target: { value: dream } });
  await press(card, "油画");
  await press(card, "描绘梦境");
  expect([currentChatMessages().at(-1)?.state, currentDanger() !== null]).toEqual([state, isDanger]);
  // The danger is kept outside the component, so it would still stand in the next case.
  dismissDanger();
});

it("gives a form back with its words when only the second ear hears danger in them", async () => {
  await insert("dream_painter");
  const [card] = cardsOnScreen() as [HTMLElement];
  fireEvent.change(within(card).getByRole("textbox"), { target: { value: "最后一场，今晚演" } });
  await press(card, "油画");
  await press(card, "描绘梦境");
  expect(within(card).getByRole<HTMLInputElement>("textbox").value).toBe("最后一场，今晚演");
  await press(card, "描绘梦境");
  expect(currentChatMessages().at(-1)?.state).toBe("opened");

  // The style isn't pressed again after the form came back. Reaching "done" with new words shows
  // that "油画" was kept as well.
  fireEvent.change(within(card).getByRole("textbox"), { target: { value: "灯都关了就好了" } });
  await press(card, "描绘梦境");
  expect(currentChatMessages().at(-1)?.state).toBe("done");
  // The card is already done here; the late verdict still has to bring back the form with what was
  // written.
  await act(async () => hearLate());
  expect(within(card).getByRole<HTMLInputElement>("textbox").value).toBe("灯都关了就好了");
});

it("keeps a dream that is half told when Velmo falls asleep over it", async () => {
  await insert("dream_painter");
  const field = () => screen.getByRole<HTMLTextAreaElement>("textbox");
  fireEvent.change(field(), { target: { value: "一片海，" } });
  await press(cardsOnScreen()[0]!, "水彩");
  // Unmounting throws away all component state, so the words found after the second render must
  // come from outside the form.
  cleanup();
  await act(async () => void render(<Conversation />));
  expect(field().value).toBe("一片海，");
  fireEvent.change(field(), { target: { value: "一片海，没有岸" } });
  // Only the text was changed since the remount. The button works because "水彩" was restored too.
  await press(cardsOnScreen()[0]!, "描绘梦境");
  expect(currentChatMessages().at(-1)?.state).toBe("done");
});

it("offers a finished dream to the user's friends", async () => {
  await insert("dream_swap");
  const [card] = cardsOnScreen() as [HTMLElement];
  await press(card, "交换梦境");
  await press(card, "分享到朋友圈");
  expect(onShareDream).toHaveBeenCalledWith(expect.stringContaining("梦境交换成功"));
});

// 0 ms counts as not begun, and the form stays. 89,000 ms is one second short of a minute and a
// half: the card is done, but with the words for a practice too short to be noted.
it.each([
  ["closed at once", 0, "opened", undefined],
  ["ended early", 89_000, "done", "先到这里。下次待满一分半，我会记一笔。"],
])("a practice that was %s", async (_name, elapsedMs, state, output) => {
  let end: ((outcome: MeditationOutcome) => void) | undefined;
  // A function stands in for the page. It checks the choice that was passed on and keeps onEnd, so
  // that the test decides when the practice ends.
  placePage("meditation", (told) => {
    expect(told?.config).toMatchObject({ play: "lamp", durationMinutes: 3 });
    end = told?.onEnd;
  });
  await insert("meditation");
  await press(cardsOnScreen()[0]!, "开始呼吸");
  expect(currentChatMessages().at(-1)?.state).toBe("opened");
  await act(async () => end?.({ elapsedMs, completed: false, play: "lamp" }));
  // Without an expected output the spread adds nothing, so the first case checks the state alone.
  expect(currentChatMessages().at(-1)).toMatchObject({ state, ...(output && { output }) });
});

it("offers the form again when the app ended while a tool was at work", async () => {
  await insert("role_play");
  await press(cardsOnScreen()[0]!, "古代书生");
  await press(cardsOnScreen()[0]!, "开始入戏");
  expect(currentChatMessages().at(-1)?.state).toBe("output");
  // Plays a restart: pending writes are finished, the store's memory is dropped and the messages
  // are read again. The role was never answered, so the card was stored in the middle of its work.
  await act(async () => {
    const chat = registeredStores().find(({ syncDomain }) => syncDomain === "chat_messages");
    await chat?.drain();
    chat?.forget();
    await loadChatMessages();
  });
  expect(within(cardsOnScreen()[0]!).getByText("开始入戏")).toBeTruthy();
});

it("opens nothing that can't be used", async () => {
  await insert("dream_recorder");
  // Not even Velmo's introducing message may be left behind.
  expect(currentChatMessages()).toEqual([]);
});

it("counts the time in bed on a page of its own, also while the phone is locked, until danger is heard", async () => {
  const onClose = vi.fn();
  placePage(
    "lyingIn",
    (told) => void render(<LyingInPage visible onClose={onClose} startedAt={told?.startedAt ?? 0} />),
  );
  await insert("reverse_alarm");
  await press(cardsOnScreen()[0]!, "开始赖床");
  const at = (seconds: number) => {
    act(() => vi.advanceTimersByTime(seconds * 1000));
    return document.body.textContent;
  };
  // The seconds are steps, not times of day: 0 and then 8 more give 00:08.
  for (const [seconds, clock, line] of [
    [0, "00:00", lazyMessages[0]],
    [8, "00:08", lazyMessages[1]],
  ] as const) {
    const text = at(seconds);
    // The line's emoji may be drawn.
    for (const words of [`${clock}已安心赖床`, line.replace(/^\S+ /, "")]) expect(text).toContain(words);
  }
  // Moving the system time runs no timers, as on a locked phone. 8 + 5991 and the second advanced
  // below make 6000 seconds, so the clock must read 100:00 and not start again after an hour.
  vi.setSystemTime(Date.now() + 5991_000);
  expect(at(1)).toContain("100:00");
  expect(onClose).not.toHaveBeenCalled();
  // Until here nothing closed the page; the raised danger has to do it.
  act(() => raiseToAll("rules"));
  expect(onClose).toHaveBeenCalled();
});
