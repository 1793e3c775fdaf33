// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Homework, NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { buildTemplateEpisode } from "@/features/play/nightSchool/lessons/episode";
import type { ClassCue, ClassFeed } from "../player/types";
import { NightSchoolClassFeed } from "./ClassFeed";
import { buildRailClassmates, resolveOnlineCount } from "./rail";

// Zero insets stand in for the real hook, so the stage renders without a safe area provider around
// it.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

const episode = buildTemplateEpisode(1, "onset");
/**
 * Copies the episode and swaps the homework in its homework segment alone; the shared `episode`
 * isn't changed, so the tests can't disturb each other.
 */
const withHomework = (homework: Homework): NightSchoolEpisode => ({
  ...episode,
  segments: episode.segments.map((segment) => (segment.id === "homework" ? { ...segment, homework } : segment)),
});
/**
 * These spies and the ones below are shared by the tests. Their calls are cleared after each test,
 * which is what lets a test ask for exactly one call.
 */
const asked = { onLightsOut: vi.fn(), onFinishEpisode: vi.fn(), onRunAction: vi.fn(), onLeave: vi.fn() };
const answers = { onHomeworkComplete: vi.fn(), onCeremonyComplete: vi.fn(), onLightClassmate: vi.fn() };

/**
 * Builds a class feed with nothing going on, then lays `state` over it. `props` are spread last,
 * so a test can replace the episode or any other default. The cast is needed because only some of
 * the feed's fields are filled in.
 */
function stage(state: Partial<ClassFeed>, props: Partial<Parameters<typeof NightSchoolClassFeed>[0]> = {}) {
  const feed = {
    ...{ currentPhase: "cold_open", activeGate: null, labGateHints: {}, dataBeatOptions: [], labDreamSeedText: "" },
    ...{ cue: { get: () => null, subscribe: () => () => {} }, buildSessionEp6Meta: () => undefined },
    ...answers,
    ...state,
  } as unknown as ClassFeed;
  const mate = { classmateName: "夜航员", classmateAvatar: "🛸", classmateHere: true };
  return (
    <NightSchoolClassFeed
      {...{ feed, episode, chapter: 1, endsInDark: true, isDark: false, cohortOnline: 5 }}
      {...mate}
      {...asked}
      {...props}
    />
  );
}
const show = (...shown: Parameters<typeof stage>) => render(stage(...shown));
const button = (name: string | RegExp) => screen.getByRole("button", { name });
const press = (name: string | RegExp) => fireEvent.click(button(name));
/**
 * The async form also lets promises settle between timers, and `act` applies the state changes
 * before the next line looks at the screen.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

// The clock stands at a fixed evening hour. `Date` is faked together with the timers, so code that
// measures time by `Date.now()` moves on with `pass`.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-03-07T22:00:00+08:00") }));
afterEach(() => {
  vi.clearAllMocks();
  vi.useRealTimers();
});

it("writes a line bit by bit, and says it once and whole to who can't see it", () => {
  const line = { id: "t_1", kind: "teacher", text: "今晚只讲一件事。" } as const;
  let written = "";
  // Replaced by the stage's own listener once it subscribes; from then on the test decides when a
  // new cue is announced.
  let tell = () => {};
  let cue: ClassCue = { ...line, partial: "" };
  const source = {
    get: () => cue,
    subscribe(listener: () => void) {
      tell = listener;
      return () => {};
    },
  };
  // The cue begins with an empty `partial`, so the stage is first rendered before a single letter
  // is written.
  show({ cue: source, isPresenting: true, canSkipCue: true });
  const spoken = screen.getByRole("status");
  const news = vi.fn();
  new MutationObserver(news).observe(spoken, { childList: true, characterData: true, subtree: true });
  // The cue is replaced by a new object for each letter before the listener is told, as `get` has
  // to return the new state by then.
  for (const letter of line.text) {
    written += letter;
    cue = { ...line, partial: written };
    act(() => tell());
  }
  expect(spoken.textContent).toBe(line.text);
  expect(news).not.toHaveBeenCalled();
  // The sentence is there twice at the end: once in the status element and once as the text that
  // was written out.
  expect(screen.getAllByText(line.text)).toHaveLength(2);
});

// The number needed is capped at three: both of two items, but only three of five.
it.each([
  [["one", "two"], 2],
  [["one", "two", "three", "four", "five"], 3],
])("lets go on whoever has ticked enough of %j", (checklistItems, least) => {
  const homework: Homework = { kind: "checklist_3", introLines: [], checklistItems };
  show({ showHomework: true, activeGate: "homework" }, { episode: withHomework(homework) });
  const boxes = screen.getAllByRole("checkbox");
  // One tick fewer than needed must leave the button out. With five items, two are ticked here,
  // and the third, below, brings the button.
  for (const box of boxes.slice(0, least - 1)) fireEvent.click(box);
  expect(screen.queryByRole("button", { name: /^作业完成/ })).toBeNull();
  fireEvent.click(boxes[least - 1] as HTMLElement);
  press(/^作业完成/);
  expect(answers.onHomeworkComplete).toHaveBeenCalledOnce();
});

// 30 s and 29.9 s make 59.9 s, which reads as 59. Had the second press started the minute anew, it
// would read 29. Another 400 ms carries it past 60.
it("counts a minute of breathing from its start, however often it is pressed", async () => {
  show({ showHomework: true }, { episode: withHomework({ kind: "breath_60s", introLines: [] }) });
  press("开始 60 秒呼吸");
  await pass(30_000);
  fireEvent.click(button("练习中…"));
  await pass(29_900);
  expect(screen.getByText("59 秒 / 60 秒").isConnected).toBe(true);
  await pass(400);
  press(/^作业完成/);
  expect(answers.onHomeworkComplete).toHaveBeenCalledOnce();
});

/**
 * Ten presses make five breaths: even halves breathe in, odd ones out, from 0 (in) to 9 (out). The
 * wait after them is longer than the 2000 ms that `ArchiveStep` runs.
 */
const breathe = async () => {
  press("开始跟练");
  for (let half = 0; half < 10; half += 1) press(half % 2 ? "呼" : "吸");
  await pass(2500);
};

it("ends the evening in the dark, and gives the light back to whoever leaves", async () => {
  const { unmount } = show({ showCeremony: true, activeGate: "ceremony", wallNote: "早" });
  // Five are online and the user is one of them, so four classmates are named.
  screen.getByText("此刻 4 位同学和你一起熄灯");
  await breathe();
  // `Countdown` sets its next timeout only after it has rendered again, so the three seconds are
  // passed in three acts; 1100 ms leaves a little room in each.
  for (let second = 0; second < 3; second += 1) await pass(1100);
  expect(phone.screen.brightness()).toBe(0.02);
  // In the background the screen must have its own brightness again, which the simulated phone
  // reports as null.
  act(() => phone.appState.set("background"));
  await pass(0);
  expect(phone.screen.brightness()).toBeNull();
  act(() => phone.appState.set("active"));
  await pass(3500);
  // Going away and coming back mustn't put the lights out twice, and the note from the feed has to
  // arrive with the result.
  expect(asked.onLightsOut).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ wallNote: "早" }));
  press("放下手机，明早见");
  expect(answers.onCeremonyComplete).toHaveBeenCalledOnce();
  unmount();
  await pass(0);
  expect(phone.screen.brightness()).toBeNull();
});

// With `endsInDark` false, the same breathing leads to a plain end: no text that closes on lights
// out, no dimmed screen and no call of `onLightsOut`, yet the ceremony still counts as complete.
it("sends nobody to bed before his time", async () => {
  show({ showCeremony: true, activeGate: "ceremony" }, { endsInDark: false });
  expect(screen.queryByText(/熄灯$/)).toBeNull();
  await breathe();
  expect(screen.getByText("典礼完成").isConnected).toBe(true);
  press("完成");
  expect(answers.onCeremonyComplete).toHaveBeenCalledOnce();
  expect([phone.screen.brightness(), asked.onLightsOut.mock.calls.length]).toEqual([null, 0]);
});

it("keeps fifteen characters of a note, which is heard whole, a moon for who writes none, and nothing of words that told of danger", () => {
  const { rerender } = show({ activeGate: "class_corner" });
  // Nothing has been written yet, so the moon alone is sent.
  press("🌙 帮同学点亮");
  fireEvent.change(screen.getByLabelText("留给班里的一句话"), {
    target: { value: "一二三四五六七八九十一二三四五六" },
  });
  // Sixteen characters were typed. The first argument is cut to fifteen, while the second carries
  // all sixteen.
  press("🌙 帮同学点亮");
  const note = "一二三四五六七八九十一二三四五";
  expect(answers.onLightClassmate.mock.calls).toEqual([["🌙"], [note, `${note}六`]]);
  // A raised `takenOut` has to empty the field, so the words don't stay there to be sent again.
  rerender(stage({ activeGate: "class_corner", takenOut: 1 }));
  expect(screen.getByLabelText<HTMLInputElement>("留给班里的一句话").value).toBe("");
});

it("knows who sits in class", () => {
  const here = (isHere: boolean, phase: Parameters<typeof buildRailClassmates>[3]) =>
    buildRailClassmates("夜航员", "🛸", isHere, phase)[0]?.activity;
  // The activity needs both a present classmate and a phase that has one: "other" has none, and an
  // absent classmate does nothing even during homework.
  expect([here(true, "homework"), here(true, "class_corner"), here(true, "other"), here(false, "homework")]).toEqual([
    "breathing",
    "lamp",
    undefined,
    undefined,
  ]);
  // A name of blanks counts as unknown and gives an empty class.
  expect(buildRailClassmates("  ", "🛸", true, "other")).toEqual([]);
  expect([undefined, 0, -3, 7].map(resolveOnlineCount)).toEqual([1, 1, 1, 7]);
});
