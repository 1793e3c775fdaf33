// @vitest-environment jsdom
import { act, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { storeChanges } from "@/core/storeRegistry";
import { buildVerificationProphecy } from "@/features/play/nightSchool/lessons/prophecies";
import { nightSchoolState } from "@/features/play/nightSchool/store/state";
import { ProphecyRevealStrip } from "./ProphecyRevealStrip";

/**
 * `vi.mock` is lifted above the imports, so the function its factory uses has to be hoisted too.
 */
const reveal = vi.hoisted(() => vi.fn());
vi.mock("../completion", () => ({ tryRevealPendingProphecy: reveal }));

it("reveals each morning's prophecy, also where the app slept since the last one with the same score", async () => {
  // Only `Date` is faked; the real timers keep running, so `findByText` can still poll.
  vi.useFakeTimers({ toFake: ["Date"] });
  for (const evening of ["2026-03-06", "2026-03-07"]) {
    vi.setSystemTime(new Date(`${evening}T23:00:00`));
    const prophecy = buildVerificationProphecy({ conditionText: "早点关灯" });
    await nightSchoolState.change((state) => ({ ...state, prophecies: [...state.prophecies, prophecy] }));
  }
  // One answer for each expected telling: the first morning, the second before its night is known,
  // and the second once the night has come.
  reveal.mockResolvedValueOnce("第一天").mockResolvedValueOnce(null).mockResolvedValueOnce("第二天");
  vi.setSystemTime(new Date("2026-03-07T08:00:00"));
  const { rerender } = render(<ProphecyRevealStrip lastNight={{ nightDate: "2026-03-07", score: 82 }} />);
  await screen.findByText("第一天");
  vi.setSystemTime(new Date("2026-03-08T08:00:00"));
  // The emit makes live values be read again, so the strip notices the new date.
  act(() => storeChanges.emit());
  await screen.findByText("Velmo验证点 · 早点关灯");
  // The night comes a little later.
  rerender(<ProphecyRevealStrip lastNight={{ nightDate: "2026-03-08", score: 82 }} />);
  // The score is 82 on both days, so it is the night's date that has to start this telling.
  await screen.findByText("第二天");
  expect(screen.queryByText("第一天")).toBeNull();
});
