// @vitest-environment jsdom
import { render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { AppText } from "@/ui";
import { MessageBoundary } from "./MessageBoundary";

function Broken(): never {
  throw new Error("no rows");
}

it("keeps the words of a card that can't be drawn, and the messages around it", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  render(
    <>
      <MessageBoundary text="昨晚睡了七小时">
        <Broken />
      </MessageBoundary>
      <MessageBoundary text="">
        <AppText>晚安</AppText>
      </MessageBoundary>
    </>,
  );
  expect(screen.getByText("昨晚睡了七小时")).toBeTruthy();
  expect(screen.getByText("晚安")).toBeTruthy();
});
