// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { adaptRemotePost } from "@/features/play/social/posts/discoverPost";
import { changeFeed } from "./feed/feedState";
import DiscoverCommentSheet from "./feed/sheets/DiscoverCommentSheet";
import { getDiscoverPhaseLayout } from "./phaseLayout";
import { DiscoverSleepLabSection } from "./unshown/DiscoverSleepLabSection";

// The insets are fixed at 0, as no provider stands around what is rendered here.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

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
  // The tool is looked for before unfolding and after folding, which shows that a folded section
  // leaves it out altogether.
  expect(screen.queryByText("梦境交换")).toBeNull();
  fireEvent.click(screen.getByLabelText("展开睡眠实验室"));
  fireEvent.click(screen.getByText("梦境交换"));
  expect(open).toHaveBeenCalledWith("dream_swap");
  fireEvent.click(screen.getByLabelText("收起睡眠实验室"));
  expect(screen.queryByText("梦境交换")).toBeNull();
});

it("says that comments are missing, though the user's own stands there", () => {
  const post = adaptRemotePost({ id: "a", commentCount: 4 });
  // The post counts 4 comments and holds 1, so the sheet must show that one and the note about the
  // others. The feed is filled before the sheet is drawn.
  changeFeed({ posts: [{ ...post, comments: [{ name: "小满", text: "晚安" }] }] });
  render(<DiscoverCommentSheet visible postId={post.id} onClose={() => {}} />);
  // queryByText gives null for a text that isn't there, so one null in the pair fails the test.
  expect([screen.queryByText("晚安"), screen.queryByText("其他评论没有加载出来")]).not.toContain(null);
});
