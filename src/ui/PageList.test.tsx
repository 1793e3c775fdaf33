// @vitest-environment jsdom
import { render, screen } from "@testing-library/react";
import { expect, it } from "vitest";
import { PageList } from "./PageList";
import { AppText } from "./reading/AppText";

it("draws what stands above the rows, and of the rows only the first ones", () => {
  const texts = Array.from({ length: 120 }, (_, number) => `row ${number}`);
  // The rows mix nothing, one element and a nested list on purpose: `false` is dropped and the
  // list flattened, which leaves 121 rows.
  render(
    <PageList
      rows={[false, <AppText key="title">title</AppText>, texts.map((text) => <AppText key={text}>{text}</AppText>)]}
    >
      <AppText>above</AppText>
    </PageList>,
  );
  expect([screen.getByText("above"), screen.getByText("title"), screen.getByText("row 0")]).toHaveLength(3);
  // The first batch of six rows holds the title and row 0 to row 4, well below this limit.
  expect(screen.getAllByText(/^row/).length).toBeLessThan(20);
});
