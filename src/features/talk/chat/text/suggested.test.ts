import { expect, it } from "vitest";
import { DANGERS } from "@/features/talk/safety/dangers";
import { SUGGESTED } from "./dangers/suggested/all";

it("has an answer of its own to whatever she offers him to ask in a danger", () => {
  const wrong = DANGERS.flatMap((danger) => {
    const lines = SUGGESTED[danger].trim().split("\n");
    const questions = lines.map((line) => line.trim().split("\t")[0]);
    return lines.filter((line, at) => {
      const [asks, says, ...more] = line.trim().split("\t");
      const isRight = asks && says && !more.length && !/\{(?!call|police|fire|hotline)/.test(says);
      return !isRight || questions.indexOf(asks) !== at;
    });
  });
  expect(wrong).toEqual([]);
});
