// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { getDiscoverPhaseLayout } from "./phaseLayout";
import { DiscoverSleepLabSection } from "./unshown/DiscoverSleepLabSection";

afterEach(cleanup);

it.each([
  ["rising", "晨起zu"],
  ["off_duty", "Velmo在浅眠"],
  ["standing_watch", "zu守夜"],
  ["active", "入夜前的一小步"],
] as const)("greets the %s Velmo's users", (phase, title) => {
  expect(getDiscoverPhaseLayout(phase).bannerTitle).toBe(title);
});

it("opens a tool of the laboratory", () => {
  const open = vi.fn();
  render(<DiscoverSleepLabSection onOpenTool={open} />);
  expect(screen.queryByText("梦境交换")).toBeNull();
  fireEvent.click(screen.getByLabelText("展开睡眠实验室"));
  fireEvent.click(screen.getByText("梦境交换"));
  expect(open).toHaveBeenCalledWith("dream_swap");
  fireEvent.click(screen.getByLabelText("收起睡眠实验室"));
  expect(screen.queryByText("梦境交换")).toBeNull();
});
