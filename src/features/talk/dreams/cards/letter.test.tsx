// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";
import type { DreamDeeds } from "../deeds";
import { LetterView } from "./LetterView";
import type { StandinLetter } from "./types";

const world = vi.hoisted(() => ({ letters: [] as Partial<StandinReport>[], deeds: {} as Partial<DreamDeeds> }));
vi.mock("../deeds", async (load) => ({
  ...(await load<object>()),
  deeds: world.deeds,
  useLetters: () => world.letters,
  useDiary: () => [{ id: "d1" }],
}));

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
beforeEach(() => {
  world.letters = [{ id: "r1", imageUris: [] }];
  for (const name of Object.keys(world.deeds)) delete world.deeds[name as keyof DreamDeeds];
});
afterEach(cleanup);

const tap = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

it("takes one way at a time, and asks again when she could not leave", async () => {
  let refuse = () => {};
  const choose = vi.fn(() => new Promise<void>((_, reject) => (refuse = () => reject(new Error("还在梦里")))));
  world.deeds.handleStandinBranch = choose;
  render(<LetterView letter={letter} />);
  tap("A · 往左");
  tap("A · 往左");
  tap("B · 往右");
  expect(choose.mock.calls).toEqual([["standin_1", "a"]]);
  refuse();
  await vi.waitFor(() => {
    tap("B · 往右");
    expect(choose).toHaveBeenLastCalledWith("standin_1", "b");
  });
});

it("says that dreams were merged only when there was one to merge with", async () => {
  const merge = vi.fn().mockResolvedValueOnce(null).mockResolvedValueOnce("两个梦");
  world.deeds.handleStandinMerge = merge;
  render(<LetterView letter={letter} />);
  tap("与我的梦合并成连续剧");
  await vi.waitFor(() => {
    expect(screen.queryByText("已与你的梦合并入日记")).toBeNull();
    tap("与我的梦合并成连续剧");
    expect(merge).toHaveBeenCalledTimes(2);
  });
  await screen.findByText("已与你的梦合并入日记");
  tap("已与你的梦合并入日记");
  expect(merge).toHaveBeenCalledTimes(2);
});

it("offers to save only a letter that is still there, and says nothing of what it lacks", () => {
  world.letters = [];
  world.deeds.handleStandinSaveDiary = vi.fn();
  const { container } = render(<LetterView letter={{ ...letter, branchChoices: undefined, fabrication: undefined }} />);
  expect(container.textContent).toBe("梦境来信慢车1. 车站里只有一条长椅。发朋友圈让Velmo再去一次查看夜游记录");
});

it("follows an answer that was given on another phone", () => {
  world.letters = [{ id: "r1", imageUris: [], fabrication: { detail: "站台上有你的名字。", accepted: false } }];
  render(<LetterView letter={letter} />);
  screen.getByText("Velmo记住了：下次不擅自添笔");
  expect(screen.queryByText("站台上有你的名字。")).toBeNull();
});
