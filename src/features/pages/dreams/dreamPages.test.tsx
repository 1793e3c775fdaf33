// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { dreamInterprets } from "@/features/mind/dreams/interpret/interpretStore";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";
import { LetterReveal } from "@/features/talk/dreams/envelope/LetterReveal";
import { splitHighlights } from "./highlights";
import InterpretationPage from "./InterpretationPage";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
/**
 * vi.mock is lifted above the imports, so the mock its factory names must be hoisted as well, or
 * it would not exist yet.
 */
const dispatch = vi.hoisted(() => vi.fn());
vi.mock("@/features/talk/dreams/controller/deeds", () => ({
  handleInterpretDispatch: dispatch,
  handleInterpretSaveDiary: vi.fn(),
}));
// The letter test fakes the clock; without this its date would reach the tests after it.
afterEach(() => void vi.useRealTimers());

it("marks each shared word wherever it stands, and cuts none of them again", () => {
  const marked = (words: string[]) =>
    splitHighlights("火车旁的火，火车", words).map(({ text, isShared }) => (isShared ? `[${text}]` : text));
  // With the longer word first, "火车" is taken whole and only the lone "火" is left for the second
  // word. The other way round "火" splits each "火车", which then matches nowhere.
  expect(marked(["火车", "火"]).join("")).toBe("[火车]旁的[火]，[火车]");
  expect(marked(["火", "火车"]).join("")).toBe("[火]车旁的[火]，[火]车");
  expect(marked([])).toEqual(["火车旁的火，火车"]);
});

const report = { id: "r1", title: "慢车", imageUris: ["a", "b", "c"] } as StandinReport;
/**
 * Without a zone this is local time, as are the mornings below, so the result doesn't depend on
 * where the test runs.
 */
const leftAt = Date.parse("2026-03-06T23:30:00");

// Left at 23:30 on the 6th, she went "昨夜" as seen from the 7th, but no longer from the 10th.
// Without pictures the promise leaves them out.
it.each([
  ["2026-03-07T07:40:00", ["a", "b", "c"], "Velmo昨夜替你去了那里。全文和三幅插画，都在聊天里等你。"],
  ["2026-03-10T07:40:00", ["a", "b", "c"], "Velmo替你去了那里。全文和三幅插画，都在聊天里等你。"],
  ["2026-03-07T07:40:00", [], "Velmo昨夜替你去了那里。全文在聊天里等你。"],
])("promises at %s only what the letter holds", (now, imageUris, promise) => {
  // Only Date is faked; timers keep running for whatever waits on them.
  vi.useFakeTimers({ now: Date.parse(now), toFake: ["Date"] });
  const letter = { ...report, missionId: `standin_${leftAt}`, imageUris };
  render(<LetterReveal visible report={letter} opensAsPage={false} onComplete={vi.fn()} />);
  fireEvent.click(screen.getByRole("button", { name: "轻轻拆开" }));
  screen.getByText(promise);
});

/**
 * Two layers have words and the imagery is empty, so interpretSteps gives three pages, and two
 * presses reach the last.
 */
const session = { id: "i1", emotionLayer: "你在等。", openQuestion: "等谁？", imageryLayers: [] as unknown[] };

it("says that she went into the dream only when she did", async () => {
  const read = session as DreamInterpretSession;
  await dreamInterprets.change((profile) => ({ ...profile, sessions: [read] }));
  // The first dispatch is refused and every later one succeeds.
  dispatch.mockResolvedValueOnce(false).mockResolvedValue(true);
  render(<InterpretationPage visible onClose={vi.fn()} session={read} />);
  // The layers that say nothing are left out.
  for (let layer = 0; layer < 2; layer++) fireEvent.click(screen.getByRole("button", { name: "展开下一层" }));
  const send = () => fireEvent.click(screen.getByRole("button", { name: "让Velmo替我看后面" }));
  send();
  // The refusal has settled once the button is no longer busy; only then does the missing sentence
  // prove anything.
  await screen.findByRole("button", { name: "让Velmo替我看后面", busy: false });
  expect(screen.queryByText(/已替你入梦/)).toBeNull();
  // Each try presses again and then counts, so a press that came to nothing is repeated until the
  // second dispatch is made.
  await vi.waitFor(() => {
    send();
    expect(dispatch).toHaveBeenCalledTimes(2);
  });
  await screen.findByText("Velmo已替你入梦，明早来信回收伏笔。");
});
