// @vitest-environment jsdom
import { render } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { DreamIllustrationShareCard } from "./DreamIllustrationShareCard";

// A plain img stands in for each picture, so that the test can count them.
vi.mock("../DreamPanelImage", () => ({ DreamPanelImage: () => <img alt="" /> }));

it("shows others the first three pictures of a dream, or says where they are", () => {
  // The second caption is empty: its picture keeps the number 2 but no dot or text, hence "1.
  // 月台23. 海" below.
  const pictures = ["月台", "", "海", "雪", "灯"].map((caption, index) => ({ uri: `${index}.png`, caption }));
  const card = (shown: typeof pictures) => (
    <DreamIllustrationShareCard text={"梦".repeat(201)} mood="平静" pictures={shown} />
  );
  // The text has 201 characters: 200 are shown, then an ellipsis.
  const { container, rerender } = render(card(pictures));
  expect([container.querySelectorAll("img").length, container.textContent]).toEqual([
    3,
    `Velmo · 记梦插画梦境分镜醒来时感觉：平静${"梦".repeat(200)}…1. 月台23. 海写下梦，Velmo帮你留住画面`,
  ]);
  rerender(card([]));
  expect(container.textContent).toContain("梦境画面已记入日记");
});
