// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { AlertHost } from "@/platform/alert";
import { kv } from "@/platform/kv";
import { isAutomaticMemoryEnabled } from "../automaticMemory";
import { addMemory, addPendingNoteMemory, clearAllMemories } from "../memoryOperations";
import { invalidateMemoryScope } from "../memoryScope";
import { getMemoriesSync, resetMemoryStoreMemory } from "../memoryStore";
import { formatMemoryTime } from "./memoryLabels";
import VelmoMemoryScreen from "./VelmoMemoryScreen";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
vi.mock("@/platform/database", () => import("@tests/kits/database"));

const settle = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve))));
const open = async () => {
  const view = render(
    <>
      <VelmoMemoryScreen visible onClose={() => undefined} />
      <AlertHost />
    </>,
  );
  await settle();
  return view;
};
const press = async (name: string, within_: HTMLElement = document.body) => {
  fireEvent.click(within(within_).getByRole("button", { name }));
  await settle();
};
const write = (text: string) => fireEvent.change(screen.getByRole("textbox"), { target: { value: text } });
const input = () => (screen.getByRole("textbox") as HTMLInputElement).value;
const texts = () => getMemoriesSync().map(({ text }) => text);
const dialog = () => screen.findByRole("alertdialog");
const failNextSave = () => vi.spyOn(kv, "setItem").mockRejectedValueOnce(new Error("full"));
const like = (text: string) => addMemory({ kind: "preference", source: "chat", salience: 0.5, text });

beforeEach(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  await clearAllMemories();
});
afterEach(() => void vi.restoreAllMocks());

it("adds a memory, and keeps what was written when the phone can't store it", async () => {
  await open();
  expect(screen.getByText("还没有记忆")).toBeTruthy();
  write("  怕黑 ");
  failNextSave();
  await press("添加");
  expect(screen.getByText("保存未完成，请重试。")).toBeTruthy();
  expect([input(), texts()]).toEqual(["  怕黑 ", []]);
  await press("添加");
  expect(screen.queryByText("保存未完成，请重试。")).toBeNull();
  expect([input(), texts()]).toEqual(["", ["怕黑"]]);
  expect(screen.getByText("长期记忆 · 1")).toBeTruthy();
});

it("edits a memory, and forgets the edit with the memory", async () => {
  await like("喜欢雨声");
  await open();
  await press("编辑内容");
  await press("保存");
  expect(screen.queryByText("正在编辑记忆")).toBeNull();
  await press("编辑内容");
  write("喜欢海浪");
  await press("保存");
  expect(texts()).toEqual(["喜欢海浪"]);
  await press("编辑内容");
  expect(input()).toBe("喜欢海浪");
  await press("删除这条记忆");
  await press("删除", await dialog());
  expect([input(), texts()]).toEqual(["", []]);
});

it("deletes only what is confirmed, and clears everything but waiting notes", async () => {
  await addPendingNoteMemory("明早问我梦");
  await open();
  expect(screen.getByText("便签在睡醒交付后也会留在这里")).toBeTruthy();
  expect(screen.queryByText("清空长期记忆")).toBeNull();
  cleanup();

  await like("喜欢雨声");
  await like("喜欢海浪");
  await open();
  await press("清空长期记忆");
  expect((await dialog()).textContent).toContain("将删除 2 条长期记忆");
  await press("取消", await dialog());
  await press("清空长期记忆");
  invalidateMemoryScope();
  await press("清空", await dialog());
  expect(texts()).toHaveLength(3);
  await press("清空长期记忆");
  await press("清空", await dialog());
  expect(texts()).toEqual(["明早问我梦"]);
  expect(screen.getByText("待交付便签 · 1")).toBeTruthy();
});

it("keeps a memory from the AI, and can't give it one that is uncertain", async () => {
  await like("喜欢雨声");
  await addMemory({ kind: "episode", source: "chat", salience: 0.5, text: "可能要搬家" });
  await open();
  const switches = screen.getAllByRole("switch", { name: "允许这条记忆用于 AI" }) as HTMLInputElement[];
  const [certain, uncertain] = switches.sort((a, b) => Number(b.checked) - Number(a.checked));
  expect([certain?.checked, uncertain?.checked, uncertain?.disabled]).toEqual([true, false, true]);
  fireEvent.click(certain!);
  await settle();
  expect(certain?.checked).toBe(false);
  expect(screen.getAllByText("未用于 AI")).toHaveLength(2);
});

it("shows automatic memory as on only once that is stored", async () => {
  await open();
  const automatic = screen.getByRole("switch", { name: "从对话自动记住偏好" }) as HTMLInputElement;
  failNextSave();
  fireEvent.click(automatic);
  await settle();
  expect([automatic.checked, screen.queryByText("保存未完成，请重试。") !== null]).toEqual([false, true]);
  fireEvent.click(automatic);
  await settle();
  expect([automatic.checked, await isAutomaticMemoryEnabled()]).toEqual([true, true]);
});

it("says that memories can't be read, never that there are none, until they can", async () => {
  await like("喜欢雨声");
  resetMemoryStoreMemory();
  vi.spyOn(kv, "getItem").mockRejectedValueOnce(new Error("locked")).mockRejectedValueOnce(new Error("locked"));
  const { rerender } = await open();
  expect(screen.getByText("记忆暂时无法读取，请重新打开页面。")).toBeTruthy();
  expect(screen.queryByText("还没有记忆")).toBeNull();
  rerender(<VelmoMemoryScreen visible={false} onClose={() => undefined} />);
  vi.restoreAllMocks();
  rerender(<VelmoMemoryScreen visible onClose={() => undefined} />);
  await settle();
  expect(screen.getByText("喜欢雨声")).toBeTruthy();
  expect(screen.queryByText("记忆暂时无法读取，请重新打开页面。")).toBeNull();
});

it.each([
  ["2026-06-08T07:05:00+08:00", "今天 07:05"],
  ["2026-03-07T09:05:00+08:00", "3/7 09:05"],
  ["einst", ""],
])("tells when a memory was made: %s", (createdAt, label) => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00:00+08:00") });
  expect(formatMemoryTime(createdAt)).toBe(label);
  vi.useRealTimers();
});
