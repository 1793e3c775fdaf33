// @vitest-environment jsdom
import { render } from "@testing-library/react";
import { nightsUntil } from "@tests/kits/nights";
import { expect, it } from "vitest";
import { SleepStageTrendChart } from "./SleepStageTrendChart";
import { buildReportStageTrends } from "./stageTrends";

it("compares a night that has the figure, and says of another only that it hasn't", () => {
  const deep = [90, 60, 0].map((deepMinutes) => ({ deepMinutes, lightMinutes: 330 - deepMinutes }));
  const headOf = (nights: typeof deep) => {
    const series = buildReportStageTrends(nightsUntil(9, nights), 7, "2026-06-09").find(({ key }) => key === "deep");
    if (!series) throw new Error("no such trend");
    return render(<SleepStageTrendChart series={series} />).container.textContent;
  };
  expect(headOf(deep.slice(0, 2))).toMatch(/^深睡下降 · 较前晚 -30分钟本晚 60分钟/);
  expect(headOf(deep)).toMatch(/^深睡本晚未测得/);
});
