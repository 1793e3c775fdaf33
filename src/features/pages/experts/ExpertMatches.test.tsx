// @vitest-environment jsdom
import { render, screen } from "@testing-library/react";
import { expect, it } from "vitest";
import { ExpertMatches } from "./ExpertMatches";
import { matchExperts, readExpert } from "./expertRecords";

// The expert who fits comes first though he was read second. "情绪" doesn't match this sleep type,
// so the other card has neither a figure nor the word for it.
it("puts a figure only on whom it knows to fit", () => {
  const experts = [
    { id: "a", name: "周安", title: "心理咨询师", tags: ["情绪"] },
    { id: "b", name: "林越", title: "医师", tags: ["失眠", "易醒"] },
  ].flatMap((told) => readExpert(told) ?? []);
  render(<ExpertMatches matches={matchExperts(experts, "浅睡易醒型")} match={() => {}} />);
  const cards = screen.getAllByRole("button", { name: /查看建议$/ });
  // textContent joins the pieces without spaces, hence "医师80匹配度".
  expect(cards.map((card) => card.textContent)).toEqual(["林越医师80匹配度查看建议", "周安心理咨询师查看建议"]);
});
