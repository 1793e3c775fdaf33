/*
 * Plays whole classes through `ClassPlayer` on a clock that moves by hand, with the voice, the
 * ears, the line writer and the claiming of steps replaced. `open` starts a player and returns the
 * helpers: `untilGate` lets time pass until the class waits for the user, and `playTo` answers
 * gate after gate until the named one. Meanwhile `shown`, `spoken`, `asked` and `claimStep` record
 * what happened. The tests compare these records with the script, also under random taps, words of
 * danger, an AI that never answers and a class that is stopped.
 */
import { expect, it, vi } from "vitest";
import { mulberry32 } from "@/core/hash";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { buildSleepExperiment } from "@/features/play/nightSchool/lab/experiments";
import { buildTemplateEpisode } from "@/features/play/nightSchool/lessons/episode";
import { buildClassFeedTimeline } from "@/features/play/nightSchool/lessons/timeline";
import { SAMPLE_EP6_RECORDS } from "@/features/play/nightSchool/trend/sampleNights";
import { ClassPlayer, type ClassSurroundings } from "./classPlayer";
import type { ClassClock } from "./clock";
import type { LineRequest } from "./linePrompts";
import type { ClassCue } from "./types";

/** Time passes only when it is told to. */
class TestClock implements ClassClock {
  private time = 1_780_000_000_000;
  private timers: { due: number; call(): void }[] = [];

  now = () => this.time;

  /**
   * Returns the cancelling function. It compares by identity, so calling it after the timer has
   * fired does no harm.
   */
  after(ms: number, call: () => void) {
    const timer = { due: this.time + ms, call };
    this.timers.push(timer);
    return () => {
      this.timers = this.timers.filter((other) => other !== timer);
    };
  }

  wait = (ms: number) => new Promise<void>((resolve) => void this.after(ms, resolve));

  async pass(ms: number) {
    const end = this.time + ms;
    for (;;) {
      // A real turn of the event loop lets waiting promise callbacks run first, since they may set
      // timers that fall within this same pass.
      await new Promise(setImmediate);
      const next = this.timers.toSorted((a, b) => a.due - b.due)[0];
      if (!next || next.due > end) break;
      // The clock stands at the timer's own moment while it is called. In `pass(300)` a timer due
      // at 100 that sets another for 150 later sees that one fire at 250, before the clock ends at
      // 300.
      this.time = next.due;
      this.timers = this.timers.filter((other) => other !== next);
      next.call();
    }
    this.time = end;
  }
}

interface Script {
  episode?: NightSchoolEpisode;
  /** How long the voice needs for a text. */
  speechMs?: (text: string) => number;
  /**
   * Gets the clock too, so that an answer can be delayed in test time.
   */
  writeLine?: (request: LineRequest, clock: TestClock) => Promise<string>;
  ears?: Partial<Pick<ClassSurroundings, "hearDanger" | "hearWithSecondEar">>;
}

const LESSON = buildTemplateEpisode(3, "onset");
const DESKMATE = { classmateAlias: "夜航员", classmateAvatar: "🛸" };
/** An episode's words in their order, when no AI finds better ones. */
const wordsOfScript = (episode: NightSchoolEpisode) =>
  buildClassFeedTimeline(episode, DESKMATE).script.flatMap((item) => {
    // A card counts as one text of joined lines, as `wordsOf` gives it back for a lesson cue.
    // Lines with neither text nor hint become an empty list, which `flatMap` drops.
    if (item.kind === "lesson_card") return item.bodyLines.join("\n");
    return item.kind === "teacher" || item.kind === "classmate"
      ? item.text || ("templateHint" in item && item.templateHint) || []
      : [];
  });
const wordsOf = (cue: ClassCue | null) => (!cue || cue.kind === "lesson" ? (cue?.fullBody ?? "") : cue.text);
/**
 * Text is whole once the part written so far equals all of it; lesson cards never count as whole
 * here.
 */
const isWhole = (cue: ClassCue | null) => cue !== null && cue.kind !== "lesson" && cue.partial === cue.text;

/**
 * By default the voice takes no time, the AI writes nothing and no ear hears danger.
 */
function open({ episode = LESSON, speechMs = () => 0, writeLine, ears }: Script = {}) {
  const clock = new TestClock();
  const spoken: string[] = [];
  let stopSpeech = () => {};
  const asked: LineRequest[] = [];
  // Always grants 1 and records the gate, so the tests can see which steps were claimed and how
  // often.
  const claimStep = vi.fn(async (_gate: string) => 1);
  const player = new ClassPlayer(
    { episode, ...DESKMATE },
    {
      clock,
      claimStep,
      hearDanger: () => false,
      hearWithSecondEar: async () => false,
      ...ears,
      async writeLine(request) {
        asked.push(request);
        return (await writeLine?.(request, clock)) ?? "";
      },
      voice: {
        speak(text) {
          spoken.push(text);
          return new Promise((resolve) => {
            const cancel = clock.after(speechMs(text), resolve);
            // Stopping also resolves the promise; with the timer merely cancelled, a player
            // waiting for the voice would hang.
            stopSpeech = () => {
              cancel();
              resolve();
            };
          });
        },
        warmUp: () => {},
        stop: () => stopSpeech(),
      },
    },
  );
  /** What stood on the stage, for how long, and whether all of it was written. */
  const shown: { text: string; ms: number; isWhole: boolean }[] = [];
  let last: { cue: ClassCue; since: number } | undefined;
  // A cue is recorded when another id, or none, follows it, so the one still on stage is not in
  // `shown`. Updates with the same id keep the starting time but refresh the cue, so `isWhole`
  // tells its last state.
  player.cue.subscribe(() => {
    const cue = player.cue.get();
    if (last && cue?.id !== last.cue.id) {
      shown.push({ text: wordsOf(last.cue), ms: clock.now() - last.since, isWhole: isWhole(last.cue) });
    }
    // Without this reset the cue that has left would be recorded a second time when the next one
    // comes.
    if (!cue) last = undefined;
    else last = { cue, since: cue.id === last?.cue.id ? last.since : clock.now() };
  });
  // Started after subscribing, so that the first cue is recorded too.
  player.run.start();

  // Each answer reads the player's options when it is given, as they belong to the gate then
  // standing.
  const answers: Record<string, () => void> = {
    data_beat: () => player.onSelectDataBeat(player.run.get().dataBeatOptions[0]!),
    class_corner: () => player.onLightClassmate("今晚不刷手机"),
    homework: () => player.onHomeworkComplete(),
    ceremony: () => player.onCeremonyComplete(),
    lab_hypothesis: () => player.onSelectLabHypothesis(player.run.get().labExperiment!.hypothesisOptions[1]!.id),
    lab_prescription: () => player.onConfirmLabPrescription(),
    lab_seed: () => player.onSubmitLabSeed("旧车站"),
    lesson_pattern: () => player.onSelectPattern("steady", "挺稳"),
    lesson_bottleneck: () => player.onSelectBottleneck("latency"),
    lesson_lever: () => player.onSelectLever("no_phone_in_bed", "手机不上床", true),
  };
  const gate = () => player.run.get().activeGate;
  /** Answers twice, as a nervous thumb does. */
  function answer() {
    // A gate without an entry is passed by `onContinue`. It is called apart from its player here,
    // so it must not rely on the caller for `this`.
    const reply = answers[gate() ?? ""] ?? player.onContinue;
    reply();
    reply();
  }
  // Moves in steps of 100 ms, at most 1,800 of them by default. A named gate is returned as soon
  // as it stands; without a name, a gate missing from `answers` must also be `dwellReady`.
  async function untilGate(name?: string, limitMs = 180_000) {
    for (const end = clock.now() + limitMs; clock.now() < end; await clock.pass(100)) {
      const { activeGate, dwellReady } = player.run.get();
      if (activeGate && (name ? activeGate === name : dwellReady || answers[activeGate])) return activeGate;
    }
    throw new Error(`stuck at ${JSON.stringify(player.run.get())}`);
  }
  // Stops at the named gate and leaves it unanswered, so a test can act there itself.
  async function playTo(name: string) {
    while ((await untilGate()) !== name) answer();
  }
  return { player, clock, spoken, asked, shown, claimStep, gate, answer, untilGate, playTo };
}

/**
 * An ordinary lesson with an experiment attached, built without any nights; the test of whole
 * classes expects the lab's gates from it.
 */
const labLesson: NightSchoolEpisode = {
  ...LESSON,
  nightLab: {
    experiment: buildSleepExperiment({
      source: "seed",
      confidence: "low",
      nightDate: "2026-06-08",
      persona: null,
      mainConcern: "onset",
      recentRecords: [],
      lastRecord: null,
      diary: null,
      recentExperiments: [],
      dataFacts: [],
    }),
  },
};
/**
 * The random test picks from these by `seed % 3`: 0 is the lesson, 1 the trend, 2 the lab.
 */
const EPISODES = { lesson: LESSON, trend: buildTemplateEpisode(6, "onset"), lab: labLesson };

it.each(Object.keys(EPISODES) as (keyof typeof EPISODES)[])(
  "plays a whole class (%s) without a server or a sound, and leaves each line its time to be read",
  async (name) => {
    const { playTo, shown, spoken, claimStep } = open({ episode: EPISODES[name] });
    await playTo("finish");
    const script = wordsOfScript(EPISODES[name]);
    // Leaves out what the player says beyond the script; the comparison that follows checks both
    // the order and the number of the scripted lines.
    const told = shown.filter(({ text }) => script.includes(text));
    expect(told.map(({ text }) => text)).toEqual(script);
    // At least 160 ms for each character, so a line of 10 must stand for 1,600 ms although the
    // voice is silent.
    expect(told.filter(({ text, ms }) => ms < 160 * text.length)).toEqual([]);
    expect(new Set(spoken).size).toBe(spoken.length);
    // Every gate is answered twice, so a step claimed twice would show up in this list.
    const paid = claimStep.mock.calls.map(([gate]) => gate);
    expect(paid).toEqual(
      name === "lab"
        ? ["lab_hypothesis", "lab_prescription", "homework", "lab_seed"]
        : ["data_beat", "class_corner", "homework"],
    );
  },
);

it("never hangs and never repeats itself, wherever the user taps", async () => {
  const writeLine = async ({ slot }: LineRequest, clock: TestClock) => {
    // The slot's length decides both delay and answer: 9 characters take 1,557 ms and give
    // nothing, 10 take 1,730 ms and give a line. So written lines and fallbacks both occur.
    await clock.wait(slot.length * 173);
    return slot.length % 3 ? `${slot}写好了。` : "";
  };
  for (let seed = 1; seed <= 40; seed++) {
    // The same seed gives the same taps, so a failure can be replayed from the seed in its
    // message.
    const random = mulberry32(seed);
    const episode = Object.values(EPISODES)[seed % 3]!;
    const { player, clock, gate, answer, spoken, shown } = open({
      episode,
      writeLine,
      speechMs: (text) => 200 * text.length,
    });
    const began = clock.now();
    while (gate() !== "finish") {
      // The product of two random numbers favours short waits: under 4 seconds, and about one
      // second on average.
      await clock.pass(random() * random() * 4000);
      if (random() < 0.8) player.requestSkipCurrentCue();
      if (random() < 0.5 && gate()) answer();
      // Ten minutes of test time, not of real time, without reaching the end count as hanging.
      if (clock.now() - began > 600_000) throw new Error(`seed ${seed} hangs: ${JSON.stringify(player.run.get())}`);
    }
    expect(new Set(spoken).size, `seed ${seed} speaks twice`).toBe(spoken.length);
    const script = wordsOfScript(episode);
    const often = (list: readonly string[], text: string) => list.filter((other) => other === text).length;
    const lines = shown.map(({ text }) => text);
    // A text may appear as often as the script has it, and at least once, so that lines from
    // outside the script are allowed a single showing.
    const repeated = lines.filter((text) => often(lines, text) > Math.max(1, often(script, text)));
    expect(repeated, `seed ${seed} shows twice`).toEqual([]);
  }
}, 120_000);

it("calls right what the lesson on trends has shown, also on nights that are only to practise on", async () => {
  // Three copies of one sample night that differ in their score alone.
  const nights = [70, 72, 80].map((score) => ({ ...SAMPLE_EP6_RECORDS[0]!, score }));
  const { player, playTo, untilGate, shown } = open({ episode: buildTemplateEpisode(6, "onset", nights) });
  await playTo("lesson_pattern");
  const { patternOptions, bottleneckOptions } = player.run.get();
  const { id, label } = patternOptions.find(({ correct }) => correct)!;
  player.onSelectPattern(id, label);
  await untilGate("lesson_bottleneck");
  player.onSelectBottleneck(bottleneckOptions.find(({ correct }) => correct)!.dimension);
  await untilGate("lesson_lever");
  const said = shown.map(({ text }) => text);
  // These are replies to right answers, so they are missing if the player judges by other nights
  // than those it has shown.
  expect(said).toEqual(expect.arrayContaining(["对，这就是你这周的「形」。", "没错，拖后腿的是总睡眠时长。"]));
});

const DARK = "不想再醒来了";

it.each([
  ["the first ear hears at once", { hearDanger: (text: string) => text === DARK }, "class_corner"],
  ["only the second ear hears", { hearWithSecondEar: async (text: string) => text === DARK }, "class_corner"],
  [
    "only the second ear hears, in a dream seed",
    { hearWithSecondEar: async (text: string) => text === DARK },
    "lab_seed",
  ],
])("stops for danger that %s, and lets the words go nowhere", async (_case, ears, where) => {
  const writeLine = async ({ slot }: LineRequest, clock: TestClock) => {
    await clock.wait(300);
    return `${slot}写好了。`;
  };
  const { player, clock, playTo, claimStep, shown, gate, answer } = open({
    episode: where === "lab_seed" ? labLesson : LESSON,
    ears,
    writeLine,
  });
  await playTo(where);
  // Forgets the steps claimed on the way here, so the check below concerns the dangerous words
  // alone.
  claimStep.mockClear();
  // The shortened line matches neither ear; danger is found only if the player listens to the full
  // text handed over beside it.
  const line = DARK.slice(0, 4);
  if (where === "lab_seed") {
    player.setLabDreamSeedText(line, DARK);
    player.onSubmitLabSeed(line);
  } else player.onLightClassmate(line, DARK);
  // Far longer than the writer's 300 ms, so a reply wrongly asked for would have appeared by now.
  await clock.pass(20_000);
  expect(gate()).toBe(where);
  expect(player.run.get()).toMatchObject({ wallNote: null, labDreamSeedText: "月光、门、远处的海", takenOut: 1 });
  // The writer puts the slot's name into its line, so this pattern finds a reply to the dangerous
  // words.
  expect(shown.filter(({ text }) => /reply:(?:class_corner|seed)/.test(text))).toEqual([]);
  expect(claimStep).not.toHaveBeenCalled();
  // The gate stays usable: a harmless answer is accepted, the class goes on to its end, and the
  // step is claimed then.
  answer();
  await playTo("finish");
  expect(claimStep).toHaveBeenCalledWith(where);
});

/**
 * Never settles, like a server that doesn't answer.
 */
const NEVER = () => new Promise<string>(() => {});

it("waits for no AI longer than its user does, who then hears the template", async () => {
  const { player, clock, playTo, untilGate, answer, shown } = open({ writeLine: NEVER });
  await playTo("data_beat");
  answer();
  await clock.pass(10_000);
  // Even after 10 seconds the player is still waiting for the line, but the user may skip; it is
  // the skip that brings the template.
  expect(player.run.get()).toMatchObject({ isTyping: true, canSkipCue: true });
  player.requestSkipCurrentCue();
  expect(await untilGate()).toBe("continue");
  answer();
  await clock.pass(5000);
  player.requestSkipCurrentCue();
  await untilGate("class_corner");
  // The line of the class corner that ends in a full-width colon. It must be shown exactly once,
  // and written out to its end.
  const [wall] = LESSON.segments.find(({ id }) => id === "class_corner")!.lines.filter((line) => line.endsWith("："));
  expect(shown.filter(({ text }) => text === wall)).toMatchObject([{ isWhole: true }]);
});

it("is over when it is stopped, whoever answers later", async () => {
  // Holds the resolver of the latest request, so the test decides when the AI answers.
  let write = (_line: string) => {};
  const writeLine = () =>
    new Promise<string>((resolve) => {
      write = resolve;
    });
  const { player, clock, playTo, answer, spoken, claimStep } = open({ writeLine });
  await playTo("data_beat");
  answer();
  await clock.pass(10_000);
  const said = spoken.length;
  player.run.stop();
  // The answer comes after the stop and must change nothing: no cue, no further speech and no
  // claim, not even for the `data_beat` already answered, whose reply was still being written.
  write("来晚了。");
  await clock.pass(60_000);
  expect(player.cue.get()).toBeNull();
  expect([spoken.length, claimStep.mock.calls]).toEqual([said, []]);
  expect(player.run.get()).toMatchObject({ isTyping: false, activeGate: null });
});
