// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { standinReports } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";
import { LetterView } from "./LetterView";
import type { StandinLetter } from "./types";

/**
 * Vitest lifts vi.mock above the imports, so whatever its factory uses must be lifted with it.
 * These two are held by name because tests give them behaviour.
 */
const deeds = vi.hoisted(() => ({ handleStandinBranch: vi.fn(), handleStandinMerge: vi.fn() }));
// The four names are the deeds that LetterChoices and LetterActions import.
vi.mock("../controller/deeds", () => ({
  ...deeds,
  handleFabricationChoice: vi.fn(),
  handleStandinSaveDiary: vi.fn(),
}));
/**
 * Stores one report, or none when called without an argument. The cast lets a test name only the
 * fields it is about.
 */
const keep = (letter?: Partial<StandinReport>) =>
  standinReports.change(() => (letter ? [letter as StandinReport] : []));

const letter: StandinLetter = {
  reportId: "r1",
  missionId: "standin_1",
  title: "慢车",
  acts: ["车站里只有一条长椅。"],
  keywords: [],
  imageUris: [],
  panelCaptions: [],
  branchChoices: { a: "往左", b: "往右" },
  fabrication: { detail: "站台上有你的名字。" },
};
// Each test starts with a kept letter and one dream in the diary, which together bring out the
// merge button.
beforeEach(async () => {
  await dreamDiary.change(() => [{ id: "d1" } as DreamEntry]);
  await keep({ id: "r1", imageUris: [] });
});

const tap = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

it("takes one way at a time, and asks again when she could not leave", async () => {
  // The promise stays pending until refuse is called, which holds the deed busy during the taps.
  let refuse = () => {};
  const choose = vi.fn(() => new Promise<void>((_, reject) => (refuse = () => reject(new Error("还在梦里")))));
  deeds.handleStandinBranch.mockImplementation(choose);
  render(<LetterView letter={letter} />);
  tap("A · 往左");
  tap("A · 往左");
  tap("B · 往右");
  // Three taps, one call: the second on A and the one on B met locked buttons.
  expect(choose.mock.calls).toEqual([["standin_1", "a"]]);
  refuse();
  // The rejection takes effect only later, so the tap is repeated until B is open again.
  await vi.waitFor(() => {
    tap("B · 往右");
    expect(choose).toHaveBeenLastCalledWith("standin_1", "b");
  });
});

it("says that dreams were merged only when there was one to merge with", async () => {
  // Null stands for nothing merged and must leave the button usable; the text that follows counts
  // as done.
  const merge = vi.fn().mockResolvedValueOnce(null).mockResolvedValueOnce("两个梦");
  deeds.handleStandinMerge.mockImplementation(merge);
  render(<LetterView letter={letter} />);
  tap("与我的梦合并成连续剧");
  await vi.waitFor(() => {
    expect(screen.queryByText("已与你的梦合并入日记")).toBeNull();
    tap("与我的梦合并成连续剧");
    expect(merge).toHaveBeenCalledTimes(2);
  });
  await screen.findByText("已与你的梦合并入日记");
  // The button is still found under its new label, but the count stays at 2.
  tap("已与你的梦合并入日记");
  expect(merge).toHaveBeenCalledTimes(2);
});

it("offers to save only a letter that is still there, and says nothing of what it lacks", async () => {
  // With the store empty, the letter is a mere copy, so saving, comparing and merging disappear.
  await keep();
  const { container } = render(<LetterView letter={{ ...letter, branchChoices: undefined, fabrication: undefined }} />);
  // Comparing the whole text also catches a stray label from an empty section.
  expect(container.textContent).toBe("梦境来信慢车1. 车站里只有一条长椅。发朋友圈让Velmo再去一次查看夜游记录");
});

it("follows an answer that was given on another phone", async () => {
  // The copy is still unanswered; the refusal stands only in the store and has to win.
  await keep({ id: "r1", imageUris: [], fabrication: { detail: "站台上有你的名字。", accepted: false } });
  render(<LetterView letter={letter} />);
  screen.getByText("Velmo记住了：下次不擅自添笔");
  expect(screen.queryByText("站台上有你的名字。")).toBeNull();
});
