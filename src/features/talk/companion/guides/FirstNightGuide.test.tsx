// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { appendChatMessages } from "@/features/talk/chat/model/chatStore";
import { firstNight } from "../circadian/firstNight";
import { FIRST_NIGHT_HINT, FirstNightGuide, useFirstNightHint } from "./FirstNightGuide";

/**
 * `vi.mock` is lifted above the imports, so the set that its factory uses is made with
 * `vi.hoisted`. Tests edit the set to decide which tools exist.
 */
const available = vi.hoisted(() => new Set<string>());
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));
vi.mock("@/features/talk/creativeTools/creativeTools", () => ({
  isToolAvailable: (toolId: string) => available.has(toolId),
}));

const onChosen = vi.fn();
const show = (phase: "active" | "dreaming" = "active") =>
  render(<FirstNightGuide isActive phase={phase} onChosen={onChosen} />);
const title = () => screen.queryByText("今晚，怎么开始？");

// The stored choice outlives a test and would hide the sheet in the next one. The tools are put
// back because the last test empties the set.
beforeEach(async () => {
  available.add("bedtime_story").add("dream_standin");
  await firstNight.change(() => null);
});

it.each([
  ["派我去梦里", "standin", "dream_standin"],
  ["随便聊聊", "skip", undefined],
  ["关闭", "skip", undefined],
])("goes into the night by %s, and asks no second time", async (name, chosenPath, toolId) => {
  show();
  fireEvent.click(await screen.findByRole("button", { name }));
  await waitFor(() => expect(onChosen).toHaveBeenLastCalledWith(toolId));
  expect(firstNight.get()).toMatchObject({ chosenPath });
  // Unmounting drops the component's own state, so only the stored choice can keep the second
  // sheet away.
  cleanup();
  show();
  expect(title()).toBeNull();
});

it("speaks of tomorrow morning only until then", () => {
  const at = (time: string) => vi.setSystemTime(new Date(`2026-06-${time}:00+08:00`));
  // Only `Date` is faked; real timers go on running.
  vi.useFakeTimers({ toFake: ["Date"] });
  at("08T21:00");
  const { result, rerender } = renderHook(useFirstNightHint, { initialProps: "active" });
  act(() => result.current[1]());
  const hintIn = (phase: "guarding" | "dreaming" | "active") => {
    rerender(phase);
    return result.current[0];
  };
  expect([hintIn("guarding"), hintIn("dreaming")]).toEqual([FIRST_NIGHT_HINT, null]);
  // "active" is an evening phase too, so the null here comes from the new night and not from the
  // phase.
  at("09T20:00");
  expect(hintIn("active")).toBeNull();
  vi.useRealTimers();
});

it("stays away by day, without a way to offer, and from who has already talked", async () => {
  show("dreaming");
  expect(title()).toBeNull();
  cleanup();
  available.clear();
  show();
  expect(title()).toBeNull();
  cleanup();
  // With a tool on offer again, only the user's message can hide the sheet. `beforeEach` does not
  // remove messages, so this step stays last.
  available.add("bedtime_story");
  await appendChatMessages({ id: "1", role: "user", text: "在吗", time: "" });
  show();
  expect(title()).toBeNull();
});
